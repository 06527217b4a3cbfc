/*
 * Remembers what a sheet's columns hold, so that repeated searches needn't read them again. The
 * first search from a cell, or over an area, only leaves a note and returns null, and the caller
 * has to do without an index; the next one builds it. Indexes of rows grow downwards as searches
 * reach further, and their row numbers stay in ascending order, on which the binary search of Cut
 * relies.
 */
#include "ooxml/formula/ranges/ColumnIndexes.h"

#include <algorithm>

#include "base/core/Ascii.h"
#include "ooxml/formula/WrittenNumbers.h"

namespace qox::Calc {

namespace {

std::string MakeKey(char kind, double number) {
  // Rounded like the numbers in AreEqual, so that 0.1 + 0.2 and 0.3 share a key.
  number = RoundToDigits(number) + 0.0;  // without the sign of -0
  std::string key(1, kind);
  return key.append(reinterpret_cast<const char*>(&number), sizeof(number));
}

std::string MakeKey(const Scalar& value) {
  if (const auto* number = As<double>(value)) return MakeKey('n', *number);
  if (const auto* text = As<std::string>(value)) return 't' + FoldCase(*text);
  if (const auto* truth = As<bool>(value)) return *truth ? "true" : "false";
  const auto* error = As<Error>(value);
  return error ? GetErrorText(*error).ToStdString() : "";
}

// For texts that read as numbers. With a kind of their own, Find for 5 doesn't return the text
// "5", but FindWritten does.
constexpr char kWritten = 'w';

// About 4 million, or 32 MiB at 8 bytes each.
constexpr size_t kMostSorted = 1u << 22;  // numbers

std::span<const uint32_t> Cut(const std::vector<uint32_t>& rows, uint32_t first_row, uint32_t last_row) {
  // Both ends are included. The result points into the list, so it must be used before more rows
  // are added.
  return {std::ranges::lower_bound(rows, first_row), std::ranges::upper_bound(rows, last_row)};
}

}  // namespace

void EqualRows::Add(uint32_t row, const Scalar& value) {
  m_rows[MakeKey(value)].push_back(row);
  const auto* text = As<std::string>(value);
  // Words such as "Price" are common and needn't be parsed, so a text that begins with a letter
  // gets no second key.
  if (!text || text->empty() || IsLetter(text->front())) return;
  if (const std::optional<double> number = ReadNumber(*text)) m_rows[MakeKey(kWritten, *number)].push_back(row);
}

std::span<const uint32_t> EqualRows::Find(const Scalar& value, uint32_t first_row, uint32_t last_row) const {
  return FindKey(MakeKey(value), first_row, last_row);
}
std::span<const uint32_t> EqualRows::FindWritten(double number, uint32_t first_row, uint32_t last_row) const {
  return FindKey(MakeKey(kWritten, number), first_row, last_row);
}
std::span<const uint32_t> EqualRows::FindKey(const std::string& key, uint32_t first_row, uint32_t last_row) const {
  const auto found = m_rows.find(key);
  if (found == m_rows.end()) return {};
  return Cut(found->second, first_row, last_row);
}

void OrderedRows::Add(uint32_t row, const Scalar& value) {
  // One list for each kind of value, as a search in order only looks at its own kind. Errors are
  // in none.
  if (!As<Error>(value)) m_rows[value.index()].push_back(row);
}
std::span<const uint32_t> OrderedRows::Find(const Scalar& value, uint32_t first_row, uint32_t last_row) const {
  return Cut(m_rows[value.index()], first_row, last_row);
}

ColumnIndexes& ColumnIndexes::Of(iCells& sheet) {
  if (!sheet.indexes) sheet.indexes = std::make_shared<ColumnIndexes>();
  return *sheet.indexes;
}

// Only cells that the search is for are read: others may wait for its result. Where each row searches all below it, or
// a few above, one index serves them all.
template <class Rows>
const Rows* ColumnIndexes::Find(Indexes<Rows>& indexes, iCells& sheet, Cell first, uint32_t last_row) {
  Index<Rows>*& latest = indexes.latest[first.column];
  // A start at `end` still joins on without a gap: an index of rows 2 to 9 has end 10 and serves a
  // search from row 10, but not one from row 12.
  if (!latest || first.row < latest->begin || first.row > latest->end) {
    const auto [found, is_new] = indexes.all.try_emplace(first, Index<Rows>{{}, first.row, first.row});
    if (is_new) return nullptr;
    // A pointer into `all`, whose elements therefore must stay in place when others are added.
    latest = &found->second;
  }
  Index<Rows>& index = *latest;
  // A whole column is read only as far as the sheet holds something.
  last_row = std::min(last_row, sheet.End().row);
  const auto visit = [&](const auto& take) {
    // Looks at `end` anew in each pass, as searches within the first may have moved it. The second
    // then adds only the rows that are still missing, each once and in order.
    if (index.end <= last_row) sheet.Visit({index.end, first.column}, {last_row, first.column}, take);
  };
  visit([](Cell, const Scalar&) {});  // evaluates them, which may search here, too
  visit([&](Cell cell, const Scalar& value) { index.rows.Add(cell.row, value); });
  // A search within this one may have gone further, and `end` must not fall back behind rows that
  // are added already.
  index.end = std::max(index.end, last_row + 1);
  return &index.rows;
}

const EqualRows* ColumnIndexes::FindEqual(iCells& sheet, Cell first, uint32_t last_row) {
  return Find(m_equal, sheet, first, last_row);
}
const OrderedRows* ColumnIndexes::FindOrdered(iCells& sheet, Cell first, uint32_t last_row) {
  return Find(m_ordered, sheet, first, last_row);
}

const SortedNumbers* ColumnIndexes::FindSorted(const Area& area) {
  // The sheet isn't part of the key, so each sheet needs indexes of its own.
  const std::pair key(area.first, area.last);
  const auto [found, is_new] = m_sorted.try_emplace(key);
  if (is_new) return nullptr;
  if (found->second) return &*found->second;
  SortedNumbers sorted;
  std::vector<double>& numbers = sorted.numbers;
  area.sheet->Visit(area.first, area.last, [&](Cell, const Scalar& value) {  // which may search here, too
    if (const auto* number = As<double>(value)) numbers.push_back(*number);
    if (const auto* error = As<Error>(value); error && !sorted.failure) sorted.failure = *error;
  });
  std::ranges::sort(numbers);
  m_sorted_count += numbers.size();
  if (m_sorted_count > kMostSorted) {  // each row may have an area of its own
    // Drops the notes of first searches as well, and makes earlier results invalid: callers must
    // not keep them over another call.
    m_sorted.clear();
    m_sorted_count = numbers.size();
  }
  // Looked up again, since `found` doesn't survive the clearing.
  return &m_sorted[key].emplace(std::move(sorted));
}

}  // namespace qox::Calc
