/*
 * Turns the names of cells and ranges into numbers, and column numbers into letters. TakePlace
 * reads one side of a range, in which the row or the column may be missing. ParsePlace insists on
 * both, while ParseRange joins two sides, sorts their corners and widens whole rows or columns to
 * the edge of the sheet.
 */
#include "ooxml/sheet/cells/CellPlace.h"

namespace qox::Sheets {

namespace {

constexpr uint32_t kLetters = 26;

// A part that isn't written is 0; none when something else is.
std::optional<CellPlace> TakePlace(StringRef text) {
  CellPlace place;
  const auto skip = [&text] { text.ConsumePrefix("$"); };
  skip();
  // Stops once the column is too large, so that long words can't overflow it. "AB" gives 1 * 26 +
  // 2 = 28. Clearing the bit 0x20 takes small letters as capitals.
  while (!text.empty() && place.column <= kMostColumns) {
    const char letter = text[0] & ~0x20;
    if (letter < 'A' || letter > 'Z') break;
    place.column = place.column * kLetters + static_cast<uint32_t>(letter - 'A') + 1;
    text.TakeFront(1);
  }
  skip();
  while (!text.empty() && text[0] >= '0' && text[0] <= '9' && place.row <= kMostRows)
    place.row = place.row * 10 + static_cast<uint32_t>(text.TakeFront(1)[0] - '0');
  if (!text.empty() || place.row > kMostRows || place.column > kMostColumns) return std::nullopt;
  return place;
}

}  // namespace

std::optional<CellPlace> ParsePlace(StringRef text) {
  const std::optional<CellPlace> place = TakePlace(text.Trim(" \r\n\t"));
  return place && place->row && place->column ? place : std::nullopt;
}

std::optional<CellRange> ParseRange(StringRef text) {
  text = text.Trim(" \r\n\t");
  const bool is_pair = text.Contains(':');
  const auto [begin, end] = text.SplitAtChar(':');
  const std::optional<CellPlace> first = TakePlace(begin), last = is_pair ? TakePlace(end) : first;
  // Both sides must have the same parts: "A:C" and "2:5" pass, "A:5" doesn't.
  if (!first || !last || (!first->row && !first->column) || !first->row != !last->row ||
      !first->column != !last->column)
    return std::nullopt;
  if (!is_pair && (!first->row || !first->column)) return std::nullopt;
  // Corners may come in any order: "C5:A2" becomes A2 to C5.
  CellRange range{{std::min(first->row, last->row), std::min(first->column, last->column)},
                  {std::max(first->row, last->row), std::max(first->column, last->column)}};
  if (!range.first.row) range.first.row = 1, range.last.row = kMostRows;
  if (!range.first.column) range.first.column = 1, range.last.column = kMostColumns;
  return range;
}

std::string WriteColumn(uint32_t column) {
  std::string letters;
  // No letter stands for zero, hence the 1 that is taken off at each step: 52 gives Z, then (52 -
  // 1) / 26 = 1 gives A, so "AZ".
  for (; column > 0; column = (column - 1) / kLetters)
    letters.insert(letters.begin(), static_cast<char>('A' + (column - 1) % kLetters));
  return letters;
}

}  // namespace qox::Sheets
