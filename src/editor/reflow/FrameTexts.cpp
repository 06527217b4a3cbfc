/*
 * Moves paragraphs and their lines out of a story into one list per frame, and back. In between, a
 * list can be cut at the bottom of its frame, shifted to the edges of another one and joined with
 * the text there. The begin and end numbers of paragraphs and frames don't follow these changes:
 * PutText counts them anew. Heights grow upwards, so a lower line has the smaller y.
 */
#include "editor/reflow/FrameTexts.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace qox::PDF::Editor {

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
    // Begin and end are the sizes before and after the paragraphs are added, so an empty list
    // leaves both equal. There must be a frame for each list.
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

ParagraphTexts TakeFrom(ParagraphTexts& texts, double bottom) {
  constexpr double kRounding = 0.02;
  for (size_t i = 0; i < texts.size(); ++i)
    for (size_t line = i == 0 ? 1 : 0; line < texts[i].lines.size(); ++line) {  // the first one stays in any case
      // With the bottom at 100, a baseline at 99.99 still has room, and one at 99.95 goes.
      if (texts[i].lines[line].y > bottom - kRounding) continue;
      ParagraphTexts rest;
      const auto first = texts[i].lines.begin() + static_cast<ptrdiff_t>(line);
      if (line > 0) {
        // The copy is made before goes_on is set below, so the rest still tells what the whole
        // paragraph told.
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

void Fit(ParagraphText& text, const Stretch& from, const Stretch& to, double top) {
  constexpr double kSame = 0.01;
  const double left = to.begin - from.begin, right = to.end - from.end;
  const bool is_as_wide = std::abs(left - right) < kSame, is_mirrored = text.lines[0].runs_from_right;
  // The column of lines that run from the right counts the other way: with left = 250 and right =
  // 230, its begin moves by -230 and its end by -250.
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
    // Without the check for a name, two nameless paragraphs would count as one.
    const bool goes_on =
        !texts.empty() && !text.paragraph.name.empty() && texts.back().paragraph.name == text.paragraph.name;
    if (text.lines[0].drop == 0) text.lines[0].drop = text.paragraph.spacing;  // it was the first one of its frame
    if (!goes_on) {
      texts.push_back(std::move(text));
      continue;
    }
    // Whether the joined paragraph goes on is up to its last part.
    texts.back().paragraph.goes_on = text.paragraph.goes_on;
    std::ranges::move(text.lines, std::back_inserter(texts.back().lines));
  }
}

}  // namespace qox::PDF::Editor
