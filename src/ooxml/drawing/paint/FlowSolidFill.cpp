/*
 * Reads colour elements into FlowSolidFill and turns that into ARGB when a context is known.
 * ReadColor gets the base colour from ReadModel, then lists the transforms in file order without
 * applying them. Resolve looks up the theme colour, if one is named, and applies the transforms
 * one after another, so the same FlowSolidFill can look different with another theme, colour map
 * or placeholder.
 */
#include "ooxml/drawing/paint/FlowSolidFill.h"

#include "base/values/WebColor.h"
#include "io/schema/Schema.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "ooxml/drawing/paint/FlowTheme.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using XML::Node;

// kBlack also serves to set full alpha: kBlack | 0x4472C4 is 0xFF4472C4.
constexpr uint32_t kBlack = 0xFF000000, kWhite = 0xFFFFFFFF;

// "dkBlue" is the darkblue of CSS.
uint32_t ReadPreset(XML::Token token) {
  constexpr std::pair<StringRef, StringRef> kShortWords[] = {{"dk", "dark"}, {"lt", "light"}, {"med", "medium"}};
  const StringRef name = XML::Schema::Literal(token);
  for (const auto& [start, whole] : kShortWords) {
    // A fresh copy for each prefix, as ConsumePrefix cuts it. The capital behind the prefix
    // matters: "medBlue" becomes "mediumBlue", while "mediumBlue" has an i after "med" and stays
    // as it is.
    StringRef rest = name;
    if (rest.ConsumePrefix(start) && !rest.empty() && rest[0] >= 'A' && rest[0] <= 'Z')
      return LookupCSSColorName(whole.ToStdString() + rest.ToStdString(), kBlack);
  }
  return LookupCSSColorName(name, kBlack);
}

uint32_t ReadSystemColor(const Node& color) {
  const std::optional<uint32_t> last = color.Get(a::SystemColor::lastClr);
  return last ? kBlack | *last : color.Get(a::SystemColor::val) == tok::window ? kWhite : kBlack;
}

uint32_t ReadScreenColor(const Node& color) {
  // Three shifts by 8 carry this FF up to the alpha. A channel of 50000 gives 50000 * 255 / 100000
  // = 127, since the division drops the half.
  uint32_t argb = 0xFF;
  using Color = a::ScRgbColor;
  for (const auto channel : {Color::r, Color::g, Color::b})
    argb = argb << 8 | (static_cast<uint32_t>(int64_t{color.Get(channel).value_or(0)} * 255 / 100000) & 0xFF);
  return argb;
}

std::optional<FlowSolidFill> ReadModel(const Node& color) {
  const XML::Name name = color.GetName();
  if (name == a::el::srgbClr) return FlowSolidFill{kBlack | color.Get(a::SRgbColor::val).value_or(0), {}, {}};
  // Black is a mere filler beside a scheme, as Resolve replaces it.
  if (name == a::el::schemeClr) return FlowSolidFill{kBlack, color.Get(a::SchemeColor::val).value_or(tok::tx1), {}};
  if (name == a::el::sysClr) return FlowSolidFill{ReadSystemColor(color), {}, {}};
  if (name == a::el::scrgbClr) return FlowSolidFill{ReadScreenColor(color), {}, {}};
  if (name == a::el::prstClr)
    return FlowSolidFill{ReadPreset(color.Get(a::PresetColor::val).value_or(tok::black)), {}, {}};
  if (name != a::el::hslClr) return {};
  using Color = a::HslColor;
  const HslColor hsl{color.Get(Color::hue).value_or(0), color.Get(Color::sat).value_or(0),
                     color.Get(Color::lum).value_or(0)};
  return FlowSolidFill{kBlack | HslToRgb(hsl), {}, {}};
}

}  // namespace

std::optional<FlowSolidFill> ReadColor(const Node& color) {
  std::optional<FlowSolidFill> result = ReadModel(color);
  if (!result) return {};
  for (XML::Walk changes(color); const Node* change = changes.Next();)
    if (const auto transform = ReadColorTransform(*change)) result->transforms.push_back(*transform);
  return result;
}

std::optional<FlowSolidFill> FindColor(const Node& parent) {
  for (XML::Walk walk(parent); const Node* child = walk.Next();)
    if (std::optional<FlowSolidFill> color = ReadColor(*child)) return color;
  return {};
}

uint32_t Resolve(const FlowSolidFill& color, const ColorContext& context) {
  uint32_t argb = color.argb;
  // phClr without a placeholder goes on to FindThemeColor, which has no entry for it and falls
  // back to dark1. A placeholder is taken as it is, with its alpha, before the transforms.
  if (color.scheme == tok::phClr && context.placeholder)
    argb = *context.placeholder;
  else if (color.scheme)
    argb = kBlack | context.theme.GetColor(FindThemeColor(*color.scheme, context.map));
  for (const ColorTransform& transform : color.transforms) argb = ApplyColorTransform(argb, transform);
  return argb;
}

}  // namespace qox::OOXML
