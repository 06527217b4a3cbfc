// Writes a document as a package of fixed pages, XPS or OpenXPS:
//
//   _rels/.rels                              leads to the sequence and to the properties
//   FixedDocumentSequence.fdseq              names the only document
//   Documents/1/FixedDocument_1.fdoc         lists its pages
//   Documents/1/Pages/1.fpage                the markup of a page, and in _rels/1.fpage.rels the parts that it needs
//   Documents/1/Resources/Fonts, .../Images  shared by all pages
//   Documents/1/Structure/DocStruct.struct   the bookmarks
#pragma once

#include "convert/xps/write/XpsPage.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::XPS {

// Null: the usual ones. Those of the wrong kind are an error.
XpsOptions ReadXpsOptions(SDF::Obj* options);

// The document stays as it is. What can't be read of it is left out; when the file can't be written, an old one stays.
void WriteXps(const PDF::PDFDoc& doc, const UString& path, const XpsOptions& options);

}  // namespace qox::XPS
