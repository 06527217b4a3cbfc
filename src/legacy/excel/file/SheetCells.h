// The cells of an old Excel sheet, row by row: the second time that it is read.
//
//   cell     16 bits each: row, column, number of its format; then the value
//   numbers  row, first column, then a format and a short number for each, last column
#pragma once

#include "legacy/excel/file/OldWorkbook.h"

namespace qox::Legacy {

struct StoredCell {
  uint16_t column, format;
  uint16_t id;  // of its record; of several numbers each counts as one
  Bytes value;
  Bytes text = {};       // the result of a formula
  Bytes more_text = {};  // records that it goes on in

  // The result of a formula that is no number ends with 0xFFFF. Its first byte says what it is.
  enum Result : uint8_t { e_text, e_flag, e_error, e_empty, e_number };
  Result GetResult() const;
  std::u16string GetResultText() const;
  bool IsFormula() const noexcept { return id == BiffId::formula || id == BiffId::old_formula; }
};

struct CellValue {
  std::string text;
  bool is_number = false;
};
CellValue GetValue(const OldWorkbook& workbook, const StoredCell& cell);  // empty: there is none

struct StoredRow {
  uint16_t number = 0;
  Bytes format = {};  // its own record; empty: there is none
  std::vector<StoredCell> cells = {};
};

class SheetCells {
public:
  // Rows are counted from the first one that is wanted.
  explicit SheetCells(const SheetIndex& sheet, uint16_t first_row = 0);

  bool Next(StoredRow& row);  // false: there is none

private:
  const SheetIndex& m_sheet;
  size_t m_next;  // piece
};

}  // namespace qox::Legacy
