#include "layout/paginate/floats/FloatPlacement.h"

#include <algorithm>
#include <utility>

#include "layout/elements/boxes/FloatingBox.h"
#include "layout/elements/tables/Table.h"
#include "layout/paginate/core/PaginationRun.h"
#include "layout/paginate/flow/ChildrenPlacement.h"

namespace qox::Layout {
namespace {

struct Range {
  Unit begin, length;
};

Unit FindPlace(const FloatPlace& place, Range frame, Unit length) {
  switch (place.alignment) {
    case Alignment::none:
      return frame.begin + place.offset;
    case Alignment::begin:
      return frame.begin;
    case Alignment::middle:
      return frame.begin + (frame.length - length) / 2;
    case Alignment::end:
      break;
  }
  return frame.begin + frame.length - length + place.beyond_end;
}

// Each one is drawn twice, with all that floats in it, so that the time would double with every level.
bool IsTooDeepToMeasure(const Element& box) {
  constexpr int kMostMeasured = 5;
  int levels = 0;
  for (const Element* outer = &box; outer; outer = outer->Parent()) levels += outer->GetKind() == Kind::floating_box;
  return levels > kMostMeasured;
}

class FloatPlacer {
public:
  FloatPlacer(PaginationRun& run, const FloatingBox& box, const PlacementContext& context, Unit top)
      : m_run(run), m_paper(*run.paper), m_box(box), m_context(context), m_top(context.origin.y + top) {}

  void Place() {
    Area area{.width =
                  m_box.width > 0 ? m_box.width : std::min(MeasureChildren(m_run, m_box).natural, m_context.width)};
    area.height = Measure(area, kEndless);
    area.x = FindPlaceAcross(area.width);
    if (IsInCell() && m_box.across.alignment != Alignment::none) area.x = std::max(area.x, m_context.origin.x);
    area.y = FindPlace(m_box.down, GetFrameDown(), area.height);
    if (IsInCell() && m_box.down.alignment != Alignment::none) area.y = std::max(area.y, m_top);  // no end is known yet
    KeepOnPage(area);

    const Area* known = m_run.obstacles.FindKnown(m_box.GetSerial());
    if (!m_box.may_overlap && !known) area.y += m_run.obstacles.GetDistanceBelow(GetTakenArea(area));
    const Area taken = GetTakenArea(area);
    if (known) area.x += known->x - taken.x, area.y += known->y - taken.y;
    Draw(area);
    const bool covers_text = (!m_context.is_empty && taken.y < m_context.origin.y) || ReachesOtherColumn(taken);
    if (m_box.wrap == Wrap::none) return;
    std::vector<Vec> outline = m_box.wrap == Wrap::around ? m_box.outline : std::vector<Vec>();
    for (Vec& point : outline) point = point + Vec{area.x, area.y};
    m_run.obstacles.Add(m_box.GetSerial(), known ? *known : taken, !known && covers_text, std::move(outline),
                        IsInCell());
  }

  Unit FindPlaceAcross(Unit width) const {
    FloatPlace across = m_box.across;
    if (across.is_mirrored && m_run.page_name.number % 2 == 0)
      across.alignment = across.alignment == Alignment::begin ? Alignment::end : Alignment::begin;
    return FindPlace(across, GetFrameAcross(), width);
  }

  Unit GetTableWidth() const { return m_box.width > 0 ? m_box.width : m_context.width; }

  // Found out once, so that no table comes twice, or never, when its paragraph moves on to a page with other room.
  bool HoldsSteadyTable() {
    const Table* table = m_box.is_text && !m_run.is_only_seen ? As<Table>(m_box.First()) : nullptr;
    if (!table || table->Next() || m_context.is_in_table) return false;
    const auto [known, is_new] = m_run.steady_tables.try_emplace(m_box.GetSerial());
    if (is_new) known->second = LeavesNoRoom();
    return known->second;
  }

private:
  using From = FloatPlace::From;

  // For text beside it, or for itself on one page
  bool LeavesNoRoom() {
    constexpr Unit kLeastText = 2880, kLine = 600;
    const bool is_in_text = m_box.down.from == From::paragraph && m_box.down.alignment == Alignment::none;
    const Vec room = m_paper.GetRoom();
    if (is_in_text && m_box.down.offset < kLine && m_box.width > room.x - kLeastText) return true;
    const Unit most = is_in_text ? room.y : m_paper.height;
    return Measure({.width = m_box.width > 0 ? m_box.width : room.x}, most) > most;
  }

  // A box that text flows around doesn't hang out of the page, unless it comes with a header.
  void KeepOnPage(Area& area) const {
    if (m_box.wrap == Wrap::none || m_run.is_only_seen || m_run.is_in_float) return;
    area.x = std::max(std::min(area.x, m_paper.width - area.width), 0);
    area.y = std::max(std::min(area.y, m_paper.height - area.height), 0);
  }

  Range GetMargin(From which, Unit paper, Unit first, Unit last) const {
    const bool is_odd = m_run.page_name.number % 2 != 0;
    const bool is_first = which == From::first_margin || which == (is_odd ? From::inner_margin : From::outer_margin);
    return is_first ? Range{0, first} : Range{paper - last, last};
  }

  // Where there may be text already
  bool ReachesOtherColumn(Area taken) const {
    const Unit first = m_run.GetLeftMargin(m_paper), last = first + m_paper.GetRoom().x;
    const Unit begin = m_context.origin.x, end = begin + m_context.width;
    return (taken.x < begin && begin > first) || (taken.x + taken.width > end && end < last);
  }

  bool IsInCell() const { return m_box.stays_in_cell && m_context.is_in_table; }

