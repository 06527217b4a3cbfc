// Data out of PDF files: tables, form fields, keys with their values, the structure and the kind of documents. Programs
// of others find them; QOX_DataExtractionModule.h tells the options.
#pragma once

#include <string>

#include "base/text/UString.h"
#include "base/values/Options.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// As callers number them
enum class DataKind : uint32_t { tables, fields, structure, form_keys, any_keys, classes };

bool CanExtract(DataKind kind);                                                    // its program is there
std::string ExtractData(const UString& pdf, DataKind kind, OptionsBase& options);  // JSON
void ExtractData(const UString& pdf, const UString& to, DataKind kind, OptionsBase& options);
void ExtractWorkbook(const UString& pdf, const UString& to, OptionsBase& options);  // its tables as XLSX
void ExtractWorkbook(const UString& pdf, Filters::Filter& to, OptionsBase& options);

// The document becomes a form: its lines and boxes get fields.
void DetectFields(PDFDoc& doc, OptionsBase& options);

}  // namespace qox::PDF
