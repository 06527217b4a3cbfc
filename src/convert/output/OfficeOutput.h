// Any file that can be pages as an office file, made by a program of others: see addons/bridges/StructuredOutput.h.
#pragma once

#include "addons/bridges/StructuredOutput.h"

namespace qox::PDF {

void ConvertToOffice(const PDFDoc& doc, const UString& to, OfficeTarget target, const SDF::Obj* options);
void ConvertToOffice(const UString& from, const UString& to, OfficeTarget target, const SDF::Obj* options);

// An error when the options have another password than the file, or pages that it lacks: the programs would tell less.
void CheckPdf(const UString& pdf, OfficeTarget target, const SDF::Obj* options);

}  // namespace qox::PDF
