// Hidden rows and columns are no part of the table, so that merged cells show what is left of them. Places without
// anything to see share one wide cell, and rows of them one high row.
#include "ooxml/sheet/pages/PageTable.h"

#include "ooxml/sheet/pages/CellContent.h"

namespace qox::Sheets {

namespace {

using Layout::Area;
using Layout::Border;
using Layout::Direction;
using Layout::Unit;
using Layout::Vec;

constexpr Border kGridline{.thickness = 20, .color = 0xFF000000, .kind = Layout::LineKind::dots};
constexpr uint32_t kGray = 0xFF808080;
// Stands for a place without a stored cell that still has figures to show.
constexpr Cell kNoCell;

// Hidden rows and columns get no slot, so indexes have no gaps where numbers do. A band of rows 3
// to 6 with row 4 hidden gives the numbers 3, 5, 6, each with begin 0 and end 3 if it comes first.
struct Slot {  // a row or a column of the table
  uint32_t number;
  size_t begin, end;  // of its band, among the slots
};

template <class IsSeen>
std::vector<Slot> FindSlots(const std::vector<PageBand>& bands, const IsSeen& is_seen) {
  std::vector<Slot> slots;
  for (const PageBand& band : bands) {
    const size_t begin = slots.size();
    for (uint32_t number = band.first; number <= band.last; ++number)
      if (is_seen(number)) slots.push_back({number, begin, 0});
    // The end is known only once the whole band has been gone through.
    for (size_t i = begin; i < slots.size(); ++i) slots[i].end = slots.size();
  }
  return slots;
}

// How many slots of the band a range has that begins with this one or before
size_t CountSlots(const std::vector<Slot>& slots, size_t first, uint32_t last_number) {
  // Searches only up to the end of the band, since numbers are sure to rise only within one. For
  // slots 3, 5, 6 from the first on, a last number of 5 gives 2, 4 gives 1, and 100 gives 3.
  const auto begin = slots.begin() + static_cast<ptrdiff_t>(first);
  const auto end = slots.begin() + static_cast<ptrdiff_t>(slots[first].end);
  return static_cast<size_t>(std::ranges::upper_bound(begin, end, last_number, {}, &Slot::number) - begin);
}

// Goes through the visible rows from top to bottom and through their slots from left to right,
// adding one table cell for each place or run of empty places. What cells from above take up is
// kept in m_covered, so rows can't be built out of order or on their own.
class TableBuilder {
public:
  // The order of the members matters: the searches for slots read m_grid, and m_covered takes its
  // length from m_columns.
  TableBuilder(const PageSource& source, const std::vector<PageBand>& rows, const std::vector<PageBand>& columns,
               Layout::Table& table)
      : m_source(source),
        m_grid(source.grid),
        m_table(table),
        m_rows(FindSlots(rows, [this](uint32_t row) { return m_grid.GetHeight(row) > 0; })),
        m_columns(FindSlots(columns, [this](uint32_t column) { return m_grid.GetWidth(column) > 0; })),
        m_merged(source.merged),
        m_covered(m_columns.size()) {
    // A width in the options goes before the sheet's own setting, and gives gray lines instead of
    // dotted ones.
    const double width = source.workbook.GetOptions().cell_border;
    if (width > 0)
      m_gridline = {.thickness = Layout::ToUnits({width}), .color = kGray};
    else if (source.setup.has_gridlines)
      m_gridline = kGridline;
  }

