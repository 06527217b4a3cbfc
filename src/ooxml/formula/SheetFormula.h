// Formulas of sheets, of conditional formats, names and charts, and of the "=" fields of Word. One is parsed once and
// then evaluated wherever it stands, as the same text often holds for 100,000 cells:
//
//   const Calc::Formula sum("SUM(A1:A9)*2");
//   const Calc::Scalar result = sum.Evaluate(&workbook, &sheet, {10, 1});
//
// Whoever has cells answers for them as `iWorkbook` and `iCells`.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "base/core/StringRef.h"

namespace qox::Calc {

enum class Error : uint8_t { null, div0, value, ref, name, num, na, spill, calc };
using Scalar =
    std::variant<std::monostate, double, bool, std::string, Error>;  // nothing: an empty cell. A date is a number

struct Cell {  // from 1
  uint32_t row, column;
  friend auto operator<=>(const Cell&, const Cell&) = default;
};

struct iCells {  // a sheet: shown, hidden or of another file
  virtual ~iCells() = default;
  virtual const Scalar& Get(Cell cell) = 0;  // evaluates it if need be
  virtual Cell End() = 0;                    // of what it holds
  // The stored cells, by rows
  virtual void Visit(Cell first, Cell last, const std::function<void(Cell, const Scalar&)>& take) = 0;
};

struct Area {
  iCells* sheet;
  Cell first, last;
};

struct Table {
  Area area;                         // with the rows of its header and its totals
  std::vector<std::string> columns;  // their names
  uint32_t header_rows = 1, total_rows = 0;
};

class Formula;

struct iWorkbook {  // names are found whatever their case; null: there is none
  virtual ~iWorkbook() = default;
  virtual iCells* Sheet(StringRef name) = 0;                             // "[1]Data" belongs to another file
  virtual const Formula* Name(StringRef name, const iCells* sheet) = 0;  // that of the sheet goes before that of all
  virtual const Table* FindTable(StringRef name) = 0;
  virtual double Now() = 0;  // as a date; one for the whole conversion
};

class Formula {  // constant once it is parsed
public:
  // `origin` is the cell that the text is written for: its relative references are distances from there.
  explicit Formula(StringRef text, Cell origin = {1, 1}, char separator = ',');

  Scalar Evaluate(iWorkbook* workbook, iCells* sheet, Cell at) const;              // both null for the fields of Word
  std::vector<Area> FindAreas(iWorkbook& workbook, iCells* sheet, Cell at) const;  // for names, charts, print areas

private:
  struct Term;
  std::shared_ptr<const Term> m_top;
};

}  // namespace qox::Calc
