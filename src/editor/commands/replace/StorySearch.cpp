/*
 * Searches text that isn't on the page yet, such as the lines of a story, in the same way as page
 * text. The constructor builds the pattern once, and each search then goes through FindPositions,
 * which returns the sorted source positions of every hit. What a position means is up to the
 * caller: in a plain string it is the index of a unit, in a story an index into a table that leads
 * back to line and letter.
 */
#include "editor/commands/replace/StorySearch.h"

#include <algorithm>
#include <numeric>
#include <stdexcept>

#include "base/core/Ascii.h"
#include "editor/EditError.h"

namespace qox::PDF::Editor {
namespace {

using Text::PageText;

// A star takes as little as possible. At the end of the pattern, it takes all up to the end of the paragraph, or of the
// word.
std::u16string ToExpression(std::u16string_view wildcards, bool whole_words) {
  const std::u16string any = whole_words ? u"[\\p{L}\\p{Nd}]" : u".";
  std::u16string expression;
  for (size_t i = 0; i < wildcards.size(); ++i) {
    const char16_t unit = wildcards[i];
    const bool is_last = i + 1 == wildcards.size();
    if (unit == '?') {
      expression += any;
    } else if (unit == '*' || unit == '+') {
      // "b*t" with whole words gives b[\p{L}\p{Nd}]*?t, which can't run across a blank. The last
      // wildcard gets no "?", since a lazy star with nothing behind it would match no character at
      // all.
      expression += any + unit;
      if (!is_last) expression += u'?';
    } else {
      // The test against 127 comes first, because the cast would cut off higher units: U+0141
      // would pass for "A".
      const bool is_plain = unit > 127 || IsLetter(static_cast<char>(unit)) || IsDigit(static_cast<char>(unit));
      if (!is_plain) expression += u'\\';
      expression += unit;
    }
  }
  return expression;
}

void Append(PageText& text, char32_t unit, int32_t position) {
  // U+1F600 gives D83D and DE00. Both halves get the same position, so a hit on them leads to the
  // one letter they come from.
  if (unit >= 0x10000) {
    text.units.push_back(static_cast<char16_t>(0xD7C0 + (unit >> 10)));
    text.positions.push_back(position);
    unit = 0xDC00 | (unit & 0x3FF);
  }
  text.units.push_back(static_cast<char16_t>(unit));
  text.positions.push_back(position);
}

}  // namespace

StorySearch::StorySearch(const UString& text, MatchMode mode, bool match_case, bool whole_words)
    : m_mode((match_case ? uint32_t{Text::e_match_case} : 0) | (whole_words ? uint32_t{Text::e_whole_words} : 0) |
             (mode == MatchMode::plain ? 0 : uint32_t{Text::e_expression})),
      m_has_wildcards(mode == MatchMode::wildcards) {
  // Without a pattern, FindPositions finds nothing.
  if (text.Body().empty()) return;
  try {
    m_pattern.emplace(m_has_wildcards ? ToExpression(text.Body(), whole_words) : text.Body(), m_mode);
  } catch (const std::runtime_error& error) {
    FailEdit(EditCode::bad_expression, "%s", error.what());
  }
}

std::vector<std::vector<int32_t>> StorySearch::FindPositions(std::shared_ptr<const PageText> text) const {
  if (!m_pattern) return {};
  const auto logical = std::make_shared<Text::LogicalText>(std::move(text), false);
  const Text::SearchText searched(logical, m_mode, m_pattern->KeepsHyphens());
  std::vector<Text::Hit> hits;
  try {
    m_pattern->FindAll(searched, false, hits);
  } catch (const std::runtime_error& error) {
    FailEdit(EditCode::limit_check, "%s", error.what());
  }
  std::vector<std::vector<int32_t>> found;
  for (const Text::Hit& hit : hits) {
    std::vector<int32_t>& positions = found.emplace_back();
    for (uint32_t i = hit.begin; i < hit.end; ++i) positions.push_back(logical->GetPosition(searched.shown_from[i]));
    // Positions can come in another order than on the line, as where text runs from right to left.
    // Callers take the first and the last as the ends of a hit and need the letters of a line in
    // ascending order.
    std::ranges::sort(positions);
  }
  return found;
}

size_t StorySearch::CountIn(std::shared_ptr<const PageText> text) const {
  return FindPositions(std::move(text)).size();
}

std::vector<Text::Hit> StorySearch::Find(const std::u16string& text) const {
  const auto line = std::make_shared<PageText>();
  line->units = text;
  line->positions.resize(text.size());
  std::iota(line->positions.begin(), line->positions.end(), 0);
  std::vector<Text::Hit> hits;
  for (const std::vector<int32_t>& positions : FindPositions(line))
    hits.push_back({static_cast<uint32_t>(positions.front()), static_cast<uint32_t>(positions.back()) + 1});
  return hits;
}

std::vector<StoryHit> StorySearch::Find(const Story& story) const {
  if (!m_has_wildcards) return Find(story, 0, static_cast<uint32_t>(story.lines.size()));
  std::vector<StoryHit> hits;  // wildcards don't lead from one paragraph into the next
  for (const Paragraph& paragraph : story.paragraphs)
    std::ranges::move(Find(story, paragraph.begin, paragraph.end), std::back_inserter(hits));
  return hits;
}

std::vector<StoryHit> StorySearch::Find(const Story& story, uint32_t begin, uint32_t end) const {
  struct Place {
    uint32_t line, letter;
  };
  std::vector<Place> places;
  const auto text = std::make_shared<PageText>();
  constexpr uint32_t kLineEnd = UINT32_MAX;
  const auto add = [&](char32_t unit, Place place) {
    // The position is the size before push_back, so a unit and its place share one index.
    Append(*text, unit, static_cast<int32_t>(places.size()));
    places.push_back(place);
  };
  for (uint32_t line = begin; line < end; ++line) {
    const std::vector<Letter>& letters = story.lines[line].letters;
    if (letters.empty()) continue;
    for (uint32_t i = 0; i < letters.size(); ++i) add(letters[i].unit, {line, i});
    // The search sees this hyphen and the line break, but neither is a letter of the story.
    // kLineEnd marks them, and the hit below leaves them out.
    if (story.lines[line].hyphen) add(U'-', {line, kLineEnd});
    add(U'\n', {line, kLineEnd});
  }
  std::vector<StoryHit> hits;
  for (const std::vector<int32_t>& positions : FindPositions(text)) {
    StoryHit hit;
    for (const int32_t position : positions) {
      const Place place = places[static_cast<size_t>(position)];
      if (place.letter == kLineEnd) continue;
      if (hit.empty() || hit.back().line != place.line) hit.push_back({place.line, {}});
      // The two halves of a surrogate pair lead to the same letter, which must be listed once.
      if (hit.back().letters.empty() || hit.back().letters.back() != place.letter)
        hit.back().letters.push_back(place.letter);
    }
    // A hit on line breaks alone has no letters. With such hits dropped, callers can rely on at
    // least one line, and on a letter in each line.
    if (!hit.empty()) hits.push_back(std::move(hit));
  }
  return hits;
}

}  // namespace qox::PDF::Editor
