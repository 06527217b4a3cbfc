// XFDF, the XML form of FDF (ISO 19444-1).
//
//   <xfdf> <fields><field name="a"><value>1</value></field></fields>  <annots><text page="0" ...>...</text></annots>
//          <add>, <modify> (annotations)  <delete><id>name</id></delete>  <f href="form.pdf"/>
//          <pdf-info> (the form itself, see PDFInfoXML.h) </xfdf>
#pragma once

#include "forms/fdf/doc/FDFDoc.h"
#include "forms/fdf/xfdf/XFDFExportOptions.h"
#include "forms/fdf/xfdf/XMLNode.h"

namespace qox::FDF {

// The text itself, or the name of a file.
XMLNode OpenXFDF(const UString& text_or_path);
XMLNode OpenXFDF(Filters::Filter& source, const char* encoding = nullptr);  // null: as it says itself

FDFDoc ReadXFDF(const XMLNode& xfdf);  // with all annotations in one list
void WriteXFDF(const FDFDoc& fdf, Filters::FilterWriter& out, const XFDFExportOptions& options = {});
// Annotations that are to go, by name
std::vector<UString> GetDeletedAnnots(const XMLNode& xfdf);

// Adds, changes and deletes annotations as the commands say. With a user, only those that this user has written.
void ApplyXFDFCommands(FDFDoc& fdf, const XMLNode& commands, const UString& user);

}  // namespace qox::FDF
