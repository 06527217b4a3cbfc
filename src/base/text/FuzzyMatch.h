// How well a pattern occurs in a text, letter by letter and in order: for names of fonts that nearly agree.
#pragma once

#include "base/core/StringRef.h"

namespace qox {

struct FuzzyMatchWeights {
  int32_t adjacent_bonus;       // right after another match
  int32_t separator_bonus;      // right after "_" or a blank
  int32_t camel_bonus;          // where the case changes
  int32_t leading_penalty;      // for each letter before the first match
  int32_t max_leading_penalty;  // the least that these add up to
  int32_t unmatched_penalty;    // for each letter without a match
  int32_t longest_run = 0;      // out: of matched letters without a gap
};

// True when every letter of the pattern was found. The score is written in either case.
bool FuzzyMatch(FuzzyMatchWeights& weights, StringRef pattern, StringRef text, int32_t* score);

}  // namespace qox
