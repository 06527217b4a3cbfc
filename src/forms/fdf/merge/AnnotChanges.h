// Annotations of a document that an exchange file speaks of again: changed in place, so that what refers to them still
// does, or deleted.
#pragma once

#include <map>
#include <string>

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

struct KnownAnnot {
  SDF::Obj* annot;
  uint32_t page;
};
using AnnotsByName = std::map<std::u16string, KnownAnnot>;

AnnotsByName FindAnnots(const PDFDoc& doc);  // all of them
// Takes over what differs, as far as XFDF can tell it. `annots` is a list of an FDF document.
void ChangeAnnots(const PDFDoc& doc, const SDF::Obj& annots, const AnnotsByName& known, bool any_angle);
void DeleteAnnot(const PDFDoc& doc, const KnownAnnot& known);  // with its pop-up

}  // namespace qox::PDF
