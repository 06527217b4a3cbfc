/*
 * Reads the elements that change a colour and applies them one at a time. ReadColorTransform lets
 * through only names that ApplyColorTransform can handle, and the same tables serve both.
 * Depending on the name, the work is done on the stored channels, on linear light or on hue,
 * saturation and luminance. Colours are ARGB with alpha in the top byte, and the helpers for light
 * and HSL leave alpha out of their sums.
 */
#include "ooxml/drawing/paint/ColorTransforms.h"

#include <algorithm>
#include <cmath>

#include "graphics/pixel/Color32.h"
#include "io/schema/office/a.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace el = XML::a::el;
using Common::LerpRGBA;
using Common::WithAlpha;
using XML::Name;

constexpr int32_t kWhole = 100000;
constexpr int32_t kDegree = 60000;
constexpr int kRed = 16, kGreen = 8, kBlue = 0, kAlpha = 24;  // where a channel begins

// The two curves of sRGB, each the inverse of the other, for values from 0 to 1. Near black they
// are straight lines.
double DecodeLight(double c) { return c <= 0.04045 ? c / 12.92 : std::pow((c + 0.055) / 1.055, 2.4); }
double EncodeLight(double c) { return c <= 0.0031308 ? c * 12.92 : 1.055 * std::pow(c, 1 / 2.4) - 0.055; }

template <class Change>
uint32_t ChangeChannels(uint32_t argb, const Change& change) {
  // Alpha is carried over as it is. The braces below forbid narrowing, so a change has to return
  // an unsigned type such as uint8_t.
  uint32_t result = argb & 0xFF000000;
  for (const int shift : {kRed, kGreen, kBlue}) result |= uint32_t{change(argb >> shift & 0xFF)} << shift;
  return result;
}

// Rounding to 8 bits makes the darkest steps fall together: a channel of 6 becomes 0 and one of 7
// becomes 1.
uint32_t ToLight(uint32_t argb) {
  return ChangeChannels(argb, [](uint32_t c) { return GetSrgbToLinearTable()[c]; });
}
uint32_t FromLight(uint32_t argb) {
  return ChangeChannels(argb,
                        [](uint32_t c) { return static_cast<uint8_t>(std::lround(EncodeLight(c / 255.0) * 255)); });
}

enum class Change : uint8_t { set, multiply, add };

// The value is a share of 100,000. For a channel of 200, 50000 gives 127 when set and 100 when
// multiplied, and adding -10000 gives 175.
uint32_t ChangeChannel(uint32_t argb, int shift, Change change, int64_t value) {
  int64_t channel = argb >> shift & 0xFF;
  if (change == Change::multiply)
    channel = channel * value / kWhole;
  else
    channel = (change == Change::add ? channel : 0) + value * 255 / kWhole;
  // Clamped before it is shifted, as a larger or negative number would spill into the other
  // channels.
  return (argb & ~(0xFFu << shift)) | static_cast<uint32_t>(std::clamp<int64_t>(channel, 0, 255)) << shift;
}

// Calculates in double because 100,000 times 100,000 doesn't fit into 32 bits. 80000 times 150%
// would be 120000 and is cut to 100000.
int32_t ChangeShare(int32_t share, Change change, int32_t value) {
  double result = value;
  if (change == Change::multiply) result = double{1} * share * value / kWhole;
  if (change == Change::add) result = double{1} * share + value;
  return static_cast<int32_t>(std::clamp<double>(result, 0, kWhole));
}

// Counts in whole degrees and drops fractions of the value and of the old hue. A hue goes round
// instead of being clamped: 10 degrees minus 30 give -20, which becomes 340.
int32_t ChangeHue(int32_t hue, Change change, int32_t value) {
  int64_t degrees = value / kDegree;
  if (change == Change::multiply) degrees = int64_t{hue / kDegree} * value / kWhole;
  if (change == Change::add) degrees += hue / kDegree;
  return static_cast<int32_t>((degrees % 360 + 360) % 360) * kDegree;
}

