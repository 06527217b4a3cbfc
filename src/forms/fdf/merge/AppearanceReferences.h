// Appearances that an annotation of an FDF document doesn't bring along, but refers to: see FormDescriber.h. They
// belong to another annotation, or are a page, of the document that it comes into, or of one that the caller has
// opened:
//
//   /Aprefs [<< /ObjNum 12 /GenNum 0 >>  << /ObjNum 3 /FileName (looks.pdf) >>]
#pragma once

#include <map>
#include <string>
#include <vector>

#include "pdf/annot/AnnotKinds.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

struct AppearanceSources {
  struct Change {
    uint32_t referenced, annot, generation, index;  // numbers of objects; which of the page's annotations
    bool is_dropped;                                // the referenced one isn't what it was
  };
  std::map<std::u16string, PDFDoc> documents;  // by the names of their files
  std::vector<Change> changes;
};

// `source` is the annotation in the FDF document. One that has an appearance keeps it.
void FindAppearances(const PDFDoc& doc, const SDF::Obj& source, SDF::Obj& annot, uint32_t index,
                     AppearanceSources& sources);

// Draws it anew. One that can't be drawn shows what it did: the rest of the data still comes in.
void DrawAppearance(Annot annot, const RefreshOptions& options = {});

bool HaveSamePlace(Annot a, Annot b);  // as far as files keep it
// Whether two annotations have the same kind, place and text.
bool LookAlike(const SDF::Obj& a, const SDF::Obj& b);

}  // namespace qox::PDF
