/*
 * Turns the text of VML attributes into numbers, points, colours and style values. The readers of
 * lengths, fractions and angles take a number from the front and let the text behind it choose the
 * scale. What can't be read gives no value, zero or the caller's default, depending on the
 * function.
 */
#include "ooxml/shapes/VmlValues.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "base/values/WebColor.h"

namespace qox::OOXML {

namespace {

constexpr const char* kBlanks = " \t\r\n";

using Channel = double (*)(double channel, double amount);

// At an amount of 0 lighten gives white and darken black; at 255 both leave the channel as it is.
constexpr std::pair<StringRef, Channel> kChanges[] = {
    {"lighten", [](double c, double amount) { return 255 - (255 - c) * amount / 255; }},
    {"darken", [](double c, double amount) { return c * amount / 255; }},
    {"add", [](double c, double amount) { return std::min(c + amount, 255.); }},
    {"subtract", [](double c, double amount) { return std::max(c - amount, 0.); }},
    {"reversesubtract", [](double c, double amount) { return std::max(amount - c, 0.); }},
    {"blackwhite", [](double c, double amount) { return amount > c ? 0 : 255.; }}};

uint32_t ChangeChannels(uint32_t argb, Channel change, double amount) {
  uint32_t result = argb & 0xFF000000;
  // The clamp comes before the cast, since a negative double has no defined conversion to
  // uint32_t. Fractions are cut off: darken(118) turns the channels 0x44, 0x72 and 0xC4 into 31,
  // 52 and 90.
  for (const int shift : {0, 8, 16})
    result |= static_cast<uint32_t>(std::clamp(change(argb >> shift & 0xFF, amount), 0., 255.)) << shift;
  return result;
}

// "fill lighten(153)": without a number nothing changes.
uint32_t ReadChangedColor(StringRef change, uint32_t fill) {
  const auto [name, rest] = change.SplitAtChar('(');
  double amount = 0;
  if (!rest.SplitAtChar(')').first.ParseDouble(&amount) || rest.empty()) return fill;
  for (const auto& [known, channel] : kChanges)
    if (name.EqualsIgnoreCase(known)) return ChangeChannels(fill, channel, amount);
  return fill;
}

// "f80" or "ff8800"
std::optional<uint32_t> ReadHexColor(StringRef digits) {
  uint32_t value = 0;
  if (!digits.ParseHexUInt32(&value)) return {};
  // Three digits count twice each: in 0xF80 the digits 15, 8 and 0 become 0xFF0000, 0x8800 and 0.
  if (digits.size() != 3) return value | 0xFF000000;
  return 0xFF000000 | (value >> 8 & 15) * 0x110000 | (value >> 4 & 15) * 0x1100 | (value & 15) * 0x11;
}

}  // namespace

std::optional<double> ReadVmlLength(StringRef text, VmlUnits units) {
  text = text.Trim(kBlanks);
  double value = 0;
  if (!text.ConsumeDouble(&value) || !std::isfinite(value)) return {};
  if (text.empty()) return value * units.plain;
  // The table leads to points, and units.point from there to the caller's units: "1in" is 72 on a
  // page and 72 * 20 = 1440 in a group. An unknown unit gives no value.
  constexpr std::pair<StringRef, double> kUnits[] = {{"pt", 1},  {"in", 72},   {"cm", 72 / 2.54},  {"mm", 72 / 25.4},
                                                     {"pc", 12}, {"px", 0.75}, {"emu", 1 / 12700.}};
  for (const auto& [unit, points] : kUnits)
    if (text.EqualsIgnoreCase(unit)) return value * points * units.point;
  return {};
}

std::vector<double> ReadVmlLengths(StringRef text, VmlUnits units) {
  std::vector<double> lengths;
  if (text.empty()) return lengths;
  // A length that can't be read still takes its place as 0, so that those after it keep their
  // positions.
  for (const StringRef length : text.Split(',')) lengths.push_back(ReadVmlLength(length, units).value_or(0));
  return lengths;
}

// Each coordinate falls back on its own: "7" with {1, 2} as the default gives {7, 2}.
Point ReadVmlPair(std::optional<StringRef> text, Point otherwise) {
  if (!text || text->empty()) return otherwise;
  const auto [x, y] = text->SplitAtChar(',');
  x.Trim(kBlanks).ParseDouble(&otherwise.x);
  if (!y.empty()) y.Trim(kBlanks).ParseDouble(&otherwise.y);
  return otherwise;
}

std::optional<double> ReadVmlFraction(std::optional<StringRef> stated) {
  StringRef text = stated.value_or(StringRef()).Trim(kBlanks);
  double value = 0;
  if (!text.ConsumeDouble(&value) || !std::isfinite(value)) return {};
  return text.StartsWith("f") ? value / 65536 : text.StartsWith("%") ? value / 100 : value;
}

double ReadVmlAngle(StringRef text) {
  double value = 0;
  if (!text.Trim(kBlanks).ConsumeDouble(&value) || !std::isfinite(value)) return 0;
  // The number was consumed from a temporary, so `text` is still whole when it is searched.
  // "2949120fd" gives 2949120 / 65536 = 45.
  return text.Contains('f') ? value / 65536 : value;
}

std::optional<uint32_t> ReadVmlColor(StringRef text, uint32_t fill) {
  text = text.SplitAtChar('[').first.Trim(kBlanks);
  const auto [word, rest] = text.NextToken(kBlanks);
  if (word.EqualsIgnoreCase("fill")) return ReadChangedColor(rest, fill);
  if (word.StartsWith("#")) return ReadHexColor(word.SubView(1));
  const uint32_t named = LookupCSSColorName(word, 0);
  return named ? std::optional(named | 0xFF000000) : std::nullopt;
}

VmlStyle::VmlStyle(StringRef text) {
  for (const StringRef declaration : text.Split(';')) {
    const auto [name, value] = declaration.SplitAtChar(':');
    m_values.emplace_back(name.Trim(kBlanks), value.Trim(kBlanks));
  }
}

StringRef VmlStyle::operator[](StringRef name) const {
  // Equal names are all stored, so the search runs backwards to meet the last one first.
  for (const auto& [known, value] : std::views::reverse(m_values))
    if (known == name) return value;
  return {};
}

}  // namespace qox::OOXML
