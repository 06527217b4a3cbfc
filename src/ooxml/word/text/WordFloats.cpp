#include "ooxml/word/text/WordFloats.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/wp.h"
#include "ooxml/values/Lengths.h"

namespace qox::OOXML {

namespace {

namespace tok = XML::tok;
namespace wp = XML::wp;
using Layout::Alignment;
using Layout::Direction;
using Layout::FloatPlace;
using From = FloatPlace::From;
using XML::Node;

// "left", "center" and so on; what stands on the inner side of a page counts as on its left.
Alignment ReadAlignment(StringRef text) {
  if (text == "center") return Alignment::middle;
  return text == "right" || text == "bottom" || text == "outside" ? Alignment::end : Alignment::begin;
}

FloatPlace ReadPlace(const Node* position, From from) {
  FloatPlace place{.from = from};
  if (!position) return place;
  if (const Node* alignment = position->Child(wp::el::align)) place.alignment = ReadAlignment(alignment->Text());
  const Node* offset = position->Child(wp::el::posOffset);
  double emu = 0;
  if (offset && offset->Text().ParseDouble(&emu)) place.offset = Layout::ToUnits({emu / kEmuPerPoint});
  return place;
}

From ReadFrame(std::optional<XML::Token> from, From otherwise) {
  if (from == tok::margin) return From::margins;
  if (from == tok::column || from == tok::character) return From::column;
  if (from == tok::paragraph || from == tok::line) return From::paragraph;
  return from ? From::page : otherwise;  // the margins themselves begin with the page
}

}  // namespace

Layout::FloatingBox& AddFloat(const Node& anchor, Layout::Paragraph& into) {
  auto& box = into.Add<Layout::FloatingBox>();
  const Node *across = anchor.Child(wp::el::positionH), *down = anchor.Child(wp::el::positionV);
  box.across = ReadPlace(across, ReadFrame(across ? across->Get(wp::PosH::relativeFrom) : std::nullopt, From::column));
  box.down = ReadPlace(down, ReadFrame(down ? down->Get(wp::PosV::relativeFrom) : std::nullopt, From::paragraph));
  box.is_behind_text = anchor.Get(wp::Anchor::behindDoc).value_or(false);
  if (anchor.Child(wp::el::wrapNone))
    box.wrap = Layout::Wrap::none;
  else if (anchor.Child(wp::el::wrapTopAndBottom))
    box.wrap = Layout::Wrap::above_and_below;
  box.distance[Direction::left] = ToUnits(anchor.Get(wp::Anchor::distL).value_or(0));
  box.distance[Direction::up] = ToUnits(anchor.Get(wp::Anchor::distT).value_or(0));
  box.distance[Direction::right] = ToUnits(anchor.Get(wp::Anchor::distR).value_or(0));
  box.distance[Direction::down] = ToUnits(anchor.Get(wp::Anchor::distB).value_or(0));
  return box;
}

}  // namespace qox::OOXML
