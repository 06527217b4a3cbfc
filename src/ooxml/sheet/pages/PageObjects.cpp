/*
 * Keeps the drawings and sparklines of a sheet in one list with their areas in sheet coordinates,
 * and draws those that cross the cells asked for. Draw puts them over a finished page table, in
 * one clipped window for each pair of a row band and a column band. PutBehindRows instead puts
 * them into extra rows of the table itself, without clipping. Both hand each item to DrawItem,
 * which turns the sheet area into a place on the canvas, mirrored for sheets that run from right
 * to left.
 */
#include "ooxml/sheet/pages/PageObjects.h"

#include "layout/elements/boxes/Box.h"
#include "ooxml/drawing/objects/CanvasBuilder.h"
#include "ooxml/values/Attempt.h"

namespace qox::Sheets {

namespace {

using Layout::Area;
using Layout::Unit;
using Layout::Vec;

// Sheet lengths have 64 bits, so they are limited before the cast, which could otherwise wrap
// around.
Unit ToUnit(int64_t length) {
  return static_cast<Unit>(std::clamp<int64_t>(length, -Layout::kMostUnits, Layout::kMostUnits));
}

// The area is that of what is seen, also of an object on its side.
Area FindOwnPlace(const OOXML::DrawingObject& object, const Area& seen) {
  // Swaps width and height around the same centre. A seen area of 100 by 40 at 0, 0 becomes 40 by
  // 100 at 30, -30; the centre is 50, 20 in both.
  if (!object.look.transformation.IsOnItsSide()) return seen;
  return {seen.x + (seen.width - seen.height) / 2, seen.y + (seen.height - seen.width) / 2, seen.height, seen.width};
}

void DrawObject(const SheetObject& object, const Area& seen, const SheetHost& host, Layout::Canvas& into) {
  // A copy, since MakeRoom gets it to adapt and it is then moved away, while the sheet's object
  // may be drawn again for another band or page.
  OOXML::DrawingObject drawing = object.drawing;
  const Area place = FindOwnPlace(drawing, seen);
  if (object.control) MakeRoom(*object.control, drawing, place);
  OOXML::DrawObject(std::move(drawing), place, host, into);
  if (!object.control) return;
  const StringRef items = object.control->items;
  // The state of a control is drawn after its shape, so that it lies on top. Without a source for
  // items the host isn't asked and the list is empty.
  DrawState(*object.control, items.empty() ? std::vector<Calc::Scalar>() : host.GetValues(items), place,
            host.GetDocument().style, into);
}

void DrawSparkline(const Sparkline& sparkline, const Area& place, const SheetHost& host, Layout::Canvas& into) {
  std::vector<double> numbers;
  // Values that aren't numbers are skipped and leave no gap: 1, a text and 3 give two points.
  for (const Calc::Scalar& value : host.GetValues(sparkline.source))
    if (const double* number = std::get_if<double>(&value)) numbers.push_back(*number);
  auto& figure = into.Add<Layout::Figure>();
  figure.matrix.m_h = place.x, figure.matrix.m_v = place.y;
  figure.size = {place.width, place.height};
  figure.shapes = DrawSparkline(*sparkline.look, numbers, figure.size);
}

}  // namespace

PageObjects::PageObjects(const SheetObjects& objects, const std::vector<Sparkline>& sparklines, const Grid& grid,
                         const MergedCells& merged)
    : m_grid(grid) {
  for (const Sparkline& sparkline : sparklines) {
    CellRange cells{sparkline.cell, sparkline.cell};
    const auto row = [](const CellRange& range) { return range.first.row; };
    // Several merged ranges can begin in one row, so their first cells are compared, too. A
    // sparkline in such a cell gets the whole merged area. The search needs the ranges sorted by
    // first row.
    for (const CellRange& range : std::ranges::equal_range(merged.GetRanges(), sparkline.cell.row, {}, row))
      if (range.first == sparkline.cell) cells = range;
    m_items.push_back({FindArea(cells), nullptr, &sparkline});
  }
  // Added after the sparklines, so objects are drawn over them.
  for (const SheetObject& object : objects.Get()) m_items.push_back({object.area, &object, nullptr});
}

// Edges beyond the grid are moved to its end: with 5 columns, a range up to column 10 ends at the
// left of column 6, which is the right edge of column 5.
SheetArea PageObjects::FindArea(const CellRange& cells) const {
  const auto find_left = [this](uint32_t column) {
    return m_grid.GetLeft(std::min(column, m_grid.CountColumns() + 1));
  };
  const auto find_top = [this](uint32_t row) { return m_grid.GetTop(std::min(row, m_grid.CountRows() + 1)); };
  const int64_t x = find_left(cells.first.column), y = find_top(cells.first.row);
  return {x, y, find_left(cells.last.column + 1) - x, find_top(cells.last.row + 1) - y};
}

bool PageObjects::IsSeenIn(const CellRange& cells) const {
  const SheetArea area = FindArea(cells);
  return std::ranges::any_of(m_items, [&area](const Item& item) { return item.area.Crosses(area); });
}

// `top` is where the canvas lies on the sheet.
void PageObjects::DrawItem(const Item& item, const SheetArea& seen, int64_t top, bool right_to_left,
                           const SheetHost& host, Layout::Canvas& into) {
  const SheetArea& area = item.area;
  // With a seen part from 100 that is 300 wide, an object at 150 that is 50 wide lies at 50, or at
  // 200 when mirrored.
  const int64_t left = right_to_left ? seen.x + seen.width - area.x - area.width : area.x - seen.x;
  const Area place{ToUnit(left), ToUnit(area.y - top), ToUnit(area.width), ToUnit(area.height)};
  OOXML::Attempt(host.GetInfo(), into, "A drawing is left out", [&] {
    if (item.object)
      DrawObject(*item.object, place, host, into);
    else
      DrawSparkline(*item.sparkline, place, host, into);
  });
}

void PageObjects::Draw(const SheetHost& host, const std::vector<PageBand>& rows, const std::vector<PageBand>& columns,
                       Vec size, bool right_to_left, Layout::ContentNode& into) const {
  if (m_items.empty()) return;
  auto& layer = into.Add<Layout::Canvas>(Vec{});
  int64_t top = 0;
  for (const PageBand& row : rows) {
    int64_t left = 0, height = 0;
    for (const PageBand& column : columns) {
      const SheetArea seen = FindArea({{row.first, column.first}, {row.last, column.last}});
      auto& figure = layer.Add<Layout::Figure>();
      figure.size = {ToUnit(seen.width), ToUnit(seen.height)};
      figure.matrix.m_h = double(right_to_left ? size.x - left - seen.width : left);
      // With a table 1000 high and row bands of 400 and 600, the windows begin at -1000 and -600.
      figure.matrix.m_v = double(top - size.y);  // back up over the table
      auto& window = figure.Add<Layout::Box>();
      window.width = figure.size.x, window.height = figure.size.y;
      window.excess = Layout::Excess::is_cut;
      auto& block = window.Add<Layout::Canvas>(figure.size);
      for (const Item& item : m_items)
        if (item.area.Crosses(seen)) DrawItem(item, seen, seen.y, right_to_left, host, block);
      // The window was added before it was known whether anything falls into it, so an empty one
      // is taken out again, as is the whole layer below.
      if (!block.First()) layer.Take(figure);
      left += seen.width, height = seen.height;
    }
    // Every column band measured the same rows, so the height of the last one holds for all.
    top += height;
  }
  if (!layer.First()) into.Take(layer);
}

// Cells that reach over several rows aren't parted.
void PageObjects::PutBehindRows(const SheetHost& host, const CellRange& cells, bool right_to_left,
                                Layout::Table& table) const {
  const SheetArea all = FindArea(cells);
  const auto get_end = [](const Item& item) { return item.area.y + item.area.height; };
  std::vector<Item> items;
  std::ranges::copy_if(m_items, std::back_inserter(items), [&all](const Item& one) { return one.area.Crosses(all); });
  // Rows are passed from top to bottom, so items are taken by their lower edge. Those with equal
  // edges keep their order, and with it which one lies on top.
  std::ranges::stable_sort(items, {}, get_end);
  auto next = items.begin();
  int64_t bottom = all.y;
  uint32_t index = 0, reached = 0;  // by cells from above
  for (Layout::Element* row = table.First(); row && next != items.end(); row = row->Next()) {
    bottom += Layout::As<Layout::TableRow>(row)->height;
    for (Layout::Element* cell = Layout::AsNode(row)->First(); cell; cell = cell->Next())
      reached = std::max(reached, index + Layout::As<Layout::TableCell>(cell)->GetRowSpan());
    const bool is_last = !row->Next();
    // Waits while a cell from above still reaches further down, as a row put in between would part
    // it. The last row takes all that is left, even what ends below it.
    if ((++index < reached || get_end(*next) > bottom) && !is_last) continue;
    auto holder = std::make_unique<Layout::TableRow>();
    holder->height = 0;
    auto& canvas = holder->Add<Layout::TableCell>().Add<Layout::Canvas>(Vec{});
    // The canvas lies at the bottom of the rows so far, so places are mostly negative: an item at
    // 100 with the bottom at 200 is drawn at -100.
    for (; next != items.end() && (get_end(*next) <= bottom || is_last); ++next)
      DrawItem(*next, all, bottom, right_to_left, host, canvas);
    // The loop goes on from the row put in, so that it isn't counted in index or bottom.
    row = &table.Insert(std::move(holder), row->Next());
  }
}

}  // namespace qox::Sheets
