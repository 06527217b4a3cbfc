// Reads what translators have written: XLIFF 1.2 and 2.0, as OASIS defines them, and files of other templates.
//
//   <trans-unit id='p3-300012'>                      paragraph 12 of page 3
//     <source>Read the <g id='300012-1'>terms</g> first.</source>
//     <target>Lesen Sie zuerst die <g id='300012-1'>Bedingungen</g>.</target>
//
//   <STORY galley_ids="5"> <p id="300012">Lesen Sie zuerst die <b>Bedingungen</b>.</p>
#pragma once

#include <vector>

#include "editor/formats/MarkedText.h"

namespace qox::PDF::Editor {

struct TranslationUnit {
  uint32_t page = 0;       // 0: any
  uint32_t paragraph = 0;  // on the page, from 1
  std::vector<MarkedRun> source{}, target{};
  bool has_source = false;     // else the numbers tell its place
  bool is_translated = false;  // else it keeps its text
};

std::vector<TranslationUnit> ReadTranslation(StringRef file);  // an error when it is none

}  // namespace qox::PDF::Editor
