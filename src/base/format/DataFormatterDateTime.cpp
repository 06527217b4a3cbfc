// Dates, times of day and elapsed times.
#include <algorithm>
#include <charconv>
#include <cmath>

#include "base/format/DataFormatterProgram.h"

namespace qox::Common::FormatCode {
namespace {

constexpr double kSecond = 1e6;  // in microseconds
constexpr double kMinute = 60 * kSecond;
constexpr double kHour = 60 * kMinute;
constexpr double kDay = 24 * kHour;
constexpr double kEndOfCalendar = 2958466 * kDay;  // the year 10000
// Times the microseconds of a day this is about 8.6e300, still below the largest double, near
// 1.8e308.
constexpr double kMaxDays = 1e290;                 // keeps what follows finite
constexpr uint32_t kMaxDecimals = 6;

struct Letter {
  char letter;
  DateField::Kind kind;
  size_t max_width;  // a longer run starts another field
};

// Letters are compared in lower case. Six letters m make a field of five and a field of one.
constexpr Letter kLetters[] = {{'y', DateField::kYear, 99}, {'m', DateField::kMonth, 5},
                               {'d', DateField::kDay, 4},   {'a', DateField::kWeekday, 99},
                               {'h', DateField::kHour, 2},  {'s', DateField::kSecond, 2}};

struct HalfDays {
  std::string_view code;
  const char* morning;
  const char* afternoon;
};

constexpr HalfDays kHalfDays[] = {{"am/pm", "AM", "PM"}, {"a/p", "A", "P"}, {"上午/下午", "上午", "下午"}};

const Letter* FindLetter(char16_t c) {
  const auto found =
      std::find_if(std::begin(kLetters), std::end(kLetters), [&](auto& l) { return l.letter == Lower(c); });
  return found == std::end(kLetters) ? nullptr : found;
}

// The functions that read take what they read off the text.
bool ReadHalfDays(TextView& text, DateForm& form) {
  if (text.starts_with(u"a/p")) {  // a single letter keeps its case
    text.remove_prefix(3);
    form.fields.push_back({.kind = DateField::kHalfDay, .text = "a", .afternoon = "p"});
    return form.half_days = true;
  }
  for (const auto& [code, morning, afternoon] : kHalfDays) {
    // Only as much text as the code is long is compared, so a match further on does not count.
    if (FindIgnoreCase(text.substr(0, code.size()), code) != 0) continue;
    text.remove_prefix(code.size());
    form.fields.push_back({.kind = DateField::kHalfDay, .text = morning, .afternoon = afternoon});
    form.half_days = true;
    return true;
  }
  return false;
}

// The zeros behind a field of seconds. Their separator is the locale's own or a point.
uint32_t ReadDecimals(TextView& text, TextView separator) {
  // The length of the separator, or 0 if there is none. The locale's own is tried first.
  const size_t start = !separator.empty() && text.starts_with(separator) ? separator.size() : text.starts_with(u'.');
  const size_t end = std::min(text.find_first_not_of(u'0', start), text.size());
  // Without a zero behind it the separator stays on the text and is written as it is. From ".00"
  // both zeros are taken and 2 is returned.
  if (start == 0 || end == start) return 0;
  text.remove_prefix(end);
  return static_cast<uint32_t>(end - start);
}

// [h], [mm], [ss]: brackets with anything else are off the text already.
bool ReadElapsed(TextView& text, DateForm& form) {
  // The caller must pass text that is not empty; the shortest form is "[h]".
  if (text[0] != '[' || text.size() < 3) return false;
  const size_t close = text.find_first_not_of(TextView(u"hmsHMS"), 1);
  if (close == TextView::npos || close == 1 || text[close] != ']') return false;
  // Each letter let through above is in `kLetters`, so the pointer is not null. The table knows m
  // as the month, but in brackets it means minutes. The width is the least number of digits: 2 for
  // "[hh]".
  const DateField::Kind kind = FindLetter(text[1])->kind;
  form.fields.push_back({.kind = kind == DateField::kMonth ? DateField::kMinute : kind,
                         .width = static_cast<uint32_t>(close - 1),
                         .elapsed = true});
  form.elapsed = true;
  text.remove_prefix(close + 1);
  return true;
}

bool ReadField(TextView& text, DateForm& form) {
  const Letter* letter = FindLetter(text[0]);
  if (!letter) return false;
  // Counts the run of one letter in either case, up to the longest that the letter allows.
  size_t width = 1;
  while (width < letter->max_width && width < text.size() && Lower(text[width]) == letter->letter) ++width;
  DateField::Kind kind = letter->kind;
  // One or two letters a are plain text, which `ReadText` then takes one by one.
  if (kind == DateField::kWeekday && width < 3) return false;
  // "d" and "dd" are the day's number, "ddd" and "dddd" its name.
  if (kind == DateField::kDay && width > 2) kind = DateField::kWeekday;
  form.fields.push_back({.kind = kind, .width = static_cast<uint32_t>(width)});
  text.remove_prefix(width);
  return true;
}

void ReadText(TextView& text, DateForm& form) {
  // Neighbouring characters share one field. Each unit of the text becomes one byte, so a
  // character of several bytes is put together over several calls.
  if (form.fields.empty() || form.fields.back().kind != DateField::kText) form.fields.push_back({});
  form.fields.back().text += static_cast<char>(text[0]);
  text.remove_prefix(1);
}

// Of the letters m, those behind hours or before seconds are minutes.
void FindMinutes(DateForm& form) {
  // The last field that is not text, so that the colon in "h:mm" does not part the two. A half-day
  // mark does count as a field: in "h AM/PM mm" the m stay a month.
  DateField* before = nullptr;
  for (DateField& field : form.fields) {
    if (field.kind == DateField::kText) continue;
    // Three letters or more ask for a name, so they stay a month even behind hours.
    const auto is_month = [](const DateField& f) { return f.kind == DateField::kMonth && f.width <= 2; };
    if (before && before->kind == DateField::kHour && is_month(field)) field.kind = DateField::kMinute;
    if (before && field.kind == DateField::kSecond && is_month(*before)) before->kind = DateField::kMinute;
    before = &field;
  }
}

// Pads with zeros to `width` but cuts nothing off. The largest double has 309 digits before the
// point, so the buffer holds them all.
void WriteNumber(std::string& text, double number, uint32_t width) {
  char digits[320];
  const auto end = std::to_chars(digits, std::end(digits), number, std::chars_format::fixed, 0).ptr;
  const size_t length = end - digits;
  if (length < width) text.append(width - length, '0');
  text.append(digits, length);
}

// Padded to six places first, so that 50000 microseconds are "050000" and two decimals show "05".
// Places past the sixth get zeros. Cutting loses nothing, as `Write` has rounded to the finest
// field.
void WriteDecimals(std::string& text, double microseconds, uint32_t count) {
  std::string digits;
  WriteNumber(digits, microseconds, kMaxDecimals);
  digits.resize(count, '0');
  text += digits;
}

void WriteMonth(std::string& text, uint32_t width, double month, const MonthDayNames& names) {
  // The month must be 1 to 12; January is the first name.
  const size_t index = static_cast<size_t>(month) - 1;
  switch (width) {
    case 3:
      text += names.m_months_short[index];
      break;
    case 4:
      text += names.m_months[index];
      break;
    case 5:
      text += "JFMAMJJASOND"[index];
      break;
    default:
      WriteNumber(text, month, width);
  }
}

void WriteWeekday(std::string& text, uint32_t width, double weekday, const MonthDayNames& names) {
  const auto index = static_cast<size_t>(weekday);
  if (width == 3) text += names.m_days_short[index];
  if (width == 4) text += names.m_days[index];
}

// Midnight and noon both show 12, and 13 shows 1.
double HourOfHalfDay(double hour) { return hour == 0 ? 12 : hour > 12 ? hour - 12 : hour; }

}  // namespace

// Each round takes at least one character, so the loop ends. Half days go first: otherwise the m
// of "am/pm" would be read as months.
DateForm CompileDate(TextView text, const Separators& separators) {
  const Text separator = Unquoted(separators.decimal);
  DateForm form;
  while (!text.empty()) {
    if (ReadHalfDays(text, form)) continue;
    if (!ReadElapsed(text, form) && !ReadField(text, form)) {
      ReadText(text, form);
    } else if (form.fields.back().kind == DateField::kSecond) {
      form.fields.back().decimals = ReadDecimals(text, separator);
      // The field with the most decimals decides how finely `Write` rounds the whole time.
      form.decimals = std::max(form.decimals, form.fields.back().decimals);
    }
  }
  // Needs all fields, since the seconds that turn a month into minutes stand behind it.
  FindMinutes(form);
  return form;
}

// Elapsed time has no limits.
bool HasDate(const DateForm& form, double value) {
  return form.elapsed || (value >= 0 && value * kDay < kEndOfCalendar);
}

std::string Write(const DateForm& form, double value, const Separators& separators, const MonthDayNames& names) {
  // First rounded to what will be seen, so that 23:59:59.7 is midnight of the next day in every field. Half a second
  // still belongs to the one before.
  const double unit = kSecond / std::pow(10, std::min(form.decimals, kMaxDecimals));
  // The sign is left out here and put back below. Rounding to whole microseconds removes the noise
  // of the multiplication.
  const double exact = std::floor(std::min(std::fabs(value), kMaxDays) * kDay + 0.5);
  // Without decimals 499999 is added, so 0.5 s stays 0 and one microsecond more gives 1. With
  // decimals a half goes up. This can carry the last moment of the calendar past its end, so
  // `time` is tested again below.
  const double time = std::floor((exact + (unit == kSecond ? unit / 2 - 1 : unit / 2)) / unit) * unit;
  // What no calendar day has is shown as day 0; elapsed time has no such limits.
  const bool has_date = time < kEndOfCalendar && HasDate(form, value);
  // The part below a second is kept for the decimals; the clock fields are made from whole
  // seconds.
  const double microseconds = has_date ? std::fmod(time, kSecond) : 0;
  const auto shown = SerialDateTime::FromMicroseconds(has_date ? static_cast<uint64_t>(time - microseconds) : 0);

  // Only elapsed time can be negative, and only if something is left after rounding: -0.000001
  // days under "[s]" are "0".
  std::string text = value < 0 && form.elapsed && time > 0 ? "-" : "";
  for (const DateField& field : form.fields) {
    const auto write = [&](double elapsed_unit, double on_clock) {
      // An elapsed field counts all units since zero, the others show the clock: 1.5 days are 36
      // for "[h]" and 12 for "h".
      WriteNumber(text, field.elapsed ? std::floor(time / elapsed_unit) : on_clock, field.width);
    };
    switch (field.kind) {
      case DateField::kText:
        text += field.text;
        break;
      case DateField::kYear:
        // Up to two letters show two digits, 2005 as "05"; more show the full year.
        WriteNumber(text, field.width <= 2 ? std::fmod(shown.year, 100) : shown.year, 2);
        break;
      case DateField::kMonth:
        WriteMonth(text, field.width, shown.month, names);
        break;
      case DateField::kDay:
        WriteNumber(text, shown.day, field.width);
        break;
      case DateField::kWeekday:
        WriteWeekday(text, field.width, shown.weekday, names);
        break;
      case DateField::kHour:
        write(kHour, form.half_days ? HourOfHalfDay(shown.hours) : shown.hours);
        break;
      case DateField::kMinute:
        write(kMinute, shown.minutes);
        break;
      case DateField::kSecond:
        write(kSecond, shown.seconds);
        if (field.decimals > 0) {
          // The locale's separator is written even where the code had a point.
          text += separators.decimal.View();
          WriteDecimals(text, microseconds, field.decimals);
        }
        break;
      case DateField::kHalfDay:
        // Hour 12 already belongs to the afternoon.
        text += shown.hours < 12 ? field.text : field.afternoon;
        break;
    }
  }
  return text;
}

}  // namespace qox::Common::FormatCode
