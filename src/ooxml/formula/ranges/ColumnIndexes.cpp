#include "ooxml/formula/ranges/ColumnIndexes.h"

#include <algorithm>

#include "base/core/Ascii.h"
#include "ooxml/formula/WrittenNumbers.h"

namespace qox::Calc {

namespace {

std::string MakeKey(char kind, double number) {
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

constexpr char kWritten = 'w';

std::span<const uint32_t> Cut(const std::vector<uint32_t>& rows, uint32_t last_row) {
  return {rows.begin(), std::ranges::upper_bound(rows, last_row)};
}

}  // namespace

void EqualRows::Add(uint32_t row, const Scalar& value) {
  m_rows[MakeKey(value)].push_back(row);
  const auto* text = As<std::string>(value);
  if (!text || text->empty() || IsLetter(text->front())) return;
  if (const std::optional<double> number = ReadNumber(*text)) m_rows[MakeKey(kWritten, *number)].push_back(row);
}

std::span<const uint32_t> EqualRows::Find(const Scalar& value, uint32_t last_row) const {
  return FindKey(MakeKey(value), last_row);
}
std::span<const uint32_t> EqualRows::FindWritten(double number, uint32_t last_row) const {
  return FindKey(MakeKey(kWritten, number), last_row);
}
std::span<const uint32_t> EqualRows::FindKey(const std::string& key, uint32_t last_row) const {
  const auto found = m_rows.find(key);
  if (found == m_rows.end()) return {};
  return Cut(found->second, last_row);
}

void OrderedRows::Add(uint32_t row, const Scalar& value) {
  if (!As<Error>(value)) m_rows[value.index()].push_back(row);
}
std::span<const uint32_t> OrderedRows::Find(const Scalar& value, uint32_t last_row) const {
  return Cut(m_rows[value.index()], last_row);
}

ColumnIndexes& ColumnIndexes::Of(iCells& sheet) {
  if (!sheet.indexes) sheet.indexes = std::make_shared<ColumnIndexes>();
  return *sheet.indexes;
}

// Only cells that the search is for are read: others may wait for its result.
template <class Rows>
const Rows* ColumnIndexes::Find(Index<Rows>& index, iCells& sheet, Cell first, uint32_t last_row) {
  if (!index.is_known) {
    index.is_known = true;
    return nullptr;
  }
  last_row = std::min(last_row, sheet.End().row);
  const auto visit = [&](const auto& take) {
    const uint32_t begin = std::max(first.row, index.end + 1);
    if (begin <= last_row) sheet.Visit({begin, first.column}, {last_row, first.column}, take);
  };
  visit([](Cell, const Scalar&) {});  // evaluates them, which may search here, too
  visit([&](Cell cell, const Scalar& value) { index.rows.Add(cell.row, value); });
  index.end = std::max(index.end, last_row);
  return &index.rows;
}
template const EqualRows* ColumnIndexes::Find(Index<EqualRows>&, iCells&, Cell, uint32_t);
template const OrderedRows* ColumnIndexes::Find(Index<OrderedRows>&, iCells&, Cell, uint32_t);

const std::vector<double>* ColumnIndexes::FindSorted(const Area& area) {
  const auto [found, is_new] = m_sorted.try_emplace({area.first, area.last});
  if (is_new) return nullptr;
  if (!found->second) {
    std::vector<double> numbers;
    area.sheet->Visit(area.first, area.last, [&](Cell, const Scalar& value) {
      if (const auto* number = As<double>(value)) numbers.push_back(*number);
    });
    std::ranges::sort(numbers);
    found->second = std::move(numbers);
  }
  return &*found->second;
}

}  // namespace qox::Calc
