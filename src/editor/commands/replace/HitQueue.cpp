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
  constexpr size_t kNear = 64;                                   // letters that stay
  if (!m_ends.empty() && !m_ends.contains(hit.line)) PutBack();  // no more hits on that line
  std::vector<Letter>& letters = m_story.lines[hit.line].letters;
  if (letters.size() < hit.letters.back() + 2 * kNear) return;
  const auto begin = letters.begin() + static_cast<ptrdiff_t>(hit.letters.back() + kNear);
  std::vector<Letter>& waiting = m_ends[hit.line];
  waiting.insert(waiting.end(), letters.rbegin(), std::make_reverse_iterator(begin));
  letters.erase(begin, letters.end());
}

void HitQueue::PutBack() {
  for (const auto& [line, waiting] : m_ends) {
    std::vector<Letter>& letters = m_story.lines[line].letters;
    letters.insert(letters.end(), waiting.rbegin(), waiting.rend());
  }
  m_ends.clear();
}

}  // namespace qox::PDF::Editor
