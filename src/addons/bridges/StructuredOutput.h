// Office files out of documents, and their structure in JSON: a program of others makes them.
//
// The options are a dictionary, or null:
//   OUTPUT_FORMAT     of text documents: "RTF" or "TXT", else DOCX
//   PAGE_FROM, PAGE_TO, PASSWORD
//   OCRED             "OFF" or "IMAGE": pictures stay pictures; "ALWAYS": all text is read from them
//   LANGUAGE, PREFERREDOCR ("TESS")
//   VISUAL_REPLICA    of text documents: each line where it is
//   SINGLE_SHEET, NON_TABLES, PAGE_SINGLE    of workbooks
//   EMBED_IMAGES      of HTML
//   CONNECT_HYPHENS, DETECT_HEADERSANDFOOTERS, DETECT_FOOTNOTES, DETECT_TOC, USE_OCR_NSE
//   !NAME             a setting that only the program knows
#pragma once

#include "base/text/UString.h"
#include "base/values/Options.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

enum class OfficeTarget : uint8_t { word, excel, powerpoint, html, structure };

void WriteOfficeFile(const UString& pdf, const UString& to, OfficeTarget target, const SDF::Obj* options);
void WriteOfficeFile(const PDFDoc& doc, Filters::Filter& to, OfficeTarget target, const SDF::Obj* options);

// The options are those of data extraction. `tables` is the path of what another program told of them, or empty.
std::string ReadDocStructure(const std::string& pdf, const std::string& tables, OptionsBase& options);

}  // namespace qox::PDF
