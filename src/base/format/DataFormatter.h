// Values as a spreadsheet shows them: 1234.5 with the number format code "#,##0.00;[Red]-#,##0.00" is "1,234.50".
// A formatter compiles each code once and serves one thread at a time.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/core/StringRef.h"
#include "base/format/DataFormatterLocales.h"
#include "base/format/SerialDateTime.h"

namespace qox::Common {

namespace FormatCode {
struct Section;
}

struct FormatResult {
  std::string text;
  std::string pattern;              // the section of the code that took it
  std::optional<uint32_t> color;    // ARGB
  bool is_taken = false;            // by a section of the code; without text, the value is hidden
  std::string fill = {};            // the character that fills the cell, for "*x"; empty: none
  uint32_t fill_place = 0;          // where it stands in the text
  bool is_beyond_calendar = false;  // no day has the value, and the text shows day 0
};

bool IsDateCode(StringRef code);  // whether it shows numbers as dates or times

class DataFormatter {
public:
  // Kinds of values. Any other kind is text.
  static constexpr int32_t kNumber = 1;
  static constexpr int32_t kDateTime = 2;  // a serial day number

  DataFormatter();  // with English names and separators
  DataFormatter(const DataFormatter&) = delete;
  DataFormatter& operator=(const DataFormatter&) = delete;
  ~DataFormatter();

  // A number that is none, such as infinity, raises "Cannot convert from string to double".
  FormatResult Format(double value, int32_t kind, StringRef code);
  // The locale's name, such as "de-CH", chooses the names of months and days.
  FormatResult FormatText(StringRef value, int32_t kind, StringRef code, StringRef locale_name = {});

  void SetLocaleData(StringRef decimal_separator, StringRef group_separator, const MonthDayNames& names);

  // What a cell's text is as a number: "50%" is 0.5, "$1,234.50" is 1234.5, "1:30" is 90, a date its serial number.
  static std::optional<double> NumberFromString(StringRef text);
  // 2021-03-04, 2021/Mar/4, 20210304, or "Mar 4, 2021" anywhere in the text.
  static std::optional<SerialDateTime> DateFromString(StringRef text);
  // ISO 8601: a date, with the time of day as far as it is written. The offset of a time zone is not applied.
  static std::optional<SerialDateTime> ParseDateTime(StringRef text);

private:
  using Sections = std::vector<FormatCode::Section>;

  const Sections& Compiled(StringRef code);

  std::map<std::string, Sections, std::less<>> m_formats;
  std::string m_decimal_separator;
  std::string m_group_separator;
  MonthDayNames m_names;
};

}  // namespace qox::Common
