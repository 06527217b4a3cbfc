// Which conversion makes pages of which file. The ending of its name tells the kind, or the option "FileExtension".
#pragma once

#include "convert/flow/DocumentConversion.h"
#include "convert/office/TemplateDocument.h"
#include "io/streams/Filter.h"

namespace qox::PDF {

// Nothing is converted yet. Raises an error for kinds that have no conversion.
RefPtr<DocumentConversion> CreateConversion(const PDFDoc& target, const UString& path, SDF::Obj* options);
RefPtr<DocumentConversion> CreateConversion(const PDFDoc& target, std::unique_ptr<Filters::Filter> file,
                                            SDF::Obj* options);
RefPtr<TemplateDocument> CreateTemplate(std::unique_ptr<Filters::Filter> file, SDF::Obj* options);
RefPtr<TemplateDocument> CreateTemplate(const UString& path, SDF::Obj* options);

// Whether the kind of the file was never converted without other programs or a printer.
bool RequiresPrinter(const UString& path);

// A PDF file as it is, or a new document of any other file that becomes one. `purpose` is what errors tell of it.
PDFDoc OpenAsPdf(const UString& path, const std::string& purpose);

// These append all pages at once. After a failure the document has those that it had before.
namespace Convert {
void FromText(const PDFDoc& doc, const UString& path, SDF::Obj* options);
void FromWord(const PDFDoc& doc, const UString& path, SDF::Obj* options);  // or any other office file
void FromWord(const PDFDoc& doc, std::unique_ptr<Filters::Filter> file, SDF::Obj* options);
void FromOffice(const PDFDoc& doc, std::unique_ptr<Filters::Filter> file, SDF::Obj* options);  // or from a message
void FromTiff(const PDFDoc& doc, std::unique_ptr<Filters::Filter> file);
void FromXps(const PDFDoc& doc, std::unique_ptr<Filters::Filter> file);
void ToPdf(const PDFDoc& doc, const UString& path);
// A file of any of these kinds as an XPS one. After a failure, an old one stays.
void ToXps(const UString& from, const UString& to, SDF::Obj* options);
}  // namespace Convert

}  // namespace qox::PDF
