// How wide the columns of a sheet are and how high its rows, as far as something is seen in them.
#pragma once

#include "ooxml/sheet/book/Workbook.h"
#include "ooxml/sheet/cells/CellText.h"
#include "ooxml/sheet/cells/MergedCells.h"
#include "ooxml/sheet/tables/SheetLooks.h"

namespace qox::Sheets {

struct TextPart {
  uint32_t end;           // in the text
  Layout::Unit end_edge;  // from where the text begins
};

// A text that is wider than its cell and has empty neighbours, or must be cut at others
struct LongText {
  CellPlace place;
  Layout::Unit left = 0, right = 0;            // that it may reach beyond its cell
  uint32_t first_column = 0, last_column = 0;  // that it covers
  std::vector<TextPart> parts = {};            // of one with thousands of letters, so that a page sets only its own
};

class Grid {
public:
  // Rows and columns have the numbers that the file gives them, from 1.
  // The grid reaches at least to `least_end`, which needn't have cells. Templates get their texts later, so none of
  // these is too long.
  Grid(Workbook& workbook, const Worksheet& sheet, SheetLooks& looks, MergedCells& merged, CellTexts& texts,
       CellPlace least_end = {}, bool is_template = false);

  // Adds usual rows and columns until this corner lies on the grid, or one of each that ends there.
  void Reach(int64_t right, int64_t bottom, bool exactly);

  uint32_t CountRows() const { return static_cast<uint32_t>(m_tops.size() - 2); }
  uint32_t CountColumns() const { return static_cast<uint32_t>(m_lefts.size() - 2); }
  int64_t GetTop(uint32_t row) const { return m_tops[row]; }  // also that behind the last one
  int64_t GetLeft(uint32_t column) const { return m_lefts[column]; }
  Layout::Unit GetHeight(uint32_t row) const { return static_cast<Layout::Unit>(m_tops[row + 1] - m_tops[row]); }
  Layout::Unit GetWidth(uint32_t column) const {
    return static_cast<Layout::Unit>(m_lefts[column + 1] - m_lefts[column]);
  }
  Layout::Vec GetHeadingSize() const { return m_heading; }  // of the numbers of rows and the letters of columns

  // The format of places without a cell or a row that has one; 0: none
  uint32_t GetColumnFormat(uint32_t column) const {
    return column < m_column_formats.size() ? m_column_formats[column] : 0;
  }
  bool HasColumnFormats() const { return m_has_column_formats; }
  const CellLook& GetLook(uint32_t row, const Cell& cell) const {
    return m_looks.Get({row, cell.column}, GetColumnFormat(cell.column), cell.format);
  }
  // By their places
  const std::vector<LongText>& GetLongTexts() const { return m_long_texts; }

private:
  friend class GridBuilder;

  SheetLooks& m_looks;
  std::vector<int64_t> m_tops{0, 0}, m_lefts{0, 0};  // the first number is 1; one more ends the last
  std::vector<uint32_t> m_column_formats;
  bool m_has_column_formats = false;
  Layout::Vec m_usual;  // the size of a cell where the file says nothing
  Layout::Vec m_heading;
  std::vector<LongText> m_long_texts;
};

}  // namespace qox::Sheets
