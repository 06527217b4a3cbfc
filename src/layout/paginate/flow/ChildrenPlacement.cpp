/*
 * Stacks the children of a node downwards in one room until they run out, a break ends the room or
 * one of them doesn't fit. A child adds its height to the shared result, and the space below it is
 * handed to the next child as the space above. What is left over goes back to the caller as a
 * ChildRest, with which the next call to PlaceChildren takes up the work in another room. Frames
 * are collected on the way and drawn last, because neighbours may share one.
 */
#include "layout/paginate/flow/ChildrenPlacement.h"

#include <optional>

#include "layout/elements/Paragraph.h"
#include "layout/elements/tables/Table.h"
#include "layout/paginate/core/PaginationRun.h"
#include "layout/paginate/floats/SteadyBoxes.h"
#include "layout/paginate/flow/ParagraphPlacement.h"

namespace qox::Layout {
namespace {

struct ChildRest final : Rest {
  ChildRest(const Element* next_child, RestPtr inner_rest, bool overflow)
      : child(next_child), inner(std::move(inner_rest)), is_overflow(overflow) {}

  const Element* child;  // null: behind the last one
  RestPtr inner;
  bool is_overflow;
};

class ChildrenPlacer {
public:
  ChildrenPlacer(PaginationRun& run, const ContentNode& node, const PlacementContext& context)
      : m_run(run), m_node(node), m_context(context) {
    m_result.below = context.above;
  }

  ResultBox Place() { return Place(Enter(m_node.First()), nullptr); }

  ResultBox Place(const Element* child, RestPtr inner) {
    // Frames get their height from the children, so they are drawn after them, but slipped in at
    // this position to lie beneath the text.
    const size_t under = m_run.drawing.GetSize();
    ResultBox result = PlaceAll(child, std::move(inner));
    if (m_frames.empty() || result.outcome == Outcome::waits) return result;
    m_run.drawing.BeginUnder(under);
    for (const Frame& frame : m_frames) Draw(frame);
    m_run.drawing.EndUnder();
    return result;
  }

private:
  struct Frame {  // around neighbours
    const Element* last;
    Area area;
    std::vector<Unit> seams = {};  // where all but the first one begin
  };
  struct BreakPlace {
    const Element* child = nullptr;  // in front of this one
    PageState state;
    ResultBox result;
    std::vector<Frame> frames;
  };

  // Text that should float, but can't, comes in front of its paragraph.
  const Element* Enter(const Element* child) {
    const Paragraph* paragraph = As<Paragraph>(child);
    const Element* text = paragraph ? FindSteadyText(m_run, *paragraph, m_context) : nullptr;
    return text ? text : child;
  }
  bool IsSteadyText(const Element& child) const { return child.Parent() != &m_node; }
  const Element* GetNext(const Element& child) {
    if (!IsSteadyText(child)) return Enter(child.Next());
    // A steady text lies two levels below its paragraph. Its other steady texts follow first, then
    // the paragraph itself.
    const Element* paragraph = child.Parent()->Parent();
    const Element* other = FindSteadyText(m_run, *As<Paragraph>(paragraph), m_context, &child);
    return other ? other : paragraph;
  }

  ResultBox PlaceAll(const Element* child, RestPtr inner) {
    // The rest belongs to the child that was begun in an earlier room; those after it start from
    // their beginning.
    for (; child; m_above = child, child = GetNext(*child), inner = nullptr) {
      // Saved before the child is placed, and just where the one above lets go of it. If B and C
      // keep with next in A, B, C, D, the last place saved is in front of B, so a D that doesn't
      // fit takes B and C along.
      if (m_above && !KeepsWithNext(*m_above)) m_last_break = {child, m_run.Save(), m_result, m_frames};
      const ResultBox placed = PlaceChild(*child, inner);
      if (placed.outcome == Outcome::waits) return Wait(*child, inner, placed.ends);
      // Must come before the height grows, since AddFrame still needs the top of this child. Draw
      // takes the owner of a frame for a paragraph, so nothing else may report a frame with a
      // height.
      if (placed.frame.height > 0) AddFrame(*child, placed.frame);
      m_result.height += placed.height;
      m_result.below = placed.below;
      if (placed.outcome == Outcome::goes_on) return GoOn(child, placed.rest, placed.ends);
      if (placed.ends != Break::none) return End(GetNext(*child), placed.ends);
    }
    return m_result;
  }

  void AddFrame(const Element& child, Area area) {
    area.y += m_result.height;
    if (!m_frames.empty() && m_frames.back().last == child.Previous() && ShareFrame(m_run, child.Previous(), &child)) {
      // Reaches from the top of the first to the bottom of this one, with the space between them:
      // a frame at 0 and 100 high, joined by one at 120 and 50 high, becomes 170 high with a seam
      // at 120.
      m_frames.back().area.height = area.y + area.height - m_frames.back().area.y;
      m_frames.back().last = &child;
      m_frames.back().seams.push_back(area.y);
    } else {
      m_frames.push_back({&child, area});
    }
  }

