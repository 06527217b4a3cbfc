/*
 * Reports the structure of a page to a taker as nested Begin and End calls. Walk cuts the lines
 * into runs that share a table or have none. Runs without one go to TellParagraphs; TellTable
 * groups the others by cell and lays the cells out on a grid, from which TellRow reports each row
 * and uses TellParagraphs again for the text in a cell.
 */
#include "text/structure/StructureWalk.h"

#include <algorithm>
#include <map>
#include <vector>

#include "text/zones/ZoneFit.h"

namespace qox::PDF::Text {
namespace {

class Walk {
public:
  Walk(const PageText& text, iStructureTaker& taker) : m_text(text), m_taker(taker) {
    // Each line is kept, in order, since its index here is also its index in structure->lines.
    for (LineView line = FirstLine(text); line.IsValid(); line = line.GetNext()) m_lines.push_back(line);
  }

  void Run() {
    for (size_t i = 0; i < m_lines.size();) {
      const int32_t table = GetPlace(i).table;
      size_t end = i + 1;
      while (end < m_lines.size() && GetPlace(end).table == table) ++end;
      // A negative table means none. Without a structure the default CellPlace must say so, as the
      // other branch reads the structure.
      table < 0 ? TellParagraphs(i, end) : TellTable(m_text.structure->zones.tables[size_t(table)], i, end);
      i = end;
    }
  }

private:
  using Lines = std::pair<size_t, size_t>;  // from the first one to behind the last

  CellPlace GetPlace(size_t line) const { return m_text.structure ? m_text.structure->lines[line] : CellPlace(); }

  // Lines without a paragraph of their own share one as long as they are in the same flow.
  void TellParagraphs(size_t begin, size_t end) {
    for (size_t i = begin; i < end; ++i) {
      const bool goes_on = i > begin && m_lines[i].GetParagraph() == m_lines[i - 1].GetParagraph() &&
                           m_lines[i].GetFlow() == m_lines[i - 1].GetFlow();
      if (!goes_on) {
        // The first line has no paragraph before it to close, and the last paragraph is closed
        // behind the loop. This needs at least one line, or an End would come without its Begin.
        if (i > begin) m_taker.EndParagraph();
        m_taker.BeginParagraph();
      }
      const WordView first = m_lines[i].GetFirstWord();
      // A zone alone on its line is reported as itself; one among words stays part of the line.
      if (m_lines[i].GetWordCount() == 1 && first.IsZone()) {
        m_taker.Add(GetZone(m_text, static_cast<size_t>(first.word[e_text_begin])));
      } else {
        m_taker.Add(m_lines[i]);
      }
    }
    m_taker.EndParagraph();
  }

  void TellTable(const Table& table, size_t begin, size_t end) {
    std::map<int32_t, Lines> texts;  // by cell
    for (size_t i = begin; i < end; ++i) texts.try_emplace(GetPlace(i).cell, i, i).first->second.second = i + 1;
    m_taker.BeginTable(table);
    const std::vector<int32_t> grid = MakeGrid(table, texts);
    const auto columns = static_cast<size_t>(table.columns);
    const int32_t first_row = table.cells[static_cast<size_t>(GetPlace(begin).cell)].first_row;
    for (size_t row = static_cast<size_t>(first_row); row < static_cast<size_t>(table.rows); ++row)
      TellRow(table, std::span(grid).subspan(row * columns, columns), texts);
    m_taker.EndTable();
  }

  // Both are negative, so they can't be mistaken for a cell's index, and is_free lets later cells
  // overwrite them.
  enum : int32_t { e_covered = -2, e_no_cell = -1 };

  // What begins at each place of the table. Of cells that overlap, one with text counts.
  static std::vector<int32_t> MakeGrid(const Table& table, const std::map<int32_t, Lines>& texts) {
    std::vector<int32_t> grid(static_cast<size_t>(table.rows) * static_cast<size_t>(table.columns), e_no_cell);
    const auto add = [&](size_t i) {
      const TableCell& cell = table.cells[i];
      for (int32_t row = cell.first_row; row <= cell.last_row; ++row) {
        const auto place = grid.begin() + int64_t{row} * table.columns;
        const auto is_free = [&texts](int32_t other) { return !texts.contains(other); };
        std::replace_if(place + cell.first_column, place + cell.last_column + 1, is_free, int32_t{e_covered});
      }
      grid[static_cast<size_t>(int64_t{cell.first_row} * table.columns + cell.first_column)] = static_cast<int32_t>(i);
    };
    for (size_t i = 0; i < table.cells.size(); ++i) {
      if (!texts.contains(static_cast<int32_t>(i))) add(i);
    }
    // Cells with text come last, so they win over empty ones. If one spans columns 0 and 1, an
    // empty cell at column 1 becomes covered and isn't reported.
    for (const auto& text : texts) add(static_cast<size_t>(text.first));
    return grid;
  }

  void TellRow(const Table& table, std::span<const int32_t> cells, const std::map<int32_t, Lines>& texts) {
    // Happens when a cell above spans all columns down into this row.
    if (std::all_of(cells.begin(), cells.end(), [](int32_t cell) { return cell == e_covered; })) return;
    m_taker.BeginRow();
    for (const int32_t i : cells) {
      if (i == e_covered) continue;
      // A place without a cell is still reported, with null, so that the columns after it keep
      // their position.
      m_taker.BeginCell(i >= 0 ? &table.cells[static_cast<size_t>(i)] : nullptr);
      if (const auto text = texts.find(i); text != texts.end()) TellParagraphs(text->second.first, text->second.second);
      m_taker.EndCell();
    }
    m_taker.EndRow();
  }

  const PageText& m_text;
  iStructureTaker& m_taker;
  std::vector<LineView> m_lines;
};

}  // namespace

void WalkStructure(const PageText& text, iStructureTaker& taker) { Walk(text, taker).Run(); }

const Zone& GetZone(const PageText& text, size_t unit) {
  // The unit must be that of a zone, whose index is held in its position, and the text must have a
  // structure.
  return text.structure->zones.zones[GetZoneIndex(text.positions[unit])];
}

}  // namespace qox::PDF::Text
