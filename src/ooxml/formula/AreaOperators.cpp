// References made of others: what two share, both together, all from one to the other; and parts of tables.
#include <algorithm>

#include "ooxml/formula/Evaluation.h"

namespace qox::Calc {

namespace {

// The later start and the earlier end on each axis: B2:D5 and C4:F9 share C4:D5. If a start lies
// behind its end, they share nothing.
std::optional<Area> Intersect(const Area& a, const Area& b) {
  const Area shared{a.sheet,
                    {std::max(a.first.row, b.first.row), std::max(a.first.column, b.first.column)},
                    {std::min(a.last.row, b.last.row), std::min(a.last.column, b.last.column)}};
  if (a.sheet != b.sheet || shared.first.row > shared.last.row || shared.first.column > shared.last.column) return {};
  return shared;
}

// Compares each area on the left with each on the right. Overlapping areas on one side can
// therefore yield the same cells more than once.
Value Intersect(const Areas& left, const Areas& right) {
  Areas shared;
  for (const Area& a : left)
    for (const Area& b : right)
      if (const std::optional<Area> area = Intersect(a, b)) shared.push_back(*area);
  if (shared.empty()) return Error::null;
  return shared;
}

// The smallest rectangle around all areas of both sides: B2 and D1 give B1:D2. Needs at least one
// area on the left, and all on one sheet.
Value Span(const Areas& left, const Areas& right) {
  Area span = left.front();
  for (const Areas* areas : {&left, &right}) {
    for (const Area& area : *areas) {
      if (area.sheet != span.sheet) return Error::value;
      span.first = {std::min(span.first.row, area.first.row), std::min(span.first.column, area.first.column)};
      span.last = {std::max(span.last.row, area.last.row), std::max(span.last.column, area.last.column)};
    }
  }
  return Areas{span};
}

}  // namespace

Value CombineAreas(Operator operation, const Value& left, const Value& right) {
  // The left side is checked first, so its error wins if both have one. A value that is neither
  // reference nor error gives Error::value.
  for (const Value* value : {&left, &right}) {
    if (std::holds_alternative<Areas>(*value)) continue;
    const auto* scalar = std::get_if<Scalar>(value);
    const auto* error = scalar ? As<Error>(*scalar) : nullptr;
    return error ? *error : Error::value;
  }
  Areas areas = std::get<Areas>(left);
  const Areas& others = std::get<Areas>(right);
  if (operation == Operator::intersect) return Intersect(areas, others);
  if (operation == Operator::span) return Span(areas, others);
  // What remains is the union, which keeps duplicates: a cell in both operands is there twice.
  areas.insert(areas.end(), others.begin(), others.end());
  return areas;
}

std::optional<Area> FindTableArea(const TableTerm& term, const Place& place) {
  if (!place.workbook || !place.sheet) return {};
  const Table* table = term.table.empty() ? place.workbook->FindTableAround(*place.sheet, place.at)
                                          : place.workbook->FindTable(term.table);
  if (!table) return {};
  Area area = table->area;
  const auto find_column = [&](const std::string& name) {
    const auto is_it = [&](const std::string& column) { return FoldCase(column) == FoldCase(name); };
    // A name that isn't found gives columns.size(), which the check below turns into no result.
    return static_cast<uint32_t>(std::ranges::find_if(table->columns, is_it) - table->columns.begin());
  };
  if (!term.first_column.empty()) {
    const uint32_t first = find_column(term.first_column), last = find_column(term.last_column);
    if (std::max(first, last) >= table->columns.size()) return {};
    // Set before the first column moves, as both count from the table's left edge. The columns may
    // be named in either order.
    area.last.column = area.first.column + std::max(first, last);
    area.first.column += std::min(first, last);
  }
  const uint32_t first_data = area.first.row + table->header_rows;
  // Both ends are exclusive. Rows 4 to 10 with one header and one total row give first_data 5, end
  // 11 and end_data 10, so the data are rows 5 to 9. The min keeps the unsigned difference from
  // wrapping.
  const uint32_t end = area.last.row + 1, end_data = end - std::min(table->total_rows, end);
  if (term.is_this_row) {
    // Header and total rows have no data in the same row.
    if (place.at.row < first_data || place.at.row >= end_data) return {};
    area.first.row = area.last.row = place.at.row;
    return area;
  }
  if (!term.has_header) area.first.row = term.has_data ? first_data : end_data;
  if (!term.has_totals) area.last.row = (term.has_data ? end_data : first_data) - 1;
  if (area.first.row > area.last.row) return {};
  return area;
}

}  // namespace qox::Calc
