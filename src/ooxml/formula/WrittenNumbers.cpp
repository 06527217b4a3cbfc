/*
 * Reads numbers, amounts, times and dates from texts. ReadNumber tries one reader after the other,
 * and each takes either the whole text or nothing. Times are parts of a day and dates are whole
 * days, so the two are simply added. The signs, currencies and percent signs around a number are
 * taken off before its digits are checked.
 */
#include "ooxml/formula/WrittenNumbers.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>

#include "base/core/Ascii.h"
#include "base/format/DataFormatterLocales.h"
#include "base/format/SerialDateTime.h"

namespace qox::Calc {

namespace {

// Digits with commas between thousands, decimals, an exponent
std::optional<double> ReadDigits(StringRef text) {
  std::string digits;
  size_t group = 0;  // digits since the last comma
  bool has_groups = false, is_whole = true;
  for (const char c : text) {
    if (c == ',') {
      // The first group has one to three digits, all others exactly three: "1,234" passes, "12,34"
      // and "1234,567" don't. Behind a point or an exponent there are no commas.
      if (!is_whole || group == 0 || (has_groups ? group != 3 : group > 3)) return {};
      has_groups = true;
      group = 0;
      continue;
    }
    if (IsDigit(c)) {
      ++group;
    } else {
      // ".5" may begin with its point, but a sign in front is refused, since ReadAmount has taken
      // the one that is allowed: "--5" is no number.
      if (!StringRef(".eE+-").Contains(c) || (digits.empty() && c != '.')) return {};
      // The group before the point must be full, too: "1,234.5" passes, "1,23.5" doesn't.
      if (is_whole && has_groups && group != 3) return {};
      is_whole = false;
    }
    digits += c;
  }
  if (is_whole && has_groups && group != 3) return {};
  double number = 0;
  // A number too large for a double, such as "1E999", doesn't count as one.
  if (!StringRef(digits).ParseDouble(&number) || !std::isfinite(number)) return {};
  return number;
}

// $5, -12%, (5) for -5
std::optional<double> ReadAmount(StringRef text) {
  const bool has_brackets = text.StartsWith("(") && text.EndsWith(")");
  if (has_brackets) text = text.SubView(1, text.size() - 2);
  bool is_negative = has_brackets;
  const auto take_sign = [&] {
    if (!text.ConsumePrefix("-")) return text.ConsumePrefix("+");
    is_negative = !is_negative;
    return true;
  };
  const bool has_sign = take_sign();
  for (const StringRef currency : {"$", "€", "£", "¥"})
    if (text.ConsumePrefix(currency)) break;
  // The sign may stand on either side of the currency, "-$5" or "$-5", but not on both.
  if (!has_sign) take_sign();
  text = text.TrimStart(" ");
  const bool is_percentage = text.ConsumeSuffix("%");
  const std::optional<double> number = ReadDigits(text.TrimEnd(" "));
  if (!number) return {};
  return (is_negative ? -*number : *number) / (is_percentage ? 100 : 1);
}

// 18:30, 6:30:15.5 PM, as a part of a day
std::optional<double> ReadTime(StringRef text) {
  bool is_evening = false, has_half = false;
  for (const StringRef half : {"am", "pm"}) {
    const StringRef end = text.SubView(static_cast<int32_t>(text.size()) - 2);
    // At least one character must stand before "am" or "pm".
    if (text.size() < 3 || !end.EqualsIgnoreCase(half)) continue;
    text = text.SubView(0, text.size() - 2).TrimEnd(" ");
    has_half = true;
    is_evening = half == "pm";
    break;
  }
  const std::vector<StringRef> parts = text.Split(':');
  // A single number is a time only with its half of the day: "6 PM" is one, "6" isn't.
  if (parts.size() > 3 || (parts.size() < 2 && !has_half)) return {};
  double seconds = 0;
  double unit = 3600;
  for (const StringRef part : parts) {
    double number = 0;
    if (part.empty() || !IsDigit(part.Front()) || !part.ParseDouble(&number)) return {};
    // Only seconds may have decimals. The unit goes from 3600 to 60 to 1, all exact, so it can be
    // compared.
    if (unit != 1 && std::trunc(number) != number) return {};
    // Without a half of the day, hours have no limit: "30:00" is 1.25 days. With one, they end at
    // 12.
    if (unit == 3600 ? has_half && number > 12 : number >= 60) return {};
    // 12 counts as 0 here, so "12 AM" is hour 0 and "12 PM" is hour 12.
    if (unit == 3600 && has_half) number = std::fmod(number, 12) + (is_evening ? 12 : 0);
    seconds += number * unit;
    unit /= 60;
  }
  return seconds / 86400;
}

uint32_t FindMonth(StringRef name) {  // 0: none
  const Common::MonthDayNames& names = Common::GetBuiltInLocaleData(0).m_names;
  for (uint32_t i = 0; i < 12; ++i)
    if (name.EqualsIgnoreCase(names.m_months[i]) || name.EqualsIgnoreCase(names.m_months_short[i])) return i + 1;
  return 0;
}

struct DatePart {
  uint32_t number = 0, digits = 0;  // no digits: the name of a month
};

std::optional<double> MakeDate(const DatePart& year, uint32_t month, uint32_t day) {
  constexpr uint32_t kCentury = 30;  // years of two digits from here on belong to the last one
  // "29" is 2029 and "30" is 1930.
  const uint32_t full = year.digits > 2 ? year.number : year.number + (year.number < kCentury ? 2000 : 1900);
  const auto date = std::chrono::year(static_cast<int>(full)) / static_cast<int>(month) / static_cast<int>(day);
  // ok() refuses days that the month doesn't have, such as February 30.
  if (full < 1900 || full > 9999 || !date.ok()) return {};
  return Common::SerialDateTime::FromDate(date).serial;
}

}  // namespace

std::optional<double> ReadDate(StringRef text) {
  text = text.Trim(" ");
  std::array<DatePart, 3> parts;
  size_t count = 0;
  while (!text.empty() && count < parts.size()) {
    DatePart& part = parts[count];
    const bool is_number = IsDigit(text.Front());
    const StringRef word = text.TakeWhile([&](char c) { return is_number ? IsDigit(c) : IsLetter(c); });
    part.digits = is_number ? word.size() : 0;
    // Keeps out numbers of more than four digits and words that name no month.
    if (part.digits > 4 || (part.digits ? !word.ParseUInt32(&part.number) : !(part.number = FindMonth(word))))
      return {};
    ++count;
    // Leaves what follows the third part alone, as the space or "T" there introduces the time.
    if (count == parts.size() || text.empty()) break;
    if (!text.StartsWithAnyOf("-/., ")) return {};
    // Between two parts there may be spaces and one other sign, as in "March 4, 2021".
    text = text.TrimStart(" ");
    if (text.StartsWithAnyOf("-/.,")) text.TakeFront(1);
    text = text.TrimStart(" ");
  }
  double time = 0;
  if (!text.empty()) {
    if (!text.ConsumePrefix(" ") && !text.ConsumePrefix("T")) return {};
    const std::optional<double> read = ReadTime(text.Trim(" "));
    if (!read) return {};
    time = *read;
  }
  const auto& [a, b, c] = parts;
  std::optional<double> date;
  // Without a day, the first of the month is taken. The year needs more than two digits here, so
  // "Mar 21" is no date.
  if (count == 2 && !a.digits && b.digits > 2) {
    date = MakeDate(b, a.number, 1);
  } else if (count == 3 && a.digits > 2) {
    date = MakeDate(a, b.number, c.number);
  } else if (count == 3 && !b.digits) {
    // A month's name in the middle means that the day comes first: "4-Mar-21".
    date = MakeDate(c, b.number, a.number);
  } else if (count == 3) {
    // With numbers only, the month comes first: "3/4/2021" is March 4.
    date = MakeDate(c, a.number, b.number);
  }
  return date ? std::optional(*date + time) : std::nullopt;
}

std::optional<double> ReadNumber(StringRef text) {
  text = text.Trim(" ");
  if (text.empty()) return {};
  if (const std::optional<double> number = ReadAmount(text)) return number;
  if (const std::optional<double> time = ReadTime(text)) return time;
  return ReadDate(text);
}

bool ShowsElapsedTime(StringRef format) {
  for (size_t begin = format.FindChar('['); begin < format.size(); begin = format.FindChar('[')) {
    format.TakeFront(begin + 1);
    // If the bracket isn't closed, the token goes on to the end of the format.
    const StringRef token = format.SubView(0, std::min<size_t>(format.FindChar(']'), format.size()));
    constexpr StringRef kLetters = "hHmMsS";
    // all_of holds for nothing at all, so "[]" has to be kept out. "[Red]" fails at its "R".
    if (!token.empty() &&
        std::ranges::all_of(token, [&](char c) { return kLetters.FindChar(c) != StringRef::kNotFound; }))
      return true;
  }
  return false;
}

}  // namespace qox::Calc
