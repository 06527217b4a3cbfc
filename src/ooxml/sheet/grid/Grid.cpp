// Columns are measured in digits of the normal font. As on the screen, a digit is as wide as the nearest number of
// whole pixels, and a usual column is a multiple of 8 pixels wide:
//
//   pixels = 8 digits + 5, rounded up to 8 * n      width = digits * digit width + 0.12 points
//
// A row is as high as the file says, if that was measured or chosen; else its text decides.
#include "ooxml/sheet/grid/Grid.h"

#include <cmath>
#include <numbers>
#include <set>

#include "io/schema/office/x.h"

namespace qox::Sheets {

namespace {

namespace x = XML::x;
using Layout::Unit;
using XML::Node;

constexpr double kPixel = 0.75;  // points
constexpr uint32_t kUsualDigits = 8;
constexpr double kColumnPadding = 0.12, kUsualHeight = 12.75, kStatedHeight = 15, kThickLine = 0.75;  // points
constexpr double kLineOfFont = 1.28125;                                                               // in font sizes
constexpr Unit kHighestRow = 16380;
constexpr uint32_t kPartOfText = 512;  // letters

}  // namespace

// Works out the edges of the columns and rows from the file's settings and the cells, and puts
// them into the Grid as running sums. It is made for one call of Build, whose steps pass on
// results through the fields: the digit width, the hidden columns and the end of the grid. It also
// adds ranges to the merged cells it is given.
class GridBuilder {
public:
  GridBuilder(Workbook& workbook, const Worksheet& sheet, MergedCells& merged, CellTexts& texts, CellPlace least_end,
              bool is_template, Grid& grid)
      : m_styles(workbook.GetSource().styles),
        m_sheet(*sheet.cells),
        m_tables(sheet.tables),
        m_root(*sheet.root),
        m_merged(merged),
        m_texts(texts),
        m_shows_hidden(workbook.GetOptions().shows_hidden_cells),
        m_is_template(is_template),
        m_grid(grid),
        m_end(least_end) {}

  // The order matters. FindEnd needs the hidden columns, rows need the widths of columns for
  // wrapped text and the ranges that SpanSelections adds, and FindLongTexts comes last, as it may
  // add columns.
  void Build() {
    ReadFormat();
    ReadColumnFormats();
    FindEnd();
    // Without a row or a column no edges are added; the logarithm below also counts on a row above
    // 0.
    if (!m_end.row || !m_end.column) return;
    m_grid.m_usual = {Layout::ToUnits({m_column_width}), Layout::ToUnits({m_row_height})};
    SetColumns();
    SpanSelections();
    SetRows();
    if (!m_is_template) FindLongTexts();
    // The heading has room for the digits of the last row number and half a digit more, but at
    // least 3.5 digits: row 250 gives 3.5, row 1000 gives 4.5.
    m_grid.m_heading = {
        Layout::ToUnits({m_digit * std::max(3.5, std::floor(std::log10(m_end.row)) + 1.5) + kColumnPadding}),
        Layout::ToUnits({m_row_height})};
  }

private:
  // Columns are counted in digits. Programs round these to pixels on a screen, and usual columns to 8 pixels, but print
  // each digit as wide as its font has it.
  void ReadFormat() {
    auto style = std::make_shared<Layout::Style>();
    PutTextLook(m_styles.GetNormalText(), *style);
    constexpr int kRepeated = 16;  // so that little is lost by rounding
    Unit widest = 0;
    for (char digit = '0'; digit <= '9'; ++digit)
      widest = std::max(widest, m_texts.GetMeter().MeasureWidth(std::string(kRepeated, digit), style));
    // At least one pixel, so that the division by whole pixels below is never by 0.
    m_digit = std::max(Layout::ToPoints(widest) / kRepeated, kPixel);
    const double pixels = std::round(m_digit / kPixel);
    const Node* format = m_root.Child(x::el::sheetFormatPr);
    const double digits = format ? format->Get(x::SheetFormatPr::baseColWidth).value_or(kUsualDigits) : kUsualDigits;
    // With digits of 5.25 points, or 7 pixels: 8 * 7 + 5 = 61, rounded up to 64 pixels, is 64 / 7
    // = 9.14 digits, and so 48.12 points.
    m_column_width = ToWidth(std::ceil((std::min(digits, 255.0) * pixels + 5) / 8) * 8 / pixels);
    m_row_height = m_empty_height = kUsualHeight;
    if (!format) return;
    if (const auto width = format->Get(x::SheetFormatPr::defaultColWidth)) m_column_width = ToWidth(*width);
    m_row_height = std::clamp(format->Get(x::SheetFormatPr::defaultRowHeight).value_or(kStatedHeight), 0.0, 409.5);
    m_empty_height = m_row_height + (format->Get(x::SheetFormatPr::thickTop).value_or(false) ? kThickLine : 0) +
                     (format->Get(x::SheetFormatPr::thickBottom).value_or(false) ? kThickLine : 0);
    if (format->Get(x::SheetFormatPr::zeroHeight).value_or(false) && !m_shows_hidden) m_empty_height = 0;
  }

