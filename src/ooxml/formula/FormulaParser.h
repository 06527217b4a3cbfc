// The text of a formula as a tree.
#pragma once

#include "ooxml/formula/FormulaTerm.h"

namespace qox::Calc {

struct ParsedFormula {
  Term top;
  uint32_t depth = 0;   // of brackets and calls
  std::string unknown;  // the first function that isn't built
};

// #NAME? for a text that is no formula. Arguments end at commas and at the separator.
ParsedFormula ParseFormula(StringRef text, Cell origin, char separator);

}  // namespace qox::Calc
