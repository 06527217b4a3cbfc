#include "editor/commands/replace/HitQueue.h"

#include <algorithm>
#include <tuple>

namespace qox::PDF::Editor {

HitQueue::HitQueue(Story& story, std::vector<StoryHit> hits) : m_story(story), m_hits(std::move(hits)) {
  std::ranges::sort(m_hits, std::ranges::greater(),
                    [](const StoryHit& hit) { return std::tuple(hit.size() == 1, hit[0].line, hit[0].letters[0]); });
  for (const StoryHit& hit : m_hits)
    for (const HitLine& part : hit)
      if (hit.size() > 1) m_sizes[part.line] = story.lines[part.line].letters.size();
}

const StoryHit* HitQueue::Next() {
  if (m_next == m_hits.size()) return nullptr;
  StoryHit& hit = m_hits[m_next++];
  if (hit.size() == 1) {
    TakeEnd(hit[0]);
    return &hit;
  }
  PutBack();
  for (HitLine& part : hit) {
    const size_t old = m_sizes[part.line], now = m_story.lines[part.line].letters.size();
    if (part.letters.front() + part.letters.back() + 1 <= old) continue;
    for (uint32_t& letter : part.letters) letter = static_cast<uint32_t>(letter + now - old);
  }
  return &hit;
}

void HitQueue::TakeEnd(const HitLine& hit) {
  constexpr size_t kNear = 64;        // letters that stay
  if (hit.line != m_line) PutBack();  // no more hits on the last one
  m_line = hit.line;
  std::vector<Letter>& letters = m_story.lines[hit.line].letters;
  if (letters.size() < hit.letters.back() + 2 * kNear) return;
  const auto begin = letters.begin() + static_cast<ptrdiff_t>(hit.letters.back() + kNear);
  m_end.insert(m_end.end(), letters.rbegin(), std::make_reverse_iterator(begin));
  letters.erase(begin, letters.end());
}

void HitQueue::PutBack() {
  if (m_end.empty()) return;
  std::vector<Letter>& letters = m_story.lines[m_line].letters;
  letters.insert(letters.end(), m_end.rbegin(), m_end.rend());
  m_end.clear();
}

}  // namespace qox::PDF::Editor
