/*
 * Turns the wp:anchor of a drawing into an empty floating box inside a paragraph, for the caller
 * to fill. AddFloat looks up the horizontal and the vertical position, reads each into a
 * FloatPlace of frame, alignment and offset, and then sets stacking order, wrapping and distances
 * on the box. SetAlignment reads the alignment words for these places and also for those of frames
 * and tables. Missing attributes get a fallback, so a sparse anchor still yields a box.
 */
#include "ooxml/word/text/WordFloats.h"

#include <algorithm>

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

// Takes the place of a relativeHeight of 0 or 1, or of none at all.
constexpr uint32_t kUsualOrder = 0x0F000000;

// Newer files may state a share of the page first, and for other readers a length.
const Node* FindPosition(const Node& anchor, XML::Name name) {
  // A position inside another branch wins over a direct child of the anchor, so the plain one is
  // looked up last.
  for (const Node* child = anchor.First(); child; child = child->Next())
    if (const Node* other = child->OtherBranch())
      if (const Node* position = other->Child(name)) return position;
  return anchor.Child(name);
}

// Without a position only the frame is set. An offset that can't be parsed leaves the default one;
// 914400 EMU are 72 points.
FloatPlace ReadPlace(const Node* position, From from) {
  FloatPlace place{.from = from};
  if (!position) return place;
  if (const Node* alignment = position->Child(wp::el::align)) SetAlignment(alignment->Text(), place);
  const Node* offset = position->Child(wp::el::posOffset);
  double emu = 0;
  if (offset && offset->Text().ParseDouble(&emu)) place.offset = Layout::ToUnits({emu / kEmuPerPoint});
  return place;
}

From ReadFrame(std::optional<XML::Token> from, From otherwise) {
  constexpr TokenRow<From> kFrames[] = {{tok::page, From::page},
                                        {tok::margin, From::margins},
                                        {tok::column, From::column},
                                        {tok::character, From::column},
                                        {tok::paragraph, From::paragraph},
                                        {tok::line, From::paragraph},
                                        {tok::leftMargin, From::first_margin},
                                        {tok::topMargin, From::first_margin},
                                        {tok::rightMargin, From::last_margin},
                                        {tok::bottomMargin, From::last_margin},
                                        {tok::insideMargin, From::inner_margin},
                                        {tok::outsideMargin, From::outer_margin}};
  return Map(kFrames, from, otherwise);
}

}  // namespace

// Words not named here, such as "left", "top" and "inside", end up as begin. "outside" is the end,
// and mirrored as well.
void SetAlignment(StringRef text, FloatPlace& place) {
  const bool is_end = text == "right" || text == "bottom" || text == "outside";
  place.alignment = text == "center" ? Alignment::middle : is_end ? Alignment::end : Alignment::begin;
  place.is_mirrored = text == "inside" || text == "outside";
}

Layout::FloatingBox& AddFloat(const Node& anchor, const Layout::PageFormat& page, Layout::Paragraph& into) {
  auto& box = into.Add<Layout::FloatingBox>();
  const Node *across = FindPosition(anchor, wp::el::positionH), *down = FindPosition(anchor, wp::el::positionV);
  box.across = ReadPlace(across, ReadFrame(across ? across->Get(wp::PosH::relativeFrom) : std::nullopt, From::column));
  box.down = ReadPlace(down, ReadFrame(down ? down->Get(wp::PosV::relativeFrom) : std::nullopt, From::paragraph));
  box.stays_in_cell = anchor.Get(wp::Anchor::layoutInCell).value_or(false);
  // A box that stays in its cell and keeps text out of its area isn't put behind the text,
  // whatever behindDoc says.
  const bool stands_beside = box.stays_in_cell && !anchor.Child(wp::el::wrapNone) && !anchor.Child(wp::el::wrapThrough);
  box.is_behind_text = !stands_beside && anchor.Get(wp::Anchor::behindDoc).value_or(false);
  // The attribute is unsigned and the level signed: 3000000000 is capped at 2147483647, as the
  // cast would make it negative.
  const uint32_t order = anchor.Get(wp::Anchor::relativeHeight).value_or(0);
  box.level = static_cast<int32_t>(order < 2 ? kUsualOrder : std::min<uint32_t>(order, INT32_MAX));
  if (anchor.Child(wp::el::wrapNone))
    box.wrap = Layout::Wrap::none;
  else if (anchor.Child(wp::el::wrapTopAndBottom))
    box.wrap = Layout::Wrap::above_and_below;
  box.may_overlap = box.wrap == Layout::Wrap::none || anchor.Get(wp::Anchor::allowOverlap).value_or(true);
  box.distance[Direction::left] = ToUnits(anchor.Get(wp::Anchor::distL).value_or(0));
  box.distance[Direction::up] = ToUnits(anchor.Get(wp::Anchor::distT).value_or(0));
  box.distance[Direction::right] = ToUnits(anchor.Get(wp::Anchor::distR).value_or(0));
  box.distance[Direction::down] = ToUnits(anchor.Get(wp::Anchor::distB).value_or(0));
  // Has to run after the plain distances, which it overwrites: text on the left only means a
  // distance as wide as the page on the right, so that no text fits there.
  for (const XML::Name name : {wp::el::wrapSquare, wp::el::wrapTight, wp::el::wrapThrough}) {
    const Node* wrap = anchor.Child(name);
    const std::optional<XML::Token> side = wrap ? wrap->Get(wp::WrapSquare::wrapText) : std::nullopt;  // with text
    if (side == tok::left) box.distance[Direction::right] = page.width;
    if (side == tok::right) box.distance[Direction::left] = page.width;
    box.has_one_side |= side == tok::largest;
  }
  return box;
}

}  // namespace qox::OOXML
