// Views of the lines and words of a page's text. They point into it.
#pragma once

#include <string>

#include "base/core/UStringRef.h"
#include "text/page/PageText.h"

namespace qox::PDF::Text {

struct WordView {
  const PageText* text = nullptr;
  const double *line = nullptr, *word = nullptr;
  int32_t count = 0, number = 0;  // of the line's words, from 1

  bool IsValid() const noexcept { return word; }
  bool IsTurned() const noexcept { return line[e_word_count] < 0; }
  bool IsZone() const noexcept { return text->positions[static_cast<size_t>(word[e_text_begin])] < kBreakPosition; }
  int GetGlyphCount() const noexcept { return static_cast<int>(word[e_glyph_count]); }
  UStringRef GetText() const noexcept;
  Rect GetBox() const noexcept;
  Quad GetQuad() const noexcept;
  Quad GetGlyphQuad(int glyph) const noexcept;
  WordView GetNext() const noexcept;  // not valid behind the last one
};

struct LineView {
  const PageText* text = nullptr;
  const double* line = nullptr;
  int32_t number = 0;  // from 1

  bool IsValid() const noexcept { return line; }
  bool IsTurned() const noexcept { return line[e_word_count] < 0; }
  int GetWordCount() const noexcept { return std::abs(static_cast<int>(line[e_word_count])); }
  int GetFlow() const noexcept { return static_cast<int>(line[e_flow]); }
  int GetParagraph() const noexcept { return static_cast<int>(line[e_paragraph]); }
  Rect GetBox() const noexcept {
    return {line[e_line_box], line[e_line_box + 1], line[e_line_box + 2], line[e_line_box + 3]};
  }
  Quad GetQuad() const noexcept;
  double GetDirection() const noexcept;  // in degrees, from 0 up to 360
  WordView GetFirstWord() const noexcept;
  LineView GetNext() const noexcept;
};

LineView FirstLine(const PageText& text) noexcept;

// The style that most units of a word have, or most words of a line. Null when there is no text.
const Style* FindStyle(const WordView& word);
const Style* FindStyle(const LineView& line);
std::string GetFontName(const Style& style);  // without the tag of a subset and what follows a comma
int GetWeight(const Style& style);            // 400 is normal, 700 bold
std::string ToCSS(const Style& style);        // for a "style" in XML or HTML

std::string ToSixDigits(double value);

}  // namespace qox::PDF::Text