  Vec Build() {
    Vec size;
    m_table.right_to_left = m_source.sheet.right_to_left;
    for (const Slot& column : m_columns) {
      const Unit width = m_grid.GetWidth(column.number);
      m_table.widths.push_back({Layout::ColumnWidth::fixed, Layout::ToPoints(width)});
      size.x += width;
    }
    // Without visible columns no rows are made, and the height stays 0.
    for (size_t row = 0; row < m_rows.size() && !m_columns.empty();) {
      // Must come before CountEmptyRows and AddCells, as both ask m_merged about the current row.
      m_merged.GoTo(m_rows[row].number);
      const size_t count = CountEmptyRows(row);
      auto& made = m_table.Add<Layout::TableRow>();
      made.is_exact = true;
      made.height = 0;
      // Joined rows become one table row with their total height, so three empty rows of 300 make
      // one of 900. A count of 0 means that the row has something to see and is built alone.
      for (size_t i = row; i < row + std::max<size_t>(count, 1); ++i) made.height += m_grid.GetHeight(m_rows[i].number);
      size.y += made.height;
      if (count)
        made.Add<Layout::TableCell>().SetSpans(static_cast<uint32_t>(m_columns.size()), 1);
      else
        AddCells(row, made);
      row += std::max<size_t>(count, 1);
    }
    // Known only after the rows are built, since PutLine gathers it from the cells of the first
    // one.
    m_table.before = -m_top_line / 2;  // it would push the table down
    return size;
  }

private:
  // From this one on; 0 when it has something to see.
  size_t CountEmptyRows(size_t first) {
    // Gridlines and column formats can show in any row, even in one that isn't stored. Rows that a
    // merged range reaches into stay apart, so that its row span, counted in slots, also counts
    // table rows.
    if (m_gridline.IsVisible() || m_grid.HasColumnFormats() || !m_merged.GetAll().empty()) return 0;
    const auto& stored = m_source.sheet.GetRows();
    const auto next = std::ranges::lower_bound(stored, m_rows[first].number, {}, &SheetRow::number);
    const auto& ranges = m_source.merged.GetRanges();
    const auto range =
        std::ranges::lower_bound(ranges, m_rows[first].number, {}, [](const CellRange& one) { return one.first.row; });
    // The run ends before whichever comes first: a stored row, a row that the looks name, or the
    // start of a merged range. From row 5 with row 9 stored, rows 5 to 8 are joined, less the
    // hidden ones. If nothing follows, CountSlots stops at the end of the band.
    uint32_t end = next == stored.end() ? UINT32_MAX : next->number;
    end = std::min(end, m_source.looks.FindNextRow(m_rows[first].number));
    if (range != ranges.end()) end = std::min(end, range->first.row);
    return end > m_rows[first].number ? CountSlots(m_rows, first, end - 1) : 0;
  }

  // What is looked up once for a row and then used for each of its cells. If the row isn't stored,
  // the pointer is null and there are no cells.
  struct RowInHand {
    size_t index;
    const SheetRow* stored;
    std::span<const Cell> cells;
    std::span<const LongText> long_texts;
  };

  void AddCells(size_t index, Layout::TableRow& into) {
    const uint32_t number = m_rows[index].number;
    RowInHand row{index, m_source.sheet.FindRow(number), {}, {}};
    if (row.stored) row.cells = m_source.sheet.GetCells(*row.stored);
    const auto& texts = m_grid.GetLongTexts();
    // Needs the long texts sorted by the row of their cell.
    const auto [begin, end] =
        std::ranges::equal_range(texts, number, {}, [](const LongText& text) { return text.place.row; });
    row.long_texts = {begin, end};
    for (size_t column = 0; column < m_columns.size();) {
      // A cell with a row span of 2 at index 4 sets 6 here, so its columns are skipped at index 5
      // and free again at 6. A plain cell sets index + 1, which blocks nothing below.
      if (m_covered[column] > index) {
        ++column;
        continue;
      }
      auto& cell = into.Add<Layout::TableCell>();
      const size_t count = AddCell(row, column, cell);
      // Read after AddCell, which sets the spans.
      for (size_t i = column; i < column + count; ++i) m_covered[i] = index + cell.GetRowSpan();
      column += count;
    }
  }

  const Cell* FindCell(const RowInHand& row, uint32_t column) const {
    const auto cell = std::ranges::lower_bound(row.cells, column, {}, &Cell::column);
    return cell != row.cells.end() && cell->column == column ? &*cell : nullptr;
  }

  // Null: nothing is stated for the place.
  const CellLook* FindLook(const RowInHand& row, uint32_t column, const Cell* cell) {
    const uint32_t number = m_rows[row.index].number;
    // A stored cell brings its own look; only for other places do the formats of the column and
    // the row count.
    if (cell) return &m_grid.GetLook(number, *cell);
    return m_source.looks.FindEmpty({number, column}, m_grid.GetColumnFormat(column),
                                    row.stored ? row.stored->format.value_or(0) : 0);
  }

  static const LongText* FindLongText(const RowInHand& row, uint32_t column) {
    for (const LongText& text : row.long_texts)
      if (column >= text.first_column && column <= text.last_column) return &text;
    return nullptr;
  }

