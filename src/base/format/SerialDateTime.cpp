/*
 * Takes moments given as serial numbers, microseconds, dates or timestamps apart into calendar and
 * clock numbers. The static functions reduce their input to whole days since day 0 and a clock,
 * and Make checks the range and fills in the rest. Now takes the way through FromTimestamp.
 */
#include "base/format/SerialDateTime.h"

#include <cmath>
#include <ctime>

namespace qox::Common {
namespace {

using std::chrono::sys_days;
using std::chrono::year;

constexpr sys_days kFirst = year(1400) / 1 / 1;
constexpr sys_days kLast = year(9999) / 12 / 31;

struct Clock {
  double hours = 0;
  double minutes = 0;
  double seconds = 0;
};

Clock SplitSeconds(int64_t seconds) {
  return {double(seconds / 3600), double(seconds / 60 % 60), double(seconds % 60)};
}

SerialDateTime Make(double days, const Clock& clock, double serial) {
  // Written as a negation so that NaN is turned away too. The check must come before the cast,
  // which is undefined for a double beyond int64_t.
  if (!(days >= (kFirst - SerialDateTime::kEpoch).count() && days <= (kLast - SerialDateTime::kEpoch).count()))
    return {};
  const sys_days date = SerialDateTime::kEpoch + std::chrono::days(static_cast<int64_t>(days));
  const std::chrono::year_month_day calendar(date);
  return {date,
          days,
          clock.hours,
          clock.minutes,
          clock.seconds,
          double(int(calendar.year())),
          double(unsigned(calendar.month())),
          double(unsigned(calendar.day())),
          double(std::chrono::weekday(date).c_encoding()),
          serial};
}

double DaysSinceEpoch(sys_days date) { return static_cast<double>((date - SerialDateTime::kEpoch).count()); }

}  // namespace

SerialDateTime SerialDateTime::FromSerial(double serial) {
  // Truncation goes towards zero, so a negative serial gets negative clock numbers: -1.25 is day
  // -1 and -6 hours.
  const double days = std::trunc(serial);
  const double hours = (serial - days) * 86400 / 3600;
  const double minutes = (hours - std::trunc(hours)) * 60;
  const double seconds = (minutes - std::trunc(minutes)) * 60;
  return Make(days, {hours, minutes, seconds}, serial);
}

SerialDateTime SerialDateTime::FromMicroseconds(uint64_t count) {
  // 86,399,600,000 becomes second 86400, thus hour 24, and the date does not move on.
  constexpr uint64_t kDay = 86'400'000'000;
  const uint64_t second = (count % kDay + 499'999) / 1'000'000;  // half a second still belongs to the one before
  return Make(static_cast<double>(count / kDay), SplitSeconds(static_cast<int64_t>(second)), 0);
}

SerialDateTime SerialDateTime::FromDate(sys_days date) {
  const double days = DaysSinceEpoch(date);
  return Make(days, {}, days);
}

SerialDateTime SerialDateTime::FromTimestamp(std::chrono::sys_seconds time) {
  // Rounding down keeps the second within 0 to 86399 before 1970 as well.
  const auto date = std::chrono::floor<std::chrono::days>(time);
  const int64_t second = (time - date).count();
  const double days = DaysSinceEpoch(date);
  return Make(days, SplitSeconds(second), days + static_cast<double>(second) / 86400);
}

SerialDateTime SerialDateTime::Now() {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  // The offset is added so that the split, which knows only UTC, yields local time.
  return FromTimestamp(std::chrono::sys_seconds(std::chrono::seconds(now + local.tm_gmtoff)));
}

}  // namespace qox::Common
