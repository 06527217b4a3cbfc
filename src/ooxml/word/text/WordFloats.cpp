#include "ooxml/word/text/WordFloats.h"

#include <algorithm>
#include <tuple>

#include "io/schema/Schema.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/wp.h"
#include "ooxml/values/Lengths.h"

namespace qox::OOXML {

namespace {

namespace tok = XML::tok;
namespace w = XML::w;
namespace wp = XML::wp;
using Layout::Alignment;
using Layout::Direction;
using Layout::FloatPlace;
using From = FloatPlace::From;
using XML::Node;

constexpr uint32_t kUsualOrder = 0x0F000000;

// "left", "center" and so on; what stands on the inner side of a page counts as on its left.
Alignment ReadAlignment(StringRef text) {
  if (text == "center") return Alignment::middle;
  return text == "right" || text == "bottom" || text == "outside" ? Alignment::end : Alignment::begin;
}

// Newer files may state a share of the page first, and for other readers a length.
const Node* FindPosition(const Node& anchor, XML::Name name) {
  for (const Node* child = anchor.First(); child; child = child->Next())
    if (const Node* other = child->OtherBranch())
      if (const Node* position = other->Child(name)) return position;
  return anchor.Child(name);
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

FloatPlace ReadFramePlace(std::optional<XML::Token> anchor, std::optional<XML::Token> alignment,
                          std::optional<XML::Emu> offset, From text) {
  FloatPlace place{.from = anchor == tok::text ? text : anchor == tok::margin ? From::margins : From::page};
  place.offset = ToUnits(offset.value_or(0));
  if (alignment && alignment != tok::inline_) place.alignment = ReadAlignment(XML::Schema::Literal(*alignment));
  return place;
}

std::unique_ptr<Layout::FloatingBox> MakeFrame(const Node& frame) {
  using Frame = w::FramePr;
  auto box = std::make_unique<Layout::FloatingBox>();
  box->width = ToUnits(frame.Get(Frame::w).value_or(0));
  box->across = ReadFramePlace(frame.Get(Frame::hAnchor), frame.Get(Frame::xAlign), frame.Get(Frame::x), From::column);
  box->down = ReadFramePlace(frame.Get(Frame::vAnchor), frame.Get(Frame::yAlign), frame.Get(Frame::y), From::paragraph);
  const std::optional<XML::Token> wrap = frame.Get(Frame::wrap);
  if (wrap == tok::none || wrap == tok::notBeside) box->wrap = Layout::Wrap::above_and_below;
  box->distance[Direction::left] = box->distance[Direction::right] = ToUnits(frame.Get(Frame::hSpace).value_or(0));
  box->distance[Direction::up] = box->distance[Direction::down] = ToUnits(frame.Get(Frame::vSpace).value_or(0));
  return box;
}

bool IsSameFrame(const Node& a, const Node& b) {
  using Frame = w::FramePr;
  const auto key = [](const Node& frame) {
    return std::tuple(frame.Get(Frame::x), frame.Get(Frame::y), frame.Get(Frame::w), frame.Get(Frame::h),
                      frame.Get(Frame::xAlign), frame.Get(Frame::yAlign), frame.Get(Frame::hAnchor),
                      frame.Get(Frame::vAnchor), frame.Get(Frame::wrap));
  };
  return key(a) == key(b);
}

}  // namespace

void FloatFrames(WordBuild& build, Layout::ContentNode& node) {
  const auto find = [&](const Layout::Element* element) {
    const auto found = element ? build.frames.find(element->GetSerial()) : build.frames.end();
    return found == build.frames.end() ? nullptr : found->second;
  };
  for (Layout::Element* child = build.frames.empty() ? nullptr : node.First(); child;) {
    Layout::Element* beside = child;
    while (find(beside)) beside = beside->Next();
    Layout::Paragraph* paragraph = Layout::As<Layout::Paragraph>(beside);
    while (paragraph && child != beside) {
      const Node& frame = *find(child);
      std::unique_ptr<Layout::FloatingBox> box = MakeFrame(frame);
      for (const Node* other = &frame; other && IsSameFrame(frame, *other); other = find(child)) {
        Layout::Element& member = *child;
        child = child->Next();
        build.frames.erase(member.GetSerial());
        box->Insert(node.Take(member));
      }
      paragraph->Insert(std::move(box), paragraph->First());
    }
    child = beside ? beside->Next() : nullptr;
  }
}

Layout::FloatingBox& AddFloat(const Node& anchor, Layout::Paragraph& into) {
  auto& box = into.Add<Layout::FloatingBox>();
  const Node *across = FindPosition(anchor, wp::el::positionH), *down = FindPosition(anchor, wp::el::positionV);
  box.across = ReadPlace(across, ReadFrame(across ? across->Get(wp::PosH::relativeFrom) : std::nullopt, From::column));
  box.down = ReadPlace(down, ReadFrame(down ? down->Get(wp::PosV::relativeFrom) : std::nullopt, From::paragraph));
  box.is_behind_text = anchor.Get(wp::Anchor::behindDoc).value_or(false);
  const uint32_t order = anchor.Get(wp::Anchor::relativeHeight).value_or(0);
  box.level = static_cast<int32_t>(order < 2 ? kUsualOrder : std::min<uint32_t>(order, INT32_MAX));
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
