// Functions that find cells, and values in them
#include <algorithm>
#include <cmath>

#include "base/core/Ascii.h"
#include "ooxml/formula/Functions.h"
#include "ooxml/formula/TextPattern.h"
#include "ooxml/formula/ranges/ColumnIndexes.h"

namespace qox::Calc {

namespace {

// One row or column of an area or an array
class Line {
public:
  // Nothing if there are several areas, or if there is more than one row and more than one column.
  // A single cell counts as a column, so it can use the column's index.
  static std::optional<Line> Of(const Value& value) {
    Line line;
    if (const auto* areas = std::get_if<Areas>(&value)) {
      if (areas->size() != 1) return {};
      line.m_area = areas->front();
      const auto& [sheet, first, last] = *line.m_area;
      if (first.row != last.row && first.column != last.column) return {};
      line.m_is_column = first.column == last.column;
      return line;
    }
    line.m_array = ToArray(value);
    if (!line.m_array || (line.m_array->rows != 1 && line.m_array->columns != 1)) return {};
    line.m_is_column = line.m_array->columns == 1;
    return line;
  }
  // Cuts the table down to its first column; a place in the line is then also a row of the table.
  static Line OfFirstColumn(const Area& table) {
    Line line;
    line.m_area = table;
    line.m_area->last.column = table.first.column;
    line.m_is_column = true;
    return line;
  }
  // The array stays whole: At reads its column 0 because the line is marked as a column.
  static Line OfFirstColumn(std::shared_ptr<const Array> table) {
    Line line;
    line.m_array = std::move(table);
    line.m_is_column = true;
    return line;
  }

  // The index counts from 0 at the start of the line, not from the sheet's first row.
  const Scalar& At(uint32_t index) const {
    const uint32_t row = m_is_column ? index : 0, column = m_is_column ? 0 : index;
    if (m_array) return m_array->At(row, column);
    return m_area->sheet->Get({m_area->first.row + row, m_area->first.column + column});
  }

  // The first place with this value
  std::optional<uint32_t> FindExactly(const Scalar& value) const {
    // Wildcards and the tilde mean something only to TextPattern, so such a text can't be a key
    // for the index nor be compared as it stands.
    if (const auto* text = As<std::string>(value)) {
      const TextPattern pattern(*text);
      if (pattern.HasWildcards() || text->find('~') != std::string::npos)
        return FindFirst(
            [&](const Scalar& one) { return As<std::string>(one) && pattern.Matches(*As<std::string>(one)); });
    }
    // The index covers columns of a sheet only. It is null on the first request; rows, arrays and
    // that first search go through the cells below.
    if (m_area && m_is_column) {
      const auto& [sheet, first, last] = *m_area;
      if (const EqualRows* rows = ColumnIndexes::Of(*sheet).FindEqual(*sheet, first, last.row)) {
        const std::span<const uint32_t> found = rows->Find(value, first.row, last.row);
        // Rows in the index ascend, so the front one is the first match. In A5:A20 a match in row
        // 7 gives the place 7 - 5 = 2.
        return found.empty() ? std::nullopt : std::optional(found.front() - first.row);
      }
    }
    // The kind is compared too, so the number 5 doesn't find the text "5".
    return FindFirst([&](const Scalar& one) { return one.index() == value.index() && Compare(one, value) == 0; });
  }

  // The last place up to the value, where values ascend; down to it, where they descend. Other kinds don't count.
  std::optional<uint32_t> FindNearest(const Scalar& value, bool descends) const {
    // True for the places before the cut that the binary search looks for. It relies on the values
    // being sorted in the direction that descends names.
    const auto is_before = [&](const Scalar& one) {
      const int order = Compare(one, value);
      return descends ? order >= 0 : order <= 0;
    };
    // Places are rows of the sheet when they come from the index and places in the line when they
    // were collected below; the origin turns both into what At takes. Looking for 25 in 10, 20, 30
    // puts the end at 30 and gives the place of 20, which is 1. In 30, 20, 10 with descends it
    // gives the place of 30, which is 0.
    const auto find = [&](std::span<const uint32_t> places, uint32_t origin) -> std::optional<uint32_t> {
      const auto end =
          std::ranges::partition_point(places, [&](uint32_t place) { return is_before(At(place - origin)); });
      // Even the first value lies beyond the one sought, or there are none of its kind.
      if (end == places.begin()) return {};
      return FindFirstEqual(places, end, origin, descends);
    };
    if (m_area && m_is_column) {
      const auto& [sheet, first, last] = *m_area;
      if (const OrderedRows* rows = ColumnIndexes::Of(*sheet).FindOrdered(*sheet, first, last.row))
        return find(rows->Find(value, first.row, last.row), first.row);
    }
    // Without an index the places of the same kind are collected first, so that headings or empty
    // cells between numbers don't disturb the binary search.
    std::vector<uint32_t> places;
    Visit([&](uint32_t index, const Scalar& one) {
      if (one.index() == value.index()) places.push_back(index);
    });
    return find(places, 0);
  }

private:
  Line() = default;