  double ToWidth(double digits) const { return digits > 0 ? std::min(digits, 255.0) * m_digit + kColumnPadding : 0; }

  // Columns of sound files are told once, those of hostile ones again and again.
  template <class Take>
  void VisitColumns(uint32_t end, const Take& take) const {
    // The budget is for all elements together, as one of them may name every column: after 16
    // sweeps over all columns nothing more is visited.
    uint32_t most = 16 * kMostColumns;
    const Node* columns = m_root.Child(x::el::cols);
    for (const Node* one = columns ? columns->First() : nullptr; one; one = one->Next()) {
      const uint32_t last = std::min(one->Get(x::Col::max).value_or(1), end);
      for (uint32_t column = std::max(one->Get(x::Col::min).value_or(1), 1u); column <= last && most; ++column, --most)
        take(column, *one);
    }
  }

  void ReadColumnFormats() {
    VisitColumns(kMostColumns, [this](uint32_t column, const Node& one) {
      const uint32_t format = one.Get(x::Col::style).value_or(0);
      // Once an element hides a column, no later one shows it again.
      if (!m_shows_hidden && one.Get(x::Col::hidden).value_or(false)) m_hidden_columns.insert(column);
      if (!format || !m_styles.GetFormat(format).ShowsCell()) return;
      // Columns count from 1, so the list needs column + 1 places; it never shrinks when a lower
      // column comes later.
      m_grid.m_column_formats.resize(std::max<size_t>(m_grid.m_column_formats.size(), column + 1));
      m_grid.m_column_formats[column] = format;
      m_grid.m_has_column_formats = true;
    });
  }

  bool IsSeen(const Cell& cell) const {
    if (m_hidden_columns.contains(cell.column)) return false;
    if (!cell.IsEmpty()) return true;
    const CellLook& look = m_styles.GetFormat(cell.format);
    // Empty cells count if their look shows, or if they may lend their room to text centred over a
    // selection.
    return look.ShowsCell() || (look.alignment && look.alignment->across == CellAlignment::Across::selection);
  }

  void FindEnd() {
    for (const SheetRow& row : m_sheet.GetRows()) {
      if (row.is_hidden) continue;
      const std::span<const Cell> cells = m_sheet.GetCells(row);
      const auto last = std::find_if(cells.rbegin(), cells.rend(), [this](const Cell& cell) { return IsSeen(cell); });
      if (last != cells.rend()) Include({row.number, last->column});
    }
    for (const CellRange& range : m_merged.GetRanges()) {
      // A range up to the very last column or row stands for whole rows or columns and must not
      // stretch the grid that far.
      if (range.last.column < kMostColumns) Include({0, range.last.column});
      if (range.last.row < kMostRows) Include({range.last.row, 0});
    }
    for (const SheetTable& table : m_tables)
      Include({table.range.last.row < kMostRows ? table.range.last.row : 0, table.range.last.column});
  }
  void Include(CellPlace place) { m_end = {std::max(m_end.row, place.row), std::max(m_end.column, place.column)}; }

