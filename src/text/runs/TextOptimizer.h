// Joins pieces of text that stand in one line, have one style and follow each other. Programs often write each word or
// letter for itself; what is made of it, as a web page, wants whole lines.
//
// Pieces come out as one text object: its beginning, runs that have even gaps between their letters, its end.
#pragma once

#include <string>
#include <vector>

#include "pdf/content/ElementBuilder.h"

namespace qox::PDF::Text {

class TextOptimizer {
public:
  bool IsEmpty() const noexcept { return m_characters.empty(); }
  // False for text that doesn't go on with what is there: then that has to be taken first.
  bool Add(const Element& text);
  Element* Next();  // the next element of what was added; null behind the last one, and more can be added then

private:
  struct Character {
    double x;        // of its origin, in ems from the first one
    double advance;  // of the glyph alone, in ems
    double gap;      // behind it, without the space between words
    size_t end;      // of its bytes
    bool is_space, ends_piece;
  };

  void Begin(const Element& text);
  bool GoesOn(const Element& text, Point start) const;
  void Measure();  // the gaps, when all characters are known
  std::vector<size_t> FindRuns() const;
  Element& MakeRun(size_t first, size_t end);

  GStateImpl m_state;
  Matrix2D m_to_page, m_text_matrix;  // of the first piece, in text space from its first character on
  double m_size = 1, m_wide = 1;
  double m_last_start = 0;
  std::string m_codes;
  std::vector<Character> m_characters;

  ElementBuilder m_builder;
  std::vector<size_t> m_runs;  // where each ends; those to come are last
  size_t m_next_run = 0;
  double m_pen = 0;
  enum class Output : uint8_t { none, runs, end } m_output = Output::none;
};

}  // namespace qox::PDF::Text
