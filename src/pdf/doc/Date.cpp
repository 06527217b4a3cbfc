/*
 * Reads a PDF date string into the fields of a Date and writes them out again, as a PDF string or
 * as universal time for XMP. Attach walks a view of the string from left to right, and TakeNumber
 * cuts off one part of fixed width at a time. The fields are kept as read, whatever their range;
 * only ToXMPUTCString brings them into range, in its own calculation.
 */
#include "pdf/doc/Date.h"

#include <algorithm>
#include <chrono>

#include "base/core/Ascii.h"
#include "base/core/StringConcat.h"
#include "base/text/UString.h"

namespace qox::PDF {
namespace {

// False, and nothing is taken, when there are fewer digits.
template <class Value>
bool TakeNumber(StringRef& text, uint32_t digits, Value& value) {
  // The size is compared first, since the search for digits would otherwise run past the end of
  // the text.
  if (text.size() < digits || !std::all_of(text.begin(), text.begin() + digits, IsDigit)) return false;
  uint32_t number = 0;
  for (const char digit : text.TakeFront(digits)) number = number * 10 + (digit - '0');
  value = static_cast<Value>(number);
  return true;
}

}  // namespace

void Date::Attach(SDF::Obj* string) {
  if (!string) return;
  *this = {.mp_obj = string};
  StringRef text(string->GetBuffer(), string->Size());
  if (text.ConsumePrefixIgnoreCase("D")) text.ConsumePrefix(":");
  // The fields are replaced by the current time, but mp_obj stays, so the date remains attached to
  // the string.
  if (!TakeNumber(text, 4, m_year)) return SetCurrentTime();
  // The first missing part ends the loop, and the rest keep their defaults: D:202103 gives the
  // first of March 2021, 00:00:00. The zone is still tried after that.
  for (uint8_t* part : {&m_month, &m_day, &m_hour, &m_minute, &m_second}) {
    if (!TakeNumber(text, 2, *part)) break;
  }
  const char sign = text.Front() == 'z' ? 'Z' : text.Front();
  if (sign != '+' && sign != '-' && sign != 'Z') return;
  m_UT = sign;
  text.TakeFront(1);
  if (!TakeNumber(text, 2, m_UT_hour)) return;
  // Skips the apostrophe between hours and minutes. As a digit is not skipped, +05'30' and +0530
  // both give 5 and 30.
  if (!text.empty() && !IsDigit(text[0])) text.TakeFront(1);
  TakeNumber(text, 2, m_UT_minutes);
}

bool Date::Update(SDF::Obj* string) {
  if (!string) return false;
  mp_obj = string;
  string->SetString(UString(StringRef(ToString())));
  return true;
}

void Date::SetCurrentTime() {
  using namespace std::chrono;
  const auto now = floor<seconds>(system_clock::now());
  const auto today = floor<days>(now);
  const year_month_day date(today);
  const hh_mm_ss time(now - today);
  m_year = static_cast<uint16_t>(static_cast<int>(date.year()));
  m_month = static_cast<uint8_t>(static_cast<unsigned>(date.month()));
  m_day = static_cast<uint8_t>(static_cast<unsigned>(date.day()));
  m_hour = static_cast<uint8_t>(time.hours().count());
  m_minute = static_cast<uint8_t>(time.minutes().count());
  m_second = static_cast<uint8_t>(time.seconds().count());
  m_UT = 'Z';
  m_UT_hour = m_UT_minutes = 0;
}

std::string Date::ToString() const {
  const std::string time =
      StringPrintf("D:%04d%02d%02d%02d%02d%02d", m_year, m_month, m_day, m_hour, m_minute, m_second);
  if (m_UT != '+' && m_UT != '-') return time + 'Z';
  return time + StringPrintf("%c%02d'%02d'", m_UT, m_UT_hour, m_UT_minutes);
}

std::string Date::ToXMPUTCString(bool only_valid) const {
  using namespace std::chrono;
  if (only_valid && !IsValid()) return {};
  const auto clamped = [](uint8_t value, int most) { return std::min<int>(value, most); };
  minutes offset = hours(clamped(m_UT_hour, 23)) + minutes(clamped(m_UT_minutes, 59));
  if (m_UT != '+' && m_UT != '-') offset = minutes(0);
  // A month or a day beyond the end counts on into the next one.
  const year_month month = year(m_year) / January + months(m_month - 1);
  // Counting days from the first of the month lets February 30, 2021 become March 2. The offset is
  // subtracted because local time with '+' is ahead: 2021-03-04 05:06 at +05'30' gives
  // 2021-03-03T23:36:00Z.
  const sys_seconds time = sys_days(month / 1) + days(m_day - 1) + hours(clamped(m_hour, 23)) +
                           minutes(clamped(m_minute, 59)) + seconds(clamped(m_second, 59)) -
                           (m_UT == '-' ? -offset : offset);
  // The time is split into day and clock only now, as the offset may have moved it into another
  // day.
  const auto day = floor<days>(time);
  const year_month_day date(day);
  const hh_mm_ss clock(time - day);
  return StringPrintf("%04d-%02u-%02uT%02d:%02d:%02dZ", static_cast<int>(date.year()),
                      static_cast<unsigned>(date.month()), static_cast<unsigned>(date.day()),
                      static_cast<int>(clock.hours().count()), static_cast<int>(clock.minutes().count()),
                      static_cast<int>(clock.seconds().count()));
}

}  // namespace qox::PDF
