#include "layout/template/markup/CSSValues.h"

#include <algorithm>

#include "base/core/Ascii.h"
#include "base/values/CSSStyle.h"
#include "layout/template/TemplateErrors.h"

namespace qox::Layout {
namespace {

constexpr struct {
  std::string_view name;
  double points;
} kUnits[] = {{"pt", 1}, {"pc", 12}, {"px", 0.75}, {"in", 72}, {"mm", 72 / 25.4}, {"cm", 720 / 25.4}};

std::string Quote(StringRef text) { return "'" + text.ToStdString() + "'"; }

// "(r, g, b)" or "(r, g, b, a)"; false when it isn't one of these.
bool ReadComponents(StringRef text, bool has_alpha, uint32_t* argb) {
  text = text.Trim(kCSSWhiteSpace);
  if (!text.ConsumePrefix("(") || !text.ConsumeSuffix(")")) return false;
  const std::vector<StringRef> parts = text.Split(',');
  if (parts.size() != (has_alpha ? 4 : 3)) return false;
  double alpha = 1;
  if (has_alpha && !parts[3].Trim(kCSSWhiteSpace).ParseDouble(&alpha)) return false;
  if (!(alpha >= 0 && alpha <= 1)) return false;
  *argb = static_cast<uint32_t>(alpha * 255);
  for (int i = 0; i < 3; ++i) {
    uint32_t component = 0;
    if (!parts[i].Trim(kCSSWhiteSpace).ParseUInt32(&component) || component > 255) return false;
    *argb = *argb << 8 | component;
  }
  return true;
}

bool ReadHexColor(StringRef digits, uint32_t* argb) {
  std::string six;
  if (digits.size() == 3)
    for (const char c : digits) six.append(2, c);
  else
    six = digits.ToStdString();
  if (six.size() != 6 || !std::ranges::all_of(six, [](char c) { return HexDigit(c) >= 0; })) return false;
  StringRef(six).ParseHexUInt32(argb);
  *argb |= 0xFF000000;
  return true;
}

}  // namespace

double ReadCSSLength(StringRef value, const CSSBases& bases, StringRef default_unit) {
  const std::string text = ToLower(value.Trim(kCSSWhiteSpace).ToStdString());
  StringRef unit = text;
  if (text.empty()) FailTemplate("Invalid CSS length (empty).");
  if (unit.FindFirstOf(kCSSWhiteSpace) != StringRef::kNotFound)
    FailTemplate("Invalid CSS length: " + Quote(text) + ".");
  if (unit.EndsWith("%")) FailTemplate("Cannot use relative CSS lengths: " + Quote(text) + ".");
  double number = 0;
  if (!unit.ConsumeDouble(&number)) FailTemplate("Expecting number, got: " + Quote(text) + "\n");
  if (unit.empty()) unit = default_unit;
  if (unit.empty()) FailTemplate("Missing units");
  if (unit == "em") return number * bases.em;
  if (unit == "rem") return number * bases.rem;
  for (const auto& [name, points] : kUnits)
    if (unit == name) return number * points;
  FailTemplate("Unrecognized CSS unit: " + Quote(unit) + ".");
}

uint32_t ReadCSSColor(StringRef value) {
  if (value.empty()) FailTemplate("Invalid CSS color (empty).");
  const auto check = [&](bool is_valid) {
    if (!is_valid) FailTemplate("Invalid CSS color: " + Quote(value) + ".");
  };
  uint32_t argb = 0;
  StringRef rest = value;
  if (rest.ConsumePrefix("#"))
    check(ReadHexColor(rest.Trim(kCSSWhiteSpace), &argb));
  else if (rest.ConsumePrefix("rgba"))
    check(ReadComponents(rest, true, &argb));
  else if (rest.ConsumePrefix("rgb"))
    check(ReadComponents(rest, false, &argb));
  else if (rest.Contains('('))
    argb = 0xFF000000;  // other functions
  else if (!(argb = LookupCSSColorName(value, 0)))
    FailTemplate("Unrecognized CSS color: " + Quote(value) + ".");
  return argb;
}

ColumnWidth ReadCSSWidth(StringRef value, const CSSBases& bases) {
  if (value.empty() || value == "auto") return {};
  if (!value.ConsumeSuffix("%")) return {ColumnWidth::fixed, ReadCSSLength(value, bases)};
  double percent = 0;
  if (!value.Trim(kCSSWhiteSpace).ParseDouble(&percent)) return {};
  return {ColumnWidth::percent, percent};
}

}  // namespace qox::Layout