  Range GetFrameAcross() const {
    if (IsInCell()) return {m_context.origin.x, m_context.width};
    const Range margins{m_run.GetLeftMargin(m_paper), m_paper.GetRoom().x};
    if (m_box.across.from == From::page) return {0, m_paper.width};
    if (m_box.across.from >= From::first_margin)
      return GetMargin(m_box.across.from, m_paper.width, margins.begin, m_paper.width - margins.begin - margins.length);
    return m_box.across.from == From::margins ? margins : Range{m_context.origin.x, m_context.width};
  }
  Range GetFrameDown() const {
    if (IsInCell()) return {m_top, 0};
    if (m_box.down.from == From::page) return {0, m_paper.height};
    if (m_box.down.from >= From::first_margin)
      return GetMargin(m_box.down.from, m_paper.height, m_run.body_begin, m_paper.height - m_run.body_end);
    if (m_box.down.from == From::paragraph) return {m_top, 0};
    return {m_run.body_begin, m_run.body_end - m_run.body_begin};
  }

  Area GetTakenArea(Area area) const {
    Area taken = Grow(area, m_box.distance);
    if (m_box.wrap == Wrap::above_and_below) {
      taken.x = 0, taken.width = m_paper.width;
    } else if (m_box.has_one_side) {
      const Unit begin = m_context.origin.x, end = begin + m_context.width, taken_end = taken.x + taken.width;
      const bool is_left_free = taken.x - begin >= end - taken_end;
      if (!is_left_free) taken.x = std::min(taken.x, begin);
      taken.width = (is_left_free ? std::max(taken_end, end) : taken_end) - taken.x;
    }
    return taken;
  }

  Unit Measure(Area area, Unit most) {
    if (IsTooDeepToMeasure(m_box)) return 0;
    const PageState before = m_run.Save();
    m_run.state.note_height = 0;  // the next page may have no notes
    const Unit height = Draw(area, most);
    m_run.TakeBack(before);
    return height;
  }

  // On a layer of its own, whose pen is at the corner of the page; one inside of another stays on that one's layer.
  // Text inside doesn't care for what floats outside. Returns the height, kEndless when it is more than `most`.
  Unit Draw(Area area, Unit most = kEndless) {
    const bool is_inner = m_run.is_in_float;
    m_run.is_in_float = is_inner || !m_box.is_text;
    const size_t layer = m_run.floats.size();
    const Vec pen = is_inner ? m_context.origin : Vec{};
    Obstacles others;
    if (!is_inner) {
      m_run.floats.push_back({m_box.level, m_box.is_behind_text, m_run.is_only_seen});
      std::swap(m_run.drawing, m_run.floats[layer].drawing);
    }
    std::swap(m_run.obstacles, others);
    const Vec place{area.x, area.y};
    if (m_run.is_only_seen) m_run.drawing.BeginTag({});
    m_run.drawing.MoveBy(place - pen);
    const ResultBox content =
        PlaceChildren(m_run, m_box, nullptr, {.origin = place, .width = area.width, .height = most});
    m_run.drawing.MoveBy(pen - place);
    if (m_run.is_only_seen) m_run.drawing.EndTag();
    std::swap(m_run.obstacles, others);
    if (!is_inner) std::swap(m_run.drawing, m_run.floats[layer].drawing);
    m_run.is_in_float = is_inner;
    return content.outcome == Outcome::done ? content.height + GetLineBelow() : kEndless;
  }

  // The line below the last paragraph belongs to the box, unlike the space behind it.
  Unit GetLineBelow() const {
    const auto* last = As<Paragraph>(m_box.Last());
    return last ? last->style->Get<&ResolvedParagraph::border>()[Direction::down].GetRoom() : 0;
  }

  PaginationRun& m_run;
  const PageFormat& m_paper;
  const FloatingBox& m_box;
  const PlacementContext& m_context;
  const Unit m_top;  // of the paragraph, on the page
};

bool IsInLaterColumn(const PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context) {
  const Section* section = As<Section>(paragraph.Parent());
  if (!section || !paragraph.Previous()) return false;
  const Unit begin = run.GetLeftMargin(section->page), end = begin + section->page.GetRoom().x;
  return section->columns.right_to_left ? context.origin.x + context.width < end : context.origin.x > begin;
}

}  // namespace

bool MustWaitWithFloats(const PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context) {
  if (context.is_empty && !IsInLaterColumn(run, paragraph, context)) return false;  // the page would stay empty
  for (const Element* element = paragraph.First(); element; element = element->Next())
    if (element->GetKind() == Kind::floating_box && run.obstacles.MustWait(element->GetSerial())) return true;
  return false;
}

const Element* FindSteadyTable(PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context,
                               const Element* last) {
  for (const Element* element = last ? last->Parent()->Next() : paragraph.First(); element; element = element->Next())
    if (const FloatingBox* box = As<FloatingBox>(element); box && FloatPlacer(run, *box, context, 0).HoldsSteadyTable())
      return box->First();
  return nullptr;
}

PlacementContext FindRoomForSteadyTable(PaginationRun& run, const Element& table, PlacementContext context) {
  FloatPlacer placer(run, *As<FloatingBox>(table.Parent()), context, 0);
  context.width = placer.GetTableWidth();
  context.origin.x = placer.FindPlaceAcross(context.width);
  return context;
}

void PlaceFloats(PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context, Unit top) {
  for (const Element* element = paragraph.First(); element; element = element->Next())
    if (const FloatingBox* box = As<FloatingBox>(element)) {
      FloatPlacer placer(run, *box, context, top);
      if (!placer.HoldsSteadyTable()) placer.Place();
    }
}

}  // namespace qox::Layout