  CellFigures FindFigures(CellPlace place, const CellLook* look, const Cell* cell) const {
    CellFigures figures;
    // Here look is used without a check: callers that pass a cell must pass its look as well.
    if (cell && cell->kind == ValueKind::boolean && look->is_checkbox) figures.checkbox = cell;
    const CellRules& rules = m_source.looks.GetRules();
    if (!rules.IsEmpty()) figures.effect = rules.Find(place);
    if (figures.effect && figures.effect->bar) figures.bar = &rules.GetBar(*figures.effect);
    // The fill of a rule replaces the cell's own, so a gradient or pattern beneath it is dropped.
    // Plain colours aren't figures; Draw sets them as background.
    const bool is_covered = figures.effect && figures.effect->fill;
    if (look && look->fill && (look->fill->gradient || look->fill->hatch) && !is_covered) figures.fill = &*look->fill;
    return figures;
  }

  // Returns how many columns the cell takes.
  size_t AddCell(const RowInHand& row, size_t index, Layout::TableCell& into) {
    const uint32_t column = m_columns[index].number, number = m_rows[row.index].number;
    // Merged cells come first, as they take their content from the first cell of the range and not
    // from this place.
    if (const CellRange* range = m_merged.Find(column)) return AddMerged(row, index, *range, into);
    const Cell* cell = FindCell(row, column);
    const CellLook* look = FindLook(row, column, cell);
    const LongText* text = FindLongText(row, column);
    const CellFigures figures = FindFigures({number, column}, look, cell);
    if (look) Draw(*look, *look, text, column, into);
    // Has to follow Draw, whose background it replaces. Gridlines come later still, as they fill
    // only the sides that have no line yet.
    if (figures.effect && figures.effect->fill) into.background = figures.effect->fill;
    if (m_gridline.IsVisible()) DrawGridlines(text, column, into);
    const Area area{0, 0, m_grid.GetWidth(column), m_grid.GetHeight(number)};
    if (text) {
      // A text is put once in each band it reaches: into its own column, or, if that lies outside
      // the band, into the first slot it runs over. A text in B that runs to E goes into D on a
      // page with D to F. The slot before is looked at only within the band, so index 0 is no
      // problem.
      const bool is_first = index == m_columns[index].begin || m_columns[index - 1].number < text->first_column;
      const uint32_t last = m_columns[m_columns[index].end - 1].number;
      const bool is_elsewhere =
          text->place.column < m_columns[m_columns[index].begin].number || text->place.column > last;
      const bool has_text = text->place.column == column || (is_first && is_elsewhere);
      if (has_text) PutLongText(*text, index, area.height, into);
      if (has_text) return 1;
    } else if ((cell && !cell->text.empty()) || !figures.IsEmpty()) {
      PutContent(m_source.texts, {m_source.sheet, {number, column}, cell ? *cell : kNoCell, *look, figures},
                 {area, area, false}, into);
      return 1;
    }
    // A place with lines or a fill keeps a cell of its own, while the others are joined into one
    // wide cell.
    if (m_gridline.IsVisible() || (look && look->ShowsCell())) return 1;
    const size_t count = CountEmptyColumns(row, index, text);
    into.SetSpans(static_cast<uint32_t>(count), 1);
    return count;
  }

  // Places that a text runs over are empty, too.
  size_t CountEmptyColumns(const RowInHand& row, size_t first, const LongText* text) {
    size_t next = first + 1;
    while (next < m_columns[first].end && m_covered[next] <= row.index) {
      const uint32_t column = m_columns[next].number;
      const Cell* cell = FindCell(row, column);
      // Places under different long texts, or with and without one, stay apart, since lines are
      // left out only within a single text. The count is at least 1, so AddCells always moves on.
      if ((cell && !cell->text.empty()) || m_merged.Find(column) || FindLongText(row, column) != text) break;
      const CellLook* look = FindLook(row, column, cell);
      if (look && look->ShowsCell()) break;
      ++next;
    }
    return next - first;
  }

