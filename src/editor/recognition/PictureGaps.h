// Text that runs around pictures, and around other texts: how much of its column is left to a line beside them.
//
//   Lines that stand    +-----+
//   beside a picture    |     |
//   end before it.      +-----+
//   Those below take the whole column.
//
// Text keeps the distance from a picture that it has now. A picture that lies under text is in nobody's way.
#pragma once

#include <span>

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

class PictureGaps {
public:
  PictureGaps(const Story& story, Point along);
  PictureGaps(const Story& story, const Frame& frame);  // with texts of other frames that stand in its column

  Point GetDirection() const noexcept { return m_along; }
  bool IsEmpty() const noexcept { return m_pictures.empty(); }
  // For a line like this one whose baseline is at `y`
  Stretch GetFree(const TextLine& line, double y, const Stretch& column) const;
  // What a place on the line would be if there were no picture
  Stretch Widen(const TextLine& line, Stretch place, const Stretch& column) const;

private:
  static constexpr double kAbove = 0.7, kBelow = 0.2;  // of the size: what a line takes

  void Add(const std::vector<const TextLine*>& lines, Rect box, bool is_text);  // those of its direction

  Point m_along;
  std::vector<Rect> m_pictures;  // along the lines and across them, with the distance that text keeps
};

}  // namespace qox::PDF::Editor
