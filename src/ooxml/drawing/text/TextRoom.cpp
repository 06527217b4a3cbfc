/*
 * Gathers from a:bodyPr, and from the nodes it falls back on, how text stands in its shape, and
 * hands that to a layout box. FindTextRoom fills a TextRoom, ApplyTo copies it to the box, and
 * PlaceUnwrapped, once the box has its text, corrects where unwrapped lines stand. It relies on
 * fits_lines, so ApplyTo has to come before it.
 */
#include "ooxml/drawing/text/TextRoom.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "layout/elements/Paragraph.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using Body = a::TextBodyProperties;
using Layout::Alignment;

// In EMU, 914400 to the inch: 0.1 inch at the sides, 0.05 above and below.
constexpr XML::Emu kUsualInsets[] = {91440, 45720, 91440, 45720};  // left, top, right, bottom

// How text and shape are made to fit each other
const XML::Node* FindFit(const XML::Node& properties) {
  for (const XML::Name name : {a::el::normAutofit, a::el::spAutoFit, a::el::noAutofit})
    if (const XML::Node* fit = properties.Child(name)) return fit;
  return nullptr;
}

}  // namespace

TextRoom FindTextRoom(const XML::Node* properties, const TextBases& bases) {
  TextRoom room;
  // Asked anew for each property, so a shape that states its anchor alone still takes its insets
  // from a base.
  const auto find = [&](const auto& ask) {  // the first answer
    auto answer = properties ? ask(*properties) : decltype(ask(*properties))();
    for (size_t i = 0; !answer && i < bases.rooms.size(); ++i) answer = ask(*bases.rooms[i]);
    return answer;
  };
  const auto get = [&](auto attribute) { return find([=](const XML::Node& node) { return node.Get(attribute); }); };
  constexpr TokenRow<int> kQuarters[] = {{tok::vert, 1}, {tok::eaVert, 1}, {tok::mongolianVert, 1}, {tok::vert270, 3}};
  constexpr TokenRow<Alignment> kAnchors[] = {{tok::ctr, Alignment::middle}, {tok::b, Alignment::end}};
  const auto direction = get(Body::vert);
  room.quarters = Map(kQuarters, direction, 0);
  room.is_vertical = direction == tok::eaVert || direction == tok::mongolianVert;
  room.down = Map(kAnchors, get(Body::anchor), Alignment::begin);
  room.is_centered = get(Body::anchorCtr).value_or(false);
  room.rotation = get(Body::rot).value_or(0) / 60000.0;
  room.wraps = get(Body::wrap) != tok::none;
  // The nearest node with one of the three elements decides. An a:noAutofit in the shape thus ends
  // the search and keeps the scaling of a base away.
  const XML::Node* fit = find(FindFit);
  room.grows = fit && fit->GetName() == a::el::spAutoFit;
  room.is_upright = get(Body::upright).value_or(false) || (properties && properties->Child(a::el::flatTx));
  const std::optional<XML::Emu> insets[] = {get(Body::lIns), get(Body::tIns), get(Body::rIns), get(Body::bIns)};
  for (size_t side = 0; side < 4; ++side) {  // of the shape, which is another one of the text
    // With one quarter, the shape's top (1) becomes the text's left (0), and its left (0) the
    // text's bottom (3), as the lines then run downwards.
    const size_t own = (side + 4 - static_cast<size_t>(room.quarters)) % 4;
    room.padding.of[own] = std::max(ToUnits(insets[side].value_or(kUsualInsets[side])), 0);
  }
  const XML::Node* warp = Descend(properties, a::el::prstTxWarp);
  // Warped text loses its insets, even those that the file states.
  if (warp && warp->Get(a::PresetTextShape::prst).value_or(tok::textNoShape) != tok::textNoShape) room.padding = {};
  if (fit && fit->GetName() == a::el::normAutofit) {
    // A fontScale of 62500 gives 0.625. The lower bound keeps letters from vanishing, the upper
    // one from growing.
    room.font_scale = std::clamp(fit->Get(a::TextNormalAutofit::fontScale).value_or(100000) / 1e5, 0.01, 1.0);
    room.line_reduction = std::clamp(fit->Get(a::TextNormalAutofit::lnSpcReduction).value_or(0) / 1e5, 0.0, 0.9);
  }
  return room;
}

void TextRoom::ApplyTo(Layout::Box& box, Layout::Vec size) const {
  box.width = size.x;
  box.height = size.y;
  box.padding = padding;
  box.down = down;
  box.is_vertical = is_vertical;
  box.excess = Layout::Excess::is_seen;
  box.fits_lines = !wraps;
  if (is_centered && !wraps) box.across = Alignment::middle;
}

// Goes by the first paragraph that has content. Other justifications than center and end leave
// what ApplyTo has set, as does a box without such a paragraph.
void PlaceUnwrapped(Layout::Box& box) {
  if (!box.fits_lines) return;
  const Layout::Element* first = box.First();  // that has any text
  while (first && !(Layout::As<Layout::Paragraph>(first) && Layout::AsNode(first)->First())) first = first->Next();
  if (!first) return;
  const Layout::Justification side =
      Layout::As<Layout::Paragraph>(first)->style->Get<&Layout::ResolvedParagraph::justification>();
  if (side == Layout::Justification::center) box.across = Alignment::middle;
  if (side == Layout::Justification::end) box.across = Alignment::end;
}

}  // namespace qox::OOXML
