// Frames whose text goes on in others of the page: their marks name the next one. What has no room at the end of a
// frame moves to the begin of the next.
#pragma once

#include <vector>

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

class FrameChains {
public:
  explicit FrameChains(const Story& story);  // before it is set

  bool HasNext(size_t frame) const { return m_places[frame].next != 0; }
  // Once it is set. True: lines have moved, and are to be set in their new frames.
  bool MoveLines(Story& story) const;
  bool IsOverset(const Story& story) const;  // though text could go on elsewhere

private:
  struct Place {
    size_t next = 0;    // 0: none. Text never goes back to a frame that is read earlier, so there are no circles
    double bottom = 0;  // where the last baseline may stand
    Stretch edges{};    // from left to right
  };

  void Move(Story& story, size_t frame, uint32_t line) const;
  void Fit(Story& story, size_t from, size_t to, uint32_t paragraph) const;

  std::vector<Place> m_places;  // of the frames
};

}  // namespace qox::PDF::Editor
