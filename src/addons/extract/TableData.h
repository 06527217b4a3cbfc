// Tables out of PDF files, which a program of others finds.
#pragma once

#include <string>

#include "base/text/UString.h"
#include "base/values/Options.h"

namespace qox::PDF {

enum class TableFormat : uint8_t { xlsx, json };

// The options are the texts "Pages", "PDFPassword" and "Language".
void WriteTables(const std::string& pdf, const UString& to, TableFormat format, OptionsBase& options);

}  // namespace qox::PDF
