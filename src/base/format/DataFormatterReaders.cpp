// Numbers, dates and times that stand in text.
#include <algorithm>
#include <array>
#include <cmath>
#include <tuple>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "base/format/DataFormatterProgram.h"
#include "base/text/NumberFormat.h"
#include "base/text/Regex.h"

namespace qox::Common {
namespace {

constexpr size_t kSignificantDigits = 15;
constexpr double kSecondsPerDay = 24 * 60 * 60;

// Infinity and NaN count as no number, so callers need no test of their own.
std::optional<double> ParseFinite(StringRef text) {
  double number;
  if (!text.ParseDouble(&number) || !std::isfinite(number)) return std::nullopt;
  return number;
}

std::optional<SerialDateTime> MakeDate(uint32_t year, uint32_t month, uint32_t day) {
  // The upper bounds come before the chrono types, which hold an unspecified value for a month or
  // day past 255. Month 0 and February 30 get through here and fail date.ok() below.
  if (year < 1400 || year > 9999 || month > 12 || day > 31) return std::nullopt;
  const auto date = std::chrono::year(static_cast<int>(year)) / static_cast<int>(month) / static_cast<int>(day);
  if (!date.ok()) return std::nullopt;
  return SerialDateTime::FromDate(date);
}

// 1 to 12, or 0: an English name or its first three letters.
uint32_t MonthFromName(StringRef name) {
  const MonthDayNames& names = GetBuiltInLocaleData(0).m_names;
  for (uint32_t i = 0; i < 12; ++i) {
    if (name.EqualsIgnoreCase(names.m_months[i]) || name.EqualsIgnoreCase(names.m_months_short[i])) return i + 1;
  }
  // MakeDate refuses month 0, so an unknown name can be passed on untested.
  return 0;
}

// Year, month and day with separators between them; what follows is no matter.
std::optional<SerialDateTime> ReadSeparatedDate(StringRef text) {
  std::array<StringRef, 3> parts;
  for (StringRef& part : parts) std::tie(part, text) = text.NextToken(",-. /");
  uint32_t year, month, day;
  if (!parts[0].ParseUInt32(&year) || !parts[2].ParseUInt32(&day)) return std::nullopt;
  // Both "2021-03-04" and "2021-Mar-4" give month 3. In "3/4/2021" the year would be 3, which
  // MakeDate refuses.
  if (!parts[1].ParseUInt32(&month)) month = MonthFromName(parts[1]);
  return MakeDate(year, month, day);
}

// "Mar 4, 2021" anywhere in the text
std::optional<SerialDateTime> FindNamedDate(StringRef text) {
  // The day must follow the three letters directly or after blanks, so "March 4, 2021" does not
  // match.
  static const Regex kDate(R"((Jan|Feb|Mar|Apr|May|Jun|Jul|Aug|Sep|Oct|Nov|Dec)\s*(\d+)\s*[,/-]\s*(\d{4}))", true);
  Regex::Groups groups;
  uint32_t year, day;
  if (!kDate.Search(text.View(), &groups)) return std::nullopt;
  if (!StringRef(groups[3]).ParseUInt32(&year) || !StringRef(groups[2]).ParseUInt32(&day)) return std::nullopt;
  return MakeDate(year, MonthFromName(groups[1]), day);
}

// "1:30" is 90, "1:30:00" 5400. The sum is one of 32 bits, and more than three parts are 0.
std::optional<double> ReadClock(StringRef text) {
  uint32_t sum = 0;
  uint32_t parts = 0;
  for (bool more = true; more; ++parts) {
    // The part holds no colon, so NumberFromString does not come back here. An empty part, as at
    // the end of "1:", makes the whole text unreadable.
    const StringRef part = text.TakeUntilChar(':');
    more = text.ConsumePrefix(":");
    const std::optional<double> number = DataFormatter::NumberFromString(part);
    // Casting a double outside the range of int64_t is undefined, hence the bound. Fractions of a
    // part are cut off by the cast.
    if (!number || std::fabs(*number) >= 0x1p63) return std::nullopt;
    sum = sum * 60 + static_cast<uint32_t>(static_cast<int64_t>(*number));
  }
  return parts > 3 ? 0 : sum;
}

// Takes exactly so many digits off the text.
bool TakeDigits(StringRef& text, uint32_t count, int32_t* number) {
  // On failure, text and number stay as they were. The callers ask for at most four digits, so the
  // number cannot overflow.
  const StringRef digits = text.SubView(0, count);
  if (digits.size() != count || !std::all_of(digits.begin(), digits.end(), IsDigit)) return false;
  *number = 0;
  for (const char c : text.TakeFront(count)) *number = *number * 10 + (c - '0');
  return true;
}

// 10, 10:20 or 10:20:30
std::optional<std::chrono::seconds> TakeTime(StringRef& text) {
  int32_t hours, minutes = 0, seconds = 0;
  if (!TakeDigits(text, 2, &hours)) return std::nullopt;
  // Minutes and seconds may be absent, but a colon demands two digits after it: "10" is 36000
  // seconds, "10:20:30" is 37230, and "10:" fails.
  if (text.ConsumePrefix(":") && !TakeDigits(text, 2, &minutes)) return std::nullopt;
  if (text.ConsumePrefix(":") && !TakeDigits(text, 2, &seconds)) return std::nullopt;
  return std::chrono::hours(hours) + std::chrono::minutes(minutes) + std::chrono::seconds(seconds);
}

}  // namespace

namespace FormatCode {

std::optional<double> ReadNumber(StringRef text) {
  text = text.Trim(" ");
  const std::optional<double> number = ParseFinite(text);
  // A text of 15 characters or fewer cannot hold too many digits, and one with an exponent is left
  // as parsed. Otherwise the decimal text is rounded and parsed again: 0.1234567890123456 becomes
  // 0.123456789012346.
  if (!number || text.size() <= kSignificantDigits || text.FindFirstOf("eE") != StringRef::kNotFound) return number;
  std::string rounded = text.ToStdString();
  RoundToSignificantDigits(rounded, kSignificantDigits, false);
  return ParseFinite(rounded);
}

double StringToDouble(StringRef text) {
  const std::optional<double> number = ReadNumber(text);
  QOX_REQUIRE_AS("qox::Common::StringToDouble", number, "Cannot convert from string to double");
  return *number;
}

}  // namespace FormatCode

std::optional<double> DataFormatter::NumberFromString(StringRef text) {
  if (text.empty()) return std::nullopt;
  // This must come before characters are dropped, or "1:30" would be read as 130.
  if (text.Contains(':')) return ReadClock(text);
  std::string digits;
  // Blanks, currency signs and group commas fall away, so "$1,234.50" is read as 1234.5.
  for (const char c : text) {
    if (IsDigit(c) || StringRef(".-eE+").Contains(c)) digits += c;
  }
  if (digits.empty()) return std::nullopt;
  if (const std::optional<double> number = ParseFinite(digits)) {
    // The percent sign is no longer in the digits, so the original text is asked: "50%" gives 0.5.
    return text.Front() == '%' || text.Back() == '%' ? *number / 100 : *number;
  }
  const std::optional<SerialDateTime> date = DateFromString(text);
  return date ? std::optional(date->serial) : std::nullopt;
}

std::optional<SerialDateTime> DataFormatter::DateFromString(StringRef text) {
  // An empty text passes this test too and is then refused for its size. "20210304" is split into
  // 2021, 03 and 04.
  if (std::all_of(text.begin(), text.end(), IsDigit)) {
    int32_t year, month, day;
    if (text.size() != 8 || !TakeDigits(text, 4, &year) || !TakeDigits(text, 2, &month) || !TakeDigits(text, 2, &day)) {
      return std::nullopt;
    }
    return MakeDate(year, month, day);
  }
  const std::optional<SerialDateTime> date = ReadSeparatedDate(text);
  return date ? date : FindNamedDate(text);
}

std::optional<SerialDateTime> DataFormatter::ParseDateTime(StringRef text) {
  text = text.TrimStart(" ");
  // A colon in third place tells a time from a date, which starts with a four-digit year. The time
  // becomes a fraction of a day: "12:00" is 43200 / 86400 = 0.5.
  if (text.SubView(2, 1) == ":") {
    const std::optional<std::chrono::seconds> time = TakeTime(text);
    return time ? std::optional(SerialDateTime::FromSerial(time->count() / kSecondsPerDay)) : std::nullopt;
  }
  int32_t year, month, day;
  if (!TakeDigits(text, 4, &year) || !text.ConsumePrefix("-") || !TakeDigits(text, 2, &month) ||
      !text.ConsumePrefix("-") || !TakeDigits(text, 2, &day)) {
    return std::nullopt;
  }
  const std::optional<SerialDateTime> date = MakeDate(year, month, day);
  // A date that ends here, or is followed by a zone, stands for its midnight; the zone is not
  // applied.
  if (!date || text.empty() || text.StartsWithAnyOf("Z+-")) return date;
  if (!text.ConsumePrefix("T") && !text.ConsumePrefix(" ")) return std::nullopt;
  const std::optional<std::chrono::seconds> time = TakeTime(text);
  // Text after the time is not looked at, so "10:20:30.5Z" counts as 10:20:30.
  return time ? std::optional(SerialDateTime::FromTimestamp(date->date + *time)) : std::nullopt;
}

}  // namespace qox::Common