  // Where values descend, the first of equal ones is meant.
  template <class Place>
  std::optional<uint32_t> FindFirstEqual(std::span<const uint32_t> places, Place end, uint32_t origin,
                                         bool descends) const {
    // The end must not be the beginning, which the caller has checked. For 20 in 30, 20, 20, 10 it
    // starts at place 2 and steps back to 1; in ascending values the last of equal ones stays.
    Place found = end - 1;
    while (descends && found != places.begin() && Compare(At(*(found - 1) - origin), At(*found - origin)) == 0) --found;
    return *found - origin;
  }

  // Hands over places in the line with their values. For an array these are the held ones, for an
  // area the stored cells, so a search doesn't step through the empty rest of a whole column.
  template <class Take>
  void Visit(Take take) const {
    if (m_array) {
      const uint32_t size = m_is_column ? m_array->held_rows : m_array->held_columns;
      for (uint32_t i = 0; i < size; ++i) take(i, At(i));
      return;
    }
    m_area->sheet->Visit(m_area->first, m_area->last, [&](Cell cell, const Scalar& value) {
      take(m_is_column ? cell.row - m_area->first.row : cell.column - m_area->first.column, value);
    });
  }
  template <class IsWanted>
  std::optional<uint32_t> FindFirst(IsWanted is_wanted) const {
    // The visit can't be broken off from here, so later cells are still handed over but no longer
    // tested.
    std::optional<uint32_t> found;
    Visit([&](uint32_t index, const Scalar& value) {
      if (!found && is_wanted(value)) found = index;
    });
    return found;
  }

