// Where the values of a column stand. Lookups stand in each row and search all rows: with an index, a sheet of n rows
// takes n steps and not n * n.
#pragma once

#include <cmath>
#include <limits>
#include <map>
#include <span>
#include <unordered_map>

#include "ooxml/formula/FormulaValue.h"

namespace qox::Calc {

class EqualRows {  // by value
public:
  void Add(uint32_t row, const Scalar& value);
  // Ascending. Texts that look like numbers have rows of their own.
  std::span<const uint32_t> Find(const Scalar& value, uint32_t first_row, uint32_t last_row) const;
  std::span<const uint32_t> FindWritten(double number, uint32_t first_row, uint32_t last_row) const;

private:
  std::span<const uint32_t> FindKey(const std::string& key, uint32_t first_row, uint32_t last_row) const;
  std::unordered_map<std::string, std::vector<uint32_t>> m_rows;
};

class OrderedRows {  // by kind, as they stand
public:
  void Add(uint32_t row, const Scalar& value);
  // The rows whose values are of the same kind as this one
  std::span<const uint32_t> Find(const Scalar& value, uint32_t first_row, uint32_t last_row) const;

private:
  std::vector<uint32_t> m_rows[4];
};

struct SortedNumbers {
  std::vector<double> numbers;
  Failure failure;  // the first error among the cells
};

struct Summary {  // of numbers
  double sum = 0, product = 1;
  double least = std::numeric_limits<double>::infinity(), most = -least;
  uint64_t count = 0;
  Failure failure = {};  // the first error among them

  void Add(double number, uint64_t times) {
    sum += number * double(times);
    product *= times == 1 ? number : std::pow(number, double(times));
    least = std::min(least, number);
    most = std::max(most, number);
    count += times;
  }
  Value GetAverage() const {
    if (count == 0) return Error::div0;
    return sum / double(count);
  }
  Value GetLeast() const { return count == 0 ? 0 : least; }
  Value GetMost() const { return count == 0 ? 0 : most; }
};
struct RunningTotal {
  Summary summary;
  uint32_t last_row = 0;  // 0: there is none yet
};

class ColumnIndexes {  // of one sheet
public:
  static ColumnIndexes& Of(iCells& sheet);

  // From the cell downwards, and maybe from above it. Null when they are asked for the first time: what isn't searched
  // again needs no index.
  const EqualRows* FindEqual(iCells& sheet, Cell first, uint32_t last_row);
  const OrderedRows* FindOrdered(iCells& sheet, Cell first, uint32_t last_row);
  const SortedNumbers* FindSorted(const Area& area);  // null as above

  std::unordered_map<std::string, Scalar> long_results;      // by what LongCalculation.h writes
  std::map<std::pair<Cell, uint32_t>, RunningTotal> totals;  // of areas, by their first cells and last columns

private:
  template <class Rows>
  struct Index {
    Rows rows;
    uint32_t begin, end;  // up to the row before this one
  };
  template <class Rows>
  struct Indexes {
    std::map<Cell, Index<Rows>> all;          // by their first cells
    std::map<uint32_t, Index<Rows>*> latest;  // of each column
  };
  template <class Rows>
  static const Rows* Find(Indexes<Rows>& indexes, iCells& sheet, Cell first, uint32_t last_row);

  Indexes<EqualRows> m_equal;
  Indexes<OrderedRows> m_ordered;
  std::map<std::pair<Cell, Cell>, std::optional<SortedNumbers>> m_sorted;
  size_t m_sorted_count = 0;  // of numbers
};

}  // namespace qox::Calc
