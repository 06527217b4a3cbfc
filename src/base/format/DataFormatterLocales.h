// The built-in locales of the value formatter: separators, date and time codes, names of months and days.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/core/StringRef.h"

namespace qox::Common {

struct MonthDayNames {
  std::vector<std::string> m_months;  // January first
  std::vector<std::string> m_months_short;
  std::vector<std::string> m_days;  // Sunday first
  std::vector<std::string> m_days_short;
};

struct LocaleData {
  std::string m_decimal_separator;
  std::string m_group_separator;
  std::string m_date_separator;
  std::string m_day_month_separator;  // between the day and a month's short name
  std::string m_long_date;            // format codes
  std::string m_long_time;
  MonthDayNames m_names;
};

// 1 to 35 from a name such as "de-CH"; 0 for any other language.
uint32_t LocaleIndexFromName(StringRef name);

// English for an index that names no locale.
const LocaleData& GetBuiltInLocaleData(uint32_t index);

}  // namespace qox::Common
