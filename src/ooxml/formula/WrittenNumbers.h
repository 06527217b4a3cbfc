// Texts that count as numbers in formulas, and dates as texts: "1,234.50", "$5", "(5)", "12%", "1E3", "18:30", "6:30
// PM", and dates.
#pragma once

#include <optional>

#include "base/core/StringRef.h"

namespace qox::Calc {

std::optional<double> ReadNumber(StringRef text);
// "2021-03-04", "3/4/2021", "4-Mar-21", "March 4, 2021", "Mar 2021", and the time of day behind it
std::optional<double> ReadDate(StringRef text);

constexpr double kDaysTo1904 = 1462;      // to be added to the dates of workbooks that count from there
bool ShowsElapsedTime(StringRef format);  // "[h]:mm", whose hours count on from 0, whatever dates count from

}  // namespace qox::Calc
