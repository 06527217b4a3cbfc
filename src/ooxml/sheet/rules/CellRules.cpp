// Rules are worked off in their order, the one that counts most first. So what a cell has already hides what comes
// later.
#include "ooxml/sheet/rules/CellRules.h"

#include <cmath>

#include "graphics/pixel/Color32.h"
#include "io/schema/office/Tokens.h"
#include "ooxml/formula/FormulaValue.h"
#include "ooxml/office/OfficeErrors.h"
#include "ooxml/sheet/book/BookFormulas.h"
#include "ooxml/sheet/rules/ValueLimits.h"
#include "ooxml/values/Attempt.h"

namespace qox::Sheets {

namespace {

namespace tok = XML::tok;
using Calc::Scalar;

// A list of this length stays as it is, so the formats of rules that come later are dropped for
// the cell.
constexpr size_t kMostFormats = 64;           // that lie over each other in a cell
constexpr uint64_t kMostSteps = 100'000'000;  // of all rules of a sheet; looking at a cell is one
constexpr uint64_t kEmptySteps = 100;         // for an effect where no cell is
constexpr uint64_t kFormulaSteps = 10;

// Takes a number other than 0, a true truth value or the text "true" in any case. Errors and empty
// values count as false.
bool IsTrue(const Scalar& value) {
  if (const auto* number = Calc::As<double>(value)) return *number != 0;
  if (const auto* truth = Calc::As<bool>(value)) return *truth;
  const auto* text = Calc::As<std::string>(value);
  return text && Calc::FoldCase(*text) == "true";
}

// An empty value is turned away before the conversion, so it gives no number instead of one that
// would shift ranks and averages.
std::optional<double> ToNumber(const Scalar& value) {
  if (Calc::IsEmpty(value)) return std::nullopt;
  Calc::Failure failure;
  const double number = Calc::ToNumber(value, failure);
  return failure ? std::nullopt : std::optional(number);
}

// An error on either side hits nothing, not even for notEqual. Without a second limit, between and
// notBetween hit nothing either.
bool Compares(XML::Token comparison, const Scalar& value, const std::vector<Scalar>& limits) {
  const auto is_error = [](const Scalar& one) { return Calc::As<Calc::Error>(one) != nullptr; };
  if (is_error(value) || limits.empty() || std::ranges::any_of(limits, is_error)) return false;
  const int order = Calc::Compare(value, limits[0]);
  if (comparison == tok::equal) return order == 0;
  if (comparison == tok::notEqual) return order != 0;
  if (comparison == tok::lessThan) return order < 0;
  if (comparison == tok::lessThanOrEqual) return order <= 0;
  if (comparison == tok::greaterThan) return order > 0;
  if (comparison == tok::greaterThanOrEqual) return order >= 0;
  if (limits.size() < 2) return false;
  const int other = Calc::Compare(value, limits[1]);
  // The limits may come in either order: for 5 with limits 10 and 1, order is below 0 and other
  // above 0, so the second half holds.
  const bool is_between = (order >= 0 && other <= 0) || (order <= 0 && other >= 0);
  return is_between == (comparison == tok::between);
}

// The ranges must not be empty. The corner may lie in none of them: B5:C9 and D2:D3 give B2.
CellPlace FindCorner(const std::vector<CellRange>& ranges) {
  CellPlace corner = ranges.front().first;
  for (const CellRange& range : ranges)
    corner = {std::min(corner.row, range.first.row), std::min(corner.column, range.first.column)};
  return corner;
}

// The row fills the upper 32 bits and the column the lower ones, so no two places share a key.
uint64_t GetKey(CellPlace place) { return uint64_t{place.row} << 32 | place.column; }

}  // namespace

// Works off the rules of one sheet and writes into its CellRules. The step count and the known
// lists of formats last over all rules, while m_rule, m_format and m_formulas are set anew by
// Apply, and the other methods rely on them.
class RuleEvaluator {
public:
  RuleEvaluator(Workbook& workbook, const Worksheet& sheet, RunInfo& info, CellRules& rules)
      : m_workbook(workbook), m_sheet(*sheet.cells), m_values(*sheet.values), m_info(info), m_rules(rules) {
    const Calc::Cell end = m_values.End();
    m_end = {end.row, end.column};
  }