struct ChannelChange {
  Name name;
  int shift;
  Change change;
};
// These apply to linear light, so the colour is converted before and after the change.
constexpr ChannelChange kLightChanges[] = {
    {el::red, kRed, Change::set},     {el::redMod, kRed, Change::multiply},     {el::redOff, kRed, Change::add},
    {el::green, kGreen, Change::set}, {el::greenMod, kGreen, Change::multiply}, {el::greenOff, kGreen, Change::add},
    {el::blue, kBlue, Change::set},   {el::blueMod, kBlue, Change::multiply},   {el::blueOff, kBlue, Change::add},
};
// Kept apart from the colour channels because alpha is changed as it is stored, with no conversion
// to light.
constexpr ChannelChange kAlphaChanges[] = {
    {el::alpha, kAlpha, Change::set}, {el::alphaMod, kAlpha, Change::multiply}, {el::alphaOff, kAlpha, Change::add}};

struct HslChange {
  Name name;
  int32_t HslColor::*component;
  Change change;
};
// The member pointer also decides the arithmetic: hue goes round in ChangeHue, the other two are
// clamped in ChangeShare.
constexpr HslChange kHslChanges[] = {
    {el::hue, &HslColor::hue, Change::set},
    {el::hueMod, &HslColor::hue, Change::multiply},
    {el::hueOff, &HslColor::hue, Change::add},
    {el::sat, &HslColor::saturation, Change::set},
    {el::satMod, &HslColor::saturation, Change::multiply},
    {el::satOff, &HslColor::saturation, Change::add},
    {el::lum, &HslColor::luminance, Change::set},
    {el::lumMod, &HslColor::luminance, Change::multiply},
    {el::lumOff, &HslColor::luminance, Change::add},
};

template <class Row, size_t N>
const Row* FindRow(const Row (&table)[N], Name name) {
  const Row* row = std::ranges::find(table, name, &Row::name);
  return row == std::end(table) ? nullptr : row;
}

// Mirrors each channel between the lowest and the highest: (200, 50, 100) has the sum 250 and
// becomes (50, 200, 150). A gray stays the same.
uint32_t Complement(uint32_t argb) {
  const auto [low, high] = std::minmax({argb >> kRed & 0xFF, argb >> kGreen & 0xFF, argb >> kBlue & 0xFF});
  return ChangeChannels(argb, [sum = low + high](uint32_t c) { return static_cast<uint8_t>(sum - c); });
}

// Weighs the stored channels, not their light. The weights add up to 1, so the result fits into a
// byte.
uint32_t MakeGray(uint32_t argb) {
  const double light =
      0.2126 * (argb >> kRed & 0xFF) + 0.7152 * (argb >> kGreen & 0xFF) + 0.0722 * (argb >> kBlue & 0xFF);
  return ChangeChannels(argb, [gray = static_cast<uint8_t>(std::lround(light))](uint32_t) { return gray; });
}

}  // namespace

const std::array<uint8_t, 256>& GetSrgbToLinearTable() {
  static const std::array<uint8_t, 256> table = [] {
    std::array<uint8_t, 256> values{};
    for (size_t i = 0; i < values.size(); ++i)
      values[i] = static_cast<uint8_t>(std::lround(DecodeLight(static_cast<double>(i) / 255) * 255));
    return values;
  }();
  return table;
}

HslColor RgbToHsl(uint32_t rgb) {
  const double r = (rgb >> kRed & 0xFF) / 255.0, g = (rgb >> kGreen & 0xFF) / 255.0, b = (rgb & 0xFF) / 255.0;
  const auto [low, high] = std::minmax({r, g, b});
  const double luminance = (low + high) / 2, range = high - low;
  HslColor color{.luminance = static_cast<int32_t>(luminance * kWhole)};
  // A gray has no hue, and the divisions below would be by zero.
  if (range == 0) return color;
  color.saturation = static_cast<int32_t>(range / (luminance > 0.5 ? 2 - high - low : high + low) * kWhole);
  // Counts the hue in sixths of the circle, beginning with the case that blue is highest. Red with
  // more blue than green would come out negative, so 6 is added: 0xFF00FF gives -1 + 6 = 5, which
  // is 300 degrees.
  double sixth = (r - g) / range + 4;
  if (high == r)
    sixth = (g - b) / range + (b > g ? 6 : 0);
  else if (high == g)
    sixth = (b - r) / range + 2;
  color.hue = static_cast<int32_t>(sixth * 60 * kDegree);
  return color;
}

