// What a selection hands out: the areas of its text, the text as UTF-16 and, if asked, as HTML with its styles.
#pragma once

#include <string>
#include <vector>

#include "text/page/LineWalk.h"

namespace qox::PDF::Text {

struct SelectedText {
  std::vector<Quad> quads;
  std::u16string text;
  std::string html;
};

class SelectionOutput {
public:
  SelectionOutput(SelectedText& out, bool with_html) noexcept : m_out(out), m_with_html(with_html) {}

  // Glyphs of a word, up to one. Areas that are no further apart than some letters become one.
  void Add(const WordView& word, int first, int end, double letters);
  void AddSpace();      // between words of a line
  void AddLineBreak();  // between lines that stay apart
  // Between lines of one selection: those of a paragraph go on behind a space, and a hyphen at the end goes.
  void JoinLines(bool in_one_paragraph, bool right_to_left);
  void Finish(bool right_to_left);  // text in the order in which people type it

private:
  void AddUnits(const WordView& word, size_t first, size_t end);

  SelectedText& m_out;
  bool m_with_html;
  const Style* m_style = nullptr;
};

}  // namespace qox::PDF::Text
