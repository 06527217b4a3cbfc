// Where a box that floats wants to stand on its page: against the page, its margins, a column, a paragraph or a cell.
#pragma once

#include "layout/elements/boxes/FloatingBox.h"
#include "layout/paginate/core/PaginationRun.h"

namespace qox::Layout {

class FloatAnchor {
public:
  // The paragraph that the box belongs to begins `top` below the beginning of the room.
  FloatAnchor(const PaginationRun& run, const FloatingBox& box, const PlacementContext& context, Unit top = 0)
      : m_run(run), m_paper(*run.paper), m_box(box), m_context(context), m_top(context.origin.y + top) {}

  Unit FindAcross(Unit width) const;
  Unit FindDown(Unit height) const;
  bool IsInCell() const { return m_box.stays_in_cell && m_context.is_in_table; }

private:
  using From = FloatPlace::From;
  struct Range {
    Unit begin, length;
  };

  static Unit FindPlace(const FloatPlace& place, Range frame, Unit length);
  Range GetMargin(From which, Unit paper, Unit first, Unit last) const;
  Range GetFrameAcross() const;
  Range GetFrameDown() const;

  const PaginationRun& m_run;
  const PageFormat& m_paper;
  const FloatingBox& m_box;
  const PlacementContext& m_context;
  const Unit m_top;  // of the paragraph, on the page
};

}  // namespace qox::Layout
