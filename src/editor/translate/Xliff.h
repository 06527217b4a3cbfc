// Files for translators, as OASIS defines them: XLIFF 1.2 and 2.0.
//
//   <trans-unit id='p3-12'>                      paragraph 12 of page 3
//     <source>Read the <g id='12-1'>terms</g> first.</source>
//     <target/>
#pragma once

#include <string>
#include <vector>

#include "base/core/StringRef.h"
#include "editor/translate/StyledParagraph.h"

namespace qox::PDF::Editor {

struct TranslationUnit {
  uint32_t page = 0;       // 0: any
  uint32_t paragraph = 0;  // on the page, from 1
  std::vector<TextRun> source{}, target{};
};

struct XliffSettings {
  bool is_version2 = false;
  std::string language = "en";  // of the source
  std::string document{};       // its name
};

std::string WriteXliff(const std::vector<TranslationUnit>& units, const XliffSettings& settings);
// Those with a translation that differs from the source. An error when it is no such file.
std::vector<TranslationUnit> ReadXliff(StringRef file);

}  // namespace qox::PDF::Editor
