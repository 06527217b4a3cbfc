// A short text of a chart: measured once, then broken, shortened or turned by arithmetic, and drawn as glyphs where it
// ends up.
#pragma once

#include "base/core/StringRef.h"
#include "layout/elements/charts/ChartModel.h"
#include "layout/paginate/text/TextPieces.h"
#include "layout/values/Alignment.h"

namespace qox::Layout {

// The format of a text of the chart: its own, or else that of the chart. It stays as long as the fonts of the run.
const ResolvedFormat& GetChartFormat(PaginationRun& run, const ChartModel& chart, const std::shared_ptr<Style>& own);
Unit GetLineHeight(PaginationRun& run, const ResolvedFormat& format);  // of one that GetChartFormat has given

class ChartLabel {
public:
  ChartLabel() = default;
  ChartLabel(PaginationRun& run, const ResolvedFormat& format, StringRef text);  // with the lines that the text has

  bool IsEmpty() const { return m_words.empty(); }
  Unit GetWidestWord() const;
  Unit GetNaturalWidth() const;  // with all of its words beside each other, but for the breaks of the text

  // Breaks lines between words, so that they are no wider than this where words allow it. What needs more lines, or
  // stands in a word that is wider than the most that it may be, ends in an ellipsis.
  void Fit(Unit width, size_t most_lines = SIZE_MAX, Unit widest_word = kMostUnits);
  void Turn(double degrees) { m_turn = degrees; }  // clockwise

  Vec GetSize() const;  // of the room that it takes, as it is turned
  // `corner` is that of this room, as seen from the pen.
  void Draw(Drawing& drawing, Vec corner, Alignment lines = Alignment::middle) const;

private:
  struct Word {
    std::vector<TextPiece> pieces;  // with the blank behind it
    Unit width = 0, blank = 0;
    bool ends_line = false;  // by the text itself
    bool is_cut = false;     // and ends in an ellipsis
  };
  struct Line {
    size_t first = 0, end = 0;  // words
    Unit width = 0;
    bool is_cut = false;
  };

  void AddWords(PaginationRun& run, const ResolvedFormat& format, StringRef text);
  void BreakLines(Unit width);
  void CutLine(Line& line, Unit width);
  void CutWord(Word& word, Unit width);
  Vec GetFlatSize() const;
  void DrawLine(Drawing& drawing, const Line& line) const;
  void DrawWord(Drawing& drawing, const Word& word, Unit place) const;

  std::vector<Word> m_words, m_whole_words;  // the latter, once some were cut
  std::vector<Line> m_lines;
  Word m_ellipsis;
  Unit m_line_height = 0, m_ascent = 0;
  double m_turn = 0;
  uint32_t m_color = 0, m_flags = 0;
  bool m_right_to_left = false;
};

}  // namespace qox::Layout
