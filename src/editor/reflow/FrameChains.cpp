/*
 * Links frames whose marks name a later frame and moves text along these chains. The constructor
 * notes the edges, baselines and scale of the frames while they still stand as they were, since
 * the later steps move lines and can't measure them any more. Gather brings a changed chain into
 * its first frame, MoveOn hands on what a full frame can't hold, and Shrink gathers again at a
 * smaller scale. All of them share the places, which have a scale only where text was gathered;
 * other chains stay as they are.
 */
#include "editor/reflow/FrameChains.h"

#include <algorithm>
#include <map>

#include "editor/reflow/FrameTexts.h"
#include "editor/story/marks/FrameMarks.h"

namespace qox::PDF::Editor {
namespace {

// A frame without text still has a line, which tells where it begins.
ParagraphTexts TakeAll(ParagraphTexts& texts) {
  // Needs at least one paragraph with one line. That line is copied for its position, and its
  // letters are taken out only to find a look below.
  ParagraphText empty{texts[0].paragraph, {texts[0].lines[0]}};
  const std::vector<Letter> letters = std::exchange(empty.lines[0].letters, {});
  empty.lines[0].hyphen.reset();
  empty.lines[0].is_changed = false;
  empty.paragraph.name.clear();
  // The look of the first letter that is no blank is kept in the paragraph, as no letter is left
  // to tell it.
  if (const auto look = std::ranges::find(letters, false, &Letter::IsBlank); look != letters.end())
    empty.paragraph.look = *look;
  ParagraphTexts all = std::move(texts);
  texts.assign(1, std::move(empty));
  return all;
}

}  // namespace

FrameChains::FrameChains(const Story& story) : m_places(story.frames.size()) {
  // Of frames with the same id the first one counts, as emplace doesn't replace.
  std::map<uint32_t, size_t> numbers;
  for (size_t i = 0; i < story.frames.size(); ++i)
    if (story.frames[i].id != 0 && story.frames[i].mark) numbers.emplace(story.frames[i].id, i);
  const auto get_first = [&story](const Frame& frame) -> const TextLine& {
    return story.lines[story.paragraphs[frame.begin].begin];
  };
  for (size_t i = 0; i < story.frames.size(); ++i) {
    const Frame& frame = story.frames[i];
    if (!frame.mark) continue;
    const Rect box = GetFrameBox(story, frame);
    m_places[i].edges = {box.x1, box.x2};
    m_places[i].old_scale = frame.scale;
    m_places[i].top = get_first(frame).y;
    m_places[i].bottom = story.lines[story.paragraphs[frame.end - 1].end - 1].y - frame.below;
    const auto next = numbers.find(ReadNextFrameId(**frame.mark));
    // A frame is the next one of one other at most: the first to name it gets it. A frame that
    // grows with its text has no need to hand any on.
    if (next == numbers.end() || next->second <= i || frame.growth || m_places[next->second].is_next) continue;
    const TextLine &own = get_first(frame), &other = get_first(story.frames[next->second]);
    // Lines of another direction couldn't be moved over by edges and baselines alone.
    if (own.along != other.along || own.runs_from_right != other.runs_from_right) continue;
    m_places[i].next = next->second;
    m_places[next->second].is_next = true;
  }
}

void FrameChains::Gather(Story& story) {
  const auto is_changed = [&story](size_t number) {
    const Frame& frame = story.frames[number];
    return frame.is_regrouped ||
           std::any_of(story.lines.begin() + story.paragraphs[frame.begin].begin,
                       story.lines.begin() + story.paragraphs[frame.end - 1].end, std::mem_fn(&TextLine::is_changed));
  };
  for (size_t i = 0; i < m_places.size(); ++i) {
    // Only the first frame of a chain starts the gathering, so each chain is handled once.
    if (!HasNext(i) || m_places[i].is_next) continue;
    bool has_changed = is_changed(i);
    ForEachNext(i, [&](size_t next) { has_changed = has_changed || is_changed(next); });
    if (has_changed) GatherInto(story, i, 1);
  }
}

void FrameChains::GatherInto(Story& story, size_t first, double scale) {
  // The texts are held here until PutText hands them back, so nothing in between may look for them
  // in the story.
  std::vector<ParagraphTexts> texts = TakeText(story);
  bool has_more = false;
  ForEachNext(first, [&](size_t next) {
    m_places[next].scale = scale;
    // Without this, the empty line that stands for a frame without text would be gathered as a
    // paragraph.
    if (IsEmpty(texts[next])) return;
    ParagraphTexts text = TakeAll(texts[next]);
    for (ParagraphText& one : text) Fit(one, m_places[next].edges, m_places[first].edges, m_places[first].top);
    Append(texts[first], std::move(text));
    story.frames[next].is_overset = false;
    // The empty line stands at the top, so the whole height is below it: 200 for a top of 700 and
    // a bottom of 500.
    story.frames[next].below = m_places[next].top - m_places[next].bottom;
    has_more = true;
  });
  PutText(story, std::move(texts));
  m_places[first].scale = scale;
  // Tells FrameFlow to measure the room by where the lines stand, not by their drops, which now
  // belong to more text than the frame had.
  story.frames[first].is_regrouped = true;
  // Measured from the last line, which stands at the top until it is set
  if (has_more) story.frames[first].below = m_places[first].top - m_places[first].bottom;
}

bool FrameChains::MoveOn(Story& story) const {
  std::vector<size_t> full;  // only where the text was gathered: what comes takes the place of that in the next frame
  for (size_t i = 0; i < m_places.size(); ++i)
    if (HasNext(i) && m_places[i].scale && story.frames[i].is_overset) full.push_back(i);
  if (full.empty()) return false;
  bool has_moved = false;
  std::vector<ParagraphTexts> texts = TakeText(story);
  for (const size_t number : full) {
    const Place &place = m_places[number], &next = m_places[place.next];
    ParagraphTexts rest = TakeFrom(texts[number], place.bottom);
    if (rest.empty()) continue;
    for (ParagraphText& text : rest) Fit(text, place.edges, next.edges, next.top);
    texts[place.next].clear();
    Append(texts[place.next], std::move(rest));
    Frame &from = story.frames[number], &to = story.frames[place.next];
    from.is_overset = false;
    // The room is measured anew from the last line that stayed. It is 0 if that line stands below
    // the bottom.
    from.below = std::max(texts[number].back().lines.back().y - place.bottom, 0.);
    to.below = next.top - next.bottom;
    to.is_regrouped = true;
    has_moved = true;
  }
  PutText(story, std::move(texts));
  return has_moved;
}

// Only a full last frame makes a chain smaller, as before that the text can still move on. The
// steps are 1, 0.95, 0.9025 and so on, down to the smallest scale or the one it had before, if
// that is less. False ends the outer loop.
bool FrameChains::Shrink(Story& story, double smallest) {
  constexpr double kStep = 0.95;
  bool has_any = false;
  for (size_t i = 0; i < m_places.size(); ++i) {
    const double least = std::min(smallest, m_places[i].old_scale);
    if (!HasNext(i) || m_places[i].is_next || !m_places[i].scale || *m_places[i].scale <= least) continue;
    size_t last = i;
    ForEachNext(i, [&last](size_t next) { last = next; });
    if (!story.frames[last].is_overset) continue;
    GatherInto(story, i, std::max(*m_places[i].scale * kStep, least));
    has_any = true;
  }
  return has_any;
}

bool FrameChains::IsOverset(const Story& story) const {
  for (size_t i = 0; i < m_places.size(); ++i)
    if (m_places[i].scale && story.frames[i].is_overset) return true;
  return false;
}

}  // namespace qox::PDF::Editor
