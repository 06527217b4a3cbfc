/*
 * Resolves the colours of Word's markup to opaque ARGB values. A colour of the theme goes from its
 * name through the mapping of the document to a slot of the theme, and is then made lighter or
 * darker; a plain value is parsed. Shading reads two such colours and mixes them by the density of
 * its pattern. ReadMapping has to come before the reads that should follow the document's mapping,
 * as until then the usual one holds.
 */
#include "ooxml/word/format/WordColors.h"

#include <algorithm>

#include "base/values/WebColor.h"
#include "io/schema/Schema.h"
#include "io/schema/office/Tokens.h"
#include "ooxml/drawing/paint/ColorTransforms.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;

// Serves twice: for the targets of a mapping, and for names in Read that bypass the mapping, such
// as dark1.
constexpr TokenRow<ThemeColor> kThemeSlots[] = {
    // that a mapping leads to
    {tok::dark1, ThemeColor::dark1},         {tok::light1, ThemeColor::light1},
    {tok::dark2, ThemeColor::dark2},         {tok::light2, ThemeColor::light2},
    {tok::accent1, ThemeColor::accent1},     {tok::accent2, ThemeColor::accent2},
    {tok::accent3, ThemeColor::accent3},     {tok::accent4, ThemeColor::accent4},
    {tok::accent5, ThemeColor::accent5},     {tok::accent6, ThemeColor::accent6},
    {tok::hyperlink, ThemeColor::hyperlink}, {tok::followedHyperlink, ThemeColor::followed_hyperlink},
};

// The values are indices into `names` and must keep the order of kNames in ReadMapping. The six
// accents take 4 to 9, which is why `link` is 10.
enum MappedName : uint8_t { background1, text1, background2, text2, first_accent, link = 10, followed_link };
constexpr TokenRow<uint8_t> kMappedNames[] = {
    // by their places in `names`
    {tok::background1, background1},  {tok::text1, text1},
    {tok::background2, background2},  {tok::text2, text2},
    {tok::accent1, first_accent},     {tok::accent2, first_accent + 1},
    {tok::accent3, first_accent + 2}, {tok::accent4, first_accent + 3},
    {tok::accent5, first_accent + 4}, {tok::accent6, first_accent + 5},
    {tok::hyperlink, link},           {tok::followedHyperlink, followed_link},
};
constexpr uint8_t kNotMapped = 0xFF;

std::optional<uint32_t> ParseColor(StringRef text) {
  uint32_t rgb = 0;
  text.ConsumePrefix("#");
  // A name of six letters such as "yellow" fails as a hexadecimal number and goes on to the
  // lookup. "auto" is neither, and so gives no colour.
  if (text.size() == 6 && text.ParseHexUInt32(&rgb)) return 0xFF000000 | rgb;
  const uint32_t named = LookupCSSColorName(text, 0);
  return named ? std::optional(named) : std::nullopt;
}

// Works on each channel by itself and ignores alpha; adding 50 rounds to the nearest. Black over
// white at 25 percent: (0 * 25 + 255 * 75 + 50) / 100 = 191, thus 0xFFBFBFBF.
uint32_t Mix(uint32_t over, uint32_t under, uint32_t percent) {
  uint32_t mixed = 0xFF000000;
  for (int shift = 0; shift < 24; shift += 8)
    mixed |= ((over >> shift & 0xFF) * percent + (under >> shift & 0xFF) * (100 - percent) + 50) / 100 << shift;
  return mixed;
}

// How much of a pattern is of its own colour. Stripes and grids look like a quarter of it from afar.
uint32_t GetCoverage(XML::Token pattern) {
  if (pattern == tok::solid) return 100;
  StringRef name = XML::Schema::Literal(pattern);
  uint32_t percent = 25;
  if (name.ConsumePrefix("pct")) name.ParseUInt32(&percent);
  // Mix subtracts this from 100 without a sign, so more than 100 would wrap around.
  return std::min<uint32_t>(percent, 100);
}

}  // namespace

