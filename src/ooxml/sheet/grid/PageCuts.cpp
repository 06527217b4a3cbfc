/*
 * Cuts the printed part of a sheet into bands of rows and bands of columns and makes a page of
 * each crossing. An Axis holds what either direction needs, so that Cut serves both. CutPages
 * fills the two from grid and setup, lets titles widen them, settles the scale and only then cuts:
 * the scale depends on the widened axes, and the room of a page on the scale.
 */
#include "ooxml/sheet/grid/PageCuts.h"

#include <cmath>

namespace qox::Sheets {

namespace {

using Layout::Direction;
using Layout::Unit;

constexpr int64_t kWidestPage = 14400 * 40;  // of PDF
// Added to the room of a page, so that a few units lost in rounding don't cause a break.
constexpr int64_t kTolerance = 3;

struct Band {
  uint32_t first, last;
};

// Rows or columns: both are cut in the same way.
struct Axis {
  std::function<int64_t(uint32_t)> begin;  // where one of them begins
  uint32_t first, last;                    // that are printed
  // The first ones behind each break. Cut needs them sorted and without duplicates: a second 7
  // would never match again and would hide all later breaks.
  std::vector<uint32_t> breaks;
  uint32_t first_title, last_title;  // 0: none
  Unit heading = 0;

  int64_t GetSize(uint32_t from, uint32_t to) const { return begin(to + 1) - begin(from); }

  // Breaks where no more has room. Titles come again behind their own place.
  std::vector<Band> Cut(int64_t room) const {
    std::vector<Band> bands;
    const int64_t titles = first_title ? GetSize(first_title, last_title) : 0;
    // A break right at the first one is passed over, as it would only end an empty page.
    auto next_break = std::ranges::upper_bound(breaks, first);
    uint32_t start = first;
    // Asked anew for each one, because start moves: titles take room only from bands that begin
    // behind them.
    const auto get_room = [&] {
      return room - heading - (first_title && start > last_title ? titles : 0) + kTolerance;
    };
    for (uint32_t i = first; i <= last; ++i) {
      const bool is_break = next_break != breaks.end() && *next_break == i;
      if (is_break) ++next_break;
      // One that is larger than the page still gets a band of its own, so no band is empty. A
      // break at 3 cuts 1 to 5 into 1-2 and 3-5 if both fit.
      if (i == start || (!is_break && GetSize(start, i) <= get_room())) continue;
      bands.push_back({start, i - 1});
      start = i;
    }
    if (first <= last) bands.push_back({start, last});
    return bands;
  }
};

Axis GetRows(const Grid& grid, const SheetSetup& setup) {
  const uint32_t end = grid.CountRows();
  Axis rows{[&grid](uint32_t row) { return grid.GetTop(row); }, 1, end, setup.row_breaks, 0, 0};
  if (setup.area) rows.first = setup.area->first.row, rows.last = std::min(setup.area->last.row, end);
  if (setup.titles.first.row && setup.titles.first.row <= end)
    rows.first_title = setup.titles.first.row, rows.last_title = std::min(setup.titles.last.row, end);
  if (setup.has_headings) rows.heading = grid.GetHeadingSize().y;
  return rows;
}

Axis GetColumns(const Grid& grid, const SheetSetup& setup) {
  const uint32_t end = grid.CountColumns();
  Axis columns{[&grid](uint32_t column) { return grid.GetLeft(column); }, 1, end, setup.column_breaks, 0, 0};
  if (setup.area) columns.first = setup.area->first.column, columns.last = std::min(setup.area->last.column, end);
  if (setup.titles.first.column && setup.titles.first.column <= end)
    columns.first_title = setup.titles.first.column, columns.last_title = std::min(setup.titles.last.column, end);
  if (setup.has_headings) columns.heading = grid.GetHeadingSize().x;
  return columns;
}

// A title that lies before the printed area or reaches beyond it is printed, too.
void IncludeTitles(Axis& axis) {
  if (!axis.first_title) return;
  if (axis.first > axis.last) {
    axis.first = axis.first_title;
    axis.last = axis.last_title;
    return;
  }
  // Titles 3 to 6 move the begin of an area 5 to 20 to 3. Titles 1 to 2 leave it at 5, and Cut
  // then keeps room for them from the first page on.
  if (axis.last_title >= axis.first) axis.first = std::min(axis.first, axis.first_title);
  if (axis.first_title <= axis.last) axis.last = std::max(axis.last, axis.last_title);
}

// In whole percents, never larger than life
double FitScale(const Axis& axis, int64_t room, uint32_t pages) {
  const int64_t content = axis.first <= axis.last ? axis.GetSize(axis.first, axis.last) + axis.heading : 0;
  if (!pages || content <= 0) return 100;
  // Half a percent is given away before rounding down: room 1000 for content 1500 on one page
  // makes 66.67, less 0.5, so 66.
  return std::floor(static_cast<double>(room) / static_cast<double>(content) * pages * 100 - 0.5);
}

}  // namespace

PageCuts CutPages(const Grid& grid, const SheetSetup& setup, bool has_paper, bool cuts_large_sheets) {
  Axis rows = GetRows(grid, setup), columns = GetColumns(grid, setup);
  IncludeTitles(rows);
  IncludeTitles(columns);
  PageCuts cuts;
  std::vector<Band> down, across;
  const int64_t beside = setup.margins[Direction::left] + setup.margins[Direction::right];
  if (has_paper) {
    const int64_t width = setup.paper.x - beside;
    const int64_t height = setup.paper.y - setup.margins[Direction::up] - setup.margins[Direction::down];
    double percent = setup.scale;
    if (setup.fits_pages) {
      // Breaks from the file could make more pages than asked for. A count of 0 sets no limit and
      // keeps them.
      if (setup.pages_across) columns.breaks.clear();
      if (setup.pages_down) rows.breaks.clear();
      percent =
          std::min({FitScale(columns, width, setup.pages_across), FitScale(rows, height, setup.pages_down), 100.0});
    }
    cuts.scale = std::clamp(percent, 10.0, 400.0) / 100;
    const auto unscale = [&cuts](int64_t length) {
      // The grid isn't scaled, so the room is: 20000 units at half scale hold 40000. Margins wider
      // than the paper still leave 1.
      return std::max(static_cast<int64_t>(static_cast<double>(length) / cuts.scale), int64_t{1});
    };
    down = rows.Cut(unscale(height));
    // Digits differ a bit from font to font and from printer to printer. Columns that just filled the page still do.
    constexpr int kFreedom = 200;
    across = columns.Cut(unscale(width + width / kFreedom));
  } else {
    rows.breaks.clear();
    columns.breaks.clear();
    rows.heading = 0;
    const bool is_high = rows.first <= rows.last && rows.GetSize(rows.first, rows.last) > kHighestSheet;
    // A height of 400000 stays whole; 420000 exceeds the limit of 414720 and is cut into parts of
    // at most about 138240. Half of the largest number means no limit, and adding the tolerance
    // can't overflow it.
    down = rows.Cut(is_high && cuts_large_sheets ? kPartOfSheet : INT64_MAX / 2);
    across = columns.Cut(cuts_large_sheets ? kWidestPage - beside : INT64_MAX / 2);
  }
  const auto add = [&cuts](Band row, Band column) {
    cuts.pages.push_back({{row.first, column.first}, {row.last, column.last}});
  };
  if (setup.goes_across_first) {
    for (const Band row : down)
      for (const Band column : across) add(row, column);
  } else {
    for (const Band column : across)
      for (const Band row : down) add(row, column);
  }
  return cuts;
}

}  // namespace qox::Sheets
