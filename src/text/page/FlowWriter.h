// Writes the lines of flows as words, with the gaps between their runs.
#pragma once

#include "text/intake/GlyphIntake.h"
#include "text/page/PageText.h"

namespace qox::PDF::Text {

class FlowWriter {
public:
  FlowWriter(PageTextWriter& out, const Direction& direction, const GlyphIntake& intake, bool right_to_left);
  void BeginFlow() { m_out.BeginFlow(); }
  void Write(const Block& block);

private:
  void Write(const Line& line);
  double FindLetterGap(const Line& line) const;
  static bool HasBlank(const Run& a, const Run& b);
  bool HasGap(const Run& a, const Run& b, double begin) const;  // `b` counts from there
  bool IsCovered(const Run& run, const Glyph& glyph) const;

  PageTextWriter& m_out;
  const Direction& m_direction;
  const GlyphIntake& m_intake;
  double m_letter_gap = 0;  // of the line in hand
  double m_word_gap;        // in font sizes
  bool m_is_turned;
};

}  // namespace qox::PDF::Text