// Leaves alpha at 0, so callers put their own back.
uint32_t HslToRgb(HslColor color) {
  const double hue = color.hue / double{kDegree} / 360, s = color.saturation / double{kWhole},
               l = color.luminance / double{kWhole};
  const double q = l < 0.5 ? l * (1 + s) : l + s - l * s, p = 2 * l - q;
  // Gives one channel, with t as its place on the circle of hues. Red and blue lie a third to
  // either side, and the floor brings them back into 0 to 1. Pure red has p = 0 and q = 1: its red
  // channel at 1/3 gets q, and green at 0 gets p.
  const auto get = [&](double t) {
    t -= std::floor(t);
    double value = p;
    if (t < 1 / 6.0)
      value = p + (q - p) * 6 * t;
    else if (t < 0.5)
      value = q;
    else if (t < 2 / 3.0)
      value = p + (q - p) * (2 / 3.0 - t) * 6;
    return static_cast<uint32_t>(std::lround(std::clamp(value, 0.0, 1.0) * 255));
  };
  return get(hue + 1 / 3.0) << kRed | get(hue) << kGreen | get(hue - 1 / 3.0);
}

uint32_t ChangeLightness(uint32_t argb, double scale, double offset) {
  HslColor color = RgbToHsl(argb);
  // Scale 0.75 and offset 0.25 take a luminance of 40000 to 55000. Results outside the range are
  // cut off.
  color.luminance = static_cast<int32_t>(std::clamp(color.luminance * scale + offset * kWhole, 0.0, double{kWhole}));
  return (argb & 0xFF000000) | HslToRgb(color);
}

std::optional<ColorTransform> ReadColorTransform(const XML::Node& element) {
  const Name name = element.GetName();
  const std::optional<int32_t> value = element.Get(a::Percentage::val);
  // These need no value, and one that is there is ignored. The others are dropped when they have
  // none.
  for (const Name without_value : {el::comp, el::gamma, el::gray, el::inv, el::invGamma})
    if (name == without_value) return ColorTransform{name, 0};
  // A new name has to be added here or in a table as well as in ApplyColorTransform, which returns
  // the colour unchanged for names it doesn't know.
  const bool is_known = FindRow(kLightChanges, name) || FindRow(kAlphaChanges, name) || FindRow(kHslChanges, name) ||
                        name == el::shade || name == el::tint;
  return is_known && value ? std::optional(ColorTransform{name, *value}) : std::nullopt;
}

uint32_t ApplyColorTransform(uint32_t argb, ColorTransform transform) {
  const auto [name, value] = transform;
  if (const auto* row = FindRow(kAlphaChanges, name)) return ChangeChannel(argb, row->shift, row->change, value);
  if (const auto* row = FindRow(kLightChanges, name))
    return FromLight(ChangeChannel(ToLight(argb), row->shift, row->change, value));
  if (const HslChange* row = FindRow(kHslChanges, name)) {
    HslColor color = RgbToHsl(argb);
    int32_t& component = color.*row->component;
    component = row->component == &HslColor::hue ? ChangeHue(component, row->change, value)
                                                 : ChangeShare(component, row->change, value);
    return (argb & 0xFF000000) | HslToRgb(color);
  }
  // The share of black or white to mix in. At 100,000 or more nothing is mixed in and the colour
  // stays, apart from rounding.
  const double rest = std::clamp(1 - value / double{kWhole}, 0.0, 1.0);
  if (name == el::shade) return FromLight(LerpRGBA(ToLight(argb), 0xFF000000, rest));
  // Unlike shade, this mixes the stored channels, and the power makes up for that: a value of
  // 40000 leaves 0.6, which becomes about 0.79 of white.
  if (name == el::tint) return LerpRGBA(argb, 0xFFFFFFFF, std::pow(rest, 0.45));
  // Inverts light, not stored channels: 128 is 55 in light, becomes 200 and returns as 229. The
  // mask spares alpha.
  if (name == el::inv) return FromLight(ToLight(argb) ^ 0xFFFFFF);
  if (name == el::gamma) return FromLight(argb);
  if (name == el::invGamma) return ToLight(argb);
  if (name == el::comp) return Complement(argb);
  return name == el::gray ? MakeGray(argb) : argb;
}

}  // namespace qox::OOXML
