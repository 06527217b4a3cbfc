// What the letters of a story look like, with all that edits have changed.
#pragma once

#include "editor/story/TextItems.h"

namespace qox::PDF::Editor {

// Whether both letters look as their neighbours do in the content, with the same changes
bool LookAlike(const Story& story, const Letter& a, const Letter& b);

class LetterLooks {
public:
  LetterLooks(const Story& story, const PageItems& items) : m_story(story), m_items(story, &items) {}

  // Of letters, not of blanks. Empty when the text can't be edited.
  const Font& GetFont(const Letter& letter) const { return m_story.GetFont(letter); }
  double GetSize(const TextLine& line, const Letter& letter) const;  // in points
  Paint GetFill(const Letter& letter) const { return GetPaint(letter, true); }
  Paint GetStroke(const Letter& letter) const { return GetPaint(letter, false); }
  double GetLineWidth(const Letter& letter) const;  // 0 without an outline

private:
  Paint GetPaint(const Letter& letter, bool fill) const;

  const Story& m_story;
  const TextItems m_items;
};

}  // namespace qox::PDF::Editor
