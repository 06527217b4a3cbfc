/*
 * Collects from a sheet's XML and from the names of its workbook how the sheet is to be printed:
 * paper, margins, scale, breaks, printed area and titles. ReadSheetSetup starts with defaults and
 * lets each element that is there replace its part, so a sheet without any of them still gets a
 * usable setup. Lengths end up in layout units, and rows and columns are counted from 1, as in the
 * grid. Area and titles come last and from defined names, which may hold plain ranges or formulas.
 */
#include "ooxml/sheet/grid/SheetSetup.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/x.h"
#include "ooxml/sheet/book/BookFormulas.h"

namespace qox::Sheets {

namespace {

namespace x = XML::x;
namespace tok = XML::tok;
using Layout::Direction;
using Layout::Unit;
using Layout::Vec;
using XML::Node;

constexpr double kPointsPerInch = 72, kMillimetresPerInch = 25.4;

Unit FromInches(double inches) { return Layout::ToUnits({inches * kPointsPerInch}); }

struct Paper {
  float width, height;
  bool is_metric = false;  // millimetres, else inches
};
// The position is the number in the file, so a line added or lost in the middle would shift all
// later sizes. Empty entries keep the place of numbers without a size; ReadPaper knows them by
// their width of 0.
constexpr Paper kPapers[] = {  // by their numbers
    {},
    {8.5, 11},
    {8.5, 11},
    {11, 17},
    {17, 11},
    {8.5, 14},
    {5.5, 8.5},
    {7.25, 10.5},
    {297, 420, true},
    {210, 297, true},
    {210, 297, true},
    {148, 210, true},
    {250, 353, true},
    {176, 250, true},
    {8.5, 13},
    {215, 275, true},
    {10, 14},
    {11, 17},
    {8.5, 11},
    {3.875, 8.875},
    {4.125, 9.5},
    {4.5, 10.375},
    {4.75, 11},
    {5, 11.5},
    {17, 22},
    {22, 34},
    {34, 44},
    {110, 220, true},
    {162, 229, true},
    {324, 458, true},
    {229, 324, true},
    {114, 162, true},
    {114, 229, true},
    {250, 353, true},
    {176, 250, true},
    {176, 125, true},
    {110, 230, true},
    {3.875, 7.5},
    {3.625, 6.5},
    {14.875, 11},
    {8.5, 12},
    {8.5, 13},
    {250, 353, true},
    {200, 148, true},
    {9, 11},
    {10, 11},
    {15, 11},
    {220, 220, true},
    {},
    {},
    {9.275, 12},
    {9.275, 15},
    {11.69, 18},
    {236, 322, true},
    {8.275, 11},
    {210, 297, true},
    {9.275, 12},
    {227, 356, true},
    {305, 487, true},
    {8.5, 12.69},
    {210, 330, true},
    {148, 210, true},
    {182, 257, true},
    {322, 445, true},
    {174, 235, true},
    {201, 276, true},
    {420, 594, true}};
constexpr uint32_t kLetter = 1;

Vec GetSize(const Paper& paper) {
  const double unit = paper.is_metric ? kMillimetresPerInch : 1;
  return {FromInches(paper.width / unit), FromInches(paper.height / unit)};
}

// A size that only a length states needs a number beyond the table, as Office writes it then. Charts that are sheets
// have no such number.
Vec ReadPaper(const Node& setup, bool is_chart) {
  const std::optional<uint32_t> number = setup.Get(x::PageSetup::paperSize);
  const Vec letter = GetSize(kPapers[kLetter]);
  if (!number && !is_chart) return letter;
  // Past the line before, only a chart can lack a number, so it is tested first and the number
  // isn't read for it. Numbers that are empty in the table or lie beyond it go on to the stated
  // lengths.
  if (!is_chart && *number < std::size(kPapers) && kPapers[*number].width > 0) return GetSize(kPapers[*number]);
  const auto read = [&setup](auto attribute, Unit otherwise) {
    const auto length = XML::ParseValue<XML::Emu>(setup.Get(attribute).value_or(StringRef()), XML::Form::plain);
    // There are 12700 EMU to a point: 7560000 make 595.3 points, the width of A4. A side that is
    // missing, unreadable or not positive is taken from Letter, each for itself.
    const double points = length ? static_cast<double>(*length) / 12700 : 0;
    return points > 0 ? Layout::ToUnits({points}) : otherwise;
  };
  return {read(x::PageSetup::paperWidth, letter.x), read(x::PageSetup::paperHeight, letter.y)};
}

void ReadMargins(const Node* margins, SheetSetup& setup) {
  const auto read = [margins](auto attribute, double otherwise) {
    // The defaults hold only if the whole element is missing; an attribute missing from an
    // existing one counts as 0. Negative values and those from 100 inches on become 0, too.
    const double inches = margins ? margins->Get(attribute).value_or(0) : otherwise;
    return FromInches(inches >= 0 && inches < 100 ? inches : 0);
  };
  setup.margins[Direction::left] = read(x::PageMargins::left, 0.7);
  setup.margins[Direction::right] = read(x::PageMargins::right, 0.7);
  setup.margins[Direction::up] = read(x::PageMargins::top, 0.75);
  setup.margins[Direction::down] = read(x::PageMargins::bottom, 0.75);
  setup.header_distance = read(x::PageMargins::header, 0.3);
  setup.footer_distance = read(x::PageMargins::footer, 0.3);
}

std::vector<uint32_t> ReadBreaks(const Node* breaks) {
  std::vector<uint32_t> first;
  for (const Node* one = breaks ? breaks->First() : nullptr; one; one = one->Next())
    if (const auto last = one->Get(x::Break::id); last && *last < kMostRows) first.push_back(*last + 1);
  // Cut walks through the breaks once and relies on this order and on each being there once.
  std::ranges::sort(first);
  first.erase(std::ranges::unique(first).begin(), first.end());
  return first;
}

// "Data!$A$1:$C$9,Data!$E$1:$F$2": all that lies between them is printed, too.
std::vector<CellRange> ParseRanges(StringRef text) {
  std::vector<CellRange> ranges;
  bool is_quoted = false;
  uint32_t begin = 0;
  // Goes one step beyond the text, so that its end closes the last range as a comma does the
  // others.
  for (uint32_t i = 0; i <= text.size(); ++i) {
    // Commas and exclamation marks in a quoted sheet name don't count. A doubled quote within such
    // a name switches twice and so changes nothing.
    if (i < text.size() && text[i] == '\'') is_quoted = !is_quoted;
    // The range begins behind the sheet name: in the example above at 5, and the comma at 14 ends
    // it, which leaves $A$1:$C$9.
    if (i < text.size() && text[i] == '!' && !is_quoted) begin = i + 1;
    if (i < text.size() && (text[i] != ',' || is_quoted)) continue;
    if (const auto range = ParseRange(text.SubView(static_cast<int32_t>(begin), i - begin))) ranges.push_back(*range);
    begin = i + 1;
  }
  return ranges;
}

// A formula such as OFFSET(Data!$A$1,0,0,COUNTA(Data!$A:$A),3) tells where the data end.
std::vector<CellRange> FindRanges(Workbook& workbook, const Worksheet& sheet, StringRef name) {
  const StringRef text = workbook.FindOwnName(*sheet.entry, name);
  std::vector<CellRange> ranges = ParseRanges(text);
  // The formula is worked out only if no piece of the text is a range by itself. Of the areas it
  // finds, those on other sheets are dropped.
  if (!ranges.empty() || text.empty()) return ranges;
  for (const Calc::Area& area : Calc::Formula(text).FindAreas(workbook.GetFormulas(), sheet.values.get(), {1, 1}))
    if (area.sheet == sheet.values.get())
      ranges.push_back({{area.first.row, area.first.column}, {area.last.row, area.last.column}});
  return ranges;
}

void ReadNames(Workbook& workbook, const Worksheet& sheet, SheetSetup& setup) {
  for (const CellRange& range : FindRanges(workbook, sheet, "_xlnm.Print_Area")) {
    CellRange& area = setup.area ? *setup.area : setup.area.emplace(range);
    // Grows to the smallest rectangle around all ranges: A1:C9 and E1:F2 give A1:F9.
    area = {{std::min(area.first.row, range.first.row), std::min(area.first.column, range.first.column)},
            {std::max(area.last.row, range.last.row), std::max(area.last.column, range.last.column)}};
  }
  for (const CellRange& range : FindRanges(workbook, sheet, "_xlnm.Print_Titles")) {
    // A range across all columns means rows that come again; any other is taken as columns. A name
    // with one of each sets both, and of two of the same kind the later one wins.
    const bool are_rows = range.last.column == kMostColumns && range.first.column == 1;
    if (are_rows)
      setup.titles.first.row = range.first.row, setup.titles.last.row = range.last.row;
    else
      setup.titles.first.column = range.first.column, setup.titles.last.column = range.last.column;
  }
}

}  // namespace

SheetSetup ReadSheetSetup(Workbook& workbook, const Worksheet& sheet) {
  SheetSetup setup;
  const Node& root = *sheet.root;
  if (workbook.GetOptions().has_sheet_margins) ReadMargins(root.Child(x::el::pageMargins), setup);
  setup.paper = GetSize(kPapers[kLetter]);
  const bool is_chart = root.GetName() == x::el::chartsheet;
  if (const Node* page = root.Child(x::el::pageSetup)) {
    setup.paper = ReadPaper(*page, is_chart);
    const auto orientation = page->Get(x::PageSetup::orientation);
    const bool is_wide = setup.paper.x > setup.paper.y;
    // Some papers in the table are wide already, such as 17 by 11 inches, so sides are swapped
    // only if they contradict the orientation. Without one the paper stays as it is.
    if ((orientation == tok::landscape && !is_wide) || (orientation == tok::portrait && is_wide))
      std::swap(setup.paper.x, setup.paper.y);
    // A missing count means one page, while a written 0 stays 0, which CutPages takes as no limit
    // in that direction.
    setup.pages_across = page->Get(x::PageSetup::fitToWidth).value_or(1);
    setup.pages_down = page->Get(x::PageSetup::fitToHeight).value_or(1);
    // A scale of 0 or none keeps the default; CutPages brings the others into 10 to 400 percent.
    if (const uint32_t scale = page->Get(x::PageSetup::scale).value_or(0)) setup.scale = scale;
    setup.goes_across_first = page->Get(x::PageSetup::pageOrder) == tok::overThenDown;
  }
  const Node* fit = Descend(&root, x::el::sheetPr, x::el::pageSetUpPr);
  // A chart sheet is fitted to its pages whatever the file says.
  setup.fits_pages = is_chart || (fit && fit->Get(x::PageSetUpPr::fitToPage).value_or(false));
  if (const Node* print = root.Child(x::el::printOptions)) {
    setup.is_centered_across = print->Get(x::PrintOptions::horizontalCentered).value_or(false);
    setup.is_centered_down = print->Get(x::PrintOptions::verticalCentered).value_or(false);
    setup.has_headings = print->Get(x::PrintOptions::headings).value_or(false);
    setup.has_gridlines = print->Get(x::PrintOptions::gridLines).value_or(false);
  }
  // The option can only add gridlines, not take away those that the sheet asks for.
  setup.has_gridlines |= workbook.GetOptions().shows_gridlines;
  setup.row_breaks = ReadBreaks(root.Child(x::el::rowBreaks));
  setup.column_breaks = ReadBreaks(root.Child(x::el::colBreaks));
  ReadNames(workbook, sheet, setup);
  return setup;
}

}  // namespace qox::Sheets
