// Formulas at work: what a term is worth at a place, and the arguments of functions.
#pragma once

#include <span>

#include "ooxml/formula/FormulaTerm.h"
#include "ooxml/formula/WrittenNumbers.h"

namespace qox::Calc {

struct Place {
  iWorkbook* workbook;  // these may be null
  iCells* sheet;
  Cell at;
  uint32_t depth = 0;  // of the names that are being evaluated, one in the other
};

// With arrays, operators and functions go over whole ranges, as in array formulas.
Value Evaluate(const Term& term, const Place& place, bool arrays);
Scalar EvaluateScalar(const Term& term, const Place& place);
// What a name or a text stands for. Raises EndlessName, as one may stand for itself.
Value EvaluateNamed(const Formula& formula, Place place, bool arrays);
struct EndlessName {};

// The one value that a formula shows: of a column, that in the formula's row.
Scalar Reduce(const Value& value, const Place& place);
// Null for a single value. Raises ArrayTooLong.
std::shared_ptr<const Array> ToArray(const Value& value);
struct ArrayTooLong {};

bool Holds(Operator comparison, int order);  // of what Compare found
std::optional<Area> FindTableArea(const TableTerm& term, const Place& place);
Value CombineAreas(Operator operation, const Value& left, const Value& right);

// The arguments of a call, which are evaluated when they are asked for. What has no number or text makes the call an
// error, whatever the function goes on to return.
class Call {
public:
  Call(const CallTerm& term, const Place& place, bool arrays) : m_term(term), m_place(place), m_arrays(arrays) {}

  uint32_t size() const { return static_cast<uint32_t>(m_term.arguments.size()); }
  bool Has(uint32_t index) const { return index < size() && !IsMissing(index); }
  bool IsMissing(uint32_t index) const;  // there is nothing between its commas

  Value Get(uint32_t index);  // references as they are
  Scalar GetScalar(uint32_t index);
  double Number(uint32_t index);
  double Number(uint32_t index, double fallback) { return index < size() ? Number(index) : fallback; }
  int32_t Integer(uint32_t index);  // without what follows the point
  int32_t Integer(uint32_t index, int32_t fallback) { return index < size() ? Integer(index) : fallback; }
  bool Truth(uint32_t index);
  std::string Text(uint32_t index);
  std::optional<Area> GetArea(uint32_t index) { return ToArea(Get(index)); }
  std::optional<Area> ToArea(const Value& value);  // one area of cells, or the call fails

  void Fail(Error error) {
    if (!m_failure) m_failure = error;
  }
  Failure& GetFailure() { return m_failure; }
  const Place& GetPlace() const { return m_place; }
  const CallTerm& GetTerm() const { return m_term; }
  // What turns a date of the workbook into one that counts from 1900
  double GetDateShift() const { return m_place.workbook && m_place.workbook->CountsFrom1904() ? kDaysTo1904 : 0; }
  bool HasArrays() const { return m_arrays; }

  Value Compute();

private:
  Value ComputeForEach();

  const CallTerm& m_term;
  const Place& m_place;
  const bool m_arrays;
  std::vector<Value> m_values;                // once all are evaluated
  std::span<const Scalar* const> m_elements;  // those that this call is for; null: the whole argument is
  Failure m_failure;
};

}  // namespace qox::Calc
