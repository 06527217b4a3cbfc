// Where the values of a column stand. Lookups stand in each row and search all rows: with an index, a sheet of n rows
// takes n steps and not n * n.
#pragma once

#include <map>
#include <span>
#include <unordered_map>

#include "ooxml/formula/FormulaValue.h"

namespace qox::Calc {

class EqualRows {  // by value
public:
  void Add(uint32_t row, const Scalar& value);
  // Ascending. Texts that look like numbers have rows of their own.
  std::span<const uint32_t> Find(const Scalar& value, uint32_t last_row) const;
  std::span<const uint32_t> FindWritten(double number, uint32_t last_row) const;

private:
  std::span<const uint32_t> FindKey(const std::string& key, uint32_t last_row) const;
  std::unordered_map<std::string, std::vector<uint32_t>> m_rows;
};

class OrderedRows {  // by kind, as they stand
public:
  void Add(uint32_t row, const Scalar& value);
  std::span<const uint32_t> Find(const Scalar& value, uint32_t last_row) const;  // the same kind as the value

private:
  std::vector<uint32_t> m_rows[4];
};

class ColumnIndexes {  // of one sheet
public:
  static ColumnIndexes& Of(iCells& sheet);

  // From the cell downwards. Null when they are asked for the first time: what isn't searched again needs no index.
  const EqualRows* FindEqual(iCells& sheet, Cell first, uint32_t last_row) {
    return Find(m_equal[first], sheet, first, last_row);
  }
  const OrderedRows* FindOrdered(iCells& sheet, Cell first, uint32_t last_row) {
    return Find(m_ordered[first], sheet, first, last_row);
  }
  const std::vector<double>* FindSorted(const Area& area);  // its numbers; null as above

private:
  template <class Rows>
  struct Index {
    Rows rows;
    uint32_t end = 0;  // up to this row
    bool is_known = false;
  };
  template <class Rows>
  static const Rows* Find(Index<Rows>& index, iCells& sheet, Cell first, uint32_t last_row);

  std::map<Cell, Index<EqualRows>> m_equal;
  std::map<Cell, Index<OrderedRows>> m_ordered;
  std::map<std::pair<Cell, Cell>, std::optional<std::vector<double>>> m_sorted;
};

}  // namespace qox::Calc