  // Either the area or the array is set: the constructor is private, and the functions that make a
  // line fill in one of them. The array is shared, so it lives as long as the line.
  std::optional<Area> m_area;
  std::shared_ptr<const Array> m_array;
  bool m_is_column = false;
};

// An error as the value sought fails the call, and an empty one is looked for as 0. The callers
// test the failure before they search.
Scalar GetWanted(Call& call) {
  Scalar value = call.GetScalar(0);
  if (const auto* error = As<Error>(value)) call.Fail(*error);
  if (IsEmpty(value)) value = 0.0;
  return value;
}

// MATCH: type 0 wants an equal value, a negative type expects descending values, and any other
// type, also a missing one, ascending values.
Value FindPlace(Call& call) {
  const Scalar value = GetWanted(call);
  const double type = call.Number(2, 1);
  const Value searched = call.Get(1);
  const std::optional<Line> line = Line::Of(searched);
  if (call.GetFailure() || !line) return Error::na;
  const std::optional<uint32_t> found = type == 0 ? line->FindExactly(value) : line->FindNearest(value, type < 0);
  if (!found) return Error::na;
  // Places count from 0 inside a line but from 1 in a formula: 25 in 10, 20, 30 gives 1 + 1 = 2.
  return double(*found + 1);
}

// VLOOKUP: finds a row by the first column of the table and returns the value of that row in the
// wanted column.
Value FindInTable(Call& call) {
  const Scalar value = GetWanted(call);
  const int32_t column = call.Integer(2);
  // Without a fourth argument the first column counts as sorted, and the nearest value up to the
  // one sought is taken.
  const bool is_sorted = call.size() < 4 || call.Truth(3);
  const Value table = call.Get(1);
  if (call.GetFailure()) return Scalar();
  if (column < 1) return Error::value;
  const auto find = [&](const Line& line) {
    return is_sorted ? line.FindNearest(value, false) : line.FindExactly(value);
  };
  // The column is at least 1 here, so the unsigned distance can't wrap around.
  const auto distance = static_cast<uint32_t>(column - 1);
  // An area isn't turned into an array, so that its first column can be searched through the
  // index.
  if (const std::shared_ptr<const Array> array = std::holds_alternative<Areas>(table) ? nullptr : ToArray(table)) {
    if (distance >= array->columns) return Error::ref;
    const std::optional<uint32_t> row = find(Line::OfFirstColumn(array));
    return row ? array->At(*row, distance) : Error::na;
  }
  const std::optional<Area> area = call.ToArea(table);
  if (!area) return Scalar();
  // A1:C9 has a difference of 2 between its columns: column 3 has the distance 2 and is the last
  // allowed, column 4 gives an error.
  if (distance > area->last.column - area->first.column) return Error::ref;
  const std::optional<uint32_t> row = find(Line::OfFirstColumn(*area));
  if (!row) return Error::na;
  return area->sheet->Get({area->first.row + *row, area->first.column + distance});
}

// The cells so far from an area, or an error outside the sheet
Value MakeArea(iCells* sheet, int64_t row, int64_t column, int64_t rows, int64_t columns) {
  // A negative size reaches up or to the left from the starting cell, which stays part of the
  // area: row 5 with -3 rows starts at 5 - 3 + 1 = 3 and ends at 3 + 3 - 1 = 5. The 64-bit numbers
  // leave room for sums that lie outside the sheet, until the test below turns them down.
  if (rows < 0) row += rows + 1;
  if (columns < 0) column += columns + 1;
  const int64_t last_row = row + std::abs(rows) - 1, last_column = column + std::abs(columns) - 1;
  if (rows == 0 || columns == 0 || row < 1 || column < 1 || last_row > kLastCell.row || last_column > kLastCell.column)
    return Error::ref;
  return Areas{{sheet,
                {static_cast<uint32_t>(row), static_cast<uint32_t>(column)},
                {static_cast<uint32_t>(last_row), static_cast<uint32_t>(last_column)}}};
}

Value MoveArea(Call& call) {
  const std::optional<Area> area = call.GetArea(0);
  // Signed and 64 bits wide, so that a negative distance added to an unsigned row doesn't wrap
  // around.
  const int64_t rows = call.Integer(1), columns = call.Integer(2);
  if (!area) return Scalar();
  const auto& [sheet, first, last] = *area;
  // Without a height or width of its own the moved area keeps its size: A1:B2 moved by 1 and 1
  // becomes B2:C3.
  const int64_t height = call.Has(3) ? call.Integer(3) : int64_t{last.row} - first.row + 1;
  const int64_t width = call.Has(4) ? call.Integer(4) : int64_t{last.column} - first.column + 1;
  return MakeArea(sheet, first.row + rows, first.column + columns, height, width);
}

// Row and column 0 are all of them.
Value ChooseCells(Call& call) {
  // INDEX: an area gives an area again, so the result can still serve as a reference; an array
  // gives a value or a smaller array.
  const Value from = call.Get(0);
  int32_t row = call.Integer(1, 0), column = call.Integer(2, 0);
  const int32_t number = call.Integer(3, 1);
  if (const auto* scalar = std::get_if<Scalar>(&from); scalar && As<Error>(*scalar)) return *scalar;
  // The single number of a call with two arguments is read as a row. In a line that is one row
  // high it means the column, so the two are swapped and the row becomes 0, which is the only row.
  const auto choose_in_line = [&](bool is_row) {  // INDEX(A1:C1,2) is B1.
    if (is_row && call.size() == 2) std::swap(row, column);
  };
  if (const auto* areas = std::get_if<Areas>(&from)) {
    // The fourth argument chooses among several areas, counted from 1.
    if (number < 1 || static_cast<size_t>(number) > areas->size()) return Error::ref;
    const auto& [sheet, first, last] = (*areas)[static_cast<size_t>(number) - 1];
    choose_in_line(first.row == last.row);
    const int64_t rows = int64_t{last.row} - first.row + 1, columns = int64_t{last.column} - first.column + 1;
    if (row < 0 || column < 0) return Error::value;
    if (row > rows || column > columns) return Error::ref;
    // With 0 the start stays at the first row or column and the full size is taken:
    // INDEX(A1:C3,0,2) gives B1:B3.
    return MakeArea(sheet, first.row + std::max(row - 1, 0), first.column + std::max(column - 1, 0), row ? 1 : rows,
                    column ? 1 : columns);
  }
  std::shared_ptr<const Array> array = ToArray(from);
  // A single value is treated as an array of one cell, so the same tests and the same choice apply
  // to it.
  if (!array) array = std::make_shared<const Array>(Array{1, 1, 1, 1, {std::get<Scalar>(from)}});
  choose_in_line(array->rows == 1);
  if (row < 0 || column < 0) return Error::value;
  if (static_cast<uint32_t>(row) > array->rows || static_cast<uint32_t>(column) > array->columns) return Error::ref;
  if (row != 0 && column != 0) return array->At(static_cast<uint32_t>(row) - 1, static_cast<uint32_t>(column) - 1);
  // The new array has the full size of the chosen part, but only the held places are copied, row
  // by row.
  Array chosen{row ? 1 : array->rows, column ? 1 : array->columns, row ? 1 : array->held_rows,
               column ? 1 : array->held_columns};
  for (uint32_t i = 0; i < chosen.held_rows; ++i)
    for (uint32_t k = 0; k < chosen.held_columns; ++k)
      chosen.values.push_back(
          array->At(row ? static_cast<uint32_t>(row) - 1 : i, column ? static_cast<uint32_t>(column) - 1 : k));
  return std::make_shared<const Array>(std::move(chosen));
}

// R2C3, R[-1]C, also two of them with a colon: numbers in brackets are distances.
std::optional<Area> ReadNumberedCells(StringRef text, const Place& place) {
  // Takes one letter with its number off the front of the text. Rows and columns count from 1, so
  // 0 can stand for anything unreadable or outside the sheet. In row 5, "R[-1]" gives 5 - 1 = 4,
  // and "R" without digits gives 5.
  const auto take = [&](StringRef letter, uint32_t own, uint32_t last) -> uint32_t {
    if (!text.ConsumePrefixIgnoreCase(letter)) return 0;
    const bool is_distance = text.ConsumePrefix("[");
    const StringRef digits = text.TakeWhile([](char c) { return IsDigit(c) || c == '-'; });
    int32_t number = 0;
    if ((is_distance && !text.ConsumePrefix("]")) || (!digits.empty() && !digits.ParseInt32(&number))) return 0;
    const int64_t result = is_distance || digits.empty() ? int64_t{own} + number : number;
    return result >= 1 && result <= last ? static_cast<uint32_t>(result) : 0;
  };
  const auto take_cell = [&] {
    // The row must be taken before the column, as both are cut from the same text.
    const uint32_t row = take("r", place.at.row, kLastCell.row);
    return Cell{row, take("c", place.at.column, kLastCell.column)};
  };
  iCells* sheet = place.sheet;
  // The sheet's name is taken off the front, then the exclamation mark, so that the text begins
  // with the cell.
  if (const uint32_t end = text.FindChar('!'); end != StringRef::kNotFound) {
    sheet = place.workbook->Sheet(text.TakeFront(end).Trim("'"));
    text.TakeFront(1);
  }
  const Cell a = take_cell(), b = text.ConsumePrefix(":") ? take_cell() : a;
  // Any text left over means that this wasn't a reference as a whole.
  if (!sheet || !text.empty() || !a.row || !a.column || !b.row || !b.column) return {};
  // The two cells may be any opposite corners: R3C1:R1C2 becomes rows 1 to 3 and columns 1 to 2.
  return Area{sheet,
              {std::min(a.row, b.row), std::min(a.column, b.column)},
              {std::max(a.row, b.row), std::max(a.column, b.column)}};
}

// INDIRECT: a false second argument chooses the notation with numbered rows and columns. Otherwise
// the text is read as a formula at this place, and a result other than areas, such as a number, is
// an error.
Value ReadReference(Call& call) {
  const std::string text = call.Text(0);
  const Place& place = call.GetPlace();
  if (!place.workbook) return Error::ref;
  if (call.size() > 1 && !call.Truth(1)) {
    const std::optional<Area> area = ReadNumberedCells(text, place);
    return area ? Value(Areas{*area}) : Value(Error::ref);
  }
  Value found = EvaluateNamed(Formula(text, place.at), place, false);
  return std::holds_alternative<Areas>(found) ? std::move(found) : Value(Error::ref);
}

Value WriteAddress(Call& call) {
  const int32_t row = call.Integer(0), column = call.Integer(1), kind = call.Has(2) ? call.Integer(2) : 1;
  if (row < 1 || column < 1 || row > int32_t{kLastCell.row} || column > int32_t{kLastCell.column} || kind < 1 ||
      kind > 4)
    return Error::value;
  // Kind 1 fixes both, 2 only the row, 3 only the column and 4 neither.
  const bool is_row_fixed = kind <= 2, is_column_fixed = kind % 2 != 0;
  std::string address;
  if (!call.Has(3) || call.Truth(3)) {
    address = WriteCell({static_cast<uint32_t>(row), static_cast<uint32_t>(column)}, is_column_fixed, is_row_fixed);
  } else {
    // ADDRESS(2,3,2,FALSE) fixes the row only and gives R2C[3]: the number in brackets is the
    // argument as given.
    const auto write = [](int32_t number, bool is_fixed) {
      return is_fixed ? std::to_string(number) : "[" + std::to_string(number) + "]";
    };
    address = "R" + write(row, is_row_fixed) + "C" + write(column, is_column_fixed);
  }
  if (!call.Has(4)) return address;
  const std::string sheet = call.Text(4);
  // The cast is needed because isalnum isn't defined for negative characters.
  const auto is_plain = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '.'; };
  if (std::ranges::all_of(sheet, is_plain)) return sheet + "!" + address;
  std::string quoted;
  // An apostrophe inside the quoted name is doubled, so that it doesn't end the name: It's becomes
  // 'It''s'.
  for (const char c : sheet) quoted.append(c == '\'' ? 2 : 1, c);
  return "'" + quoted + "'!" + address;
}

// ROW and COLUMN: all numbers of an area in an array formula, else the first
template <uint32_t Cell::*kNumber>
Value GetNumber(Call& call) {
  // Without an argument it is the place of the formula itself.
  if (call.size() == 0) return double(call.GetPlace().at.*kNumber);
  const std::optional<Area> area = call.GetArea(0);
  if (!area) return Scalar();
  const uint32_t first = area->first.*kNumber, count = area->last.*kNumber - first + 1;
  if (!call.HasArrays() || count == 1) return double(first);
  constexpr bool kIsRow = kNumber == &Cell::row;
  // Rows are listed downwards and columns across: in an array formula ROW(A3:A5) gives 3, 4, 5 in
  // one column. The held size equals the full size, as a number is stored for each place.
  Array numbers{kIsRow ? count : 1, kIsRow ? 1 : count, kIsRow ? count : 1, kIsRow ? 1 : count};
  for (uint32_t i = 0; i < count; ++i) numbers.values.emplace_back(double(first + i));
  return std::make_shared<const Array>(std::move(numbers));
}

// ROWS and COLUMNS: an array gives its full size, not just the held part; an area is measured from
// its corners, without reading its cells.
template <uint32_t Cell::*kNumber, uint32_t Array::*kCount>
Value GetCount(Call& call) {
  const Value value = call.Get(0);
  if (const std::shared_ptr<const Array> array = std::holds_alternative<Areas>(value) ? nullptr : ToArray(value))
    return double((*array).*kCount);
  const std::optional<Area> area = call.ToArea(value);
  if (!area) return Scalar();
  return double(area->last.*kNumber - area->first.*kNumber + 1);
}

Value Choose(Call& call) {
  const int32_t index = call.Integer(0);
  // The size includes the index itself: CHOOSE(2,"a","b") has three arguments, so 1 and 2 are
  // allowed, and 2 gives "b".
  if (index < 1 || index >= static_cast<int32_t>(call.size())) return Error::value;
  return call.Get(static_cast<uint32_t>(index));
}

// The masks mark arguments from the lowest bit on: the second one for MATCH and VLOOKUP, where the
// searched cells stand, and the first for INDEX and OFFSET. INDIRECT has none, as it takes a text.
constexpr Function kFunctions[] = {{"ADDRESS", 2, 5, WriteAddress},
                                   {"CHOOSE", 2, kAnyCount, Choose},
                                   {"COLUMN", 0, 1, GetNumber<&Cell::column>, kAllRanges, false, true},
                                   {"COLUMNS", 1, 1, GetCount<&Cell::column, &Array::columns>, kAllRanges},
                                   {"INDEX", 2, 4, ChooseCells, 0b0001, true},
                                   {"INDIRECT", 1, 2, ReadReference, 0, false, true},
                                   {"MATCH", 2, 3, FindPlace, 0b010, true},
                                   {"OFFSET", 3, 5, MoveArea, 0b00001},
                                   {"ROW", 0, 1, GetNumber<&Cell::row>, kAllRanges, false, true},
                                   {"ROWS", 1, 1, GetCount<&Cell::row, &Array::rows>, kAllRanges},
                                   {"VLOOKUP", 3, 4, FindInTable, 0b0010}};

}  // namespace

std::span<const Function> GetLookupFunctions() { return kFunctions; }

}  // namespace qox::Calc
