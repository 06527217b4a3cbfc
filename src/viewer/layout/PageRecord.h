// What is known of a page's shape. The layout reads these records, never the document: pages that have not arrived yet
// have them, too.
#pragma once

#include <cmath>
#include <cstdint>

#include "pdf/doc/Page.h"
#include "sdf/linear/PageGeometry.h"

namespace qox::View {

struct PageRecord {
  enum Kind : uint32_t {
    e_page,
    e_unread,    // it is there, but only its number is known: it looks like the one before it
    e_expected,  // nobody knows yet whether there will be one
    e_blank,     // beside a page that stands alone
  };

  uint32_t number = 0;  // from 1; 0 when it is none
  Kind kind = e_blank;
  int quarter_turns = 0;  // clockwise
  Rect box;               // in the page's own space, ordered

  bool IsTurned() const noexcept { return quarter_turns % 2 != 0; }
  double Width() const noexcept { return IsTurned() ? box.y2 - box.y1 : box.x2 - box.x1; }  // as it is shown
  double Height() const noexcept { return IsTurned() ? box.x2 - box.x1 : box.y2 - box.y1; }
  // To points from the upper left corner of the page as it is shown
  Matrix2D Matrix() const noexcept { return SDF::MakePageMatrix(box, quarter_turns, true); }
  PageRecord Turned(int more_turns) const noexcept {
    PageRecord turned = *this;
    turned.quarter_turns = (quarter_turns + more_turns) & 3;
    return turned;
  }

  bool LooksLike(const PageRecord& other) const noexcept {
    return kind == other.kind && quarter_turns == other.quarter_turns && box.Equals(other.box);
  }

  static PageRecord Read(const PDF::Page& page, uint32_t number, PDF::PageBox box);
};

}  // namespace qox::View