  // The steps of all rules add up. The rule that passes the limit gives the warning, and later
  // ones return at once, so it comes once. Effects found until then stay.
  void Apply(const SheetRule& rule) {
    if (m_steps > kMostSteps) return;
    m_rule = &rule;
    m_format = rule.look ? m_workbook.GetSource().styles.AddFormat(rule.look->look) : 0;
    m_formulas.clear();
    const CellPlace corner = FindCorner(rule.ranges);
    // The formulas are read as standing at the corner of all ranges, and Evaluate moves them to
    // the cell: with corner B2, a formula on B2 looks at C4 when the cell is C4.
    for (const StringRef text : rule.formulas) m_formulas.push_back({Calc::Formula(text, {corner.row, corner.column})});
    ApplyKind();
    if (m_steps > kMostSteps) m_info.Warn("The sheet has too many conditional formats");
  }

private:
  struct RuleFormula {
    Calc::Formula formula;
    std::optional<Scalar> result = {};  // that holds for all cells
  };
  struct Number {
    double value;
    CellPlace place;
  };

  // Cells that the file has, even if they are empty
  template <class Take>
  void VisitCells(const Take& take) {
    // Rows must be sorted by number and their cells by column, as both are found by binary search.
    // The limit is tested between rows, so a row that was begun is finished.
    const std::vector<SheetRow>& rows = m_sheet.GetRows();
    for (const CellRange& range : m_rule->ranges) {
      for (auto row = std::ranges::lower_bound(rows, range.first.row, {}, &SheetRow::number);
           row != rows.end() && row->number <= range.last.row && m_steps <= kMostSteps; ++row) {
        m_info.Check();
        const std::span<const Cell> cells = m_sheet.GetCells(*row);
        ++m_steps;
        for (auto cell = std::ranges::lower_bound(cells, range.first.column, {}, &Cell::column);
             cell != cells.end() && cell->column <= range.last.column; ++cell, ++m_steps)
          take(CellPlace{row->number, cell->column}, *cell);
      }
    }
  }

  // With takes_others, values that can be converted count too, as ranks and averages want it.
  // Scales, bars and icons take just real numbers.
  std::vector<Number> FindNumbers(bool takes_others) {
    std::vector<Number> numbers;
    VisitCells([&](CellPlace place, const Cell& cell) {
      const Scalar value = ReadValue(cell);
      const auto* number = Calc::As<double>(value);
      if (const auto taken = takes_others ? ToNumber(value) : number ? std::optional(*number) : std::nullopt)
        numbers.push_back({*taken, place});
    });
    return numbers;
  }

  // A result that doesn't depend on the place is kept for the rest of the rule and costs no more
  // steps.
  Scalar Evaluate(RuleFormula& formula, CellPlace place) {
    if (formula.result) return *formula.result;
    m_steps += kFormulaSteps;
    const Scalar result = formula.formula.Evaluate(&m_workbook.GetFormulas(), &m_values, {place.row, place.column});
    if (!formula.formula.DependsOnPlace()) formula.result = result;
    return result;
  }

  // What is drawn is looked at before the type. Types without a branch of their own end in
  // ApplyText, which passes over those it doesn't know.
  void ApplyKind() {
    const XML::Token type = m_rule->type;
    if (const auto* scale = std::get_if<ColorScale>(&m_rule->drawn)) {
      ApplyScale(*scale);
    } else if (const auto* bar = std::get_if<DataBar>(&m_rule->drawn)) {
      ApplyBar(*bar);
    } else if (const auto* icons = std::get_if<IconSet>(&m_rule->drawn)) {
      ApplyIcons(*icons);
    } else if (type == tok::cellIs) {
      ApplyComparison();
    } else if (type == tok::expression) {
      ApplyExpression();
    } else if (type == tok::duplicateValues || type == tok::uniqueValues) {
      ApplyCounts(type == tok::uniqueValues);
    } else if (type == tok::top10) {
      ApplyRank();
    } else if (type == tok::aboveAverage) {
      ApplyAverage();
    } else {
      ApplyText();
    }
  }

