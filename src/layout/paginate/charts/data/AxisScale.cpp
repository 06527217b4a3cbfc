/*
 * Turns the values of an axis into places from 0 to 1 along it, and makes its ticks. The
 * constructor chooses between dates, categories, powers and plain numbers, and sets the ends and
 * steps in counted units: days, months or years, indices, exponents, or the numbers themselves.
 * Count leads from a value to these units, GetValue back, and PlaceCounted on to the place. The
 * base of the logarithm or the base unit must be set before Count is used.
 */
#include "layout/paginate/charts/data/AxisScale.h"

#include <chrono>

#include "base/format/SerialDateTime.h"
#include "layout/paginate/charts/data/NiceScale.h"
#include "layout/paginate/charts/data/ShownNumbers.h"

namespace qox::Layout {

namespace {

using namespace std::chrono;
using Time = ChartTimeUnit;

constexpr double kFirstDay = -182000, kLastDay = 2958465;  // of the years 1401 to 9999
// A stated step that would give more than this is replaced; small steps may be five times as many.
constexpr double kMostSteps = 500;
constexpr double kMostTicks = 3000;  // of categories: no eye could tell more
constexpr double kRounding = 1e-6;   // of a step

// The clamp comes before the cast, so that a huge value cannot overflow the int or leave the
// calendar.
year_month_day ToDate(double serial) {
  return Common::SerialDateTime::kEpoch + days(static_cast<int>(std::clamp(serial, kFirstDay, kLastDay)));
}
double ToSerial(year_month_day date) { return (sys_days(date) - Common::SerialDateTime::kEpoch).count(); }

// Months from the year 0 on, with the part of the month that has passed: 16 January 2024 gives
// 2024 * 12 + 0 + 15 / 31, about 24288.48.
double CountMonths(double serial) {
  const double day = std::floor(std::clamp(serial, kFirstDay, kLastDay));
  const year_month_day date = ToDate(day);
  const double length = static_cast<unsigned>((date.year() / date.month() / last).day());
  const double in_month = static_cast<unsigned>(date.day()) - 1 + std::clamp(serial - day, 0.0, 1.0);
  return int(date.year()) * 12 + static_cast<unsigned>(date.month()) - 1 + in_month / length;
}

year_month FromMonths(double count) {
  // The small addition keeps 24287.9999999 from falling back to December. The count must not be
  // negative, or the remainder would be no month.
  const int whole = static_cast<int>(std::floor(count + kRounding));
  return year(whole / 12) / month(static_cast<unsigned>(whole % 12) + 1);
}

// The end of a month stays one.
double AddMonths(double serial, double count) {
  const year_month_day date = ToDate(serial);
  const year_month target = FromMonths(std::floor(CountMonths(serial)) + count);
  // 31 January 2024 plus one month is 29 February, plus two is 31 March, as the day is cut only to
  // the length of the target month.
  return ToSerial(target / std::min(date.day(), (target / last).day()));
}

// No month is shorter than 28 days and no year shorter than 365, so points at least that far apart
// can each have a unit of their own.
Time FindBaseUnit(double smallest_gap) {
  return smallest_gap < 28 ? Time::days : smallest_gap < 365 ? Time::months : Time::years;
}

// Rough lengths, good for estimating how many steps fit, not for placing ticks.
double GetDays(Time unit) { return unit == Time::years ? 365.25 : unit == Time::months ? 31 : 1; }

// Steps of dates are whole and at least 1, so that ticks always advance: 0.3 becomes 1.
double MakeWhole(double step) { return std::clamp(std::round(step), 1.0, 1e6); }

ScaleRequest MakeRequest(const PreparedAxis& axis, int32_t most_steps) {
  const ChartAxis& model = *axis.model;
  ScaleRequest request{.data_least = axis.range.least,
                       .data_most = axis.range.most,
                       .least = model.least,
                       .most = model.most,
                       .step = model.step.value_or(0),
                       .most_steps = most_steps};
  request.has_air = !axis.is_percent && axis.kind != ChartSeries::Kind::radar;
  request.may_begin_lower = axis.kind != ChartSeries::Kind::points;
  return request;
}

}  // namespace

// Places are counted from the top left, while an upright axis begins at the bottom, so it begins
// at the end unless it is reversed.
AxisScale::AxisScale(const PreparedAxis& axis, Unit length, Unit label)
    : m_begins_at_end(axis.is_upright != axis.model->is_reversed) {
  // A length of 4000 with labels of 400 allows 10 steps. The bounds hold for tiny or huge axes,
  // and a label of 0 cannot divide.
  const int32_t most_steps = std::clamp(length / std::max(label, 1), 2, 10);
  m_has_bands = axis.model->has_categories && axis.is_between;
  // Dates are asked for first, since an axis with categories may have them too.
  if (axis.has_dates) {
    SetDates(axis, most_steps);
  } else if (axis.model->has_categories) {
    // Indices from 0 on. Without categories the maximum keeps the unsigned subtraction from
    // wrapping.
    m_most = std::max(axis.categories, 1u) - 1, m_step = 1, m_small_step = 0.5;
  } else if (axis.model->log_base >= 2 && axis.model->log_base <= 1000) {
    SetPowers(axis, most_steps);
  } else {
    SetNumbers(axis, length, most_steps);
  }
}

void AxisScale::SetNumbers(const PreparedAxis& axis, Unit length, int32_t most_steps) {
  constexpr Unit kShort = 10000;
  constexpr double kPartOfBar = 0.65;  // the rest is for the label
  ScaleRequest request = MakeRequest(axis, most_steps);
  // The greatest value of a short axis is taken as larger, so that a bar ends early enough for its
  // label: 65 is scaled as if it were 100.
  if (axis.needs_room_for_labels && length < kShort) request.data_most /= kPartOfBar;
  const NiceScale scale = ScaleAxis(request);
  m_least = scale.least, m_most = scale.most, m_step = scale.step;
  const double small_step = axis.model->small_step.value_or(0);
  // A stated small step that would give 2500 or more ticks is dropped for a fifth of the large
  // step.
  const bool is_usable = small_step > 0 && (m_most - m_least) / small_step < kMostSteps * 5;
  m_small_step = is_usable ? small_step : m_step / 5;
}

// All ends are whole powers, without an empty one above the values.
void AxisScale::SetPowers(const PreparedAxis& axis, int32_t most_steps) {
  m_log_base = axis.model->log_base;
  // Zero and negative values have no logarithm and count as exponent 0, which is the value 1.
  const auto count = [this](double value) { return value > 0 ? std::log(value) / std::log(m_log_base) : 0; };
  ScaleRequest request = MakeRequest(axis, most_steps);
  request.data_least = count(std::min(axis.range.least_above_zero, axis.range.most));
  request.data_most = count(axis.range.most);
  if (request.least) request.least = count(*request.least);
  if (request.most) request.most = count(*request.most);
  // The step is stated as a value: 100 at base 10 means two powers. None stated counts as 0 and
  // becomes 1.
  request.step = std::max(std::round(count(request.step)), 1.0);
  request.has_air = request.may_begin_lower = false;
  const NiceScale scale = ScaleAxis(request);
  m_least = scale.least, m_most = scale.most;
  // Widens the step if too many powers would be labelled: 12 powers with at most 5 steps need a
  // step of 3.
  m_step = std::max(request.step, std::ceil((m_most - m_least) / most_steps - kRounding));
  m_small_step = 1;
}

void AxisScale::SetDates(const PreparedAxis& axis, int32_t most_steps) {
  // Without values the axis still needs a length, so it shows days 0 to 1.
  const ChartRange range = axis.range.IsEmpty() ? ChartRange{0, 1} : axis.range;
  const auto choose = [&axis](const std::optional<double>& stated, double usual) {
    return std::clamp(stated ? *stated + axis.stated_shift : usual, kFirstDay, kLastDay);
  };
  double least = choose(axis.model->least, range.least), most = choose(axis.model->most, range.most);
  if (least > most) std::swap(least, most);
  m_base_unit = axis.model->base_unit == Time::none ? FindBaseUnit(axis.smallest_gap) : axis.model->base_unit;
  // Needs the base unit from the line above, as does Count below it.
  ChooseTimeSteps(*axis.model, most - least, most_steps);
  // Both ends are whole units, so a value in the middle of a month still belongs to the band of
  // that month.
  m_least = std::floor(Count(least)), m_most = std::floor(Count(most));
}

void AxisScale::ChooseTimeSteps(const ChartAxis& axis, double length, int32_t most_steps) {
  constexpr std::pair<Time, double> kSteps[] = {{Time::days, 1},   {Time::days, 2},   {Time::days, 7},
                                                {Time::months, 1}, {Time::months, 2}, {Time::months, 3}};
  const double step = axis.step.value_or(0), small_step = axis.small_step.value_or(0);
  m_step_unit = axis.step_unit == Time::none ? axis.base_unit : axis.step_unit;
  m_step = MakeWhole(step);
  if (!(step > 0) || m_step_unit == Time::none || length / (GetDays(m_step_unit) * m_step) > kMostSteps) {
    const auto* fitting = std::ranges::find_if(kSteps, [&](const auto& candidate) {
      return std::ceil(length / (GetDays(candidate.first) * candidate.second)) < most_steps;
    });
    const bool is_long = fitting == std::end(kSteps);
    m_step_unit = is_long ? Time::years : fitting->first;
    m_step = is_long ? MakeWhole(std::ceil(length / GetDays(Time::years) / most_steps)) : fitting->second;
  }
  // No step is finer than the base unit. The comparison needs the time units in order from short
  // to long.
  if (m_step_unit < m_base_unit) m_step_unit = m_base_unit, m_step = 1;
  const bool has_small = small_step > 0 && axis.small_step_unit >= m_base_unit;
  m_small_step_unit = has_small ? axis.small_step_unit : m_step_unit;
  m_small_step = has_small ? MakeWhole(small_step) : 1;
  if (length / (GetDays(m_small_step_unit) * m_small_step) > kMostSteps * 5)
    m_small_step_unit = m_step_unit, m_small_step = m_step;
}

double AxisScale::Count(double value) const {
  // What has no logarithm lies at the foot of the axis.
  if (m_log_base > 0) return value > 0 ? std::log(value) / std::log(m_log_base) : m_least;
  if (m_base_unit == Time::months) return CountMonths(value);
  return m_base_unit == Time::years ? CountMonths(value) / 12 : value;
}

// Not an exact inverse of Count for months and years, as it gives the first day of the unit:
// 24288.48 becomes 1 January 2024.
double AxisScale::GetValue(double counted) const {
  if (m_log_base > 0) return std::pow(m_log_base, counted);
  if (m_base_unit == Time::months) return ToSerial(FromMonths(counted) / 1);
  return m_base_unit == Time::years ? ToSerial(FromMonths(counted * 12) / 1) : counted;
}

double AxisScale::PlaceCounted(double counted) const {
  const double length = GetLength();
  // With bands a point stands in the middle of its own: at a length of 4 the first has the place
  // 0.5 / 4 = 0.125, or 0.875 if the axis begins at its end. Without any length it is the middle
  // of the axis.
  const double place = length > 0 ? (counted - m_least + (m_has_bands ? 0.5 : 0)) / length : 0.5;
  return m_begins_at_end ? 1 - place : place;
}

double AxisScale::GetPointPlace(double value) const {
  const bool has_longer_bands = m_base_unit == Time::months || m_base_unit == Time::years;
  // Dates within one month or year share a place, so 16 January stands where 1 January does.
  return PlaceCounted(has_longer_bands ? std::floor(Count(value) + kRounding) : Count(value));
}

double AxisScale::GetStep() const { return GetLength() > 0 ? 1 / GetLength() : 1; }

std::vector<AxisTick> AxisScale::MakeTicks(double step, Time unit) const {
  // Months differ in length, so on an axis of days these ticks are found by date, and `step` then
  // counts months.
  const bool goes_by_calendar = m_base_unit == Time::days && unit != Time::days;
  if (unit == Time::years && m_base_unit != Time::years) step *= 12;
  // Ticks stand on the borders of bands, of which there is one more than bands.
  const double end = m_most + (m_has_bands ? 1 : 0);
  // Thins out ticks: 9000 categories at a step of 1 get a step of 3. Calendar steps are left out,
  // since their range is in days but their step in months.
  if (!goes_by_calendar) step *= std::max(std::ceil((end - m_least) / step / kMostTicks), 1.0);
  std::vector<AxisTick> ticks;
  for (uint32_t i = 0;; ++i) {
    // Multiplied from the start instead of added up, so neither rounding errors nor shortened
    // months carry over to later ticks.
    double counted = goes_by_calendar ? AddMonths(m_least, i * step) : m_least + i * step;
    // Written as a negation so that a NaN ends the loop as well.
    if (!(counted <= end + step * kRounding)) return ticks;
    // A remainder of rounding near zero would otherwise be shown as a tiny number.
    if (std::abs(counted) < step * kRounding) counted = 0;
    ticks.push_back({GetValue(counted), PlaceCounted(counted - (m_has_bands ? 0.5 : 0))});
  }
}

std::vector<AxisTick> AxisScale::GetTicks() const { return MakeTicks(m_step, m_step_unit); }

std::vector<AxisTick> AxisScale::GetSmallTicks() const {
  if (m_log_base == 0) return MakeTicks(m_small_step, m_small_step_unit);
  std::vector<AxisTick> ticks;  // two, three and so on times each power
  // Goes through each power, even if the large ticks skip some. At base 10 the factors are 1 to 9,
  // at base 2 only 1.
  for (const AxisTick& power : MakeTicks(1, Time::none))
    for (int factor = 1; factor < std::min(m_log_base, 10.0); ++factor)
      if (const double value = power.value * factor; Count(value) <= m_most + kRounding)
        ticks.push_back({value, GetPlace(value)});
  return ticks;
}

std::string AxisScale::Show(const PreparedAxis& axis, double value) {
  const double unit = axis.model->display_unit;
  return ShowNumber((unit > 0 ? value / unit : value) + axis.day_shift, axis.format);
}

// Gives the place on the partner, from 0 to 1, where `axis` crosses it. A value beyond the scale
// is clamped to the nearer end, so with all numbers above zero an automatic crossing lies at the
// least.
double FindCrossing(const PreparedAxis& axis, const PreparedAxis& partner, const AxisScale& partner_scale) {
  const double least = partner_scale.BeginsAtEnd() ? 1 : 0, most = 1 - least;
  switch (axis.model->crossing) {
    case ChartAxis::Crossing::at_least:
      return least;
    case ChartAxis::Crossing::at_most:
      return most;
    case ChartAxis::Crossing::at_value:
    case ChartAxis::Crossing::automatic:
      break;
  }
  const bool is_stated = axis.model->crossing == ChartAxis::Crossing::at_value;
  if (partner.model->has_categories && !is_stated) return least;
  // A category is told from 1 on, and the axis stands in front of it.
  const bool has_names = partner.model->has_categories && !partner.has_dates;
  const double value = is_stated ? axis.model->crossing_value + partner.stated_shift - (has_names ? 1 : 0) : 0;
  // Leads back from the middle of the band to its front. With four bands and category 3 stated,
  // the value is 2, its place 2.5 / 4 = 0.625, and the crossing 0.5, between the second and third.
  const double before = has_names && partner.is_between ? partner_scale.GetStep() / 2 : 0;
  return std::clamp(partner_scale.GetPlace(value) + (partner_scale.BeginsAtEnd() ? before : -before), 0.0, 1.0);
}

}  // namespace qox::Layout
