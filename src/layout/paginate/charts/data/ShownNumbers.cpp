/*
 * Formats through one formatter per thread, falls back to General for a format that is not taken,
 * and gives an empty text for numbers that are not finite.
 */
#include "layout/paginate/charts/data/ShownNumbers.h"

#include <cmath>
#include <optional>

#include "base/format/DataFormatter.h"

namespace qox::Layout {

std::string ShowNumber(double value, StringRef format) {
  using Common::DataFormatter;
  if (!std::isfinite(value)) return {};
  thread_local std::string code;
  thread_local std::optional<DataFormatter> formatter;  // which keeps each code that it has seen
  // A new format brings a new formatter, so codes do not pile up over many charts.
  if (!formatter || format != code) formatter.emplace(), code = format.View();
  const int32_t kind = Common::IsDateCode(format) ? DataFormatter::kDateTime : DataFormatter::kNumber;
  const Common::FormatResult shown = formatter->Format(value, kind, format.empty() ? "General" : format);
  return shown.is_taken ? shown.text : formatter->Format(value, DataFormatter::kNumber, "General").text;
}

}  // namespace qox::Layout