  // Null: a more important rule has stopped the others.
  RuleEffect* FindEffect(CellPlace place) {
    // This makes the entry if there is none, so call it only for a cell that the rule really hits:
    // Find and IsEmpty would see the entry even if nothing is written to it.
    RuleEffect& effect = m_rules.m_effects[GetKey(place)];
    if (effect.is_final) return nullptr;
    // Set after the test, so that the stopping rule can still write its own effect.
    effect.is_final = m_rule->stops;
    return &effect;
  }

  void Hit(CellPlace place) {
    // Asked for even if the rule has no format, because such a rule may still stop the others.
    RuleEffect* effect = FindEffect(place);
    if (effect && m_format) effect->formats = AddFormat(effect->formats);
  }
  // Cells hit by the same rules share a list. Say format 7 hits a cell first: list 0 becomes list
  // 1 with {7}. Format 9 then makes list 2 with {9, 7}, and the next cell with list 1 gets 2 from
  // m_lists without a new one.
  uint32_t AddFormat(uint32_t list) {
    // The entry starts with the old list itself, which remains the answer when that list is full.
    const auto [known, is_new] = m_lists.try_emplace({list, m_format}, list);
    if (!is_new || m_rules.m_formats[list].size() >= kMostFormats) return known->second;
    // The new format goes to the front, since the lowest one is first and earlier rules lie on
    // top. The list is built apart because push_back may move the one it is copied from.
    std::vector<uint32_t> formats{m_format};
    formats.insert(formats.end(), m_rules.m_formats[list].begin(), m_rules.m_formats[list].end());
    m_rules.m_formats.push_back(std::move(formats));
    return known->second = static_cast<uint32_t>(m_rules.m_formats.size() - 1);
  }

  void ApplyComparison() {
    // Tested before any cell is visited, so such a rule leaves no effects.
    if (m_rule->comparison == XML::Token()) QOX_FAIL_BAD_DOCUMENT("The rule compares with nothing");
    VisitCells([&](CellPlace place, const Cell& cell) {
      std::vector<Scalar> limits;
      for (RuleFormula& formula : m_formulas) limits.push_back(Evaluate(formula, place));
      if (Compares(m_rule->comparison, ReadValue(cell), limits)) Hit(place);
    });
  }

  // Also places without a cell, as far as the sheet is used
  template <class IsHit>
  void HitPlaces(const IsHit& is_hit) {
    for (const CellRange& range : m_rule->ranges) {
      // Ranges may reach far beyond the used part, such as whole columns, so they are cut at its
      // end.
      const CellPlace last{std::min(range.last.row, m_end.row), std::min(range.last.column, m_end.column)};
      for (uint32_t row = range.first.row; row <= last.row; ++row) {
        m_info.Check();
        for (uint32_t column = range.first.column; column <= last.column; ++column) {
          // Tested at each place and not just for each row, as a row may be wide and empty.
          if (++m_steps > kMostSteps) return;
          const CellPlace place{row, column};
          const Cell* cell = m_sheet.At(place);
          if (!is_hit(place, cell)) continue;
          Hit(place);
          if (cell) continue;
          // Nothing else tells that there is something to draw in a row without cells, so
          // FindNextRow needs it here.
          m_rules.m_empty_rows.insert(row);
          m_steps += kEmptySteps;
        }
      }
    }
  }

  void ApplyExpression() {
    // Just the first formula counts. A rule without one hits nothing.
    if (!m_formulas.empty())
      HitPlaces([this](CellPlace place, const Cell*) { return IsTrue(Evaluate(m_formulas[0], place)); });
  }

  // The text that the cells are compared with; none: a formula says that the rule doesn't hold.
  std::optional<std::string> FindText(CellPlace place) {
    // A text in the rule itself wins. Otherwise the last formula gives the text, and all before it
    // are conditions that must be true at the place; a single formula is not enough.
    if (m_rule->text) return Calc::FoldCase(*m_rule->text);
    if (m_formulas.size() < 2) return std::nullopt;
    for (size_t i = 0; i + 1 < m_formulas.size(); ++i)
      if (!IsTrue(Evaluate(m_formulas[i], place))) return std::nullopt;
    Calc::Failure failure;
    const std::string text = Calc::ToText(Evaluate(m_formulas.back(), place), failure);
    return failure ? std::nullopt : std::optional(Calc::FoldCase(text));
  }

