#include "io/schema/Value.h"

#include <charconv>
#include <cmath>
#include <limits>

#include "io/schema/Schema.h"

namespace qox::XML {
namespace {

struct Unit {
  std::string_view name;
  double emus;
};
constexpr Unit kUnits[] = {{"pt", 12700}, {"in", 914400}, {"cm", 360000},
                           {"mm", 36000}, {"pc", 152400}, {"pi", 152400}};

constexpr int64_t kTwip = 635, kHalfPoint = 6350;

int64_t UnitOf(Form form) { return form == Form::twips ? kTwip : form == Form::half_points ? kHalfPoint : 1; }

int PartsOfPercent(Form form) { return form == Form::thousandths ? 1000 : form == Form::fiftieths ? 50 : 1; }

double FindUnit(std::string_view name) {
  for (const Unit& known : kUnits)
    if (name == known.name) return known.emus;
  return 0;
}

int HexDigits(Form form) {
  constexpr int kDigits[] = {0, 2, 4, 6, 8};
  return form <= Form::hex8 ? kDigits[static_cast<int>(form)] : 0;
}

std::string_view Trimmed(StringRef text) { return text.Trim(" \t\r\n").View(); }

// A number and what stands behind it.
std::optional<double> TakeNumber(std::string_view& text) {
  if (text.starts_with('+')) text.remove_prefix(1);
  double value;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (error != std::errc()) return std::nullopt;
  text.remove_prefix(end - text.data());
  return value;
}

std::optional<int64_t> ParseHex(std::string_view text) {
  if (text.starts_with('#')) text.remove_prefix(1);
  uint32_t value;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, 16);
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return value;
}

std::optional<int64_t> ParseWhole(StringRef raw, Form form) {
  std::string_view text = Trimmed(raw);
  if (HexDigits(form)) return ParseHex(text);
  int64_t whole;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), whole);
  if (error == std::errc() && end == text.data() + text.size()) return whole;
  const std::optional<double> value = TakeNumber(text);
  double scale = text.empty() ? 1 : text == "%" ? PartsOfPercent(form) : 0;
  if (!scale && form == Form::fiftieths) scale = FindUnit(text) / kTwip;
  if (!value || std::isnan(*value) || !scale) return std::nullopt;
  const double scaled = *value * scale;
  constexpr double kBound = 9.2e18;
  return static_cast<int64_t>(scaled < -kBound ? -kBound : scaled > kBound ? kBound : scaled);
}

// Numbers of 32 bits wrap; what is larger still is held at the bound.
template <class T>
std::optional<T> Narrow(std::optional<int64_t> value) {
  constexpr int64_t kWrap = int64_t{1} << 32;
  if (!value) return std::nullopt;
  if (*value >= kWrap) return std::numeric_limits<T>::max();
  if (*value <= -kWrap) return std::numeric_limits<T>::min();
  return static_cast<T>(static_cast<uint32_t>(*value));
}

}  // namespace

template <>
std::optional<StringRef> ParseValue(StringRef text, Form) {
  return text;
}

template <>
std::optional<Token> ParseValue(StringRef text, Form) {
  const Token token = Schema::FindToken(text);
  return token == Token{} ? std::nullopt : std::optional(token);
}

template <>
std::optional<bool> ParseValue(StringRef text, Form) {
  const std::string_view word = Trimmed(text);
  for (const char* yes : {"1", "true", "on", "t", "True", "On"}) {
    if (word == yes) return true;
  }
  for (const char* no : {"0", "false", "off", "f", "False", "Off"}) {
    if (word == no) return false;
  }
  return std::nullopt;
}

template <>
std::optional<int32_t> ParseValue(StringRef text, Form form) {
  return Narrow<int32_t>(ParseWhole(text, form));
}

template <>
std::optional<uint32_t> ParseValue(StringRef text, Form form) {
  return Narrow<uint32_t>(ParseWhole(text, form));
}

template <>
std::optional<double> ParseValue(StringRef text, Form) {
  std::string_view word = Trimmed(text);
  const std::optional<double> value = TakeNumber(word);
  return word.empty() || word == "%" ? value : std::nullopt;
}

template <>
std::optional<Emu> ParseValue(StringRef text, Form form) {
  if (HexDigits(form)) return ParseWhole(text, form);
  std::string_view word = Trimmed(text);
  const std::optional<double> value = TakeNumber(word);
  const double unit = word.empty() ? static_cast<double>(UnitOf(form)) : FindUnit(word);
  constexpr double kBound = 9e15;  // a thousand times round the earth
  if (!value || !unit || !(std::abs(*value * unit) < kBound)) return std::nullopt;
  return std::llround(*value * unit);
}

template <>
std::string FormatValue(StringRef value, Form) {
  return value.ToStdString();
}

template <>
std::string FormatValue(Token value, Form) {
  return Schema::Literal(value).ToStdString();
}

template <>
std::string FormatValue(bool value, Form) {
  return value ? "1" : "0";
}

template <>
std::string FormatValue(int32_t value, Form) {
  return std::to_string(value);
}

template <>
std::string FormatValue(uint32_t value, Form form) {
  if (!HexDigits(form)) return std::to_string(value);
  std::string text(HexDigits(form), '0');
  for (size_t i = text.size(); i--; value >>= 4) text[i] = "0123456789ABCDEF"[value & 15];
  return text;
}

template <>
std::string FormatValue(double value, Form) {
  if (!std::isfinite(value)) return std::isnan(value) ? "NaN" : value > 0 ? "INF" : "-INF";
  char text[32];
  return {text, std::to_chars(text, text + sizeof text, value).ptr};
}

template <>
std::string FormatValue(Emu value, Form form) {
  return std::to_string(std::llround(static_cast<double>(value) / static_cast<double>(UnitOf(form))));
}

}  // namespace qox::XML
