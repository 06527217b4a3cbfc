// The cells of one sheet, row by row. What few of them have lies beside them, by their places.
#pragma once

#include <map>
#include <span>

#include "base/sys/RunInfo.h"
#include "ooxml/sheet/cells/CellPlace.h"
#include "ooxml/sheet/cells/SharedTexts.h"
#include "ooxml/sheet/looks/ValueFormats.h"

namespace qox::Sheets {

enum class ValueKind : uint8_t { number, text, date, boolean, error };

struct Cell {  // 24 bytes, as there may be millions
  StringRef text;
  uint32_t format = 0;  // a number that CellStyles knows
  uint16_t column = 0;
  ValueKind kind = ValueKind::number;
  bool has_formula : 1 = false;
  bool has_subtotal : 1 = false;  // other subtotals leave it out

  bool IsEmpty() const { return text.empty() && !has_formula; }
};

struct SheetRow {
  uint32_t number = 0;
  uint32_t begin = 0, end = 0;       // of its cells among all
  std::optional<uint32_t> format{};  // of places without a cell
  std::optional<float> height{};     // points
  bool is_hidden = false;
  bool has_own_height = false;  // whatever it holds
  bool has_descent = false;     // the height was measured by the program that wrote it
  bool has_thick_top = false, has_thick_bottom = false;
};

// A formula whose result the file doesn't tell
struct OpenFormula {
  CellPlace place;
  StringRef text;
  CellPlace origin;        // the cell that the text is written for
  CellRange array{};       // the cells that it has results for; 0: only this one
  bool is_shared = false;  // other cells may have the same text
};

// What the cells of all sheets share
struct CellSource {
  CellColors colors;
  CellStyles styles;
  ValueFormats formats;
  SharedTexts texts;
  bool counts_from_1904 = false;
  std::vector<PartialLook> partial_looks;  // that tables and rules lay over cells, by their numbers
};

class Sheet {
public:
  const std::vector<SheetRow>& GetRows() const { return m_rows; }  // by their numbers
  std::span<const Cell> GetCells(const SheetRow& row) const {      // by their columns
    return {m_cells.data() + row.begin, m_cells.data() + row.end};
  }
  const SheetRow* FindRow(uint32_t number) const;  // null: nothing is stored of it
  const Cell* At(CellPlace place) const;
  const std::vector<TextPiece>* FindPieces(CellPlace place) const;  // null: the text has one look
  StringRef FindLink(CellPlace place) const;

  void SetLink(CellPlace place, StringRef target) { m_links[place] = target.ToStdString(); }
  const std::vector<OpenFormula>& GetOpenFormulas() const { return m_open_formulas; }  // by their places
  void SetResult(CellPlace place, ValueKind kind, StringRef text);                     // of one of them
  size_t CountCells() const { return m_cells.size(); }

  bool right_to_left = false;  // the first column stands on the right
  bool hides_zeros = false;

private:
  friend class SheetReader;

  std::vector<SheetRow> m_rows;
  std::vector<Cell> m_cells;
  TextStore m_store;
  std::map<CellPlace, const std::vector<TextPiece>*> m_pieces;
  std::map<CellPlace, std::string> m_links;
  std::vector<OpenFormula> m_open_formulas;
};

// Takes the rows of a worksheet one by one. A cell that can't be read keeps its text.
class SheetReader {
public:
  SheetReader(const CellSource& source, bool shows_hidden_cells, RunInfo& info)
      : m_source(source), m_shows_hidden_cells(shows_hidden_cells), m_info(info) {}

  void AddRow(const XML::Node& row);
  uint64_t CountShownCells() const { return m_shown_cells; }        // with the rows that are left out in between
  uint64_t CountAllCells() const { return m_sheet->CountCells(); }  // also hidden ones
  std::unique_ptr<Sheet> Finish();

private:
  void AddCell(const XML::Node& node, SheetRow& row);
  void ReadValue(const XML::Node& node, CellPlace place, Cell& cell);
  void ReadFormula(const XML::Node& formula, CellPlace place, bool has_result, Cell& cell);
  void SpreadArrays();
  void WarnOnce(StringRef text);

  const CellSource& m_source;
  const bool m_shows_hidden_cells;
  RunInfo& m_info;
  std::unique_ptr<Sheet> m_sheet = std::make_unique<Sheet>();
  uint64_t m_shown_cells = 0;
  uint32_t m_last_row = 0, m_last_column = 0;
  bool m_is_sorted = true, m_has_warned = false;
  struct SharedFormula {
    StringRef text;
    CellPlace origin;
  };
  std::map<uint32_t, SharedFormula> m_shared_formulas;  // by their numbers
};

}  // namespace qox::Sheets