  void ApplyText() {
    const XML::Token type = m_rule->type;
    // Blanks need HitPlaces, since a place without a cell is as blank as a cell without text.
    if (type == tok::containsBlanks || type == tok::notContainsBlanks)
      return HitPlaces([type](CellPlace, const Cell* cell) {
        return (!cell || cell->text.empty()) == (type == tok::containsBlanks);
      });
    if (type == tok::containsErrors || type == tok::notContainsErrors)
      return VisitCells([&](CellPlace place, const Cell& cell) {
        // Places without a cell are not visited, so notContainsErrors doesn't hit them.
        if ((cell.kind == ValueKind::error) == (type == tok::containsErrors)) Hit(place);
      });
    constexpr XML::Token kKinds[] = {tok::containsText, tok::notContainsText, tok::beginsWith, tok::endsWith};
    if (std::ranges::find(kKinds, type) == std::end(kKinds)) return;
    VisitCells([&](CellPlace place, const Cell& cell) {
      const std::optional<std::string> wanted = FindText(place);
      // Without a text to look for, not even notContainsText hits.
      if (!wanted) return;
      const std::string text = Calc::FoldCase(cell.text);
      const bool is_hit = type == tok::beginsWith ? text.starts_with(*wanted)
                          : type == tok::endsWith ? text.ends_with(*wanted)
                                                  : (text.find(*wanted) != text.npos) == (type == tok::containsText);
      if (is_hit) Hit(place);
    });
  }

  // Groups the cells by their text without regard to case, then hits the groups of one or the
  // larger ones. Cells without text belong to no group, so blanks are not duplicates of each
  // other.
  void ApplyCounts(bool wants_single) {
    std::unordered_map<std::string, std::vector<CellPlace>> places;
    VisitCells([&](CellPlace place, const Cell& cell) {
      if (!cell.text.empty()) places[Calc::FoldCase(cell.text)].push_back(place);
    });
    for (const auto& [text, equal] : places)
      if ((equal.size() == 1) == wants_single)
        for (const CellPlace place : equal) Hit(place);
  }

  // Sorts the best numbers to the front and hits as many as wanted, with all that equal the last
  // of them.
  void ApplyRank() {
    std::vector<Number> numbers = FindNumbers(true);
    if (numbers.empty()) return;
    if (m_rule->takes_bottom)
      std::ranges::sort(numbers, std::less(), &Number::value);
    else
      std::ranges::sort(numbers, std::greater(), &Number::value);
    // Percentages are rounded down, but at least one number is hit: 10 percent of 25 numbers are
    // 2, and of 5 numbers 1.
    uint64_t count = m_rule->takes_percent ? uint64_t{numbers.size()} * m_rule->rank / 100 : m_rule->rank;
    count = std::clamp<uint64_t>(count, 1, numbers.size());
    const double last = numbers[count - 1].value;
    // Equal numbers stand side by side after sorting, so the loop can end at the first other one.
    // For 9, 8, 8, 7 and a count of 2, three cells are hit.
    for (size_t i = 0; i < numbers.size() && (i < count || numbers[i].value == last); ++i) Hit(numbers[i].place);
  }

  // Uses the deviation of the whole set, divided by the count. The numbers 2, 4, 4, 4, 5, 5, 7, 9
  // have mean 5 and deviation 2, so one deviation above gives limit 7 and hits just the 9.
  void ApplyAverage() {
    const std::vector<Number> numbers = FindNumbers(true);
    if (numbers.empty()) return;
    const auto count = static_cast<double>(numbers.size());
    double sum = 0, squares = 0;
    for (const Number& number : numbers) sum += number.value;
    const double mean = sum / count;
    for (const Number& number : numbers) squares += (number.value - mean) * (number.value - mean);
    const double distance = m_rule->deviations.value_or(0) * std::sqrt(squares / count);
    // Equality counts only against the plain mean, not against a limit that is moved by
    // deviations.
    const bool takes_equal = m_rule->takes_equal && !m_rule->deviations;
    const double limit = m_rule->takes_above ? mean + distance : mean - distance;
    for (const auto& [value, place] : numbers)
      if ((takes_equal && value == limit) || (m_rule->takes_above ? value > limit : value < limit)) Hit(place);
  }

