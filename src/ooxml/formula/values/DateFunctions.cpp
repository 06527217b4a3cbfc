// Functions of dates and times, which are numbers of days
#include <algorithm>
#include <chrono>
#include <cmath>
#include <set>

#include "base/format/SerialDateTime.h"
#include "ooxml/formula/Functions.h"
#include "ooxml/formula/WrittenNumbers.h"

namespace qox::Calc {

namespace {

using Common::SerialDateTime;
using std::chrono::days;
using std::chrono::months;
using std::chrono::sys_days;
using std::chrono::year_month_day;

// Worksheet functions that turn arguments into calendar dates, calculate with std::chrono and turn
// the outcome back into a day number. GetDate and CheckDate are the two gates: the first adds the
// workbook's date shift to numbers, the second takes it off again, and what lies between counts
// days from SerialDateTime::kEpoch. Helpers that meet an argument out of range record it with
// call.Fail and still return a usable value, so their callers go on without a check. The table at
// the end ties names to functions and is what GetDateFunctions hands out.
constexpr double kLastDay = 2958465;  // 31 December 9999
constexpr double kSecondsPerDay = 86400;

double ToSerial(sys_days date) { return static_cast<double>((date - SerialDateTime::kEpoch).count()); }

// Drops the time of day. The range is checked before the cast to int, which a larger number would
// overflow, and day 0 stands in after a failure.
sys_days GetDate(Call& call, uint32_t index) {
  const bool is_text = As<std::string>(call.GetScalar(index));  // which becomes a date from 1900 on
  const double serial = std::floor(call.Number(index)) + (is_text ? 0 : call.GetDateShift());
  if (serial < 0 || serial > kLastDay) {
    call.Fail(Error::num);
    return SerialDateTime::kEpoch;
  }
  return SerialDateTime::kEpoch + days(static_cast<int>(serial));
}

// Of day 0, which is that of empty cells, people read "0 January 1900".
struct Calendar {
  double year = 1900, month = 1, day = 0;
};
Calendar GetCalendar(Call& call) {
  const sys_days date = GetDate(call, 0);
  // Day 0 gets the defaults of Calendar and not its real date, so YEAR, MONTH and DAY give 1900, 1
  // and 0.
  if (date == SerialDateTime::kEpoch) return {};
  const year_month_day calendar = date;
  return {double(int(calendar.year())), double(unsigned(calendar.month())), double(unsigned(calendar.day()))};
}

// A date before the workbook's own day 0 turns negative once the shift is off, and so becomes an
// error.
Value CheckDate(const Call& call, sys_days date) {
  const double serial = ToSerial(date) - call.GetDateShift();
  if (serial < 0 || serial > kLastDay) return Error::num;
  return serial;
}

// The same day of another month, or the last one before it
sys_days AddMonths(year_month_day date, int32_t count) {
  const auto month = date.year() / date.month() + months(count);
  // 31 January 2023 and one month: min(31, 28) makes it 28 February, where the plain sum would be
  // a day that doesn't exist.
  const std::chrono::day last = (month / std::chrono::last).day();
  return month / std::min(date.day(), last);
}

// These are 10,000 years, so even from 9999 the sum stays within the 32767 that std::chrono::year
// can hold.
constexpr int32_t kMostMonths = 120000;  // lead out of the calendar from any date

int32_t GetMonths(Call& call, uint32_t index) {
  const int32_t count = call.Integer(index);
  if (count < -kMostMonths || count > kMostMonths) call.Fail(Error::num);
  // The caller calculates with the count even after a failure, so it has to be in range here too.
  return std::clamp(count, -kMostMonths, kMostMonths);
}

// Months and days may run over or under. For 2023, 14, 0 the 13 months after 1 January lead to 1
// February 2024, and day - 1 steps back to 31 January 2024.
Value MakeDate(Call& call) {
  int32_t year = call.Integer(0);
  const int32_t month = GetMonths(call, 1), day = call.Integer(2);
  if (year < 0 || year > 9999 || day < -kLastDay || day > kLastDay) return Error::num;
  // Years below 1900 are counted from there: 99 is 1999, but 1899 is 3799.
  if (year < 1900) year += 1900;
  const auto first = std::chrono::year(year) / 1 / 1;
  return CheckDate(call, AddMonths(first, month - 1) + days(day - 1));
}

// Sums in double, so large hours can't overflow. Single parts may be negative if the total isn't,
// and whole days fall away: 25 hours are 90,000 seconds, of which 3,600 remain, or 1/24.
Value MakeTime(Call& call) {
  const double seconds = call.Integer(0) * 3600.0 + call.Integer(1) * 60.0 + call.Integer(2);
  if (seconds < 0) return Error::num;
  return std::fmod(seconds, kSecondsPerDay) / kSecondsPerDay;
}

// Of the day, to the nearest one
int64_t GetSeconds(Call& call) {
  const double serial = call.Number(0);
  if (serial < 0 || serial > kLastDay + 1) call.Fail(Error::num);
  // The remainder matters when rounding reaches midnight: 0.999999 of a day is 86,399.9 seconds,
  // rounds to 86,400 and becomes 0, so HOUR never gives 24.
  return std::llround((serial - std::floor(serial)) * kSecondsPerDay) % static_cast<int64_t>(kSecondsPerDay);
}

double GetNow(Call& call) {
  iWorkbook* workbook = call.GetPlace().workbook;
  return workbook ? workbook->Now() - call.GetDateShift() : Common::SerialDateTime::Now().serial;
}

Value GetWeekday(Call& call) {
  // Sunday is 0 here and Saturday 6.
  const int32_t weekday = static_cast<int32_t>(std::chrono::weekday(GetDate(call, 0)).c_encoding());
  const int32_t type = call.Integer(1, 1);
  if (type == 3) return double((weekday + 6) % 7);
  // The day that a week starts with, in the same count: types 11 to 17 run from Monday (1) to
  // Sunday (0). With type 2 a Sunday gives (0 - 1 + 7) % 7 + 1 = 7.
  const int32_t first = type == 1 ? 0 : type == 2 ? 1 : type >= 11 && type <= 17 ? (type - 10) % 7 : -1;
  if (first < 0) return Error::num;
  return double((weekday - first + 7) % 7 + 1);
}

// Takes nothing but text: a number is an error even if it would be a valid date. An error in the
// argument is passed on as it is.
Value ReadDateText(Call& call) {
  const Scalar value = call.GetScalar(0);
  if (const auto* error = As<Error>(value)) return *error;
  const auto* text = As<std::string>(value);
  const std::optional<double> date = text ? ReadDate(*text) : std::nullopt;
  if (!date) return Error::value;
  return std::floor(*date) - call.GetDateShift();
}

// Whole years, months or days from one date to another
Value CountBetween(Call& call) {
  const sys_days first = GetDate(call, 0), last = GetDate(call, 1);
  const std::string unit = FoldCase(call.Text(2));
  if (first > last) return Error::num;
  const year_month_day from = first, to = last;
  const int32_t day_difference = static_cast<int32_t>(unsigned(to.day())) - static_cast<int32_t>(unsigned(from.day()));
  // A month counts once its day is reached. From 31 January to 1 March 2023 the months differ by
  // 2, but 1 - 31 is negative, so count is 1. As first isn't after last, count can't be negative.
  const int32_t count = (int(to.year()) - int(from.year())) * 12 + static_cast<int32_t>(unsigned(to.month())) -
                        static_cast<int32_t>(unsigned(from.month())) - (day_difference < 0);
  if (unit == "d") return ToSerial(last) - ToSerial(first);
  if (unit == "m") return double(count);
  if (unit == "y") return double(count / 12);
  if (unit == "ym") return double(count % 12);
  // Days left after the whole months: 31 January and one month is 28 February, and from there to 1
  // March is 1 day.
  if (unit == "md") return double((last - AddMonths(from, count)).count());
  if (unit == "yd") return double((last - AddMonths(from, count / 12 * 12)).count());
  return Error::num;
}

bool IsWorkday(sys_days date) { return std::chrono::weekday(date).iso_encoding() <= 5; }

// Both ends count. Whole weeks have five workdays each, and the days left over are looked at one
// by one from the end: Monday to Tuesday of the next week is 9 days, so 5 + 2 = 7.
Value CountWorkdays(Call& call) {
  sys_days first = GetDate(call, 0), last = GetDate(call, 1);
  const bool is_backwards = first > last;
  if (is_backwards) std::swap(first, last);
  const int32_t length = (last - first).count() + 1;
  int32_t count = length / 7 * 5;
  for (int32_t i = 0; i < length % 7; ++i) count += IsWorkday(last - days(i));
  // A set, so that a holiday listed twice is taken off once.
  std::set<sys_days> holidays;
  const auto take = [&](const Scalar& value) {
    // An empty cell would otherwise pass for day 0.
    if (IsEmpty(value)) return;
    const double serial = std::floor(ToNumber(value, call.GetFailure())) + call.GetDateShift();
    if (serial < ToSerial(first) || serial > ToSerial(last)) return;
    const sys_days date = SerialDateTime::kEpoch + days(static_cast<int>(serial));
    // Weekends were never counted, so a holiday on one must not be taken off.
    if (IsWorkday(date)) holidays.insert(date);
  };
  if (call.size() > 2) {
    const Value listed = call.Get(2);
    if (const auto* areas = std::get_if<Areas>(&listed)) {
      for (const auto& [sheet, begin, end] : *areas)
        sheet->Visit(begin, end, [&](Cell, const Scalar& value) { take(value); });
    } else if (const std::shared_ptr<const Array> array = ToArray(listed)) {
      for (const Scalar& value : array->values) take(value);
    } else {
      take(std::get<Scalar>(listed));
    }
  }
  count -= static_cast<int32_t>(holidays.size());
  return double(is_backwards ? -count : count);
}

// The numbers are the fewest and the most arguments. The mask of NETWORKDAYS has the bit of its
// third argument, the holidays, which CountWorkdays reads as areas or an array.
constexpr Function kFunctions[] = {
    {"DATE", 3, 3, MakeDate},
    {"DATEDIF", 3, 3, CountBetween},
    {"DATEVALUE", 1, 1, ReadDateText},
    {"DAY", 1, 1, [](Call& call) -> Value { return GetCalendar(call).day; }},
    {"EDATE", 2, 2,
     [](Call& call) -> Value { return CheckDate(call, AddMonths(GetDate(call, 0), GetMonths(call, 1))); }},
    {"EOMONTH", 2, 2,
     [](Call& call) -> Value {
       // The day is of no use here, but AddMonths has to shorten it, or 31 January plus one month
       // would land in March.
       const year_month_day date = AddMonths(GetDate(call, 0), GetMonths(call, 1));
       return CheckDate(call, date.year() / date.month() / std::chrono::last);
     }},
    {"HOUR", 1, 1, [](Call& call) -> Value { return double(GetSeconds(call) / 3600); }},
    {"MINUTE", 1, 1, [](Call& call) -> Value { return double(GetSeconds(call) / 60 % 60); }},
    {"MONTH", 1, 1, [](Call& call) -> Value { return GetCalendar(call).month; }},
    {"NETWORKDAYS", 2, 3, CountWorkdays, 0b100},
    {"NOW", 0, 0, [](Call& call) -> Value { return GetNow(call); }},
    {"SECOND", 1, 1, [](Call& call) -> Value { return double(GetSeconds(call) % 60); }},
    {"TIME", 3, 3, MakeTime},
    {"TODAY", 0, 0, [](Call& call) -> Value { return std::floor(GetNow(call)); }},
    {"WEEKDAY", 1, 2, GetWeekday},
    {"YEAR", 1, 1, [](Call& call) -> Value { return GetCalendar(call).year; }}};

}  // namespace

std::span<const Function> GetDateFunctions() { return kFunctions; }

}  // namespace qox::Calc
