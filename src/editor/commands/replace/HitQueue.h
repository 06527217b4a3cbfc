// Hits in the order in which they can be replaced one by one. Each edit moves the letters behind it on its line, so
// what stands there comes first. A hit over several lines is a begin or an end of each, and finds its letters from
// there.
//
//   HitQueue queue(story, std::move(hits));
//   while (const StoryHit* const hit = queue.Next()) ...
#pragma once

#include <map>

#include "editor/commands/replace/StorySearch.h"

namespace qox::PDF::Editor {

class HitQueue {
public:
  HitQueue(Story& story, std::vector<StoryHit> hits);
  HitQueue(const HitQueue&) = delete;
  ~HitQueue() { PutBack(); }

  const StoryHit* Next();  // null behind the last one

private:
  void TakeEnd(const HitLine& hit);
  void PutBack();

  Story& m_story;
  std::vector<StoryHit> m_hits;
  size_t m_next = 0;
  std::map<uint32_t, size_t> m_sizes;  // of lines that several hits may share, before all edits
  uint32_t m_line = 0;                 // whose hits are replaced one by one
  std::vector<Letter> m_end;           // of that line, which waits, as edits would move it: backwards
};

}  // namespace qox::PDF::Editor