  // Nothing for ranges without numbers
  std::optional<ValueLimits> FindLimits(const std::vector<Number>& numbers) {
    if (numbers.empty()) return std::nullopt;
    std::vector<double> values;
    for (const Number& number : numbers) values.push_back(number.value);
    return ValueLimits(std::move(values), [this](StringRef text) {
      const CellPlace corner = FindCorner(m_rule->ranges);
      const Calc::Cell at{corner.row, corner.column};
      // Formulas in limits are worked out once at the corner and not for each cell. One that gives
      // no number counts as 0.
      return ToNumber(Calc::Formula(text, at).Evaluate(&m_workbook.GetFormulas(), &m_values, at)).value_or(0);
    });
  }

  void ApplyScale(const ColorScale& scale) {
    const std::vector<Number> numbers = FindNumbers(false);
    const std::optional<ValueLimits> limits = FindLimits(numbers);
    if (!limits) return;
    std::vector<double> ends;
    for (size_t i = 0; i < std::min<size_t>(scale.limits.size(), 3); ++i) ends.push_back(limits->Get(scale.limits[i]));
    // MixColor needs the ends in rising order. The colors keep their places.
    std::ranges::sort(ends);
    for (const auto& [value, place] : numbers) {
      RuleEffect* effect = FindEffect(place);
      // A fill from an earlier rule stays, whether a scale set it or one of the formats has it.
      if (effect && !effect->fill && !HasFill(*effect)) effect->fill = MixColor(scale, ends, value);
    }
  }

  // Values at or beyond the ends get the outer colors; if all ends are equal, the last color wins
  // from there on. Alpha is forced to full, because a fill with alpha 0 counts as none.
  static uint32_t MixColor(const ColorScale& scale, const std::vector<double>& ends, double value) {
    if (value >= ends.back()) return scale.colors[ends.size() - 1] | 0xFF000000;
    if (value <= ends.front()) return scale.colors.front() | 0xFF000000;
    // The value lies strictly inside here, so the chosen ends differ and the division is by more
    // than 0. With ends 0, 50, 100, the value 75 takes next 2 and share 0.5.
    const size_t next = value <= ends[1] ? 1 : 2;
    const double share = (value - ends[next - 1]) / (ends[next] - ends[next - 1]);
    uint32_t color = 0xFF000000;
    for (const int shift : {0, 8, 16}) {
      const double low = scale.colors[next - 1] >> shift & 0xFF, high = scale.colors[next] >> shift & 0xFF;
      color |= static_cast<uint32_t>((high - low) * share + low) << shift;
    }
    return color;
  }

  bool HasFill(const RuleEffect& effect) const {
    return std::ranges::any_of(m_rules.m_formats[effect.formats], [this](uint32_t format) {
      return m_workbook.GetSource().styles.GetFormat(format).fill.has_value();
    });
  }

