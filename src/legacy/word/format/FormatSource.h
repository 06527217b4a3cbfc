// What the numbers in formats lead to.
#pragma once

#include <map>

#include "legacy/word/file/OldFonts.h"
#include "legacy/word/tables/OldStyles.h"

namespace qox::Legacy {

struct FormatSource {
  explicit FormatSource(const OldWordFile& file);

  const OldWordFile& file;
  OldStyles styles;
  std::vector<OldWordFont> fonts;
  // Before Word 97, paragraphs and styles describe their numbers themselves. Equal descriptions share a list, from 1
  // on.
  std::map<std::string, int> older_lists;
};

}  // namespace qox::Legacy