void WordColors::ReadMapping(const XML::Node& mapping) {
  using Mapping = w::ColorSchemeMapping;
  constexpr XML::Attribute<XML::Token> kNames[] = {Mapping::bg1,     Mapping::t1,        Mapping::bg2,
                                                   Mapping::t2,      Mapping::accent1,   Mapping::accent2,
                                                   Mapping::accent3, Mapping::accent4,   Mapping::accent5,
                                                   Mapping::accent6, Mapping::hyperlink, Mapping::followedHyperlink};
  // An attribute that is missing or unknown leaves its place as it was. kNames needs an entry for
  // each place in `names`.
  for (size_t i = 0; i < names.size(); ++i) names[i] = Map(kThemeSlots, mapping.Get(kNames[i]), names[i]);
}

std::optional<uint32_t> WordColors::Read(std::optional<StringRef> value, std::optional<XML::Token> theme_color,
                                         std::optional<uint32_t> tint, std::optional<uint32_t> shade) const {
  // A theme colour wins over a plain value that stands beside it; the value counts only without
  // one.
  if (!theme_color || *theme_color == tok::none) return value ? ParseColor(*value) : std::nullopt;
  const uint8_t place = Map(kMappedNames, theme_color, kNotMapped);
  // Names in both tables, such as accent1, go through the mapping, since kMappedNames is asked
  // first. Unknown names end at light1.
  const ThemeColor slot = place == kNotMapped ? Map(kThemeSlots, theme_color, ThemeColor::light1) : names[place];
  const uint32_t color = theme.GetColor(slot);
  // Both are fractions of 255: a tint of 153 passes 0.6 and 0.4, a shade of 153 passes 0.6 and 0.
  // With both, the tint counts.
  if (tint) return ChangeLightness(color, *tint / 255.0, 1 - *tint / 255.0);
  return shade ? ChangeLightness(color, *shade / 255.0, 0) : color;
}

std::optional<uint32_t> WordColors::ReadShading(const XML::Node& shading) const {
  using Shd = w::Shd;
  const auto pattern = shading.Get(Shd::val);
  if (pattern == tok::nil) return {};
  const auto fill = Read(shading.Get(Shd::fill), shading.Get(Shd::themeFill), shading.Get(Shd::themeFillTint),
                         shading.Get(Shd::themeFillShade));
  // Without a pattern only the fill shows, and there may be none.
  if (!pattern || pattern == tok::clear) return fill;
  const auto ink = Read(shading.Get(Shd::color), shading.Get(Shd::themeColor), shading.Get(Shd::themeTint),
                        shading.Get(Shd::themeShade));
  // A pattern needs two colours, so missing ones become black ink on white paper.
  return Mix(ink.value_or(0xFF000000), fill.value_or(0xFFFFFFFF), GetCoverage(*pattern));
}

std::optional<uint32_t> ReadHighlight(const XML::Node& highlight) {
  constexpr TokenRow<uint32_t> kColors[] = {
      {tok::black, 0xFF000000},     {tok::blue, 0xFF0000FF},       {tok::cyan, 0xFF00FFFF},
      {tok::green, 0xFF00FF00},     {tok::magenta, 0xFFFF00FF},    {tok::red, 0xFFFF0000},
      {tok::white, 0xFFFFFFFF},     {tok::yellow, 0xFFFFFF00},     {tok::darkBlue, 0xFF000080},
      {tok::darkCyan, 0xFF008080},  {tok::darkGreen, 0xFF008000},  {tok::darkMagenta, 0xFF800080},
      {tok::darkRed, 0xFF800000},   {tok::darkYellow, 0xFF808000}, {tok::darkGray, 0xFF808080},
      {tok::lightGray, 0xFFB4B4B4},
  };
  // 0 can stand for "no colour", as the listed ones all have full alpha; unknown names end there
  // too.
  const uint32_t color = Map(kColors, highlight.Get(w::Highlight::val), 0);
  return color ? std::optional(color) : std::nullopt;
}

}  // namespace qox::OOXML
