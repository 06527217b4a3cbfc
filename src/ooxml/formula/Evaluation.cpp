/*
 * Works out what a parsed formula is worth at a cell. Evaluate visits a term and gives a scalar,
 * an array or areas of cells, while EvaluateScalar is the shorter way to one value; the two hand
 * terms to each other. Reduce brings a value down to one scalar, and ToArray spreads an area out
 * so that ComputeEach can run an operator or a function over its places. A Call evaluates its
 * arguments on demand and notes failures, which replace its result. Formula's methods start at the
 * top term and catch what is thrown for too large arrays and endless names.
 */
#include "ooxml/formula/Evaluation.h"

#include <algorithm>
#include <cmath>

#include "base/core/Rounding.h"
#include "ooxml/formula/FormulaParser.h"
#include "ooxml/formula/Functions.h"

namespace qox::Calc {

namespace {

constexpr uint64_t kMostHeldValues = 1u << 21;  // two whole columns

Scalar CheckNumber(double number) {
  if (!std::isfinite(number)) return Error::num;
  return number;
}

// What remains of a difference of equal numbers is nothing: 1.1 - 1 - 0.1 is 0.
double Add(double a, double b) {
  // In the example, the last step leaves about 8.3E-17, which is less than 0.1 * 2^-48 = 3.6E-16
  // and so counts as 0. The limit grows with a: when a is 0, b comes through unchanged, however
  // small.
  constexpr double kNothing = 0x1p-48;
  const double sum = a + b;
  return std::fabs(sum) < std::fabs(a) * kNothing ? 0 : sum;
}

Scalar ComputeNumber(Operator operation, double a, double b) {
  switch (operation) {
    case Operator::add:
      return CheckNumber(Add(a, b));
    case Operator::subtract:
      return CheckNumber(Add(a, -b));
    case Operator::multiply:
      return CheckNumber(a * b);
    case Operator::divide:
      if (b == 0) return Error::div0;
      return CheckNumber(a / b);
    default:
      // The default is the power: 0^0 gives #NUM! and 0^-1 gives #DIV/0!, where std::pow would say
      // 1 and infinity. A negative base with a fractional exponent yields NaN, which CheckNumber
      // turns into #NUM!.
      if (a == 0 && b <= 0) return b == 0 ? Error::num : Error::div0;
      return CheckNumber(std::pow(a, b));
  }
}

Scalar Compute(Operator operation, const Scalar& a, const Scalar& b) {
  // An error in an operand becomes the result, the left one first: #N/A + #DIV/0! is #N/A. Compare
  // and the conversions below thus see no errors.
  if (const auto* error = As<Error>(a)) return *error;
  if (const auto* error = As<Error>(b)) return *error;
  // Rests on the order of the Operator enum: whatever stands before join is treated as a
  // comparison.
  if (operation < Operator::join) return Holds(operation, Compare(a, b));
  Failure failure;
  if (operation == Operator::join) return LimitText(ToText(a, failure) + ToText(b, failure));
  const double left = ToNumber(a, failure), right = ToNumber(b, failure);
  if (failure) return *failure;
  return ComputeNumber(operation, left, right);
}

// Rests on the enum's order too: intersect and what follows it work on areas and go to
// CombineAreas.
bool TakesReferences(Operator operation) { return operation >= Operator::intersect; }

// One value for each place of the arrays. Columns and rows are repeated beside larger ones; what else is missing is
// #N/A.
template <class ComputeOne>
Value ComputeEach(std::span<const std::shared_ptr<const Array>> arrays, std::vector<const Scalar*> elements,
                  ComputeOne compute) {
  Array result{1, 1, 1, 1};
  for (const auto& array : arrays) {
    if (!array) continue;
    result.rows = std::max(result.rows, array->rows);
    result.columns = std::max(result.columns, array->columns);
  }
  // Behind a smaller array, one more row stands for all that it lacks.
  const auto count_held = [](uint32_t held, uint32_t own, uint32_t all) {
    // Three rows beside five need 3 + 1 = 4, as the fourth gives #N/A and stands for the fifth
    // too. An array of one row is repeated and one of full size lacks nothing, so these need only
    // what they hold.
    return own == 1 || own == all ? held : own + 1;
  };
  for (const auto& array : arrays) {
    if (!array) continue;
    result.held_rows = std::max(result.held_rows, count_held(array->held_rows, array->rows, result.rows));
    result.held_columns =
        std::max(result.held_columns, count_held(array->held_columns, array->columns, result.columns));
  }
  // Counted in 64 bits, as the product of two 32-bit counts could wrap, and checked before memory
  // is reserved.
  const uint64_t count = uint64_t{result.held_rows} * result.held_columns;
  if (count > kMostHeldValues) throw ArrayTooLong();
  result.values.reserve(count);
  static const Scalar kNone = Error::na;
  for (uint32_t row = 0; row < result.held_rows; ++row) {
    for (uint32_t column = 0; column < result.held_columns; ++column) {
      for (size_t i = 0; i < arrays.size(); ++i) {
        if (!arrays[i]) continue;
        const Array& array = *arrays[i];
        const uint32_t own_row = array.rows == 1 ? 0 : row, own_column = array.columns == 1 ? 0 : column;
        // The test is against the full size, not the held one. If one array holds 3 of its 1000
        // rows and another 10, At is asked for row 9 of the first as well.
        elements[i] = own_row < array.rows && own_column < array.columns ? &array.At(own_row, own_column) : &kNone;
      }
      result.values.push_back(compute(elements));
    }
  }
  return std::make_shared<const Array>(std::move(result));
}

Value ComputeArrays(Operator operation, const Value& left, const Value& right, const Place& place) {
  const std::shared_ptr<const Array> arrays[] = {ToArray(left), ToArray(right)};
  // Only operands without an array are reduced; several areas give no array, so they end as
  // #VALUE! here. Both scalars must outlive ComputeEach, which reads them through pointers.
  const Scalar one = arrays[0] ? Scalar() : Reduce(left, place), other = arrays[1] ? Scalar() : Reduce(right, place);
  if (!arrays[0] && !arrays[1]) return Compute(operation, one, other);
  return ComputeEach(arrays, {&one, &other}, [&](const std::vector<const Scalar*>& elements) {
    return Compute(operation, *elements[0], *elements[1]);
  });
}

std::optional<Area> FindArea(const CellsTerm& term, iCells* sheet, Cell at) {
  if (!sheet) return {};
  const auto find_corner = [&](const Corner& corner) {
    // A fixed corner holds a position counted from 1, any other a distance from the formula's
    // cell: A1 written in B2 is kept as -1, -1 and means B4 when used in C5. A distance that leads
    // below 0 wraps to a huge unsigned number, which the test against kLastCell catches.
    return Cell{static_cast<uint32_t>(corner.row) + (corner.is_row_fixed ? 0 : at.row),
                static_cast<uint32_t>(corner.column) + (corner.is_column_fixed ? 0 : at.column)};
  };
  const Cell a = find_corner(term.first), b = find_corner(term.last);
  // Moving can swap the corners: A1:$A$5 used eight rows further down begins at row 9, so the area
  // is rows 5 to 9.
  const Area area{sheet,
                  {std::min(a.row, b.row), std::min(a.column, b.column)},
                  {std::max(a.row, b.row), std::max(a.column, b.column)}};
  if (area.first.row == 0 || area.first.column == 0 || area.last.row > kLastCell.row ||
      area.last.column > kLastCell.column)
    return {};
  return area;
}

std::optional<Area> FindArea(const CellsTerm& term, const Place& place) {
  iCells* sheet = !term.sheet ? place.sheet : place.workbook ? place.workbook->Sheet(*term.sheet) : nullptr;
  return FindArea(term, sheet, place.at);
}

Value FindAreasOfSheets(const CellsTerm& term, const Place& place) {
  Areas areas;
  if (place.workbook && term.sheet) {
    // The parser keeps the sheets of Sheet1:Sheet3!A1 as one text with its colon. A plain
    // reference that lies off the grid also gets here and finds no area.
    const auto [first, last] = StringRef(*term.sheet).SplitAtChar(':');
    for (iCells* sheet : place.workbook->SheetsBetween(first, last))
      if (const std::optional<Area> area = FindArea(term, sheet, place.at)) areas.push_back(*area);
  }
  if (areas.empty()) return Error::ref;
  return areas;
}

Value ToValue(const std::optional<Area>& area) {
  if (!area) return Error::ref;
  return Areas{*area};
}

Scalar Reduce(const Area& area, const Place& place) {
  const auto& [sheet, first, last] = area;
  Cell cell = first;
  // A1:A10 used in C5 gives A5, but in C12 #VALUE!, as row 12 is outside. A direction with a
  // single row or column takes that one, wherever the formula stands.
  if (first.row != last.row) cell.row = place.at.row;
  if (first.column != last.column) cell.column = place.at.column;
  if (cell.row < first.row || cell.row > last.row || cell.column < first.column || cell.column > last.column)
    return Error::value;
  return sheet->Get(cell);
}

struct Evaluator {
  const Place& place;
  const bool arrays;