  void SetColumns() {
    std::vector<Unit> widths(m_end.column + 1, Layout::ToUnits({m_column_width}));
    VisitColumns(m_end.column, [&](uint32_t column, const Node& one) {
      const bool is_hidden = m_hidden_columns.contains(column);
      if (const auto width = one.Get(x::Col::width)) widths[column] = Layout::ToUnits({ToWidth(*width)});
      if (is_hidden) widths[column] = 0;
    });
    for (uint32_t column = 1; column <= m_end.column; ++column) AddColumn(widths[column]);
  }
  void AddColumn(Unit width) { m_grid.m_lefts.push_back(m_grid.m_lefts.back() + width); }

  // Text that is centred over several cells stands in the first one; the others are empty.
  void SpanSelections() {
    const auto is_centered = [this](const Cell& cell) {
      const auto& alignment = m_styles.GetFormat(cell.format).alignment;
      return alignment && alignment->across == CellAlignment::Across::selection;
    };
    for (const SheetRow& row : m_sheet.GetRows()) {
      const std::span<const Cell> cells = m_sheet.GetCells(row);
      for (size_t i = 0; i < cells.size(); ++i) {
        if (cells[i].IsEmpty() || !is_centered(cells[i])) continue;
        // Takes in neighbours without a gap that are empty and centred the same way: text in B2
        // with such cells in C2 and D2 gives the range B2:D2.
        size_t last = i;
        while (last + 1 < cells.size() && cells[last + 1].column == cells[last].column + 1 &&
               cells[last + 1].IsEmpty() && is_centered(cells[last + 1]))
          ++last;
        if (last > i) m_merged.Add({{row.number, cells[i].column}, {row.number, cells[last].column}});
        i = last;
      }
    }
    // Add puts ranges at the end, but MergedRow needs them by first row.
    m_merged.Sort();
  }

  void SetRows() {
    const Unit empty = Layout::ToUnits({m_empty_height});
    MergedRow merged(m_merged);
    m_grid.m_tops.reserve(m_end.row + 2);
    for (const SheetRow& row : m_sheet.GetRows()) {
      if (row.number > m_end.row) break;
      while (m_grid.CountRows() + 1 < row.number) AddRow(empty);
      merged.GoTo(row.number);
      // A hidden row keeps its place with height 0, so that the edges still match the row numbers.
      AddRow(row.is_hidden ? 0 : MeasureRow(row, merged));
    }
    while (m_grid.CountRows() < m_end.row) AddRow(empty);
  }
  void AddRow(Unit height) { m_grid.m_tops.push_back(m_grid.m_tops.back() + height); }

  Unit MeasureRow(const SheetRow& row, const MergedRow& merged) {
    // What programs have measured is the height of the tags.
    const bool is_stated = row.height && (row.has_own_height || (row.has_descent && !m_is_template));
    Unit height = Layout::ToUnits({is_stated ? *row.height : m_row_height});
    // A chosen height is final; a measured one can still grow with wrapped text below.
    if (row.height && row.has_own_height) return height;
    for (const Cell& cell : m_sheet.GetCells(row)) {
      if (cell.column > m_grid.CountColumns()) break;
      const CellRange* range = merged.Find(cell.column);
      if (range && range->first.row != range->last.row) continue;
      const CellLook& look = m_grid.GetLook(row.number, cell);
      const bool is_turned = look.alignment && look.alignment->rotation > 0;
      // Cells merged over several columns aren't measured, as the width of one column isn't
      // theirs; they count at most with a line of their font.
      const bool is_measured = (IsWrapped(look) || is_turned) && !range && !cell.text.empty() && !m_is_template;
      if (is_measured && !(is_stated && is_turned))
        height = std::max(height, std::min(MeasureCell({row.number, cell.column}, cell, look), kHighestRow));
      else if (!is_stated)
        height = std::max(height, Layout::ToUnits({*look.text.size * kLineOfFont}));
    }
    if (!is_stated) height += Layout::ToUnits({kThickLine * (row.has_thick_top + row.has_thick_bottom)});
    return height;
  }

