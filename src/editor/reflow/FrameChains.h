// Frames whose text goes on in others of the page: their marks name the next one. When it changes, all of it comes into
// the first frame. What has no room there goes on to the next one, and so on, so that text flows in both directions.
// When the last frame is full, the text becomes smaller in all of them.
//
//   FrameChains chains(story);
//   chains.Gather(story);
//   do
//     do ... set the lines ... while (chains.MoveOn(story));
//   while (chains.Shrink(story, 0.65));
#pragma once

#include <vector>

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

class FrameChains {
public:
  explicit FrameChains(const Story& story);  // before it is set

  void Gather(Story& story);  // the text of changed chains
  // Once it is set. True: lines have moved, and are to be set in their new frames.
  bool MoveOn(Story& story) const;
  bool Shrink(Story& story, double smallest);  // true: text has become smaller, and is to be set again
  bool IsOverset(const Story& story) const;    // though its text could go on elsewhere

  bool HasNext(size_t frame) const { return m_places[frame].next != 0; }
  // Of the text of a frame; none: its chain has not changed, or it is in none
  std::optional<double> GetScale(size_t frame) const { return m_places[frame].scale; }

private:
  struct Place {
    size_t next = 0;                // 0: none. It is read later, so there are no circles
    bool is_next = false;           // of another one
    double top = 0, bottom = 0;     // where the first baseline stands, and where the last one may
    Stretch edges{};                // from left to right
    std::optional<double> scale{};  // of text that was gathered
    double old_scale = 1;           // to which earlier edits have made it smaller: it may stay so
  };

  void GatherInto(Story& story, size_t first, double scale);
  template <class Use>
  void ForEachNext(size_t frame, Use use) const {
    while ((frame = m_places[frame].next) != 0) use(frame);
  }

  std::vector<Place> m_places;  // of the frames
};

}  // namespace qox::PDF::Editor