  void ApplyBar(const DataBar& bar) {
    const std::vector<Number> numbers = FindNumbers(false);
    const std::optional<ValueLimits> limits = FindLimits(numbers);
    if (!limits) return;
    double low = limits->Get(bar.limits[0]), high = limits->Get(bar.limits[1]);
    // Puts zero in the middle by making the range even on both sides: -20 to 60 becomes -60 to 60.
    if (bar.axis == DataBar::Axis::middle) {
      high = std::max(std::fabs(low), std::fabs(high));
      low = -high;
    }
    // Without a span there is nothing to measure bars by, and the divisions and clamps below need
    // low under high.
    if (!(high > low)) return;
    const bool has_axis = low < 0 && high > 0 && bar.axis != DataBar::Axis::none;
    // The place of zero as a share of the range: 20 / 80 = 0.25 for -20 to 60. If all is above
    // zero it is 0, and if all is below, 1.
    const double axis = bar.axis == DataBar::Axis::none ? 0 : (std::clamp(0.0, low, high) - low) / (high - low);
    m_rules.m_bars.push_back({.color = bar.color,
                              .negative_color = bar.negative_color.value_or(bar.color),
                              .border = bar.border.value_or(0),
                              .axis_color = has_axis ? bar.axis_color.value_or(0xFF000000) : 0,
                              .is_gradient = bar.is_gradient,
                              .is_from_right = bar.is_from_right,
                              .axis = static_cast<float>(axis)});
    for (const auto& [value, place] : numbers) {
      RuleEffect* effect = FindEffect(place);
      if (!effect || effect->bar) continue;
      // Counted from 1, as 0 means no bar; GetBar takes the 1 off again.
      effect->bar = static_cast<uint32_t>(m_rules.m_bars.size());
      // Signed, from the axis on: in -20 to 60, the value 40 gives 0.75 - 0.25 = 0.5 and -20 gives
      // -0.25.
      effect->length = static_cast<float>((std::clamp(value, low, high) - low) / (high - low) - axis);
      effect->hides_value |= !bar.shows_value;
    }
  }

  void ApplyIcons(const IconSet& icons) {
    const std::vector<Number> numbers = FindNumbers(false);
    const std::optional<ValueLimits> limits = FindLimits(numbers);
    if (!limits) return;
    std::vector<double> begins;
    for (const RuleLimit& limit : icons.limits) begins.push_back(limits->Get(limit));
    for (const auto& [value, place] : numbers) {
      // Searches from the highest icon down. The first limit is not tested, so what lies below all
      // limits gets icon 0. With begins 0, 33, 67 the value 80 gets icon 2.
      size_t index = begins.size() - 1;
      while (index > 0 && !(icons.limits[index].includes_value ? value >= begins[index] : value > begins[index]))
        --index;
      // Turned round after the search, since the limits keep their order: icon 2 of three becomes
      // 0.
      if (icons.is_reversed) index = begins.size() - 1 - index;
      RuleEffect* effect = FindEffect(place);
      if (!effect || effect->icon.set != XML::Token()) continue;
      effect->icon = icons.icons.empty() ? IconName{icons.set, static_cast<uint32_t>(index)} : icons.icons[index];
      effect->hides_value |= !icons.shows_value;
    }
  }

  Workbook& m_workbook;
  const Sheet& m_sheet;
  SheetValues& m_values;
  RunInfo& m_info;
  CellRules& m_rules;
  CellPlace m_end;
  // Over all rules, not reset between them
  uint64_t m_steps = 0;
  std::map<std::pair<uint32_t, uint32_t>, uint32_t> m_lists;  // what a list becomes with one more format
  const SheetRule* m_rule = nullptr;                          // in hand
  uint32_t m_format = 0;                                      // that it lays over cells
  // Of the rule in hand, with the results kept for it
  std::vector<RuleFormula> m_formulas;
};

CellRules::CellRules(Workbook& workbook, const Worksheet& sheet, RunInfo& info) {
  const std::vector<SheetRule> rules = ReadSheetRules(*sheet.root, workbook.GetSource(), info);
  if (rules.empty()) return;
  RuleEvaluator evaluator(workbook, sheet, info, *this);
  // One evaluator serves all rules, so that they share the steps and the lists, but each has an
  // Attempt of its own.
  for (const SheetRule& rule : rules) OOXML::Attempt(info, "A conditional format", [&] { evaluator.Apply(rule); });
}

// The effect found may show nothing, if the rule that hit the cell has no format.
const RuleEffect* CellRules::Find(CellPlace place) const {
  const auto found = m_effects.find(GetKey(place));
  return found == m_effects.end() ? nullptr : &found->second;
}

// UINT32_MAX if there is none. With rows 3 and 8 noted, 4 and 8 both give 8, and 9 gives
// UINT32_MAX.
uint32_t CellRules::FindNextRow(uint32_t row) const {
  const auto next = m_empty_rows.lower_bound(row);
  return next == m_empty_rows.end() ? UINT32_MAX : *next;
}

}  // namespace qox::Sheets
