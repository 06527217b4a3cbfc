// A spreadsheet's serial day number, taken apart into calendar and clock. Day 0 is 30 December 1899, the fraction is
// the time of day; the calendar is the Gregorian one throughout, so day 60 is 28 February 1900.
#pragma once

#include <chrono>
#include <cstdint>

namespace qox::Common {

// What lies outside the years 1400 to 9999 becomes day 0 with all numbers 0.
struct SerialDateTime {
  static constexpr std::chrono::sys_days kEpoch = std::chrono::year(1899) / 12 / 30;

  std::chrono::sys_days date = kEpoch;
  double days = 0;  // whole ones since day 0
  double hours = 0;
  double minutes = 0;
  double seconds = 0;
  double year = 0;
  double month = 0;
  double day = 0;
  double weekday = 0;  // 0 is Sunday
  double serial = 0;

  // Hours, minutes and seconds keep their fractions: 0.6875 is 16.5 hours, 30 minutes, 0 seconds.
  static SerialDateTime FromSerial(double serial);
  // Counted from day 0. To the nearest second, which may be hour 24 of the same day; the serial number stays 0.
  static SerialDateTime FromMicroseconds(uint64_t count);
  static SerialDateTime FromDate(std::chrono::sys_days date);
  static SerialDateTime FromTimestamp(std::chrono::sys_seconds time);

  static SerialDateTime Now();  // where the computer stands

  friend bool operator==(const SerialDateTime&, const SerialDateTime&) = default;
};

}  // namespace qox::Common
