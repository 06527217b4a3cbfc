/*
 * Writes a call and its arguments as a string of bytes that can serve as a key for its result.
 * Describer walks through the tree of terms, appends what tells one calculation from another and
 * adds up the cells of the references. It stops with false at a term whose value may depend on the
 * formula's place or can't be told from the term itself. DescribeLongCalculation hands out the
 * bytes only if the walk came to its end and the cells are many.
 */
#include "ooxml/formula/ranges/LongCalculation.h"

#include <algorithm>

#include "ooxml/formula/Functions.h"

namespace qox::Calc {

namespace {

constexpr uint64_t kManyCells = 100'000;

// Of the cells that these return, the formula's place may choose one.
constexpr StringRef kFindCells[] = {"INDEX", "INDIRECT", "OFFSET"};

// Each call tells whether the term has the same value in all places where its cells are the same.
class Describer {
public:
  explicit Describer(Cell at) : m_at(at) {}

  // Complete only if the walk returned true, as it breaks off at the first false.
  std::string bytes;
  uint64_t cells = 0;

  bool operator()(const Term& term) {
    // The kind goes first, so that terms of different kinds with the same content differ.
    Put(term.content.index());
    return std::visit(*this, term.content);
  }

  bool operator()(const Scalar& value) {
    Put(value.index());
    if (const auto* text = As<std::string>(value)) PutText(*text);
    if (const auto* number = As<double>(value)) Put(*number);
    if (const auto* truth = As<bool>(value)) Put(*truth);
    if (const auto* error = As<Error>(value)) Put(*error);
    return true;
  }
  bool operator()(const std::shared_ptr<const Array>& array) {
    Put(array->rows);
    Put(array->columns);
    return std::ranges::all_of(array->values, [this](const Scalar& value) { return (*this)(value); });
  }
  // Relative places are written as absolute ones: a distance of -4 in row 5 and a fixed row 1 both
  // give 1. Without a sheet name none is written, so such descriptions are comparable only within
  // one sheet.
  bool operator()(const CellsTerm& term) {
    Put(term.sheet.has_value());
    if (term.sheet) PutText(*term.sheet);
    const auto put = [this](int32_t number, bool is_fixed, uint32_t own) {
      const int64_t place = int64_t{number} + (is_fixed ? 0 : own);
      Put(place);
      return place;
    };
    const int64_t rows = put(term.last.row, term.last.is_row_fixed, m_at.row) -
                         put(term.first.row, term.first.is_row_fixed, m_at.row),
                  columns = put(term.last.column, term.last.is_column_fixed, m_at.column) -
                            put(term.first.column, term.first.is_column_fixed, m_at.column);
    // Both ends count, and the last cell may stand before the first: 60,000 rows by 2 columns are
    // 120,000 cells. A range that occurs twice counts twice.
    cells += static_cast<uint64_t>((std::abs(rows) + 1) * (std::abs(columns) + 1));
    return true;
  }
  // What a table or a name refers to isn't looked up here, so it can't be described.
  bool operator()(const TableTerm&) { return false; }
  bool operator()(const NameTerm&) { return false; }
  bool operator()(const ChainTerm& term) {
    Put(term.operators.size());
    for (const Operator operation : term.operators) Put(operation);
    // By reference, because all_of takes its predicate by value and the bytes would end up in a
    // copy.
    return std::ranges::all_of(term.operands, std::ref(*this));
  }
  bool operator()(const CallTerm& term) {
    const Function* function = term.function;
    if (!function || std::ranges::find(kFindCells, function->name) != std::end(kFindCells)) return false;
    // ROW() gives the formula's own row, while ROW(A1) is described by its argument.
    if (function->depends_on_place && term.arguments.empty()) return false;
    // The address of the function stands for it, so the bytes mean something only while the
    // program runs.
    Put(function);
    Put(term.arguments.size());
    return std::ranges::all_of(term.arguments, std::ref(*this));
  }
  bool operator()(const MissingTerm&) { return true; }

private:
  // For numbers, enums and pointers: a type with padding could give different bytes for equal
  // values.
  template <class T>
  void Put(T value) {
    bytes.append(reinterpret_cast<const char*>(&value), sizeof(value));
  }
  // The length keeps "ab", "c" apart from "a", "bc".
  void PutText(const std::string& text) {
    Put(text.size());
    bytes += text;
  }

  const Cell m_at;
};

}  // namespace

std::optional<std::string> DescribeLongCalculation(const CallTerm& term, const Place& place) {
  Describer describer(place.at);
  const bool is_same_everywhere = describer(term);
  return is_same_everywhere && describer.cells >= kManyCells ? std::optional(std::move(describer.bytes)) : std::nullopt;
}

}  // namespace qox::Calc
