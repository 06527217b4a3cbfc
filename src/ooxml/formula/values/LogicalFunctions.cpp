// Functions that decide between values or say what a value is
#include <cmath>

#include "ooxml/formula/Functions.h"

namespace qox::Calc {

namespace {

// Functions that test values, combine truths and choose between arguments. Most take an argument
// with call.GetScalar and ask As for its type, which gives a null pointer for another type; an
// error fetched this way is a value like others, so IFERROR and ISERROR can look at it. AND, OR,
// CELL and ISFORMULA work on whole areas or their first cell instead. Conversions that can fail
// report through call.GetFailure().
const Error* GetError(const Scalar& value) { return As<Error>(value); }

// AND and OR: what they take from cells are numbers, TRUE and FALSE; texts there count for nothing.
template <bool kWanted>
Value FindTruth(Call& call) {
  // AND looks for a FALSE and OR for a TRUE. If AND finds one, true == false gives FALSE; if it
  // finds none, false == false gives TRUE. The search doesn't stop at a find, so later values
  // still get to report a failure.
  bool has_any = false, is_found = false;
  const auto take = [&](const Scalar& value, bool is_argument) {
    // Texts written straight into the call do count and go to ToTruth.
    if (!is_argument && (IsEmpty(value) || As<std::string>(value))) return;
    has_any = true;
    if (ToTruth(value, call.GetFailure()) == kWanted) is_found = true;
  };
  for (uint32_t i = 0; i < call.size(); ++i) {
    const Value argument = call.Get(i);
    if (const auto* scalar = std::get_if<Scalar>(&argument)) {
      take(*scalar, true);
    } else if (const auto* areas = std::get_if<Areas>(&argument)) {
      for (const auto& [sheet, first, last] : *areas)
        sheet->Visit(first, last, [&](Cell, const Scalar& value) { take(value, false); });
    } else {
      for (const Scalar& value : std::get<std::shared_ptr<const Array>>(argument)->values) take(value, false);
    }
  }
  // Areas with nothing but texts and empty cells have no truth to give.
  if (!has_any) return Error::value;
  return is_found == kWanted;
}

// Asks for the chosen branch alone. A condition that failed must not pass for FALSE, so the
// failure is looked at before the third argument.
Value ChooseBranch(Call& call) {
  if (call.Truth(0)) return call.Get(1);
  if (call.GetFailure()) return Scalar();
  if (call.size() == 2) return false;
  return call.Get(2);
}

Value ReplaceError(Call& call) {
  const Scalar value = call.GetScalar(0);
  if (GetError(value)) return call.Get(1);
  return value;
}

// A part of a number is no matter: 2.5 is even.
bool IsOdd(Call& call) {
  const Scalar value = call.GetScalar(0);
  if (As<bool>(value)) call.Fail(Error::value);
  // The remainder keeps the sign of the number, -1 for -3, hence the comparison with 0 and not
  // with 1.
  return std::fmod(std::trunc(ToNumber(value, call.GetFailure())), 2) != 0;
}

// N: TRUE is 1, errors stay errors, and texts and empty cells are 0, even a text that looks like a
// number.
Value ToPlainNumber(Call& call) {
  const Scalar value = call.GetScalar(0);
  if (GetError(value)) return value;
  if (const auto* truth = As<bool>(value)) return double(*truth);
  const auto* number = As<double>(value);
  return number ? *number : 0.0;
}

// Of a larger area only the first cell is described. The name in the first argument is matched
// without regard to case.
Value DescribeCell(Call& call) {
  const std::string what = FoldCase(call.Text(0));
  const std::optional<Area> area = call.GetArea(1);
  if (!area) return Scalar();
  const auto& [sheet, cell, last] = *area;
  if (what == "row") return double(cell.row);
  if (what == "col") return double(cell.column);
  if (what == "address") return WriteCell(cell, true, true);
  if (what == "contents") return sheet->Get(cell);
  if (what == "protect") return double(sheet->IsLocked(cell));
  if (what != "type") return Error::value;
  const Scalar& value = sheet->Get(cell);
  return IsEmpty(value) ? "b" : As<std::string>(value) ? "l" : "v";
}

// An argument that is no area gives FALSE rather than an error.
Value HasFormula(Call& call) {
  const std::optional<Area> area = call.GetArea(0);
  return area && !area->sheet->GetFormulaText(area->first).empty();
}

// For ISBLANK the type is std::monostate, so a cell with a text of no characters isn't blank.
template <class T>
Value IsKind(Call& call) {
  return As<T>(call.GetScalar(0)) != nullptr;
}

// HYPERLINK shows its last argument: the second if there is one, else the first.
constexpr Function kFunctions[] = {
    {"AND", 1, kAnyCount, FindTruth<false>, kAllRanges},
    {"CELL", 2, 2, DescribeCell, 0b10},
    {"FALSE", 0, 0, [](Call&) -> Value { return false; }},
    {"HYPERLINK", 1, 2, [](Call& call) -> Value { return call.GetScalar(call.size() - 1); }},
    {"IF", 2, 3, ChooseBranch},
    {"IFERROR", 2, 2, ReplaceError},
    {"ISBLANK", 1, 1, IsKind<std::monostate>},
    {"ISERR", 1, 1,
     [](Call& call) -> Value {
       const Scalar value = call.GetScalar(0);
       // ISERR leaves out #N/A, which ISNA finds and ISERROR includes.
       return GetError(value) && *GetError(value) != Error::na;
     }},
    {"ISERROR", 1, 1, IsKind<Error>},
    {"ISEVEN", 1, 1, [](Call& call) -> Value { return !IsOdd(call); }},
    {"ISFORMULA", 1, 1, HasFormula, kAllRanges},
    {"ISLOGICAL", 1, 1, IsKind<bool>},
    {"ISNA", 1, 1, [](Call& call) -> Value { return call.GetScalar(0) == Scalar(Error::na); }},
    {"ISNONTEXT", 1, 1, [](Call& call) -> Value { return !As<std::string>(call.GetScalar(0)); }},
    {"ISNUMBER", 1, 1, IsKind<double>},
    {"ISODD", 1, 1, [](Call& call) -> Value { return IsOdd(call); }},
    {"ISTEXT", 1, 1, IsKind<std::string>},
    {"N", 1, 1, ToPlainNumber},
    {"NA", 0, 0, [](Call&) -> Value { return Error::na; }},
    {"NOT", 1, 1, [](Call& call) -> Value { return !call.Truth(0); }},
    {"OR", 1, kAnyCount, FindTruth<true>, kAllRanges},
    {"TRUE", 0, 0, [](Call&) -> Value { return true; }}};

}  // namespace

std::span<const Function> GetLogicalFunctions() { return kFunctions; }

}  // namespace qox::Calc
