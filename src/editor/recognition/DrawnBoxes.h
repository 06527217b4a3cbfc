// What a page draws besides text, found by places along lines of any direction.
#pragma once

#include "editor/recognition/BoxRows.h"
#include "editor/recognition/Paragraphs.h"

namespace qox::PDF::Editor {

class DrawnBoxes {
public:
  explicit DrawnBoxes(const Story& story) : m_boxes(story.drawings) {
    for (uint32_t i = 0; i < m_boxes.size(); ++i) m_rows.Add(m_boxes[i], i);
  }

  // Where something touches the room, which lies along a line, as the box of the text does that may lie on it: what is
  // behind all of it isn't in its way. Neither is a line below or through the text.
  template <class Use>
  void Visit(Point along, const Rect& room, const Rect& text, Use use) const {
    const Rect place = BoxOf(ToQuad(room, Matrix2D(along.x, along.y, -along.y, along.x)));
    m_rows.Visit(place.y1, place.y2, [&](uint32_t number) {
      constexpr double kRounding = 1e-3;
      const Rect& drawing = m_boxes[number];
      if (drawing.x1 > place.x2 + kRounding || drawing.x2 < place.x1 - kRounding) return;
      const Rect box = ToFrame(drawing, along);
      if (box.y1 >= room.y2 || box.y2 <= room.y1 || box.x1 >= room.x2 || box.x2 <= room.x1) return;
      if (box.x1 <= text.x1 && box.x2 >= text.x2 && box.y1 <= text.y1 && box.y2 >= text.y2) return;
      use(box);
    });
  }

private:
  const std::vector<Rect>& m_boxes;  // on the page
  BoxRows m_rows;
};

}  // namespace qox::PDF::Editor
