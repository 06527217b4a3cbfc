/*
 * Finds the first colour among the children of an element and works it out to one ARGB value at
 * once. ReadDrawingColor takes the base colour from the file or the theme, then passes it through
 * the children of the colour element in file order, so that a step starts from the result of the
 * one before. Change picks the step by its name: lightness goes through ChangeLightness, a mix
 * with black or white through Mix, and alpha is replaced.
 */
#include "ooxml/drawing/paint/DrawingColors.h"

#include <algorithm>
#include <cmath>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using XML::Node;

constexpr double kWhole = 100000;  // thousandths of a percent

// tx1 and dk1 share a slot here, as do bg1 and lt1: no colour map of the document takes part.
constexpr TokenRow<ThemeColor> kSchemeColors[] = {
    {tok::tx1, ThemeColor::dark1},       {tok::dk1, ThemeColor::dark1},
    {tok::bg1, ThemeColor::light1},      {tok::lt1, ThemeColor::light1},
    {tok::tx2, ThemeColor::dark2},       {tok::dk2, ThemeColor::dark2},
    {tok::bg2, ThemeColor::light2},      {tok::lt2, ThemeColor::light2},
    {tok::accent1, ThemeColor::accent1}, {tok::accent2, ThemeColor::accent2},
    {tok::accent3, ThemeColor::accent3}, {tok::accent4, ThemeColor::accent4},
    {tok::accent5, ThemeColor::accent5}, {tok::accent6, ThemeColor::accent6},
    {tok::hlink, ThemeColor::hyperlink}, {tok::folHlink, ThemeColor::followed_hyperlink},
};

// `share` is the part that stays of argb, whose alpha is kept. A tint of 40000 on a channel of 100
// gives 100 * 0.4 + 255 * 0.6 = 193.
uint32_t Mix(uint32_t argb, uint32_t with, double share) {
  uint32_t mixed = argb & 0xFF000000;
  for (int shift = 0; shift < 24; shift += 8) {
    const double value = (argb >> shift & 0xFF) * share + (with >> shift & 0xFF) * (1 - share);
    mixed |= static_cast<uint32_t>(std::lround(std::clamp(value, 0.0, 255.0))) << shift;
  }
  return mixed;
}

uint32_t Change(uint32_t argb, const Node& change) {
  const XML::Name name = change.GetName();
  const double value = change.Get(a::Percentage::val).value_or(0) / kWhole;
  if (name == a::el::lumMod) return ChangeLightness(argb, value, 0);
  if (name == a::el::lumOff) return ChangeLightness(argb, 1, value);
  if (name == a::el::shade) return Mix(argb, 0, value);
  if (name == a::el::tint) return Mix(argb, 0xFFFFFF, value);
  if (name == a::el::alpha)
    return (argb & 0xFFFFFF) | static_cast<uint32_t>(std::lround(std::clamp(value, 0.0, 1.0) * 255)) << 24;
  return argb;
}

}  // namespace

uint32_t ChangeLightness(uint32_t argb, double scale, double offset) {
  const double channels[] = {(argb >> 16 & 0xFF) / 255.0, (argb >> 8 & 0xFF) / 255.0, (argb & 0xFF) / 255.0};
  const auto [low, high] = std::ranges::minmax(channels);
  const double lightness = (low + high) / 2, chroma = high - low;
  // Greys have no chroma, and for black and white the divisor is 0 as well, so they are caught
  // before the division.
  const double saturation = chroma == 0 ? 0 : chroma / (1 - std::abs(2 * lightness - 1));
  const double changed = std::clamp(lightness * scale + offset, 0.0, 1.0);
  // Opaque red with scale 0.5 and offset 0.5: lightness 0.5 becomes 0.75, chroma 1 becomes 0.5,
  // and the channels end at 1, 0.5 and 0.5, which is 0xFFFF8080.
  const double new_chroma = saturation * (1 - std::abs(2 * changed - 1));
  uint32_t result = argb & 0xFF000000;
  for (int i = 0; i < 3; ++i) {
    // Each channel keeps its distance from the middle, as a share of the chroma.
    const double share = chroma == 0 ? 0 : (channels[i] - lightness) / chroma;
    const double value = std::clamp(changed + share * new_chroma, 0.0, 1.0);
    result |= static_cast<uint32_t>(std::lround(value * 255)) << (16 - 8 * i);
  }
  return result;
}

std::optional<uint32_t> ReadDrawingColor(const Node& parent, const Theme& theme) {
  for (XML::Walk walk(parent); const Node* child = walk.Next();) {
    const XML::Name name = child->GetName();
    uint32_t color;
    if (name == a::el::srgbClr)
      color = 0xFF000000 | child->Get(a::SRgbColor::val).value_or(0);
    else if (name == a::el::sysClr)
      color = 0xFF000000 | child->Get(a::SystemColor::lastClr).value_or(0);
    else if (name == a::el::schemeClr)
      color = theme.GetColor(Map(kSchemeColors, child->Get(a::SchemeColor::val), ThemeColor::dark1));
    else
      continue;
    for (XML::Walk changes(*child); const Node* change = changes.Next();) color = Change(color, *change);
    return color;
  }
  return {};
}

}  // namespace qox::OOXML
