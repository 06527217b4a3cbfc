/*
 * Finds a place for each box that floats beside a paragraph, draws it there and enters the area it
 * takes among the obstacles of the run. PlaceFloats goes through the boxes in their order, so that
 * a later one can give way to those entered before. Boxes that are steady are left out, as they
 * stand in the text. MustWaitWithFloats tells beforehand whether the paragraph has to go to
 * another room together with its boxes.
 */
#include "layout/paginate/floats/FloatPlacement.h"

#include <algorithm>

#include "layout/paginate/floats/FloatAnchor.h"
#include "layout/paginate/floats/FloatDrawing.h"
#include "layout/paginate/floats/SteadyBoxes.h"
#include "layout/paginate/flow/ChildrenPlacement.h"

namespace qox::Layout {
namespace {

// Places a single box. It holds references to all it is given, so it must not outlive the call
// that makes it.
class FloatPlacer {
public:
  FloatPlacer(PaginationRun& run, const FloatingBox& box, const PlacementContext& context, Unit top)
      : m_run(run), m_paper(*run.paper), m_box(box), m_context(context), m_anchor(run, box, context, top) {}

  void Place() {
    Area area = FindArea();
    const Area* known = m_run.obstacles.FindKnown(m_box.GetSerial());
    // A box with a known area isn't pushed down again, as it is put back to that area below.
    if (!m_box.may_overlap && !known) area.y += m_run.obstacles.GetDistanceBelow(GetTakenArea(area));
    const Area taken = GetTakenArea(area);
    // The known area includes the distance around the box, so the box is moved by the difference
    // of the two areas. If it stands at 100 with its area at 90, and the known one is at 290, it
    // comes to 300.
    if (known) area.x += known->x - taken.x, area.y += known->y - taken.y;
    DrawFloat(m_run, m_box, m_context.origin, area);
    if (m_box.wrap == Wrap::none) return;
    // Text may be there already if the area begins above this room while something stands in it,
    // or if it reaches into a neighbouring column.
    const bool covers_text = (!m_context.is_empty && taken.y < m_context.origin.y) || ReachesOtherColumn(taken);
    std::vector<Vec> outline = m_box.wrap == Wrap::around ? m_box.outline : std::vector<Vec>();
    // The outline is relative to the corner of the box, so it can only be moved onto the page once
    // the place is final.
    for (Vec& point : outline) point = point + Vec{area.x, area.y};
    m_run.obstacles.Add(m_box.GetSerial(), known ? *known : taken, !known && covers_text, std::move(outline),
                        m_anchor.IsInCell());
  }

private:
  // By itself, without regard to other boxes
  Area FindArea() {
    Area area{.width =
                  m_box.width > 0 ? m_box.width : std::min(MeasureChildren(m_run, m_box).natural, m_context.width)};
    // The height depends on the width, and alignment needs both, so the order of these steps
    // matters. Boxes nested too deep are measured as 0 high.
    area.height = MeasureFloat(m_run, m_box, m_context.origin, area.width);
    area.x = m_anchor.FindAcross(area.width);
    area.y = m_anchor.FindDown(area.height);
    KeepOnPage(area);
    return area;
  }

  // A box that text flows around doesn't hang out of the page, unless it comes with a header.
  void KeepOnPage(Area& area) const {
    if (m_box.wrap == Wrap::none || m_run.is_only_seen || m_run.is_in_float) return;
    // The limit at 0 comes last, so that a box wider than the paper begins at its left edge and
    // hangs out on the right.
    area.x = std::max(std::min(area.x, m_paper.width - area.width), 0);
    area.y = std::max(std::min(area.y, m_paper.height - area.height), 0);
  }

  // Where there may be text already
  bool ReachesOtherColumn(Area taken) const {
    const Unit first = m_run.GetLeftMargin(m_paper), last = first + m_paper.GetRoom().x;
    const Unit begin = m_context.origin.x, end = begin + m_context.width;
    // Reaching into the outer margins doesn't count, as no column is there.
    return (taken.x < begin && begin > first) || (taken.x + taken.width > end && end < last);
  }

  Area GetTakenArea(Area area) const {
    Area taken = Grow(area, m_box.distance);
    if (m_box.wrap == Wrap::above_and_below) {
      taken.x = 0, taken.width = m_paper.width;
    } else if (m_box.has_one_side) {
      const Unit begin = m_context.origin.x, end = begin + m_context.width, taken_end = taken.x + taken.width;
      // In a column of 3200, an area from 1150 to 2250 leaves 1150 on the left and 950 on the
      // right, so it is stretched to 1150 to 3200. One from 850 to 1950 becomes 0 to 1950.
      const bool is_left_free = taken.x - begin >= end - taken_end;
      if (!is_left_free) taken.x = std::min(taken.x, begin);
      taken.width = (is_left_free ? std::max(taken_end, end) : taken_end) - taken.x;
    }
    return taken;
  }

  PaginationRun& m_run;
  const PageFormat& m_paper;
  const FloatingBox& m_box;
  const PlacementContext& m_context;
  const FloatAnchor m_anchor;
};

}  // namespace

bool IsInLaterColumn(const PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context) {
  const Section* section = As<Section>(paragraph.Parent());
  if (!section) return false;
  const Unit begin = run.GetLeftMargin(section->page), end = begin + section->page.GetRoom().x;
  // Columns from right to left begin at the right margin, so there a later one ends before it.
  return section->columns.right_to_left ? context.origin.x + context.width < end : context.origin.x > begin;
}

bool MustWaitWithFloats(const PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context) {
  // An empty room must normally take something, or the text would never get on. A later column may
  // be left empty if the paragraph isn't the first of its section.
  const bool may_stay_empty = paragraph.Previous() && IsInLaterColumn(run, paragraph, context);
  if (context.is_empty && !may_stay_empty) return false;
  for (const Element* element = paragraph.First(); element; element = element->Next())
    if (element->GetKind() == Kind::floating_box && run.obstacles.MustWait(element->GetSerial())) return true;
  return false;
}

void PlaceFloats(PaginationRun& run, const Paragraph& paragraph, const PlacementContext& context, Unit top) {
  for (const Element* element = paragraph.First(); element; element = element->Next())
    if (const FloatingBox* box = As<FloatingBox>(element); box && !IsSteady(run, *box, context))
      FloatPlacer(run, *box, context, top).Place();
}

}  // namespace qox::Layout
