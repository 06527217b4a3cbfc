/*
 * Moves framed paragraphs and floating tables out of the flow into floating boxes. SetFrame notes
 * the frame of an element under its serial; FloatFrames later walks the children of a node, makes
 * one box for neighbours in the same frame, moves them in and hangs the box on the next paragraph
 * without a frame. MakeTableFrame and MakeFrame work out place, distances and width, and AddRoom
 * decides whether the content goes straight into the box or into an inner one. An element has to
 * be noted before FloatFrames runs on its parent, or it stays in the flow.
 */
#include "ooxml/word/text/WordFrames.h"

#include <algorithm>
#include <cmath>

#include "io/schema/Schema.h"
#include "io/schema/office/Tokens.h"
#include "layout/elements/boxes/Box.h"
#include "layout/elements/tables/Table.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/text/FrameProperties.h"
#include "ooxml/word/text/TurnedText.h"
#include "ooxml/word/text/WordFloats.h"

namespace qox::OOXML {

namespace {

namespace tok = XML::tok;
namespace w = XML::w;
using Layout::Alignment;
using Layout::Direction;
using Layout::FloatPlace;
using From = FloatPlace::From;
using XML::Node;

// The caller says what the anchor "text" means: the column across, the paragraph down. A missing
// anchor counts as the page here, so callers with another default have to fill it in first.
FloatPlace ReadFramePlace(std::optional<XML::Token> anchor, std::optional<XML::Token> alignment,
                          std::optional<XML::Emu> offset, From text) {
  FloatPlace place{.from = anchor == tok::text ? text : anchor == tok::margin ? From::margins : From::page};
  place.offset = ToUnits(offset.value_or(0));
  // An inline alignment is passed over, which leaves the place to the offset alone.
  if (alignment && alignment != tok::inline_) SetAlignment(XML::Schema::Literal(*alignment), place);
  return place;
}

// Up to Word 2010 the text of the first column stands where the table is said to, or that of the last one.
void AlignText(const Layout::Element& content, FloatPlace& across) {
  const auto* table = Layout::As<Layout::Table>(&content);
  const Layout::Table::Slot* corner = table && !table->right_to_left ? table->FindSlot(0, 0) : nullptr;
  // At the far end the box is pushed out by the right padding of the last cell in the first row,
  // so that the text of this cell meets the end and not the cell's edge.
  if (corner && across.alignment == Alignment::end && !across.is_mirrored)
    across.beyond_end = table->GetSlots(0).back().cell->padding[Direction::right];
  if (!corner || (across.alignment != Alignment::none && across.alignment != Alignment::begin)) return;
  // An alignment at the beginning becomes a plain offset, which the padding is then taken from:
  // with a left padding of 216 units the table ends up at -216. A mirrored one keeps its
  // alignment, as its side depends on the page.
  if (across.alignment == Alignment::begin && !across.is_mirrored)
    across.alignment = Alignment::none, across.offset = 0;
  across.offset -= corner->cell->padding[Direction::left];
}

// Word 2013 and later keep text at these distances only.
Layout::Unit RoundDistance(XML::Emu distance) {
  // Rounds to whole steps first and cuts to whole twips after that: 50 twips are 3.47 steps, so 3
  // steps or 43.2 twips, which gives 43.
  constexpr double kStep = 14.4;
  return ToUnits(std::trunc(std::round(distance / kEmuPerTwip / kStep) * kStep) * kEmuPerTwip);
}

// Expects the w:tblpPr inside the properties of its table, since it reaches the overlap setting
// through its parent and the grid through its grandparent. The content is only looked at for its
// cell padding and isn't moved yet.
std::unique_ptr<Layout::FloatingBox> MakeTableFrame(const Node& place, const Layout::Element& content, int32_t mode) {
  using Place = w::TblPPr;
  auto box = std::make_unique<Layout::FloatingBox>();
  box->is_text = true;
  // Programs leave out the anchors that Word takes for granted.
  box->across = ReadFramePlace(place.Get(Place::horzAnchor).value_or(tok::text), place.Get(Place::tblpXSpec),
                               place.Get(Place::tblpX), From::column);
  box->down = ReadFramePlace(place.Get(Place::vertAnchor).value_or(tok::margin), place.Get(Place::tblpYSpec),
                             place.Get(Place::tblpY), From::paragraph);
  box->distance[Direction::left] = ToUnits(place.Get(Place::leftFromText).value_or(0));
  box->distance[Direction::right] = ToUnits(place.Get(Place::rightFromText).value_or(0));
  box->distance[Direction::up] = ToUnits(place.Get(Place::topFromText).value_or(0));
  box->distance[Direction::down] = ToUnits(place.Get(Place::bottomFromText).value_or(0));
  // Modes below 15 shift the table by its cell padding. From 15 on it stays where it is, but the
  // distances at its sides are replaced by rounded ones further down.
  if (mode < 15) AlignText(content, box->across);
  const Node* overlap = place.Parent()->Child(w::el::tblOverlap);
  box->may_overlap = !overlap || overlap->Get(w::TblOverlap::val) != tok::never;
  for (const Direction side : {Direction::left, Direction::right})
    if (mode >= 15)
      box->distance[side] =
          RoundDistance(place.Get(side == Direction::left ? Place::leftFromText : Place::rightFromText).value_or(0));
  const Node* grid = place.Parent()->Parent()->Child(w::el::tblGrid);  // as wide as it was last shown
  // The sum is clamped after each column, so a long row of wide columns stays at kMostUnits, and
  // negative widths can't take it below 0.
  for (const Node* column = grid ? grid->First() : nullptr; column; column = column->Next())
    if (column->GetName() == w::el::gridCol)
      box->width = std::clamp(box->width + ToUnits(column->Get(w::TblGridCol::w).value_or(0)), 0, Layout::kMostUnits);
  return box;
}

// Word sets no text between a frame and a margin that is less than an inch away.
void KeepNarrowGapFree(const Layout::PageFormat& page, Layout::FloatingBox& box) {
  constexpr Layout::Unit kInch = 2880;
  // An offset from the page includes the left margin, one from the margins doesn't, so the margin
  // is added to the limit only for the former. With a margin of 2880, an offset of 5000 and a
  // distance of 200, 4800 is within 5760, and the distance grows to 3080.
  const Layout::Unit margin = box.across.from == From::page ? page.margins[Direction::left] : 0;
  if (box.across.from == From::column) return;
  if (box.across.offset - box.distance[Direction::left] <= margin + kInch) box.distance[Direction::left] += kInch;
}

// Works from the resolved properties and not from the node. The order matters: the distances come
// before the place in the margin, which uses the right one, and before KeepNarrowGapFree, which
// widens the left one.
std::unique_ptr<Layout::FloatingBox> MakeFrame(const FrameProperties& frame, const Layout::PageFormat& page) {
  auto box = std::make_unique<Layout::FloatingBox>();
  box->is_text = true;
  box->width = ToUnits(frame.width.value_or(0));
  box->across = ReadFramePlace(frame.x_anchor, frame.x_alignment, frame.x, From::column);
  box->down = ReadFramePlace(frame.y_anchor, frame.y_alignment, frame.y, From::paragraph);
  if (frame.wrap == tok::none || frame.wrap == tok::notBeside) box->wrap = Layout::Wrap::above_and_below;
  box->distance[Direction::left] = box->distance[Direction::right] = ToUnits(frame.beside.value_or(0));
  box->distance[Direction::up] = box->distance[Direction::down] = ToUnits(frame.around.value_or(0));
  // An initial letter belongs to its paragraph, so the anchors, alignments and offsets that were
  // read above are dropped for it.
  const XML::Token letter = frame.letter.value_or(tok::none);
  const bool is_letter = letter != tok::none;
  if (is_letter) box->across = {.from = From::column}, box->down = {.from = From::paragraph};
  // Being aligned left without an offset counts as having no place. Such a frame, if anchored to
  // the page, which is also the case without an anchor, goes to the end of the first margin, with
  // its right distance as the gap to the text.
  const bool has_place = frame.x || frame.x_alignment.value_or(tok::left) != tok::left;
  // In front of the text
  if (letter == tok::margin || (!is_letter && !has_place && box->across.from == From::page))
    box->across = {
        .from = From::first_margin, .alignment = Alignment::end, .beyond_end = -box->distance[Direction::right]};
  if (!is_letter && frame.x) KeepNarrowGapFree(page, *box);
  return box;
}

// What stands in a frame: its w:framePr, or w:tblpPr, for which there are no other properties
struct PlacedFrame {
  const Node* node;
  FrameProperties properties = {};