  size_t AddMerged(const RowInHand& row, size_t index, const CellRange& range, Layout::TableCell& into) {
    // Only the visible part within the band counts, so a range that goes on to another page is cut
    // here and built again there.
    size_t columns = CountSlots(m_columns, index, range.last.column);
    for (size_t i = 1; i < columns; ++i)
      if (m_covered[index + i] > row.index) columns = i;  // ranges of damaged files may cross each other
    const size_t rows = CountSlots(m_rows, row.index, range.last.row);
    into.SetSpans(static_cast<uint32_t>(columns), static_cast<uint32_t>(rows));
    const Cell* cell = m_source.sheet.At(range.first);
    const CellPlace end{std::min(range.last.row, m_grid.CountRows()),
                        std::min(range.last.column, m_grid.CountColumns())};
    const Cell* last = m_source.sheet.At(end);
    // If the first cell isn't stored, the look is that of an empty place at the first visible
    // column.
    const CellLook* look =
        cell ? &m_grid.GetLook(range.first.row, *cell) : FindLook(row, m_columns[index].number, nullptr);
    if (look) Draw(*look, last ? m_grid.GetLook(end.row, *last) : *look, nullptr, 0, into);
    if (m_gridline.IsVisible()) DrawGridlines(nullptr, 0, into);
    const CellFigures figures = FindFigures(range.first, look, cell);
    if (figures.effect && figures.effect->fill) into.background = figures.effect->fill;
    // Spans, lines and background are set by now, so an empty range is done and needs no
    // measuring.
    if ((!cell || cell->text.empty()) && figures.IsEmpty()) return columns;
    const auto measure = [](int64_t from, int64_t to) {
      return static_cast<Unit>(std::clamp<int64_t>(to - from, -Layout::kMostUnits, Layout::kMostUnits));
    };
    const uint32_t first_column = m_columns[index].number, first_row = m_rows[row.index].number;
    const uint32_t last_column = m_columns[index + columns - 1].number, last_row = m_rows[row.index + rows - 1].number;
    const Area seen{0, 0, measure(m_grid.GetLeft(first_column), m_grid.GetLeft(last_column + 1)),
                    measure(m_grid.GetTop(first_row), m_grid.GetTop(last_row + 1))};
    // Relative to the visible part, so it may begin before it. For columns 2 to 5, each 1000 wide,
    // on a page that begins at 4, the whole is 4000 wide from -2000, and the seen part is 2000
    // wide from 0. Mirrored, the whole begins at 0.
    Area whole{measure(m_grid.GetLeft(first_column), m_grid.GetLeft(range.first.column)),
               measure(m_grid.GetTop(first_row), m_grid.GetTop(range.first.row)),
               measure(m_grid.GetLeft(range.first.column), m_grid.GetLeft(end.column + 1)),
               measure(m_grid.GetTop(range.first.row), m_grid.GetTop(end.row + 1))};
    if (m_table.right_to_left) whole.x = seen.width - whole.x - whole.width;
    PutContent(m_source.texts, {m_source.sheet, range.first, cell ? *cell : kNoCell, *look, figures},
               {whole, seen, whole != seen}, into);
    return columns;
  }

  // The part of it that lies in the band of the column
  void PutLongText(const LongText& text, size_t index, Unit height, Layout::TableCell& into) {
    // A copy, because DropUnseen may shorten its text. The place of a long text must be a stored
    // cell, as the pointer isn't checked.
    Cell cell = *m_source.sheet.At(text.place);
    const CellLook& look = m_grid.GetLook(text.place.row, cell);
    const uint32_t first = std::max(text.first_column, m_columns[m_columns[index].begin].number);
    const uint32_t last = std::min(text.last_column, m_columns[m_columns[index].end - 1].number);
    // All edges are measured from the table cell that gets the text, which need not be the cell
    // that the text belongs to.
    const int64_t from = m_grid.GetLeft(m_columns[index].number);
    const auto measure = [from](int64_t to) { return static_cast<Unit>(to - from); };
    Area whole{measure(m_grid.GetLeft(text.place.column)), 0, m_grid.GetWidth(text.place.column), height};
    const Unit begin = measure(m_grid.GetLeft(first));
    Area seen{begin, 0, measure(m_grid.GetLeft(last + 1)) - begin, height};
    if (m_table.right_to_left) {
      const Unit width = m_grid.GetWidth(m_columns[index].number);
      whole.x = width - whole.x - whole.width;
      seen.x = width - seen.x - seen.width;
    }
    DropUnseen(text, seen, cell, whole);
    // Figures are looked up for the text's own cell. Without a cell passed on, there is no
    // checkbox.
    PutContent(m_source.texts, {m_source.sheet, text.place, cell, look, FindFigures(text.place, &look, nullptr)},
               {whole, seen}, into);
  }