  Value operator()(const Scalar& value) const { return value; }
  Value operator()(const std::shared_ptr<const Array>& array) const { return array; }
  Value operator()(const CellsTerm& term) const {
    if (const std::optional<Area> area = FindArea(term, place)) return Areas{*area};
    return FindAreasOfSheets(term, place);
  }
  Value operator()(const TableTerm& term) const { return ToValue(FindTableArea(term, place)); }
  Value operator()(const MissingTerm&) const { return Scalar(); }
  Value operator()(const CallTerm& term) const {
    if (!term.function) return Error::name;
    return Call(term, place, arrays).Compute();
  }

  // A defined name goes before a table of the same name. A table's name alone stands for its data,
  // without headers and totals.
  Value operator()(const NameTerm& term) const {
    if (!place.workbook) return Error::name;
    const iCells* sheet = term.sheet ? place.workbook->Sheet(*term.sheet) : place.sheet;
    if (term.sheet && !sheet) return Error::ref;
    if (const Formula* formula = place.workbook->Name(term.name, sheet)) return EvaluateNamed(*formula, place, arrays);
    const TableTerm table{.table = term.name, .has_data = true};
    if (const std::optional<Area> area = FindTableArea(table, place)) return Areas{*area};
    return Error::name;
  }

  Value operator()(const ChainTerm& term) const {
    // The parser puts only operators of one strength into a chain, so the first one tells for all.
    // They work from left to right: 10-4-3 is 6-3 = 3, and 2^3^2 is 8^2 = 64.
    const bool takes_references = TakesReferences(term.operators[0]);
    Value result = Calc::Evaluate(term.operands[0], place, arrays);
    for (size_t i = 0; i < term.operators.size(); ++i) {
      const Value next = Calc::Evaluate(term.operands[i + 1], place, arrays);
      result = takes_references ? CombineAreas(term.operators[i], result, next)
                                : ComputeArrays(term.operators[i], result, next, place);
    }
    return result;
  }
};

}  // namespace

bool Holds(Operator operation, int order) {
  switch (operation) {
    case Operator::equal:
      return order == 0;
    case Operator::unequal:
      return order != 0;
    case Operator::less:
      return order < 0;
    case Operator::greater:
      return order > 0;
    case Operator::at_most:
      return order <= 0;
    default:
      return order >= 0;
  }
}

Scalar EvaluateScalar(const Term& term, const Place& place) {
  if (const auto* value = std::get_if<Scalar>(&term.content)) return *value;
  if (const auto* cells = std::get_if<CellsTerm>(&term.content))
    if (const std::optional<Area> area = FindArea(*cells, place)) return Reduce(*area, place);
  const auto* chain = std::get_if<ChainTerm>(&term.content);
  // For arrays = false this is the exact opposite of the test in Evaluate. If the two drift apart,
  // both functions can pass the same term back and forth without end.
  if (!chain || term.has_array || TakesReferences(chain->operators[0]))
    return Reduce(Evaluate(term, place, false), place);
  Scalar result = EvaluateScalar(chain->operands[0], place);
  for (size_t i = 0; i < chain->operators.size(); ++i)
    result = Compute(chain->operators[i], result, EvaluateScalar(chain->operands[i + 1], place));
  return result;
}

// A term that has an array constant is computed over arrays even if the caller did not ask for it,
// and Evaluator passes that on to the operands.
Value Evaluate(const Term& term, const Place& place, bool arrays) {
  const auto* chain = std::get_if<ChainTerm>(&term.content);
  if (chain && !arrays && !term.has_array && !TakesReferences(chain->operators[0])) return EvaluateScalar(term, place);
  return std::visit(Evaluator{place, arrays || term.has_array}, term.content);
}

Value EvaluateNamed(const Formula& formula, Place place, bool arrays) {
  constexpr uint32_t kMostDepth = 512, kDepthOfName = 32;  // in brackets
  // The place is a copy, so only names within each other add up, not those side by side. With a
  // depth of 0 each, 16 names reach 512 and pass, and the 17th throws.
  place.depth += kDepthOfName + formula.GetDepth();
  if (place.depth > kMostDepth) throw EndlessName();
  return Evaluate(formula.GetTerm(), place, arrays);
}

Scalar Reduce(const Value& value, const Place& place) {
  if (const auto* scalar = std::get_if<Scalar>(&value)) return *scalar;
  if (const auto* array = std::get_if<std::shared_ptr<const Array>>(&value)) return (*array)->At(0, 0);
  const Areas& areas = std::get<Areas>(value);
  return areas.size() == 1 ? Reduce(areas[0], place) : Error::value;
}

std::shared_ptr<const Array> ToArray(const Value& value) {
  if (const auto* array = std::get_if<std::shared_ptr<const Array>>(&value)) return *array;
  const auto* areas = std::get_if<Areas>(&value);
  if (!areas || areas->size() != 1 || IsOneCell(areas->front())) return nullptr;
  const auto& [sheet, first, last] = areas->front();
  const Cell end = sheet->End();
  const auto count_held = [](uint32_t from, uint32_t to, uint32_t limit) {  // with an empty one behind the last cell
    // With a limit of 10, rows 1 to 1000 hold min(1000, 10 - 1 + 2) = 11. A range that begins
    // behind the limit holds 1, and testing this first keeps the unsigned subtraction from
    // wrapping.
    return limit < from ? 1 : std::min(to - from + 1, limit - from + 2);
  };
  Array array{last.row - first.row + 1, last.column - first.column + 1, count_held(first.row, last.row, end.row),
              count_held(first.column, last.column, end.column)};
  const uint64_t count = uint64_t{array.held_rows} * array.held_columns;
  if (count > kMostHeldValues) throw ArrayTooLong();
  array.values.resize(count);
  sheet->Visit(first, last, [&, first = first](Cell cell, const Scalar& content) {
    const uint32_t row = cell.row - first.row, column = cell.column - first.column;
    if (row < array.held_rows && column < array.held_columns)
      array.values[size_t{row} * array.held_columns + column] = content;
  });
  return std::make_shared<const Array>(std::move(array));
}

bool Call::IsMissing(uint32_t index) const {
  return std::holds_alternative<MissingTerm>(m_term.arguments[index].content);
}

// The element chosen by ComputeForEach comes first, then the value it stored. Without these the
// argument is evaluated anew at each request, so a function that needs it twice should keep it.
Value Call::Get(uint32_t index) {
  if (index < m_elements.size() && m_elements[index]) return *m_elements[index];
  if (index < m_values.size()) return m_values[index];
  const bool takes_range = m_term.function->TakesRange(index);
  return Evaluate(m_term.arguments[index], m_place, m_arrays || (takes_range && m_term.function->computes_arrays));
}

Scalar Call::GetScalar(uint32_t index) {
  if (index < m_elements.size() && m_elements[index]) return *m_elements[index];
  if (index < m_values.size()) return Reduce(m_values[index], m_place);
  return EvaluateScalar(m_term.arguments[index], m_place);
}

// A value that cannot be converted does not stop the function: the failure is noted in m_failure,
// and Compute returns it in the end.
double Call::Number(uint32_t index) { return ToNumber(GetScalar(index), m_failure); }
int32_t Call::Integer(uint32_t index) { return ToInt32Saturated(RoundToDigits(Number(index))); }
bool Call::Truth(uint32_t index) { return ToTruth(GetScalar(index), m_failure); }
std::string Call::Text(uint32_t index) { return ToText(GetScalar(index), m_failure); }

std::optional<Area> Call::ToArea(const Value& value) {
  if (const auto* areas = std::get_if<Areas>(&value); areas && areas->size() == 1) return areas->front();
  const auto* scalar = std::get_if<Scalar>(&value);
  const auto* error = scalar ? As<Error>(*scalar) : nullptr;
  Fail(error ? *error : Error::value);
  return {};
}

Value Call::Compute() {
  const Function& function = *m_term.function;
  if (size() < function.least || (size() > function.most && function.most != kAnyCount)) return Error::value;
  // Stored values mark the second entry. ComputeForEach fills m_values and then comes back here;
  // without this test the two would call each other forever.
  if (m_arrays && m_values.empty()) return ComputeForEach();
  Value result = function.compute(*this);
  if (m_failure) return *m_failure;
  if (const auto* scalar = std::get_if<Scalar>(&result))
    if (const auto* number = As<double>(*scalar); number && !std::isfinite(*number)) return Error::num;
  return result;
}

// An array where one value is wanted means a call for each of its values.
Value Call::ComputeForEach() {
  std::vector<std::shared_ptr<const Array>> arrays(size());
  std::vector<const Scalar*> elements(size());
  for (uint32_t i = 0; i < size(); ++i) {
    m_values.push_back(Get(i));
    // Arguments that take a range are passed whole: their element stays null, which sends Get to
    // m_values.
    if (!m_term.function->TakesRange(i)) arrays[i] = ToArray(m_values[i]);
  }
  if (std::ranges::none_of(arrays, [](const auto& array) { return array != nullptr; })) {
    if (size() == 0) m_values.emplace_back();  // so that it is computed once
    return Compute();
  }
  return ComputeEach(arrays, elements, [&](const std::vector<const Scalar*>& chosen) {
    // The span views the one vector that ComputeEach refills for each place. The failure is
    // cleared so that a bad value spoils its own place and not those after it.
    m_elements = chosen;
    m_failure.reset();
    return Reduce(Compute(), m_place);
  });
}

Formula::Formula(StringRef text, Cell origin, char separator) {
  ParsedFormula parsed = ParseFormula(text, origin, separator);
  m_top = std::make_shared<const Term>(std::move(parsed.top));
  m_depth = parsed.depth;
  m_unknown = std::move(parsed.unknown);
}

bool Formula::DependsOnPlace() const { return m_top->depends_on_place; }

Scalar Formula::Evaluate(iWorkbook* workbook, iCells* sheet, Cell at) const {
  try {
    return EvaluateScalar(*m_top, {workbook, sheet, at});
  } catch (const ArrayTooLong&) {
    return Error::num;
  } catch (const EndlessName&) {
    return Error::name;
  }
}

std::vector<Scalar> Formula::EvaluateArray(iWorkbook* workbook, iCells* sheet, Cell at, Cell size) const {
  const Place place{workbook, sheet, at};
  std::vector<Scalar> results;
  const size_t count = size_t{size.row} * size.column;
  try {
    const Value value = Calc::Evaluate(*m_top, place, true);
    const std::shared_ptr<const Array> array = ToArray(value);
    if (!array) return std::vector<Scalar>(count, Reduce(value, place));
    for (uint32_t row = 0; row < size.row; ++row) {
      for (uint32_t column = 0; column < size.column; ++column) {
        // Repeated as in ComputeEach: {1;2} over 3 rows and 2 columns gives 1, 1, 2, 2, #N/A,
        // #N/A.
        const uint32_t own_row = array->rows == 1 ? 0 : row, own_column = array->columns == 1 ? 0 : column;
        const bool has_value = own_row < array->rows && own_column < array->columns;
        results.push_back(has_value ? array->At(own_row, own_column) : Error::na);
      }
    }
    return results;
  } catch (const ArrayTooLong&) {
    return std::vector<Scalar>(count, Error::num);
  } catch (const EndlessName&) {
    return std::vector<Scalar>(count, Error::name);
  }
}

// Empty unless the formula ends in references: A1:B2 gives its area, A1+1 nothing.
std::vector<Area> Formula::FindAreas(iWorkbook& workbook, iCells* sheet, Cell at) const {
  try {
    Value value = Calc::Evaluate(*m_top, {&workbook, sheet, at}, false);
    if (auto* areas = std::get_if<Areas>(&value)) return std::move(*areas);
  } catch (const ArrayTooLong&) {  // so these are values
  } catch (const EndlessName&) {
  }
  return {};
}

}  // namespace qox::Calc
