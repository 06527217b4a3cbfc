// Formulas of sheets, of conditional formats, names and charts, and of the "=" fields of Word. One is parsed once and
// then evaluated wherever it stands, as the same text often holds for 100,000 cells:
//
//   const Calc::Formula sum("SUM(A1:A9)*2");
//   const Calc::Scalar result = sum.Evaluate(&workbook, &sheet, {10, 1});
//
// Whoever has cells answers for them as `iWorkbook` and `iCells`; CellResults.h helps with those that hold formulas.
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

StringRef GetErrorText(Error error);  // "#DIV/0!"

struct Cell {  // from 1
  uint32_t row, column;
  friend auto operator<=>(const Cell&, const Cell&) = default;
};
constexpr Cell kLastCell = {1048576, 16384};  // of any sheet

class ColumnIndexes;

struct iCells {  // a sheet: shown, hidden or of another file
  virtual ~iCells() = default;
  virtual const Scalar& Get(Cell cell) = 0;  // evaluates it if need be
  virtual Cell End() = 0;                    // of what it holds
  // The stored cells, by rows
  virtual void Visit(Cell first, Cell last, const std::function<void(Cell, const Scalar&)>& take) = 0;

  virtual StringRef GetFormulaText(Cell) { return {}; }  // empty: the cell has none
  virtual bool IsRowHidden(uint32_t /*row*/) { return false; }
  virtual bool IsRowFiltered(uint32_t /*row*/) { return false; }  // hidden, and by a filter
  virtual bool IsLocked(Cell) { return true; }

  std::shared_ptr<ColumnIndexes> indexes;  // what functions remember of the columns that they search again and again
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
  virtual const Table* FindTableAround(const iCells& /*sheet*/, Cell) { return nullptr; }  // "[Price]" stands in it
  // From one to the other, for Jan:Dec!A1
  virtual std::vector<iCells*> SheetsBetween(StringRef /*first*/, StringRef /*last*/) { return {}; }
  virtual double Now() = 0;  // as a date from 1900 on; one for the whole conversion
  virtual bool CountsFrom1904() { return false; }  // its own dates
};

struct Term;

class Formula {  // constant once it is parsed
public:
  // `origin` is the cell that the text is written for: its relative references are distances from there.
  explicit Formula(StringRef text, Cell origin = {1, 1}, char separator = ',');

  Scalar Evaluate(iWorkbook* workbook, iCells* sheet, Cell at) const;  // both null for the fields of Word
  // An array formula over so many cells, by rows; `at` is the first of them.
  std::vector<Scalar> EvaluateArray(iWorkbook* workbook, iCells* sheet, Cell at, Cell size) const;
  std::vector<Area> FindAreas(iWorkbook& workbook, iCells* sheet, Cell at) const;  // for names, charts, print areas

  bool DependsOnPlace() const;                                         // other cells may get other results
  uint32_t GetDepth() const { return m_depth; }                        // of brackets and calls in each other
  const std::string& GetUnknownFunction() const { return m_unknown; }  // the first that isn't built, or empty
  const Term& GetTerm() const { return *m_top; }

private:
  std::shared_ptr<const Term> m_top;
  uint32_t m_depth = 0;
  std::string m_unknown;
};

}  // namespace qox::Calc
