// Brings form data and comments from an FDF document into a document.
#pragma once

#include "forms/fdf/doc/FDFDoc.h"
#include "forms/fdf/merge/AppearanceReferences.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// Fields of the same names get the values; those without one get empty. Annotations come behind those of their pages,
// unless the page has one of that name already. Widgets bring their fields along. Nothing of the FDF document changes.
void MergeFDF(PDFDoc& doc, const FDF::FDFDoc& fdf);

// The same in two steps: an error comes from the first one, which changes nothing.
class FDFMerger {
public:
  // The appearances must stay. With `counts_widgets`, those without names are the widgets of their fields in order.
  FDFMerger(PDFDoc& doc, const FDF::FDFDoc& fdf, AppearanceSources& appearances, bool counts_widgets = false);
  ~FDFMerger();
  bool Knows(const SDF::Obj& annot) const;           // an annotation of the document that the FDF document has, too
  SDF::Obj* FindMatch(const SDF::Obj& annot) const;  // the document's own, for one of the FDF document; or null
  void Run();

private:
  struct Impl;
  PDFDoc& m_doc;
  std::unique_ptr<Impl> m_impl;
};

// By which an annotation is found again: as text, as programs write it in more than one encoding.
std::u16string GetAnnotName(const SDF::Obj& annot);

// Whether data that have the name of an annotation speak of it. One without a name of its own is called after its
// object number, which is another one's in a copy that was saved anew: so it must also be of the same kind and date,
// or, where one has no date, have the same place or text.
bool IsMeant(const SDF::Obj& data, const SDF::Obj& annot);

}  // namespace qox::PDF
