/*
 * Turns the lines of a frame into a flat list of places, one for each code, blank and paragraph
 * end, and maps spans of that list back to letters. The constructor goes through paragraphs and
 * lines in order. Each line's words are put into reading order, and the joint to the next line is
 * settled only once the line's own places are listed, since it may take the last one back.
 * Selections and insertion points rely on the line and letter numbers kept in each place, so they
 * fit only while the story's lines and letters stay as they were.
 */
#include "editor/commands/text/FrameText.h"

#include <algorithm>

#include "editor/reflow/Pieces.h"
#include "editor/story/WordOrder.h"

namespace qox::PDF::Editor {
namespace {

std::span<const Letter> GetLetters(const TextLine& line, std::pair<size_t, size_t> word) {
  return std::span(line.letters).subspan(word.first, word.second - word.first);
}

}  // namespace

FrameText::FrameText(const Story& story, const Frame& frame) : m_story(&story) {
  for (uint32_t i = frame.begin; i < frame.end; ++i) {
    const Paragraph& paragraph = story.paragraphs[i];
    for (uint32_t line = paragraph.begin; line < paragraph.end; ++line) {
      AddLine(story.lines[line], line);
      if (line + 1 < paragraph.end) AddJoint(story, line);
    }
    // Needs a paragraph of at least one line. Its end holds no letters and lies where reading
    // stops: behind the last letter, or at letter 0 if the line runs from the right.
    const TextLine& last = story.lines[paragraph.end - 1];
    const size_t end = last.runs_from_right ? 0 : last.letters.size();
    m_places.push_back({U'\n', paragraph.end - 1, end, end});
  }
}

std::vector<FrameText::Word> FrameText::ListWords(const TextLine& line) {
  std::vector<Word> words;
  // Half-open pairs of letter numbers: "ab  c" gives {0, 2} and {4, 5}. A line of blanks gives
  // none.
  for (size_t i = 0; i < line.letters.size(); ++i) {
    if (line.letters[i].IsBlank()) continue;
    if (i == 0 || line.letters[i - 1].IsBlank()) words.emplace_back(i, i);
    words.back().second = i + 1;
  }
  if (line.runs_from_right) OrderWords(words, [&](Word word) { return RunsFromRight(GetLetters(line, word)); });
  return words;
}

void FrameText::AddLine(const TextLine& line, uint32_t number) {
  const auto add_blank = [&](size_t i) {
    m_places.push_back({line.letters[i].IsTab() ? U'\t' : U' ', number, i, i + 1});
  };
  if (!line.runs_from_right) {
    size_t at = 0;
    for (const Word& word : ListWords(line)) {
      for (; at < word.first; ++at) add_blank(at);
      AddWord(line, number, word);
      at = word.second;
    }
    for (; at < line.letters.size(); ++at) add_blank(at);
    return;
  }
  // Each word, and the next blank from the right
  size_t blank = line.letters.size();
  const auto find_blank = [&] {
    while (blank > 0 && !line.letters[blank - 1].IsBlank()) --blank;
    return blank > 0;
  };
  for (const Word& word : ListWords(line)) {
    // The first word of a line gets no blank: the last place then still belongs to another line,
    // or there is none.
    if (!m_places.empty() && m_places.back().line == number && find_blank()) add_blank(--blank);
    AddWord(line, number, word);
  }
}

void FrameText::AddWord(const TextLine& line, uint32_t number, Word word) {
  const size_t first = m_places.size();
  for (size_t i = word.first; i < word.second; ++i) {
    const Letter& letter = line.letters[i];
    // Neighbours of one position share a place, so three letters of one code at 4 become {4, 7}.
    // New letters get a place each.
    const bool is_same_code = i > word.first && !letter.IsNew() && !line.letters[i - 1].IsNew() &&
                              letter.position == line.letters[i - 1].position;
    if (is_same_code)
      ++m_places.back().end;
    else
      m_places.push_back({letter.unit, number, i, i + 1});
  }
  // Turns round the places of this word only; within a place, begin stays below end.
  if (RunsFromRight(GetLetters(line, word)))
    std::reverse(m_places.begin() + static_cast<ptrdiff_t>(first), m_places.end());
}

void FrameText::AddJoint(const Story& story, uint32_t number) {
  const TextLine &line = story.lines[number], &next = story.lines[number + 1];
  const std::vector<Word> words = ListWords(line), next_words = ListWords(next);
  if (words.empty() || next_words.empty() || line.hyphen) return;
  const Joint joint = GetJoint(story, GetLetters(line, words.back()), GetLetters(next, next_words.front()));
  const size_t end = line.runs_from_right ? 0 : line.letters.size();
  if (joint == Joint::blank) m_places.push_back({U' ', number, end, end});
  if (joint != Joint::old_hyphen) return;
  // For "co-" before "ol", the hyphen's place goes again and the "o" is marked instead.
  m_places.pop_back();
  m_places.back().has_hyphen = true;
}

TextSelection FrameText::Select(size_t begin, size_t end) const {
  TextSelection selection;
  for (size_t i = begin; i < end; ++i) {
    const TextPlace& place = m_places[i];
    if (place.begin == place.end) continue;
    // The hyphen goes along only if the selection continues behind it: selecting "co" alone leaves
    // it out.
    const size_t last = place.end + (place.has_hyphen && i + 1 < end ? 1 : 0);
    // Places that touch on one line grow into one range, also backwards: {3, 4} and then {2, 3}
    // make {2, 4}.
    LetterRange* const before = selection.empty() || selection.back().line != place.line ? nullptr : &selection.back();
    if (before && before->end == place.begin)
      before->end = last;
    else if (before && before->begin == last)
      before->begin = place.begin;
    else
      selection.push_back({place.line, place.begin, last});
  }
  std::ranges::sort(selection, {}, [](const LetterRange& range) { return std::pair(range.line, range.begin); });
  return selection;
}

size_t FrameText::GetInsertion(size_t number) const {
  // On a line from the right, what is read before a place lies behind its letters.
  const TextPlace& place = m_places[number];
  return m_story->lines[place.line].runs_from_right ? place.end : place.begin;
}

}  // namespace qox::PDF::Editor
