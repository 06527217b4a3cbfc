// What the parts of a formula are worth: one value, cells that nobody has read yet, or an array of values.
#pragma once

#include <algorithm>
#include <optional>

#include "ooxml/formula/SheetFormula.h"

namespace qox::Calc {

// Whole columns are long, and all the same behind their last cell: the last row that an array holds stands for all that
// follow, and so does the last column.
struct Array {
  uint32_t rows, columns;
  uint32_t held_rows, held_columns;  // at least one
  std::vector<Scalar> values = {};   // by rows

  const Scalar& At(uint32_t row, uint32_t column) const {  // from 0
    return values[size_t{std::min(row, held_rows - 1)} * held_columns + std::min(column, held_columns - 1)];
  }
  uint64_t CountPlaces(uint32_t row, uint32_t column) const {  // that a held value stands for
    return uint64_t{row + 1 == held_rows ? rows - row : 1} * (column + 1 == held_columns ? columns - column : 1);
  }
};

using Areas = std::vector<Area>;
using Value = std::variant<Scalar, Areas, std::shared_ptr<const Array>>;

using Failure = std::optional<Error>;  // the first one stays

double ToNumber(const Scalar& value, Failure& failure);
bool ToTruth(const Scalar& value, Failure& failure);
std::string ToText(const Scalar& value, Failure& failure);
std::string WriteGeneral(double number);  // "0.1", "1E+21"

// As people see them, with 15 digits: 0.1 + 0.2 is 0.3.
double RoundToDigits(double number);
bool AreEqual(double a, double b);

std::string FoldCase(StringRef text);  // equal for texts that differ by case only
// Below zero: a comes first. Numbers stand before texts, texts before TRUE and FALSE. No errors.
int Compare(const Scalar& a, const Scalar& b);

std::string WriteCell(Cell cell, bool is_column_fixed, bool is_row_fixed);  // "$B3"

constexpr uint32_t kLongestText = 32767;  // characters
Scalar LimitText(std::string text);       // an error if it is longer

template <class T>
const T* As(const Scalar& value) {
  return std::get_if<T>(&value);
}
inline bool IsEmpty(const Scalar& value) { return value.index() == 0; }

inline uint64_t CountCells(const Area& area) {
  return uint64_t{area.last.row - area.first.row + 1} * (area.last.column - area.first.column + 1);
}
inline bool IsOneCell(const Area& area) { return area.first == area.last; }

}  // namespace qox::Calc