  Unit MeasureCell(CellPlace place, const Cell& cell, const CellLook& look) {
    constexpr Unit kAboveAndBelow = 80;
    // A hidden or very narrow column would otherwise give a room of 0 or less.
    const Unit room = std::max(m_grid.GetWidth(cell.column) - 2 * kCellPadding, 1);
    if (!IsWrapped(look)) {
      const double angle = GetSlope(*look.alignment);
      const Unit width = m_texts.MeasureWidth(m_sheet, place, cell, look);
      // The height of a turned box: at 90 degrees it is the width of the text, at 30 degrees half
      // the width and 0.87 of the line height.
      return static_cast<Unit>(width * std::sin(angle) + m_texts.GetLineHeight(look) * std::cos(angle)) +
             kAboveAndBelow;
    }
    // The height of a single line is known without laying it out. A line break would make more
    // lines, so such text is measured.
    if (m_texts.SurelyFits(cell.text, look, room) && !cell.text.Contains('\n'))
      return Layout::ToUnits({*look.text.size * kLineOfFont});
    return m_texts.MeasureHeight(m_sheet, place, cell, look, room) + kAboveAndBelow;
  }
  static double GetSlope(const CellAlignment& alignment) {
    // Angles above 90 count from there in the other direction: 135 gives 45 degrees, which needs
    // as much height as 45 itself.
    const uint32_t degrees = alignment.rotation > 90 ? alignment.rotation - 90 : alignment.rotation;
    return degrees * std::numbers::pi / 180;
  }

  void FindLongTexts() {
    MergedRow merged(m_merged);
    for (const SheetRow& row : m_sheet.GetRows()) {
      if (row.number > m_grid.CountRows()) break;
      if (row.is_hidden) continue;
      merged.GoTo(row.number);
      for (const Cell& cell : m_sheet.GetCells(row)) {
        if (cell.kind != ValueKind::text || cell.text.empty() || merged.Find(cell.column)) continue;
        if (cell.column > m_end.column || m_grid.GetWidth(cell.column) == 0) continue;
        const CellLook& look = m_grid.GetLook(row.number, cell);
        const bool is_flat = !look.alignment || (look.alignment->rotation == 0 && !look.alignment->shrinks);
        const Unit room = m_grid.GetWidth(cell.column) - 2 * kCellPadding;
        if (IsWrapped(look) || !is_flat || m_texts.SurelyFits(cell.text, look, room)) continue;
        AddLongText(row, cell, look, room, merged);
      }
    }
  }

  // It runs on over empty cells, and over the last column into new ones. What can't needn't be measured.
  void AddLongText(const SheetRow& row, const Cell& cell, const CellLook& look, Unit room, const MergedRow& merged) {
    const Layout::Justification side = m_texts.FindSide(cell, look, m_sheet.right_to_left);
    const bool is_middle = side == Layout::Justification::center;
    // Tells whether the text grows towards lower columns, which a sheet from right to left turns
    // round. For centred text is_middle decides first.
    const bool is_at_end = (side == Layout::Justification::end) != m_sheet.right_to_left;
    LongText text{{row.number, cell.column}, 0, 0, cell.column, cell.column};
    const std::span<const Cell> cells = m_sheet.GetCells(row);
    // A column is free if it has no cell or an empty one and no merged range crosses it in this
    // row.
    const auto is_free = [&](uint32_t column) {
      const auto found = std::ranges::lower_bound(cells, column, {}, &Cell::column);
      return (found == cells.end() || found->column != column || found->IsEmpty()) && !merged.Find(column);
    };
    const bool has_room_before = (is_middle || is_at_end) && cell.column > 1 && is_free(cell.column - 1);
    const bool has_room_after = (is_middle || !is_at_end) && is_free(cell.column + 1);
    // With no free neighbour on the side it grows to, the text can't run on, so it is listed
    // unmeasured with its own column alone.
    if (!has_room_before && !has_room_after) return m_grid.m_long_texts.push_back(text);
    const bool has_parts = side == Layout::Justification::start && HasParts(text.place, cell, look);
    const Unit width =
        has_parts ? MeasureParts(cell, look, text) : m_texts.MeasureWidth(m_sheet, text.place, cell, look);
    const Unit excess = width - room;
    if (excess <= 0) return;
    // A text of 1,000 units in a room of 400 has 600 too many: centred, 300 go to each side; at
    // the end, 600 go before; else 600 go after.
    const Unit before = is_middle ? excess / 2 : is_at_end ? excess : 0, after = excess - before;
    // Whole columns are taken, so left may become more than before; a taken column or the first
    // one stops it.
    while (text.left < before && text.first_column > 1 && is_free(text.first_column - 1))
      text.left += m_grid.GetWidth(--text.first_column);
    while (text.right < after && text.last_column < kMostColumns && is_free(text.last_column + 1)) {
      if (text.last_column == m_grid.CountColumns()) {
        // New columns without a width would never bring the end nearer.
        if (m_column_width <= 0) break;
        AddColumn(Layout::ToUnits({m_column_width}));
      }
      text.right += m_grid.GetWidth(++text.last_column);
    }
    m_grid.m_long_texts.push_back(text);
  }