  void Draw(const Frame& frame) {
    // ShareFrame lets in only neighbours with equal borders and background, so the last one can
    // speak for all.
    const ResolvedParagraph& format = m_run.styles.Get(As<Paragraph>(frame.last)->style);
    Sides<Unit> gaps;
    for (size_t side = 0; side < 4; ++side)
      gaps.of[side] = format.border.of[side].GetRoom() - format.border.of[side].GetWidth();
    if (format.background >> 24) m_run.drawing.FillRect(Grow(frame.area, gaps), format.background);
    DrawBorder(format.border, frame.area, m_run.drawing);
    BoxBorder line;
    line[Direction::up] = format.between;
    for (const Unit seam : frame.seams)
      DrawBorder(
          line,
          Grow({frame.area.x, seam, frame.area.width, 0}, {{gaps[Direction::left], 0, gaps[Direction::right], 0}}),
          m_run.drawing);
  }

  bool KeepsWithNext(const Element& element) {
    if (const Paragraph* paragraph = As<Paragraph>(&element)) return m_run.styles.Get(paragraph->style).keeps_with_next;
    // A table keeps with the next element if each of its rows does. One without rows doesn't, nor
    // does any other kind of element.
    const Table* table = As<Table>(&element);
    for (const Element* row = table ? table->First() : nullptr; row; row = row->Next())
      if (!As<TableRow>(row)->keeps_with_next) return false;
    return table && table->First();
  }

  ResultBox PlaceChild(const Element& child, const RestPtr& inner) {
    PlacementContext room = m_context;
    const Vec place{0, m_result.height};
    room.origin = m_context.origin + place;
    room.height -= m_result.height;
    room.above = m_result.below;
    room.is_empty = m_context.is_empty && m_result.height == 0;
    room.is_overflow = m_context.is_overflow && m_result.height == 0;
    if (IsSteadyText(child)) room = FindRoomForSteadyText(m_run, child, room);
    // Taken after the room for steady text is found, as that may lie elsewhere. The same distance
    // is undone below, so that the next child starts from the origin of this room.
    const Vec pen = room.origin - m_context.origin;
    m_run.drawing.MoveBy(pen);
    ResultBox placed = PlaceContent(m_run, child, inner, room);
    // Just x is shifted here: AddFrame adds the height above to y.
    placed.frame.x += pen.x;
    m_run.drawing.MoveBy(Vec{} - pen);
    return placed;
  }

  // What must stand with the child waits, too, unless that is all there is.
  ResultBox Wait(const Element& child, const RestPtr& inner, Break ends) {
    const bool is_kept = ends == Break::none && m_above && KeepsWithNext(*m_above);
    if (is_kept && m_last_break.child) {
      // Run, result and frames must go back together, or what moves to the next room would leave
      // traces in this one.
      m_run.TakeBack(m_last_break.state);
      m_result = m_last_break.result;
      m_frames = m_last_break.frames;
      return GoOn(m_last_break.child, nullptr, ends);
    }
    // Without an earlier place to break, the whole chain waits for an emptier room. In a room that
    // was empty from the start it is torn apart instead, as waiting would gain nothing.
    if (m_result.height == 0 || (is_kept && !m_context.is_empty)) return {Outcome::waits, ends};
    return GoOn(&child, inner, ends);
  }

  ResultBox GoOn(const Element* child, RestPtr inner, Break ends) {
    m_result.outcome = Outcome::goes_on;
    m_result.ends = ends;
    // Without a break the room was simply full, and the next one begins by overflow. Paragraphs
    // may drop their space before in that case.
    m_result.rest = std::make_shared<ChildRest>(child, std::move(inner), ends == Break::none);
    return m_result;
  }

  ResultBox End(const Element* next, Break ends) {
    // A break behind the last child leaves no rest here; it is passed up, so that the caller can
    // end the room.
    if (next) return GoOn(next, nullptr, ends);
    m_result.ends = ends;
    return m_result;
  }

  PaginationRun& m_run;
  const ContentNode& m_node;
  const PlacementContext& m_context;
  ResultBox m_result;
  const Element* m_above = nullptr;  // the last one that is placed; null: none in this room
  BreakPlace m_last_break;           // of those where the room may end
  std::vector<Frame> m_frames;
};

}  // namespace

ResultBox PlaceChildren(PaginationRun& run, const ContentNode& node, const RestPtr& rest,
                        const PlacementContext& context) {
  if (!rest) return ChildrenPlacer(run, node, context).Place();
  const ChildRest& begun = static_cast<const ChildRest&>(*rest);
  PlacementContext room = context;
  // How the last room ended counts here, not what the caller says of this one. The rest must come
  // from this placer, since the cast above isn't checked.
  room.is_overflow = begun.is_overflow;
  return ChildrenPlacer(run, node, room).Place(begun.child, begun.inner);
}

}  // namespace qox::Layout