  bool IsTable() const { return node->GetName() == w::el::tblpPr; }
  // Neighbouring paragraphs with equal properties share one box. A table is the same only as
  // itself, so two tables in a row get a box each.
  bool IsSame(const PlacedFrame& other) const {
    return IsTable() || other.IsTable() ? node == other.node : properties.IsSame(other.properties);
  }
};

// The lines around a frame with a width are those of its first paragraph. They stand inside of that width.
Layout::BoxBorder TakeBorder(const FrameProperties& frame, Layout::Element& content) {
  auto* paragraph = Layout::As<Layout::Paragraph>(&content);
  if (!paragraph || frame.width.value_or(0) <= 0) return {};
  // The border is copied before it is cleared in the paragraph. Were it left there, it would be
  // drawn around the box and around the paragraph inside it.
  const Layout::BoxBorder border = paragraph->style->Get<&Layout::ResolvedParagraph::border>();
  Layout::Own(paragraph->style).Set<&Layout::ResolvedParagraph::border>(Layout::BoxBorder());
  return border;
}

// Adds the box that the content of the frame goes into. The frame may be higher than its content, or cut it.
Layout::ContentNode& AddRoom(const PlacedFrame& placed, Layout::Element& first, Layout::FloatingBox& box) {
  // Has to run while the first element is still in the flow, because it may take the border away
  // from it. The result is the node to insert into: the floating box, an inner box, or a turned
  // one inside of that.
  if (placed.IsTable()) return box;
  const FrameProperties& frame = placed.properties;
  const auto rule = frame.height_rule.value_or(tok::atLeast);
  const Layout::Unit height = rule == tok::auto_ ? 0 : ToUnits(frame.height.value_or(0));
  // The w:framePr stands in the paragraph's properties, and these in the paragraph, whose text is
  // needed to guess a length.
  const Node &properties = *placed.node->Parent(), &text = *properties.Parent();
  const Turn turn = box.width > 0 ? ReadTextTurn(properties.Child(w::el::textDirection)) : Turn::none;
  const Layout::BoxBorder border = TakeBorder(frame, first);
  if (height <= 0 && turn == Turn::none && border == Layout::BoxBorder()) return box;

  // Lengths include the border, while the inner box wants those without it. A height of 0, for
  // none, stays 0.
  const auto get_inside = [&](Layout::Unit length, Direction begin, Direction end) {
    return std::max(length - border[begin].GetRoom() - border[end].GetRoom(), 0);
  };
  auto& room = box.Add<Layout::Box>();
  room.border = border;
  room.height = get_inside(height, Direction::up, Direction::down);
  if (height > 0 && rule == tok::exact) room.excess = Layout::Excess::is_hidden;
  if (turn == Turn::none) return room;
  // Lines of turned text run along the height of the box, so without a height their length has to
  // be guessed.
  const Layout::Unit length = room.height > 0 ? room.height : GuessLineLength(text);
  return AddTurnedBox(room, {get_inside(box.width, Direction::left, Direction::right), length}, turn);
}

// What floats has one page only.
void RemovePageBreaks(Layout::ContentNode& box) {
  for (Layout::Element* element = &box; element; element = Layout::NextInTree(*element, box)) {
    // The style is only taken over and changed where it does ask for a new page; others stay as
    // they are.
    auto* paragraph = Layout::As<Layout::Paragraph>(element);
    if (paragraph && paragraph->style->Get<&Layout::ResolvedParagraph::begins_page>())
      Layout::Own(paragraph->style).Set<&Layout::ResolvedParagraph::begins_page>(false);
    if (auto* run = Layout::As<Layout::TextRun>(element))
      std::erase_if(run->text, [](char c) { return c == '\f' || c == '\r'; });
  }
}

// What floats has its place beside a paragraph. Where none follows, this one takes no room.
Layout::Paragraph& AddAnchorParagraph(Layout::ContentNode& node, Layout::Element* before) {
  auto style = std::make_shared<Layout::Style>();
  style->Set<&Layout::ResolvedParagraph::height_rule>(Layout::LineHeightRule::exactly)
      .Set<&Layout::ResolvedParagraph::fixed_height>(1);
  return *Layout::As<Layout::Paragraph>(&node.Insert(std::make_unique<Layout::Paragraph>(std::move(style)), before));
}

// By the serials of what stands in them
struct Frames {
  // An entry lasts from SetFrame until FloatFrames has moved its element. The node in it is only
  // pointed to, so the XML has to live that long.
  std::map<uint64_t, PlacedFrame> placed;
};

}  // namespace

// Takes a w:tblpPr as it is and resolves other properties with the styles. A second call for the
// same element replaces the first.
void SetFrame(WordBuild& build, const Layout::Element& content, const Node& properties) {
  PlacedFrame frame{&properties};
  if (!frame.IsTable()) frame.properties = ReadFrame(build.document.styles, properties);
  build.Part<Frames>().placed.insert_or_assign(content.GetSerial(), std::move(frame));
}

void FloatFrames(WordBuild& build, Layout::ContentNode& node) {
  std::map<uint64_t, PlacedFrame>& frames = build.Part<Frames>().placed;
  const auto find = [&](const Layout::Element* element) {
    const auto found = element ? frames.find(element->GetSerial()) : frames.end();
    return found == frames.end() ? nullptr : &found->second;
  };
  const auto* section = Layout::As<Layout::Section>(&node);  // else the text is of the one in hand
  const Layout::PageFormat& page = section ? section->page : build.flow.GetBody().page;
  for (Layout::Element* child = frames.empty() ? nullptr : node.First(); child;) {
    // Skips all framed elements in a row to find what they stand beside. This is null where the
    // frames come last in the node.
    Layout::Element* beside = child;
    while (find(beside)) beside = beside->Next();
    Layout::Paragraph* paragraph = Layout::As<Layout::Paragraph>(beside);
    // A table or the end of the node can't hold the boxes, so a tiny paragraph is put in front of
    // it. Without any frame here the paragraph may stay null, but then the loop below doesn't run
    // either.
    if (!paragraph && child != beside) paragraph = &AddAnchorParagraph(node, beside);
    while (const PlacedFrame* first = find(child)) {
      // A copy, because the entry in the map is erased below while the frame is still compared
      // with the elements that follow.
      const PlacedFrame frame = *first;
      std::unique_ptr<Layout::FloatingBox> box = frame.IsTable()
                                                     ? MakeTableFrame(*frame.node, *child, build.document.settings.mode)
                                                     : MakeFrame(frame.properties, page);
      Layout::ContentNode& room = AddRoom(frame, *child, *box);
      // Begins with the frame itself, so the first element goes in without a search. The next
      // sibling is fetched before the element is taken out, as it leaves the list then.
      for (const PlacedFrame* other = &frame; other && frame.IsSame(*other); other = find(child)) {
        Layout::Element& member = *child;
        child = child->Next();
        frames.erase(member.GetSerial());
        room.Insert(node.Take(member));
      }
      RemovePageBreaks(*box);
      // Each box goes to the front, so of two frames in a row the later one comes first in the
      // paragraph.
      paragraph->Insert(std::move(box), paragraph->First());
    }
    child = beside ? beside->Next() : nullptr;
  }
}

}  // namespace qox::OOXML
