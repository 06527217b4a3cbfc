/*
 * Turns the fill or the outline of letters into one ARGB colour. It picks the element that holds a
 * colour, restates that colour and its changes in the terms of drawings, and leaves the arithmetic
 * to Resolve, which knows the theme.
 */
#include "ooxml/word/format/TextEffects.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/w14.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace w14 = XML::w14;
using XML::Node;

constexpr int32_t kOpaque = 100000;

// A change that isn't listed here is passed over, except for alpha, which needs its value turned
// round.
constexpr std::pair<XML::Name, XML::Name> kTransforms[] = {
    {w14::el::tint, a::el::tint},     {w14::el::shade, a::el::shade},   {w14::el::lumMod, a::el::lumMod},
    {w14::el::lumOff, a::el::lumOff}, {w14::el::satMod, a::el::satMod}, {w14::el::satOff, a::el::satOff}};

}  // namespace

std::optional<uint32_t> ReadEffectColor(const Node& effect, const FlowTheme& theme) {
  if (effect.Child(w14::el::noFill)) return 0;
  const Node* fill = effect.Child(w14::el::solidFill);
  // Only an outline falls back on a gradient; letters filled with one end without a colour below.
  if (!fill && effect.GetName() == w14::el::textOutline)
    fill = Descend(Descend(&effect, w14::el::gradFill), w14::el::gsLst, w14::el::gs);
  const Node* plain = Descend(fill, w14::el::srgbClr);
  const Node* named = Descend(fill, w14::el::schemeClr);
  if (!plain && !named) return {};
  FlowSolidFill color;
  if (plain)
    color.argb = 0xFF000000 | plain->Get(w14::SRgbColor::val).value_or(0);
  else
    color.scheme = named->Get(w14::SchemeColor::val).value_or(XML::tok::tx1);
  for (XML::Walk walk(plain ? *plain : *named); const Node* change = walk.Next();) {
    // An alpha of 30000 becomes 70000 of 100000 below; clamping keeps the result between 0 and
    // kOpaque.
    const int32_t value = change->Get(w14::Percentage::val).value_or(0);
    for (const auto& [name, known] : kTransforms)
      if (change->GetName() == name) color.transforms.push_back({known, value});
    // Here this says how transparent the colour is, not how opaque as in drawings.
    if (change->GetName() == w14::el::alpha)
      color.transforms.push_back({a::el::alpha, kOpaque - std::clamp(value, 0, kOpaque)});
  }
  return Resolve(color, {theme});
}

}  // namespace qox::OOXML
