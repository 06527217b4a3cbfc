#include "editor/reflow/FrameChains.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>

#include "editor/story/marks/FrameMarks.h"

namespace qox::PDF::Editor {
namespace {

struct ParagraphText {
  Paragraph paragraph;
  std::vector<TextLine> lines;
};
using ParagraphTexts = std::vector<ParagraphText>;

// By frames. The story has no text until it gets it back.
std::vector<ParagraphTexts> TakeText(Story& story) {
  std::vector<ParagraphTexts> texts(story.frames.size());
  for (size_t i = 0; i < texts.size(); ++i)
    for (uint32_t number = story.frames[i].begin; number < story.frames[i].end; ++number) {
      ParagraphText& text = texts[i].emplace_back(std::move(story.paragraphs[number]));
      text.lines.assign(std::make_move_iterator(story.lines.begin() + text.paragraph.begin),
                        std::make_move_iterator(story.lines.begin() + text.paragraph.end));
    }
  return texts;
}

void PutText(Story& story, std::vector<ParagraphTexts> texts) {
  story.paragraphs.clear();
  story.lines.clear();
  for (size_t i = 0; i < texts.size(); ++i) {
    story.frames[i].begin = static_cast<uint32_t>(story.paragraphs.size());
    for (ParagraphText& text : texts[i]) {
      text.paragraph.begin = static_cast<uint32_t>(story.lines.size());
      std::ranges::move(text.lines, std::back_inserter(story.lines));
      text.paragraph.end = static_cast<uint32_t>(story.lines.size());
      story.paragraphs.push_back(std::move(text.paragraph));
    }
    story.frames[i].end = static_cast<uint32_t>(story.paragraphs.size());
  }
}

bool IsEmpty(const ParagraphTexts& texts) {
  return std::ranges::all_of(texts, [](const ParagraphText& text) {
    return std::ranges::all_of(
        text.lines, [](const TextLine& line) { return std::ranges::all_of(line.letters, &Letter::IsBlank); });
  });
}

// A frame without text still has a line, which tells where it begins.
ParagraphTexts TakeAll(ParagraphTexts& texts) {
  ParagraphText empty{texts[0].paragraph, {texts[0].lines[0]}};
  const std::vector<Letter> letters = std::exchange(empty.lines[0].letters, {});
  empty.lines[0].hyphen.reset();
  empty.lines[0].is_changed = false;
  empty.paragraph.name.clear();
  if (const auto look = std::ranges::find(letters, false, &Letter::IsBlank); look != letters.end())
    empty.paragraph.look = *look;
  ParagraphTexts all = std::move(texts);
  texts.assign(1, std::move(empty));
  return all;
}

// What has no room in its frame. It stays a part of its paragraph, as the name tells.
ParagraphTexts TakeFrom(ParagraphTexts& texts, double bottom) {
  constexpr double kRounding = 0.02;
  for (size_t i = 0; i < texts.size(); ++i)
    for (size_t line = i == 0 ? 1 : 0; line < texts[i].lines.size(); ++line) {  // the first one stays in any case
      if (texts[i].lines[line].y > bottom - kRounding) continue;
      ParagraphTexts rest;
      const auto first = texts[i].lines.begin() + static_cast<ptrdiff_t>(line);
      if (line > 0) {
        rest.push_back({texts[i].paragraph, {first, texts[i].lines.end()}});
        texts[i].lines.erase(first, texts[i].lines.end());
        texts[i].paragraph.goes_on = true;
        ++i;
      }
      std::move(texts.begin() + static_cast<ptrdiff_t>(i), texts.end(), std::back_inserter(rest));
      texts.erase(texts.begin() + static_cast<ptrdiff_t>(i), texts.end());
      return rest;
    }
  return {};
}

// Its lines begin and end as far from the edges as before. In a frame that is as wide, they stay as they are.
void Fit(ParagraphText& text, const Stretch& from, const Stretch& to, double top) {
  constexpr double kSame = 0.01;
  const double left = to.begin - from.begin, right = to.end - from.end;
  const bool is_as_wide = std::abs(left - right) < kSame, is_mirrored = text.lines[0].runs_from_right;
  text.paragraph.column.begin += is_mirrored ? -right : left;
  text.paragraph.column.end += is_mirrored ? -left : right;
  for (TextLine& line : text.lines) {
    line.begin += left;
    line.end += right;
    line.y = top;
    line.is_moved = true;
    line.is_changed |= !is_as_wide;
    for (Letter& letter : line.letters) {
      letter.x += left;
      if (letter.IsTab()) letter.origin.x += left;
    }
    if (line.hyphen) line.hyphen->x += left;
  }
}

void Append(ParagraphTexts& texts, ParagraphTexts more) {
  if (IsEmpty(texts)) texts.clear();
  for (ParagraphText& text : more) {
    const bool goes_on =
        !texts.empty() && !text.paragraph.name.empty() && texts.back().paragraph.name == text.paragraph.name;
    if (text.lines[0].drop == 0) text.lines[0].drop = text.paragraph.spacing;  // it was the first one of its frame
    if (!goes_on) {
      texts.push_back(std::move(text));
      continue;
    }
    texts.back().paragraph.goes_on = text.paragraph.goes_on;
    std::ranges::move(text.lines, std::back_inserter(texts.back().lines));
  }
}

}  // namespace

FrameChains::FrameChains(const Story& story) : m_places(story.frames.size()) {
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
    m_places[i].top = get_first(frame).y;
    m_places[i].bottom = story.lines[story.paragraphs[frame.end - 1].end - 1].y - frame.below;
    const auto next = numbers.find(ReadNextFrameId(**frame.mark));
    if (next == numbers.end() || next->second <= i || frame.growth || m_places[next->second].is_next) continue;
    const TextLine &own = get_first(frame), &other = get_first(story.frames[next->second]);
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
    if (!HasNext(i) || m_places[i].is_next) continue;
    bool has_changed = is_changed(i);
    ForEachNext(i, [&](size_t next) { has_changed = has_changed || is_changed(next); });
    if (has_changed) GatherInto(story, i, 1);
  }
}

