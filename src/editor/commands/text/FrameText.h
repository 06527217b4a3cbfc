// The text of a frame as callers count it: by its codes, its blanks, and the ends of its paragraphs. Hyphens that only
// divide a word at the end of a line don't count.
//
//   It is co-       I t _ i s _ c o o l | T h e
//   ol.             0 1 2 3 4 5 6 7 8 9 10 ...
//   The
#pragma once

#include <vector>

#include "editor/story/edit/LetterEdits.h"

namespace qox::PDF::Editor {

struct TextPlace {
  char32_t unit;            // its first letter; U'\n' where a paragraph ends
  uint32_t line;            // of the story
  size_t begin, end;        // its letters. None: a blank between two lines, or the end of a paragraph
  bool has_hyphen = false;  // behind it, one that doesn't count

  bool IsBetweenLines() const noexcept { return begin == end && unit != U'\n'; }
};

class FrameText {
public:
  FrameText(const Story& story, const Frame& frame);

  const std::vector<TextPlace>& GetPlaces() const noexcept { return m_places; }  // at least the end of a paragraph
  TextSelection Select(size_t begin, size_t end) const;  // in ascending order, with the hyphens between the places
  size_t GetInsertion(size_t place) const;               // the letter of its line where text in front of it begins

private:
  using Word = std::pair<size_t, size_t>;
  static std::vector<Word> ListWords(const TextLine& line);  // in the order in which they are read
  void AddLine(const TextLine& line, uint32_t number);
  void AddWord(const TextLine& line, uint32_t number, Word word);
  void AddJoint(const Story& story, uint32_t number);

  const Story* m_story;
  std::vector<TextPlace> m_places;
};

}  // namespace qox::PDF::Editor
