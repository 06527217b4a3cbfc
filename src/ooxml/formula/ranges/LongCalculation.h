// What a call over very many cells computes, as bytes that are equal for equal calculations: so that one which stands
// in many cells of a sheet runs once.
#pragma once

#include "ooxml/formula/Evaluation.h"

namespace qox::Calc {

// Of a call that evaluates its arguments as arrays. Nothing: it is short, or its result depends on the place.
std::optional<std::string> DescribeLongCalculation(const CallTerm& term, const Place& place);

}  // namespace qox::Calc
