// What texts of documents may say, wherever they stand.
#pragma once

#include "tools/conformance/run/ConformanceRun.h"

namespace qox::PDF::PDFA {

void CheckLanguage(ConformanceRun& run, SDF::Obj& owner);  // its /Lang, such as (en-US)

// The properties of marked content: their language, and what is to be read in place of it. What is wrong goes in a
// conversion; true when something has gone.
bool CheckMarkTexts(ConformanceRun& run, SDF::Obj& properties);

// A unit of UTF-16 that means nothing to others
constexpr bool IsPrivate(char16_t unit) noexcept {
  return (unit >= 0xE000 && unit <= 0xF8FF) || (unit >= 0xDB80 && unit <= 0xDBFF);  // the latter begin a pair
}

}  // namespace qox::PDF::PDFA
