// Office files as pages.
#pragma once

#include "convert/flow/DocumentConversion.h"
#include "io/streams/Filter.h"
#include "layout/template/TemplateFill.h"

namespace qox {
class OptionsBase;
}

namespace qox::PDF {

// By an extension in small letters, with its "."
bool IsOfficeExtension(StringRef extension);

// The options, which may be null, are those of ooxml/office/OfficeOptions.h, those below, and "TemplateParamsJson": the
// data for a file whose text has tags. Raises an error for wrong ones and for files that have no conversion; the file
// itself is read with its first page.
RefPtr<DocumentConversion> CreateOfficeConversion(const PDFDoc& target, std::unique_ptr<Filters::Filter> file,
                                                  SDF::Obj* options);
RefPtr<DocumentConversion> CreateOfficeConversion(const PDFDoc& target, const UString& path, SDF::Obj* options);

// "TemplateLeftDelimiter", "TemplateRightDelimiter" and "TemplateStrictMode"
Layout::TemplateOptions ReadTemplateOptions(OptionsBase& options);

}  // namespace qox::PDF
