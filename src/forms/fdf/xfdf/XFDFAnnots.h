// One annotation as an element of XFDF, and back.
#pragma once

#include "forms/fdf/xfdf/XFDFExportOptions.h"
#include "forms/fdf/xfdf/XMLNode.h"
#include "io/streams/XMLTextWriter.h"
#include "sdf/objects/Objects.h"

namespace qox::FDF {

// As FDF has it: with the number of its page. Kinds that XFDF doesn't know, and widgets, are left out.
// Without options, nothing that tells of its appearance.
void WriteXFDFAnnot(XMLTextWriter& writer, const SDF::Obj& annot, const XFDFExportOptions* options = nullptr);
// The others, but no widgets and pop-ups
void WriteCustomAnnot(XMLTextWriter& writer, const SDF::Obj& annot, const XFDFExportOptions& options);
// Fills an annotation that belongs to a document. False for an element that is none.
bool ReadXFDFAnnot(const XMLNode& element, SDF::Obj& annot);

}  // namespace qox::FDF
