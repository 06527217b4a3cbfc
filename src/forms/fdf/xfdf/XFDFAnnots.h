// One annotation as an element of XFDF, and back.
#pragma once

#include "forms/fdf/xfdf/XMLNode.h"
#include "io/streams/XMLTextWriter.h"
#include "sdf/objects/Objects.h"

namespace qox::FDF {

// As FDF has it: with the number of its page. Kinds that XFDF doesn't know, and widgets, are left out.
void WriteXFDFAnnot(XMLTextWriter& writer, const SDF::Obj& annot);
// Fills an annotation that belongs to a document. False for an element that is none.
bool ReadXFDFAnnot(const XMLNode& element, SDF::Obj& annot);

}  // namespace qox::FDF