  // Only text whose letters stand one behind the other, whatever comes before them
  bool HasParts(CellPlace place, const Cell& cell, const CellLook& look) const {
    const auto is_plain = [](char letter) { return letter >= ' ' && letter < 0x7F; };
    // The widths of parts are summed up, so the text must be more than 1,024 plain letters in one
    // look, without an indent or a format of its own.
    return cell.text.size() > 2 * kPartOfText && !m_sheet.right_to_left && !m_sheet.FindPieces(place) &&
           !(look.alignment && look.alignment->indent) && std::ranges::all_of(cell.text, is_plain) &&
           !m_texts.Show(cell, look).is_formatted;
  }

  Unit MeasureParts(const Cell& cell, const CellLook& look, LongText& text) {
    Cell part = cell;
    Unit width = 0;
    // 1,300 letters without blanks give parts that end at 512, 1,024 and 1,300. Each is stored
    // with the width of everything up to its end, not just its own.
    for (uint32_t begin = 0, end = 0; begin < cell.text.size(); begin = end) {
      end = std::min(begin + kPartOfText, cell.text.size());
      while (end < cell.text.size() && cell.text[end - 1] == ' ') ++end;  // blanks at the end have no width
      part.text = cell.text.SubView(static_cast<int32_t>(begin), end - begin);
      width += m_texts.MeasureWidth(m_sheet, text.place, part, look);
      text.parts.push_back({end, width});
    }
    return width;
  }

  CellStyles& m_styles;
  const Sheet& m_sheet;
  const std::vector<SheetTable>& m_tables;
  const Node& m_root;
  MergedCells& m_merged;
  CellTexts& m_texts;
  const bool m_shows_hidden, m_is_template;
  Grid& m_grid;
  double m_digit = 0, m_column_width = 0;       // points
  double m_row_height = 0, m_empty_height = 0;  // the latter of rows that the file leaves out
  std::set<uint32_t> m_hidden_columns;
  CellPlace m_end;
};

Grid::Grid(Workbook& workbook, const Worksheet& sheet, SheetLooks& looks, MergedCells& merged, CellTexts& texts,
           CellPlace least_end, bool is_template)
    : m_looks(looks) {
  GridBuilder(workbook, sheet, merged, texts, least_end, is_template, *this).Build();
}

// Adds columns and rows behind the last ones to cover both ends. Steps of the usual size may go
// past the end: from 500 by 100 to reach 720 adds 600, 700 and 800, while exactly adds one edge at
// 720. The number of edges is limited, so a far end may not be reached.
void Grid::Reach(int64_t right, int64_t bottom, bool exactly) {
  const auto grow = [exactly](std::vector<int64_t>& edges, int64_t end, Unit step, uint32_t most) {
    const size_t most_edges = size_t{most} + 2;
    if (exactly || step <= 0) {
      if (edges.back() < end && edges.size() < most_edges) edges.push_back(end);
      return;
    }
    while (edges.back() < end && edges.size() < most_edges) edges.push_back(edges.back() + step);
  };
  grow(m_lefts, right, m_usual.x, kMostColumns);
  grow(m_tops, bottom, m_usual.y, kMostRows);
}

}  // namespace qox::Sheets
