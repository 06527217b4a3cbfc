// Glyphs that no character is known for, such as ligatures and quotes of old fonts. The text of a page lacks them, but
// they belong to its words: without a letter, they would stay behind when these move.
#pragma once

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

class NamelessGlyphs {
public:
  // All codes of a text in the order of the content. The letters are those of the story, by their positions.
  void Read(const Element& text, int32_t position, const std::vector<bool>& are_letters);
  void PutInto(Story& story) const;

private:
  struct Glyph {
    int32_t position, before, behind;  // of the letters around it in the content
    Point place;                       // on the page
    double width;
  };

  std::vector<Glyph> m_glyphs;
  int32_t m_letter = Letter::kNowhere;  // the last one
  size_t m_open = 0;                    // from here on, none has a letter behind it yet
};

}  // namespace qox::PDF::Editor