void FrameChains::GatherInto(Story& story, size_t first, double scale) {
  std::vector<ParagraphTexts> texts = TakeText(story);
  bool has_more = false;
  ForEachNext(first, [&](size_t next) {
    m_places[next].scale = scale;
    if (IsEmpty(texts[next])) return;
    ParagraphTexts text = TakeAll(texts[next]);
    for (ParagraphText& one : text) Fit(one, m_places[next].edges, m_places[first].edges, m_places[first].top);
    Append(texts[first], std::move(text));
    story.frames[next].is_overset = false;
    story.frames[next].below = m_places[next].top - m_places[next].bottom;
    has_more = true;
  });
  PutText(story, std::move(texts));
  m_places[first].scale = scale;
  story.frames[first].is_regrouped = true;
  // Measured from the last line, which stands at the top until it is set
  if (has_more) story.frames[first].below = m_places[first].top - m_places[first].bottom;
}

bool FrameChains::MoveOn(Story& story) const {
  std::vector<size_t> full;
  for (size_t i = 0; i < m_places.size(); ++i)
    if (HasNext(i) && story.frames[i].is_overset) full.push_back(i);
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
    from.below = std::max(texts[number].back().lines.back().y - place.bottom, 0.);
    to.below = next.top - next.bottom;
    to.is_regrouped = true;
    has_moved = true;
  }
  PutText(story, std::move(texts));
  return has_moved;
}

bool FrameChains::Shrink(Story& story, double smallest) {
  constexpr double kStep = 0.95;
  bool has_any = false;
  for (size_t i = 0; i < m_places.size(); ++i) {
    if (!HasNext(i) || m_places[i].is_next || !m_places[i].scale || *m_places[i].scale <= smallest) continue;
    size_t last = i;
    ForEachNext(i, [&last](size_t next) { last = next; });
    if (!story.frames[last].is_overset) continue;
    GatherInto(story, i, std::max(*m_places[i].scale * kStep, smallest));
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
