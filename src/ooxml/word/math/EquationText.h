// The language of EQ fields, in which Word wrote formulas before Office Math: \f(1,2) is a fraction.
#pragma once

#include <vector>

#include "base/core/StringRef.h"

namespace qox::OOXML {

// A switch with its arguments, or a piece of text. All texts lie in the instruction.
struct EquationItem {
  StringRef name;                                    // without the backslash; empty: it is text
  std::vector<std::vector<EquationItem>> arguments;  // those that aren't empty
  std::vector<StringRef> options;                    // or the text

  bool Has(StringRef option) const;
  // The number behind the last option with this name; `otherwise` without one, `unreadable` when it is none.
  int32_t GetNumber(StringRef option, int32_t otherwise, int32_t unreadable) const;
};

// Arguments end at commas and at this separator. Nothing is an error: what can't be read is left out.
std::vector<EquationItem> ParseEquation(StringRef text, char separator);

}  // namespace qox::OOXML
