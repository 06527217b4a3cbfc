/*
 * Works out where the corner of a floating box comes on the page. For each direction a frame is
 * chosen first, a stretch with a begin and a length, and FindPlace then puts the box into it by
 * its offset or its alignment. A box held by a cell is placed against the column and the top of
 * its paragraph, whatever it asks for. Other boxes aren't looked at here.
 */
#include "layout/paginate/floats/FloatAnchor.h"

#include <algorithm>

namespace qox::Layout {

Unit FloatAnchor::FindPlace(const FloatPlace& place, Range frame, Unit length) {
  switch (place.alignment) {
    case Alignment::none:
      return frame.begin + place.offset;
    case Alignment::begin:
      return frame.begin;
    case Alignment::middle:
      // In a frame from 0 to 3200 a box of 1000 begins at 1100.
      return frame.begin + (frame.length - length) / 2;
    case Alignment::end:
      break;
  }
  return frame.begin + frame.length - length + place.beyond_end;
}

FloatAnchor::Range FloatAnchor::GetMargin(From which, Unit paper, Unit first, Unit last) const {
  const bool is_odd = m_run.page_name.number % 2 != 0;
  // The inner margin is the first one on odd pages and the last one on even pages, the outer
  // margin the other way round.
  const bool is_first = which == From::first_margin || which == (is_odd ? From::inner_margin : From::outer_margin);
  return is_first ? Range{0, first} : Range{paper - last, last};
}

FloatAnchor::Range FloatAnchor::GetFrameAcross() const {
  const Range column{m_context.origin.x, m_context.width}, margins{m_run.GetLeftMargin(m_paper), m_paper.GetRoom().x};
  const From from = m_box.across.from;
  if (IsInCell()) return column;
  if (from == From::page) return {0, m_paper.width};
  // This relies on the order of the enum: whatever is declared from first_margin on is taken for a
  // margin.
  if (from >= From::first_margin)
    return GetMargin(from, m_paper.width, margins.begin, m_paper.width - margins.begin - margins.length);
  return from == From::margins ? margins : column;
}

FloatAnchor::Range FloatAnchor::GetFrameDown() const {
  const From from = m_box.down.from;
  // The frame has no length, so a box aligned to its end stops at the top of the paragraph, moved
  // by beyond_end.
  if (IsInCell() || from == From::paragraph) return {m_top, 0};
  if (from == From::page) return {0, m_paper.height};
  if (from >= From::first_margin)
    return GetMargin(from, m_paper.height, m_run.body_begin, m_paper.height - m_run.body_end);
  return {m_run.body_begin, m_run.body_end - m_run.body_begin};
}

Unit FloatAnchor::FindAcross(Unit width) const {
  FloatPlace across = m_box.across;
  if (across.is_mirrored && m_run.page_name.number % 2 == 0)
    across.alignment = across.alignment == Alignment::begin ? Alignment::end : Alignment::begin;
  const Unit place = FindPlace(across, GetFrameAcross(), width);
  // In a column from 500 to 1500, a box of 1200 aligned to the end would begin at 300 and is moved
  // to 500. A plain offset may still lead out of the cell.
  return IsInCell() && m_box.across.alignment != Alignment::none ? std::max(place, m_context.origin.x) : place;
}

Unit FloatAnchor::FindDown(Unit height) const {
  const Unit place = FindPlace(m_box.down, GetFrameDown(), height);
  // No end of the cell is known yet.
  return IsInCell() && m_box.down.alignment != Alignment::none ? std::max(place, m_top) : place;
}

}  // namespace qox::Layout
