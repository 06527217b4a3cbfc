// Reads the text of scanned pages with a program of its own (programs/ocr), and puts it on them so that it can be
// searched.
#pragma once

#include <string>

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

enum class OcrEngine { any, usual, iris };  // the last one is a product of others

bool IsOcrModuleAvailable(OcrEngine engine);
void RequireOcrModule();  // an error when there is none

enum class OcrForm { json, xml };

// The options may be null: see OcrOptions.h. They learn their "Units".
void AddOcrText(PDFDoc& doc, SDF::Obj* options);
std::string ReadOcrText(PDFDoc& doc, SDF::Obj* options, OcrForm form);  // as RecognizedText.h tells it
void ApplyOcrText(PDFDoc& doc, StringRef text, OcrForm form);

}  // namespace qox::PDF
