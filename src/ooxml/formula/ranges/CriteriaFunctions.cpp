// Functions that count or add up the cells that meet criteria. Ranges are compared place by place.
#include <algorithm>
#include <unordered_set>

#include "ooxml/formula/Functions.h"
#include "ooxml/formula/ranges/ColumnIndexes.h"
#include "ooxml/formula/ranges/Criterion.h"

namespace qox::Calc {

namespace {

// A range and what its cells have to meet. Places are named by their distance from the first cell,
// so that one distance stands for the matching cells of ranges in other columns or on other
// sheets.
struct Condition {
  Area area;
  Criterion criterion;

  const Scalar& At(Cell distance) const {
    return area.sheet->Get({area.first.row + distance.row, area.first.column + distance.column});
  }
  bool MatchesEmpty() const { return criterion.Matches(Scalar()); }
  bool Matches(Cell distance) const { return criterion.Matches(At(distance)); }
};

using Take = std::function<void(Cell)>;  // a distance from the first cell of each area

// Rows and columns, held in a Cell: A1:B3 gives {3, 2}.
Cell GetSize(const Area& area) {
  return {area.last.row - area.first.row + 1, area.last.column - area.first.column + 1};
}

// Stored cells only
void VisitMatches(const Condition& condition, const Take& take) {
  const auto& [area, criterion] = condition;
  const auto visit = [&, first = area.first](Cell begin, Cell end) {
    area.sheet->Visit(begin, end, [&](Cell cell, const Scalar& value) {
      if (criterion.Matches(value)) take({cell.row - first.row, cell.column - first.column});
    });
  };
  // Without one value there is no key for the index, so the stored cells of the area are gone
  // through.
  if (!criterion.HasOneValue()) return visit(area.first, area.last);
  // The value sought isn't empty here, so a range of whole rows needn't step through the columns
  // after the sheet's end.
  const uint32_t last_column = std::min(area.last.column, area.sheet->End().column);
  for (uint32_t column = area.first.column; column <= last_column; ++column) {
    const EqualRows* rows =
        ColumnIndexes::Of(*area.sheet).FindEqual(*area.sheet, {area.first.row, column}, area.last.row);
    // The first request for an index gives null; this column is then searched cell by cell.
    if (!rows) {
      visit({area.first.row, column}, {area.last.row, column});
      continue;
    }
    const auto take_all = [&, first = area.first](std::span<const uint32_t> found) {
      for (const uint32_t row : found) take({row - first.row, column - first.column});
    };
    // The criterion 5 also takes the text "5", which the index keeps apart from the number, hence
    // the second search below. Its rows are taken after those of the first, so take can't rely on
    // ascending rows.
    take_all(rows->Find(criterion.GetValue(), area.first.row, area.last.row));
    if (const auto* number = As<double>(criterion.GetValue()))
      take_all(rows->FindWritten(*number, area.first.row, area.last.row));
  }
}

// Pairs of a range and a criterion, from this argument on
std::vector<Condition> ReadConditions(Call& call, uint32_t first) {
  std::vector<Condition> conditions;
  if ((call.size() - first) % 2 != 0) call.Fail(Error::value);
  for (uint32_t i = first; i + 1 < call.size(); i += 2) {
    const std::optional<Area> area = call.GetArea(i);
    // The list may be short or empty after this, so callers ask for the call's failure before they
    // use conditions[0].
    if (!area) break;
    conditions.push_back({*area, Criterion(call.GetScalar(i + 1))});
    // Distances are shared between the ranges, so a range of another size would have places
    // without a counterpart.
    if (GetSize(*area) != GetSize(conditions[0].area)) call.Fail(Error::value);
  }
  return conditions;
}

// The condition that leaves the fewest cells to look at; null: all are met by empty cells, which nobody visits.
const Condition* FindStrictest(const std::vector<Condition>& conditions) {
  // A criterion with one value comes first, as an index can answer it. Next is one that empty
  // cells fail, because VisitMatches sees stored cells only and would miss empty ones that match.
  const auto has_one_value = [](const Condition& one) { return one.criterion.HasOneValue(); };
  auto found = std::ranges::find_if(conditions, has_one_value);
  if (found == conditions.end()) found = std::ranges::find_if_not(conditions, &Condition::MatchesEmpty);
  return found == conditions.end() ? nullptr : &*found;
}

// The known condition is left out because the visit has tested it already. It is recognized by its
// address, so it must point into this same vector and not to a copy.
bool MeetAll(const std::vector<Condition>& conditions, Cell distance, const Condition* known = nullptr) {
  return std::ranges::all_of(conditions, [&](const Condition& one) { return &one == known || one.Matches(distance); });
}

// Numbers that are more or less than another one are counted in a sorted list.
std::optional<uint64_t> CountSorted(const Condition& condition) {
  // For these four comparisons Criterion::Matches takes numbers only when the limit is a number,
  // so a list of the numbers is enough; texts and errors couldn't count.
  const auto* limit = As<double>(condition.criterion.GetValue());
  const Operator comparison = condition.criterion.GetOperator();
  if (!limit || comparison == Operator::equal || comparison == Operator::unequal) return {};
  const SortedNumbers* sorted = ColumnIndexes::Of(*condition.area.sheet).FindSorted(condition.area);
  if (!sorted) return {};
  const std::vector<double>& numbers = sorted->numbers;
  const bool takes_lower = comparison == Operator::less || comparison == Operator::at_most;
  // The end of the lower part, whichever side matches. With ">=5" and 1, 3, 5, 8 the lower part is
  // 1, 3, and 4 - 2 = 2 numbers are counted.
  const auto end = std::ranges::partition_point(
      numbers, [&](double number) { return condition.criterion.Matches(number) == takes_lower; });
  return takes_lower ? end - numbers.begin() : numbers.end() - end;
}

Value CountMatches(Call& call) {
  const std::vector<Condition> conditions = ReadConditions(call, 0);
  if (call.GetFailure()) return Scalar();
  if (conditions.size() == 1)
    if (const std::optional<uint64_t> count = CountSorted(conditions[0])) return double(*count);
  if (const Condition* strictest = FindStrictest(conditions)) {
    uint64_t count = 0;
    VisitMatches(*strictest, [&](Cell distance) { count += MeetAll(conditions, distance, strictest); });
    return double(count);
  }
  // Empty cells meet all conditions here, so the stored cells that fail are taken off the size of
  // the area: of ten cells with two "x", "<>x" counts 10 - 2 = 8. A set, since one place may fail
  // several conditions but is taken off once.
  std::unordered_set<uint64_t> failed;
  for (const auto& [area, criterion] : conditions)
    area.sheet->Visit(
        area.first, area.last, [&, &criterion = criterion, first = area.first](Cell cell, const Scalar& value) {
          // A column distance is less than kLastCell.column, so no two places share a key.
          if (!criterion.Matches(value))
            failed.insert(uint64_t{cell.row - first.row} * kLastCell.column + (cell.column - first.column));
        });
  return double(CountCells(conditions[0].area) - failed.size());
}

struct Total {
  double sum = 0;
  uint64_t count = 0;
};

// Adds the numbers at the places that meet all conditions. Texts, truth values and empty cells are
// passed over, but an error among the cells taken fails the call.
Total AddMatches(Call& call, const Area& numbers, const std::vector<Condition>& conditions) {
  Total total;
  const auto take = [&](const Scalar& value) {
    if (const auto* error = As<Error>(value)) call.Fail(*error);
    const auto* number = As<double>(value);
    if (!number) return;
    total.sum += *number;
    ++total.count;
  };
  if (const Condition* strictest = FindStrictest(conditions)) {
    VisitMatches(*strictest, [&](Cell distance) {
      // AddIf cuts the numbers off at the edge of the sheet while the criteria range keeps its
      // size, so a distance can lead past the last cell.
      const Cell cell{numbers.first.row + distance.row, numbers.first.column + distance.column};
      if (cell.row <= kLastCell.row && cell.column <= kLastCell.column && MeetAll(conditions, distance, strictest))
        take(numbers.sheet->Get(cell));
    });
    return total;
  }
  // Empty cells meet all conditions here, so matches can't be listed by visiting the criteria
  // ranges. The stored cells of the numbers are visited instead: a place without a number adds
  // nothing.
  numbers.sheet->Visit(numbers.first, numbers.last, [&](Cell cell, const Scalar& value) {
    if (MeetAll(conditions, {cell.row - numbers.first.row, cell.column - numbers.first.column})) take(value);
  });
  return total;
}

// The third argument says only where the numbers begin: there are as many as cells with criteria.
Total AddIf(Call& call) {
  const std::optional<Area> area = call.GetArea(0);
  const std::optional<Area> numbers = call.Has(2) ? call.GetArea(2) : area;
  if (!area || !numbers) return {};
  const Cell size = GetSize(*area);
  // SUMIF(A1:A3,">0",C5) adds up C5:C7, as 5 + 3 - 1 = 7. The result is cut off at the last row
  // and column.
  const Cell last{std::min(numbers->first.row + size.row - 1, kLastCell.row),
                  std::min(numbers->first.column + size.column - 1, kLastCell.column)};
  return AddMatches(call, {numbers->sheet, numbers->first, last}, {{*area, Criterion(call.GetScalar(1))}});
}

Value GetAverage(Call& call) {
  const Total total = AddIf(call);
  // Also when cells matched but held no numbers.
  if (total.count == 0) return Error::div0;
  return total.sum / double(total.count);
}

Value AddIfAll(Call& call) {
  const std::optional<Area> numbers = call.GetArea(0);
  const std::vector<Condition> conditions = ReadConditions(call, 1);
  // Unlike in AddIf, the sizes must be equal. The failure is tested first, before numbers and
  // conditions[0] are read.
  if (call.GetFailure() || GetSize(*numbers) != GetSize(conditions[0].area)) return Error::value;
  return AddMatches(call, *numbers, conditions).sum;
}

constexpr uint32_t kPairs = 0x55555555;  // a range, then a criterion

// The lowest bit stands for the first argument. SUMIFS has the numbers before the pairs, so the
// pairs move up by one bit and the lowest bit is set for the numbers.
constexpr Function kFunctions[] = {{"AVERAGEIF", 2, 3, GetAverage, 0b101},
                                   {"COUNTIF", 2, 2, CountMatches, kPairs},
                                   {"COUNTIFS", 2, kAnyCount, CountMatches, kPairs},
                                   {"SUMIF", 2, 3, [](Call& call) -> Value { return AddIf(call).sum; }, 0b101},
                                   {"SUMIFS", 3, kAnyCount, AddIfAll, kPairs << 1 | 1}};

}  // namespace

std::span<const Function> GetCriteriaFunctions() { return kFunctions; }

}  // namespace qox::Calc
