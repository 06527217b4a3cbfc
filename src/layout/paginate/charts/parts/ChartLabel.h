// A short text of a chart: measured once, then broken, shortened or turned by arithmetic, and drawn as glyphs where it
// ends up.
#pragma once

#include "base/core/StringRef.h"
#include "layout/elements/charts/ChartModel.h"
#include "layout/paginate/text/TextPieces.h"
#include "layout/values/Alignment.h"

namespace qox::Layout {

// The format of a text of the chart: its own, or else that of the chart.
const ResolvedFormat& GetChartFormat(PaginationRun& run, const ChartModel& chart, const std::shared_ptr<Style>& own);

class ChartLabel {
public:
  ChartLabel() = default;
  ChartLabel(PaginationRun& run, const ResolvedFormat& format, StringRef text);  // with the lines that it has

  bool IsEmpty() const { return m_words.empty(); }
  Unit GetWidestWord() const;
  Unit GetLineHeight() const { return m_line_height; }

  // Breaks lines between words, so that they are no wider than this where words allow it. What needs more lines ends in
  // an ellipsis.
  void Fit(Unit width, size_t most_lines = SIZE_MAX);
  void Turn(double degrees) { m_turn = degrees; }  // clockwise

  Vec GetSize() const;  // of the room that it takes, as it is turned
  // `corner` is that of this room, as seen from the pen.
  void Draw(Drawing& drawing, Vec corner, Alignment lines = Alignment::middle) const;

private:
  struct Word {
    std::vector<TextPiece> pieces;
    Unit width = 0, gap = 0;  // in front of it
    bool ends_line = false;   // by the text itself
  };
  struct Line {
    size_t first = 0, end = 0;  // words
    Unit width = 0;
    bool is_cut = false;
  };

  std::vector<Word> m_words;
  std::vector<Line> m_lines;
  Word m_ellipsis;
  Unit m_line_height = 0, m_ascent = 0;
  double m_turn = 0;
  uint32_t m_color = 0, m_flags = 0;
};

}  // namespace qox::Layout