  // The parts that end before the page begins
  static void DropUnseen(const LongText& text, const Area& seen, Cell& cell, Area& whole) {
    const Unit unseen = seen.x - whole.x - kCellPadding;
    // Finds the first part that ends after the unseen stretch; this needs rising edges. With edges
    // 500, 1200, 2500 and 1900 unseen, the first two parts go. If none or all end before it, the
    // text stays whole.
    const auto first = std::ranges::upper_bound(text.parts, unseen, {}, &TextPart::end_edge);
    if (first == text.parts.begin() || first == text.parts.end()) return;
    const TextPart& dropped = *std::prev(first);
    cell.text = cell.text.SubView(static_cast<int32_t>(dropped.end));
    // The left edge moves by what was cut off, so that the rest of the text stays where it was,
    // and the right edge keeps its place.
    whole.x += dropped.end_edge;
    whole.width -= dropped.end_edge;
  }

  // Lines between cells that a text crosses aren't seen.
  static bool IsCrossed(const LongText* text, uint32_t column, Direction side) {
    // For a text over columns 2 to 4, the left lines of 3 and 4 and the right lines of 2 and 3 are
    // left out. Without a text the column doesn't matter, so merged cells pass 0.
    return text && ((side == Direction::left && column > text->first_column) ||
                    (side == Direction::right && column < text->last_column));
  }

  // Of merged cells, the last one has the lines on the right and below.
  void Draw(const CellLook& look, const CellLook& last, const LongText* text, uint32_t column,
            Layout::TableCell& into) {
    if (look.fill) into.background = look.fill->color;
    if (look.falling && look.falling->IsVisible()) into.falling = *look.falling;
    if (look.rising && look.rising->IsVisible()) into.rising = *look.rising;
    PutLine(look.left, Direction::left, text, column, into);
    PutLine(look.top, Direction::up, text, column, into);
    PutLine(last.right, Direction::right, text, column, into);
    PutLine(last.bottom, Direction::down, text, column, into);
  }

  void DrawGridlines(const LongText* text, uint32_t column, Layout::TableCell& into) {
    // Sides on which Draw has put a visible line keep it.
    for (const Direction side : {Direction::left, Direction::up, Direction::right, Direction::down})
      if (!into.border || !(*into.border)[side].IsVisible()) PutLine(m_gridline, side, text, column, into);
  }

  // Lines take no room from the text.
  void PutLine(const std::optional<Border>& line, Direction side, const LongText* text, uint32_t column,
               Layout::TableCell& into) {
    if (!line || !line->IsVisible() || IsCrossed(text, column, side)) return;
    into.border.Own()[side] = *line;
    // Half the line's width is taken back as negative padding: a line of 20 gives -10.
    if (side == Direction::up || side == Direction::down) into.padding[side] = -(line->GetWidth() / 2);
    // The row is added to the table before its cells are, so a first row without a next one is the
    // row being built.
    if (side == Direction::up && !m_table.First()->Next()) m_top_line = std::max(m_top_line, line->GetWidth());
  }

  const PageSource& m_source;
  const Grid& m_grid;
  Layout::Table& m_table;
  const std::vector<Slot> m_rows, m_columns;
  MergedRow m_merged;
  std::vector<size_t> m_covered;  // up to these rows, by cells that reach over several
  Border m_gridline;
  // The thickest line on top of the first row, half of which Build moves the table up by.
  Unit m_top_line = 0;
};

}  // namespace

Vec BuildPageTable(const PageSource& source, const std::vector<PageBand>& rows, const std::vector<PageBand>& columns,
                   Layout::Table& table) {
  return TableBuilder(source, rows, columns, table).Build();
}

void LoosenRows(Layout::Table& table) {
  for (Layout::Element* child = table.First(); child; child = child->Next()) {
    auto& row = *Layout::As<Layout::TableRow>(child);
    // Build made the heights exact; from here on they no longer are.
    row.is_exact = false;
    const auto is_empty = [](const Layout::TableCell& cell) {
      // A cell that reaches into rows below has to stay, or the cells there would move into other
      // columns.
      return !cell.First() && !cell.background && !cell.border && cell.GetRowSpan() == 1;
    };
    while (row.First() != row.Last() && is_empty(*Layout::As<Layout::TableCell>(row.Last()))) row.Take(*row.Last());
  }
}

}  // namespace qox::Sheets
