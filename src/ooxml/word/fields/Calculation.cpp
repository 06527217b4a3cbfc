/*
 * Computes field formulas with the engine for spreadsheet formulas and writes the results as plain
 * digits.
 */
#include "ooxml/word/fields/Calculation.h"

#include <charconv>

#include "ooxml/formula/FormulaValue.h"

namespace qox::OOXML {

std::optional<double> Calculate(StringRef formula, char separator) {
  constexpr Calc::Cell kAnywhere = {1, 1};
  Calc::Failure failure;
  const Calc::Formula parsed(formula, kAnywhere, separator);
  // There is no sheet behind the formula, hence the two nulls and a cell that stands for no real
  // place.
  const double value = Calc::ToNumber(parsed.Evaluate(nullptr, nullptr, kAnywhere), failure);
  return failure ? std::nullopt : std::optional(value);
}

std::string WriteNumber(double value) {
  char text[400];  // the largest number has 309 digits
  constexpr int kDigits = 15;
  // Writing 15 digits and reading them back rounds the value, so that 0.1 + 0.2 gives "0.3" and
  // not "0.30000000000000004".
  char* end = std::to_chars(text, std::end(text), value, std::chars_format::scientific, kDigits - 1).ptr;
  std::from_chars(text, end, value);
  end = std::to_chars(text, std::end(text), value, std::chars_format::fixed).ptr;
  return std::string(text, end);
}

}  // namespace qox::OOXML
