/*
 * Lays out rows of formulas as grids, for matrices and for equations that are aligned with each
 * other. Both ways end in MakeGrid, which gives all rows the same number of cells and reads the
 * distance of the rows. A matrix takes its columns and their gap from its properties. Equations
 * are first cut at their alignment points, and the pieces become columns that alternate between
 * end and begin, so that they meet at the points.
 */
#include "ooxml/word/math/MathGrid.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "ooxml/word/math/MathProperties.h"

namespace qox::OOXML {

namespace {

namespace m = XML::m;
namespace tok = XML::tok;
using Layout::Alignment;
using math::Row;
using XML::Node;

constexpr size_t kMostColumns = 64;
constexpr double kWidestGap = 50;  // in font sizes

Alignment GetDown(const Node* properties) {
  const auto place = GetMathToken(properties, m::el::baseJc);
  if (place == tok::top) return Alignment::begin;
  return place == tok::bottom || place == tok::bot ? Alignment::end : Alignment::middle;
}

// The rules are: single, one and a half, double, exactly in twentieths of a point, in half font sizes.
double GetDistance(const Node* properties, XML::Name rule_name, XML::Name name, double single, double font_size) {
  // The result is in font sizes. With a single distance of 1.2, rule 1 gives 1.8. Rule 3 with the
  // value 240 is 12 points, which is 1 at a font size of 12; rule 4 with the value 3 gives 1.5.
  // Without a value, rules 3 and 4 give 0.
  const Node *rule = Descend(properties, rule_name), *distance = Descend(properties, name);
  const double value = distance ? distance->Get(m::UnSignedInteger::val).value_or(0) : 0;
  switch (rule ? rule->Get(m::SpacingRule::val).value_or(0) : 0) {
    case 1:
      return single * 1.5;
    case 2:
      return single * 2;
    case 3:
      return std::min(value * 0.05 / std::max(font_size, 1.0), kWidestGap);
    case 4:
      return std::min(value * 0.5, kWidestGap);
    default:
      return single;
  }
}

std::vector<Alignment> ReadColumns(const Node* properties) {
  std::vector<Alignment> columns;
  const Node* list = Descend(properties, m::el::mcs);
  if (!list) return columns;
  for (XML::Walk walk(*list); const Node* column = walk.Next();) {
    const Node* own = column->Child(m::el::mcPr);
    const Node* count = Descend(own, m::el::count);
    const auto place = GetMathToken(own, m::el::mcJc);
    const int32_t more = count ? count->Get(m::Integer255::val).value_or(1) : 1;
    // One entry can stand for several columns: a count of 3 adds three with the same alignment. A
    // negative count adds none, so the list never shrinks here.
    columns.resize(std::min(kMostColumns, columns.size() + static_cast<size_t>(std::max(more, 0))),
                   place == tok::left    ? Alignment::begin
                   : place == tok::right ? Alignment::end
                                         : Alignment::middle);
  }
  return columns;
}

// Rows with too few cells get empty ones.
math::Grid MakeGrid(std::vector<std::vector<Row>> rows, std::vector<Alignment> columns, const Node* properties,
                    double font_size) {
  // The longest row can ask for more columns than the properties state; the additional ones are in
  // the middle.
  size_t count = columns.size();
  for (const auto& row : rows) count = std::max(count, std::min(row.size(), kMostColumns));
  columns.resize(count, Alignment::middle);
  math::Grid grid{{}, std::move(columns)};
  for (auto& row : rows) {
    // The cells are one flat list, so each row needs exactly `count` of them. Cells beyond the
    // limit are cut off.
    row.resize(count);
    std::ranges::move(row, std::back_inserter(grid.cells));
  }
  grid.down = GetDown(properties);
  grid.row_ems = GetDistance(properties, m::el::rSpRule, m::el::rSp, 1.2, font_size);
  return grid;
}

// At every second alignment point the rows have a gap, at the others they are joined.
std::vector<Row> SplitAtPoints(Row row) {
  std::vector<Row> cells(1);
  for (math::Part& part : row) {
    const auto* text = std::get_if<math::Text>(&part.what);
    if (!text || text->text != kAlignmentPoint) {
      cells.back().push_back(std::move(part));
      continue;
    }
    // For a&=b&c&=d the first point finds one cell and joins a to =b. The second finds two and
    // puts a gap behind =b, and the third joins c to =d.
    const bool has_gap = cells.size() % 2 == 0;
    if (has_gap) cells.back().push_back({part.style, math::Space{1}});
    cells.emplace_back();
    if (!has_gap) cells.back().push_back({part.style, math::Space()});  // so that an operator keeps its space
  }
  return cells;
}

}  // namespace

math::Grid MakeMatrix(std::vector<std::vector<Row>> rows, const Node* properties, double font_size) {
  math::Grid grid = MakeGrid(std::move(rows), ReadColumns(properties), properties, font_size);
  grid.column_ems = GetDistance(properties, m::el::cGpRule, m::el::cGp, 1, font_size);
  return grid;
}

math::Grid MakeEquations(std::vector<Row> rows, const Node* properties, double font_size) {
  std::vector<std::vector<Row>> cells;
  size_t most = 1;
  for (Row& row : rows) {
    cells.push_back(SplitAtPoints(std::move(row)));
    most = std::max(most, cells.back().size());
  }
  // Without any alignment point there is one column, in the middle. Otherwise the even columns,
  // counted from 0, end where the odd ones begin.
  std::vector<Alignment> columns(std::min(most, kMostColumns), most > 1 ? Alignment::end : Alignment::middle);
  for (size_t i = 1; i < columns.size(); i += 2) columns[i] = Alignment::begin;
  math::Grid grid = MakeGrid(std::move(cells), std::move(columns), properties, font_size);
  // The cells have to touch at the points; the gaps are already inside of them.
  grid.column_ems = 0;
  return grid;
}

}  // namespace qox::OOXML
