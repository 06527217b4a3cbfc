// What a page draws besides text, as it lies along lines of one direction.
#pragma once

#include "editor/recognition/BoxRows.h"
#include "editor/recognition/Paragraphs.h"

namespace qox::PDF::Editor {

class DrawnBoxes {
public:
  DrawnBoxes(const Story& story, Point along) : m_along(along) {
    for (const Rect& drawing : story.drawings) {
      m_rows.Add(ToFrame(drawing, along), static_cast<uint32_t>(m_boxes.size()));
      m_boxes.push_back(ToFrame(drawing, along));
    }
  }

  Point GetDirection() const noexcept { return m_along; }

  // Where something between the heights touches the stretch of the line. The box is that of text which may lie on it:
  // what is behind all of it isn't in its way. Neither is a line below or through the text.
  template <class Use>
  void Visit(const Rect& room, const Rect& text, Use use) const {
    m_rows.Visit(room.y1, room.y2, [&](uint32_t number) {
      const Rect& box = m_boxes[number];
      if (box.y1 >= room.y2 || box.y2 <= room.y1 || box.x1 >= room.x2 || box.x2 <= room.x1) return;
      if (box.x1 <= text.x1 && box.x2 >= text.x2 && box.y1 <= text.y1 && box.y2 >= text.y2) return;
      use(box);
    });
  }

private:
  Point m_along;
  BoxRows m_rows;
  std::vector<Rect> m_boxes;
};

}  // namespace qox::PDF::Editor
