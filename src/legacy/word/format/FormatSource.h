// What the numbers in formats lead to.
#pragma once

#include "legacy/word/file/OldFonts.h"
#include "legacy/word/tables/OldStyles.h"

namespace qox::Legacy {

struct FormatSource {
  explicit FormatSource(const OldWordFile& file) : file(file), styles(file), fonts(ReadFonts(file)) {}

  const OldWordFile& file;
  OldStyles styles;
  std::vector<OldFont> fonts;
};

}  // namespace qox::Legacy
