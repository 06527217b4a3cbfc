/*
 * Reads lengths, colours and column widths as they stand in CSS. ReadCSSWidth hands what isn't a
 * percentage to ReadCSSLength, which turns units into points and takes em and rem from the
 * caller's bases. Most input that can't be read ends in FailTemplate, but some widths and colours
 * fall back to a default.
 */
#include "layout/template/markup/CSSValues.h"

#include "base/core/Ascii.h"
#include "base/values/WebColor.h"
#include "layout/template/TemplateErrors.h"

namespace qox::Layout {
namespace {

constexpr struct {
  std::string_view name;
  double points;
} kUnits[] = {{"pt", 1}, {"pc", 12}, {"px", 0.75}, {"in", 72}, {"mm", 72 / 25.4}, {"cm", 720 / 25.4}};

std::string Quote(StringRef text) { return "'" + text.ToStdString() + "'"; }

}  // namespace

double ReadCSSLength(StringRef value, const CSSBases& bases, StringRef default_unit) {
  const std::string text = ToLower(value.Trim(kCSSWhiteSpace).ToStdString());
  StringRef unit = text;
  if (text.empty()) FailTemplate("Invalid CSS length (empty).");
  if (unit.FindFirstOf(kCSSWhiteSpace) != StringRef::kNotFound)
    FailTemplate("Invalid CSS length: " + Quote(text) + ".");
  if (unit.EndsWith("%")) FailTemplate("Cannot use relative CSS lengths: " + Quote(text) + ".");
  double number = 0;
  // Takes the number off the front and leaves the unit: "12px" leaves "px" and gives 9 points.
  if (!unit.ConsumeDouble(&number)) FailTemplate("Expecting number, got: " + Quote(text) + "\n");
  if (unit.empty()) unit = default_unit;
  // Reached when the caller's default is empty; then even 0 needs a unit.
  if (unit.empty()) FailTemplate("Missing units");
  if (unit == "em") return number * bases.em;
  if (unit == "rem") return number * bases.rem;
  for (const auto& [name, points] : kUnits)
    if (unit == name) return number * points;
  FailTemplate("Unrecognized CSS unit: " + Quote(unit) + ".");
}

uint32_t ReadCSSColor(StringRef value) {
  if (value.empty()) FailTemplate("Invalid CSS color (empty).");
  if (const auto color = ReadWebColor(value)) return *color;
  if (value.StartsWith("#") || value.StartsWith("rgb")) FailTemplate("Invalid CSS color: " + Quote(value) + ".");
  if (!value.Contains('(')) FailTemplate("Unrecognized CSS color: " + Quote(value) + ".");
  // They count as opaque black instead of raising an error.
  return 0xFF000000;  // other functions
}

ColumnWidth ReadCSSWidth(StringRef value, const CSSBases& bases) {
  if (value.empty() || value == "auto") return {};
  if (!value.ConsumeSuffix("%")) return {ColumnWidth::fixed, ReadCSSLength(value, bases)};
  double percent = 0;
  // "50%" gives 50, while a percentage without a readable number gives the default width, like
  // "auto".
  if (!value.Trim(kCSSWhiteSpace).ParseDouble(&percent)) return {};
  return {ColumnWidth::percent, percent};
}

}  // namespace qox::Layout
