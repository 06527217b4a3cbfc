// The functions of formulas: each is a line in one of the tables, which stand in the rooms `values` and `ranges`.
#pragma once

#include <span>

#include "ooxml/formula/Evaluation.h"

namespace qox::Calc {

constexpr uint8_t kAnyCount = 255;
constexpr uint32_t kAllRanges = UINT32_MAX;

struct Function {
  StringRef name;
  uint8_t least, most;  // arguments
  Value (*compute)(Call&);
  // A bit for each argument that is taken as a whole; the last two bits go on for all that follow. For the others, an
  // array means one call for each of its values.
  uint32_t ranges = 0;
  bool computes_arrays = false;  // of what is taken as a whole: SUMPRODUCT(A1:A9*B1:B9)
  bool depends_on_place = false;

  bool TakesRange(uint32_t argument) const { return ranges >> (argument < 32 ? argument : 30 + argument % 2) & 1; }
};

const Function* FindFunction(StringRef name);  // whatever the case; null: it isn't built

std::span<const Function> GetLogicalFunctions();
std::span<const Function> GetDateFunctions();
std::span<const Function> GetTextFunctions();
std::span<const Function> GetMathFunctions();
std::span<const Function> GetCriteriaFunctions();
std::span<const Function> GetStatisticalFunctions();
std::span<const Function> GetLookupFunctions();

}  // namespace qox::Calc
