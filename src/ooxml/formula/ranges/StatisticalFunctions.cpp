// Functions that count, add up and rank. In cells and arrays only numbers count; texts, TRUE and FALSE that are
// arguments themselves count as the numbers that they show.
#include <algorithm>
#include <cmath>
#include <limits>

#include "ooxml/formula/Functions.h"
#include "ooxml/formula/ranges/ColumnIndexes.h"
#include "ooxml/formula/ranges/LongCalculation.h"

namespace qox::Calc {

namespace {

// Each value of an argument, and how often it stands there: the empty ones of a range come at once.
template <class Take>
void VisitValues(const Value& argument, Take take) {
  // An argument that is a single value counts as one place, even if it is empty.
  if (const auto* scalar = std::get_if<Scalar>(&argument)) return take(*scalar, uint64_t{1});
  if (const auto* found = std::get_if<std::shared_ptr<const Array>>(&argument)) {
    const Array& array = **found;
    // Only the held rows and columns are walked. CountPlaces tells for how many places of the
    // whole array a held value stands, so the counts make up for the places that aren't held.
    for (uint32_t row = 0; row < array.held_rows; ++row)
      for (uint32_t column = 0; column < array.held_columns; ++column)
        take(array.At(row, column), array.CountPlaces(row, column));
    return;
  }
  for (const Area& area : std::get<Areas>(argument)) {
    // Visit passes on just the cells that the sheet has, and each takes one off the count. What is
    // left is handed over as one empty value: A1:A10 with five filled cells gives five calls and a
    // sixth with a count of 5, so whole columns stay cheap.
    uint64_t rest = CountCells(area);
    area.sheet->Visit(area.first, area.last, [&](Cell, const Scalar& value) {
      take(value, uint64_t{1});
      --rest;
    });
    if (rest != 0) take(Scalar(), rest);
  }
}

template <class Take>
void VisitNumbers(const Value& argument, Failure& failure, Take take) {
  // A value that is an argument itself is converted, so MAX("5",3) is 5. The same text in a cell
  // or an array gets no conversion below and is passed over.
  if (const auto* scalar = std::get_if<Scalar>(&argument)) return take(ToNumber(*scalar, failure), uint64_t{1});
  VisitValues(argument, [&](const Scalar& value, uint64_t count) {
    if (const auto* number = As<double>(value)) take(*number, count);
    // The first error stays, and later ones don't replace it.
    if (const auto* error = As<Error>(value); error && !failure) failure = *error;
  });
}

template <class Take>
void VisitNumbers(Call& call, uint32_t first, Take take) {
  for (uint32_t i = first; i < call.size(); ++i) VisitNumbers(call.Get(i), call.GetFailure(), take);
}

void Add(const Value& argument, Summary& summary) {
  VisitNumbers(argument, summary.failure, [&](double number, uint64_t count) { summary.Add(number, count); });
}

// Totals that run down a column, as SUM(A$1:A9), stand in each of its rows: they only read what the last one didn't.
Summary Summarize(const Area& area) {
  constexpr uint32_t kManyRows = 100;
  Summary summary;
  // Areas of up to 100 rows are read directly and leave no kept total behind.
  if (area.last.row - area.first.row < kManyRows) return Add(Areas{area}, summary), summary;
  // The key has the first cell and the last column but not the last row, so A$1:A200 and A$1:A300
  // share an entry, while A$1:B300 has its own.
  RunningTotal& kept = ColumnIndexes::Of(*area.sheet).totals[{area.first, area.last.column}];
  Area rest = area;
  // A kept total helps only if it ends no lower than this area does. After SUM(A$1:A200),
  // SUM(A$1:A300) goes on from row 201. SUM(A$1:A150) after that can't take rows away again, so it
  // starts over from row 1.
  if (kept.last_row && kept.last_row <= area.last.row) {
    summary = kept.summary;
    rest.first.row = kept.last_row + 1;
  }
  // If the kept total ends in the very same row, the rest begins one row below its end and there
  // is nothing to read.
  if (rest.first.row <= rest.last.row) Add(Areas{rest}, summary);
  // The last total replaces the kept one, even if it is shorter. A failure is kept with it, so an
  // error in row 301 also reaches a total that goes on from row 302.
  kept = {summary, area.last.row};
  return summary;
}

Summary Summarize(Call& call) {
  Summary summary;
  for (uint32_t i = 0; i < call.size(); ++i) {
    const Value argument = call.Get(i);
    const auto* areas = std::get_if<Areas>(&argument);
    // Summarize for an area returns a summary of its own, so it can only begin the result. Later
    // arguments are added to what is there already.
    if (i == 0 && areas && areas->size() == 1)
      summary = Summarize(areas->front());
    else
      Add(argument, summary);
  }
  if (summary.failure) call.Fail(*summary.failure);
  return summary;
}

// Gives the numbers of all arguments in ascending order, which the callers need to pick them by
// place. Errors go to the call, and the list is still returned.
std::vector<double> SortNumbers(Call& call, std::span<const Value> arguments) {
  std::vector<double> numbers;
  for (const Value& argument : arguments) {
    const bool is_argument = std::holds_alternative<Scalar>(argument);
    VisitValues(argument, [&](const Scalar& value, uint64_t count) {
      if (const auto* error = As<Error>(value)) call.Fail(*error);
      if (is_argument) {
        numbers.push_back(ToNumber(value, call.GetFailure()));
      } else if (const auto* number = As<double>(value)) {
        // One held value can stand for many places, and here each of them takes memory. The limit
        // is checked before the copies are made.
        if (count > kLastCell.row) throw ArrayTooLong();
        numbers.insert(numbers.end(), count, *number);
      }
    });
  }
  std::ranges::sort(numbers);
  return numbers;
}

Value GetMedian(Call& call) {
  std::vector<Value> arguments;
  for (uint32_t i = 0; i < call.size(); ++i) arguments.push_back(call.Get(i));
  const std::vector<double> numbers = SortNumbers(call, arguments);
  if (numbers.empty()) return Error::num;
  // Five numbers have their middle at index 2. With four, the result is the mean of those at 1 and
  // 2.
  const size_t middle = numbers.size() / 2;
  return numbers.size() % 2 != 0 ? numbers[middle] : (numbers[middle - 1] + numbers[middle]) / 2;
}

// Between the two numbers next to the place, which counts from 0
Value Interpolate(const std::vector<double>& numbers, double place) {
  // The test is written as a negation so that a place that is not a number fails too. The empty
  // list must be ruled out first, since size() - 1 would wrap around.
  if (numbers.empty() || !(place >= 0 && place <= double(numbers.size() - 1))) return Error::num;
  const auto index = static_cast<size_t>(place);
  // The last number has no next one to read. Otherwise the fraction of the place weighs the two:
  // place 0.4 between 10 and 20 gives 14.
  if (index + 1 == numbers.size()) return numbers[index];
  return numbers[index] + (numbers[index + 1] - numbers[index]) * (place - double(index));
}

Value GetPercentile(Call& call) {
  const Value listed = call.Get(0);
  const std::vector<double> numbers = SortNumbers(call, {&listed, 1});
  // Share 0 falls on the first number and share 1 on the last. With six numbers, 0.33 gives place
  // 1.65.
  return Interpolate(numbers, call.Number(1) * (double(numbers.size()) - 1));
}

Value GetInnerPercentile(Call& call) {  // neither the least nor the most number is one
  const Value listed = call.Get(0);
  const std::vector<double> numbers = SortNumbers(call, {&listed, 1});
  // Here the places count from 1 before the subtraction: six numbers and a share of 0.2 give 1.4,
  // then 0.4. Rounding comes first, so that a product a hair below 1 doesn't land before the first
  // number and give #NUM!.
  return Interpolate(numbers, RoundToDigits(call.Number(1) * (double(numbers.size()) + 1)) - 1);
}

Value GetRank(Call& call) {
  const double number = call.Number(0);
  const bool is_ascending = call.size() > 2 && call.Truth(2);
  const Value listed = call.Get(1);
  const auto* areas = std::get_if<Areas>(&listed);
  std::vector<double> own;
  const std::vector<double>* numbers = &own;
  // A single area may have sorted numbers in the index of its sheet, which saves sorting them for
  // each formula of a column of ranks. In the other cases the numbers are sorted here, and the
  // pointer leads to whichever list is used.
  if (const SortedNumbers* sorted =
          areas && areas->size() == 1 ? ColumnIndexes::Of(*areas->front().sheet).FindSorted(areas->front()) : nullptr) {
    if (sorted->failure) return *sorted->failure;
    numbers = &sorted->numbers;
  } else {
    own = SortNumbers(call, {&listed, 1});
  }
  // Equal numbers share the better rank. In 10, 20, 20, 30, 40, 50 the range for 20 is from 1 to
  // 3: ascending gives 1 + 1 = 2, descending 6 - 3 + 1 = 4. A number that isn't in the list has no
  // rank.
  const auto [first, last] = std::ranges::equal_range(*numbers, number);
  if (first == last) return Error::na;
  return double((is_ascending ? first - numbers->begin() : numbers->end() - last) + 1);
}

Value CountNumbers(Call& call) {
  uint64_t count = 0;
  for (uint32_t i = 0; i < call.size(); ++i) {
    const Value argument = call.Get(i);
    const bool is_argument = std::holds_alternative<Scalar>(argument);
    VisitValues(argument, [&](const Scalar& value, uint64_t times) {
      // The failure is local to each value: a text that is no number is just not counted, and the
      // call itself doesn't fail.
      Failure failure;
      if (is_argument) ToNumber(value, failure);
      if (As<double>(value) || (is_argument && !failure)) count += times;
    });
  }
  return double(count);
}

// The test runs once for each value that is handed over, and its answer is multiplied by the
// count, so a million empty cells cost one call.
template <class IsCounted>
Value CountValues(Call& call, IsCounted is_counted) {
  uint64_t count = 0;
  for (uint32_t i = 0; i < call.size(); ++i)
    VisitValues(call.Get(i), [&](const Scalar& value, uint64_t times) { count += is_counted(value) ? times : 0; });
  return double(count);
}

Value CountFilled(Call& call) {
  return CountValues(call, [](const Scalar& value) { return !IsEmpty(value); });
}
Value CountBlank(Call& call) {
  // An empty text counts as blank although the cell is filled, so such a cell is counted by both
  // COUNTBLANK and COUNTA.
  return CountValues(call, [](const Scalar& value) { return IsEmpty(value) || value == Scalar(std::string()); });
}

Value AddProducts(Call& call) {
  std::vector<std::shared_ptr<const Array>> arrays;
  for (uint32_t i = 0; i < call.size(); ++i) {
    const Value argument = call.Get(i);
    std::shared_ptr<const Array> array = ToArray(argument);
    // What can't become an array is reduced to one value and stands as an array of one place. It
    // isn't stretched to the shape of the others, so it fits only next to arguments of one place.
    if (!array) array = std::make_shared<const Array>(Array{1, 1, 1, 1, {Reduce(argument, call.GetPlace())}});
    if (!arrays.empty() && (array->rows != arrays[0]->rows || array->columns != arrays[0]->columns))
      return Error::value;
    arrays.push_back(std::move(array));
  }
  // The common shape holds as many rows and columns as the largest of the arrays, so At is also
  // asked for places past those that a smaller one holds.
  Array shape{arrays[0]->rows, arrays[0]->columns, 1, 1};
  for (const auto& array : arrays) {
    shape.held_rows = std::max(shape.held_rows, array->held_rows);
    shape.held_columns = std::max(shape.held_columns, array->held_columns);
  }
  double sum = 0;
  for (uint32_t row = 0; row < shape.held_rows; ++row) {
    for (uint32_t column = 0; column < shape.held_columns; ++column) {
      // The product starts with the number of places that this one stands for: at a place that
      // counts for 1000, factors 2 and 3 add 6000 to the sum.
      double product = static_cast<double>(shape.CountPlaces(row, column));
      for (const auto& array : arrays) {
        const Scalar& value = array->At(row, column);
        if (const auto* error = As<Error>(value)) call.Fail(*error);
        const auto* number = As<double>(value);
        // TRUE and texts count as 0 here, which is why formulas multiply a comparison by 1 first.
        product *= number ? *number : 0;
      }
      sum += product;
    }
  }
  return sum;
}

// Sheets have the same one over whole columns in many cells.
Value AddProductsOnce(Call& call) {
  const Place& place = call.GetPlace();
  // Without a key the result is neither looked up nor kept. A calculation needs a sheet, no arrays
  // in the call and a description to get one.
  const auto key = place.sheet && !call.HasArrays() ? DescribeLongCalculation(call.GetTerm(), place) : std::nullopt;
  if (!key) return AddProducts(call);
  const auto& known = ColumnIndexes::Of(*place.sheet).long_results;
  if (const auto found = known.find(*key); found != known.end()) return found->second;
  const Value sum = AddProducts(call);
  // A failure is kept as the result, so the next formula with the same key gets the same error
  // without adding up again. The entry is made only once the sum is done.
  const Scalar result = call.GetFailure() ? Scalar(*call.GetFailure()) : std::get<Scalar>(sum);
  return ColumnIndexes::Of(*place.sheet).long_results[*key] = result;
}

// Subtotals in the areas are left out, as are filtered rows, and from 101 on all hidden ones.
Value GetSubtotal(Call& call) {
  constexpr int32_t kWithoutHidden = 100;
  int32_t kind = call.Integer(0);
  const bool skips_hidden = kind > kWithoutHidden;
  // 109 becomes 9 with hidden rows left out. 100 itself is not reduced and ends as #VALUE!.
  if (skips_hidden) kind -= kWithoutHidden;
  Summary summary;
  uint64_t filled = 0;
  for (uint32_t i = 1; i < call.size(); ++i) {
    const Value argument = call.Get(i);
    const auto* areas = std::get_if<Areas>(&argument);
    if (!areas) return Error::value;
    for (const auto& [sheet, first, last] : *areas) {
      sheet->Visit(first, last, [&, sheet = sheet](Cell cell, const Scalar& value) {
        // Both checks come before the value is looked at, so an error in a row or subtotal that is
        // left out doesn't fail the call. The formula is searched as text, so one that merely
        // contains a subtotal is left out whole.
        if (skips_hidden ? sheet->IsRowHidden(cell.row) : sheet->IsRowFiltered(cell.row)) return;
        if (FoldCase(sheet->GetFormulaText(cell)).find("subtotal(") != std::string::npos) return;
        filled += !IsEmpty(value);
        if (const auto* number = As<double>(value)) summary.Add(*number, 1);
        // The kinds that count ignore errors, also as 102 and 103, since the kind is reduced by
        // now.
        if (const auto* error = As<Error>(value); error && kind != 2 && kind != 3) call.Fail(*error);
      });
    }
  }
  switch (kind) {
    case 1:
      return summary.GetAverage();
    case 2:
      return double(summary.count);
    case 3:
      return double(filled);
    case 4:
      return summary.GetMost();
    case 5:
      return summary.GetLeast();
    case 9:
      return summary.sum;
    default:
      return Error::value;
  }
}

// The bits tell which arguments are taken as ranges, the lowest for the first one: RANK has its
// list second, and SUBTOTAL takes its kind as a plain value. The least counts matter to the code
// above, as AddProducts reads the first array without a check.
constexpr Function kFunctions[] = {
    {"AVERAGE", 1, kAnyCount, [](Call& call) { return Summarize(call).GetAverage(); }, kAllRanges},
    {"COUNT", 0, kAnyCount, CountNumbers, kAllRanges},
    {"COUNTA", 0, kAnyCount, CountFilled, kAllRanges},
    {"COUNTBLANK", 1, 1, CountBlank, kAllRanges},
    {"MAX", 1, kAnyCount, [](Call& call) { return Summarize(call).GetMost(); }, kAllRanges},
    {"MEDIAN", 1, kAnyCount, GetMedian, kAllRanges},
    {"MIN", 1, kAnyCount, [](Call& call) { return Summarize(call).GetLeast(); }, kAllRanges},
    {"PERCENTILE", 2, 2, GetPercentile, 0b01},
    {"PERCENTILE.EXC", 2, 2, GetInnerPercentile, 0b01},
    {"PERCENTILE.INC", 2, 2, GetPercentile, 0b01},
    {"PRODUCT", 1, kAnyCount,
     [](Call& call) -> Value {
       const Summary summary = Summarize(call);
       // Without any number the result is 0 and not the product of nothing.
       return summary.count == 0 ? 0 : summary.product;
     },
     kAllRanges},
    {"RANK", 2, 3, GetRank, 0b010},
    {"SUBTOTAL", 2, kAnyCount, GetSubtotal, kAllRanges - 1},
    {"SUM", 0, kAnyCount, [](Call& call) -> Value { return Summarize(call).sum; }, kAllRanges},
    {"SUMPRODUCT", 1, kAnyCount, AddProductsOnce, kAllRanges, true}};

}  // namespace

std::span<const Function> GetStatisticalFunctions() { return kFunctions; }

}  // namespace qox::Calc
