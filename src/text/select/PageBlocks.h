// The lines of a page as a selection follows them: in blocks, so that a drag within one column stays there. The text
// may run in any quarter turn.
#pragma once

#include <optional>
#include <tuple>
#include <vector>

#include "text/page/LineWalk.h"

namespace qox::PDF::Text {

// Between two glyphs
struct TextPlace {
  LineView line;
  WordView word;
  int glyph = 0;  // of the word, that stands behind it; as many as it has at its end

  std::tuple<int, int, int> Order() const noexcept { return {line.number, word.number, glyph}; }
};

class PageBlocks {
public:
  PageBlocks() = default;
  PageBlocks(const PageText& text, bool right_to_left);

  struct Range {
    TextPlace start, end;
  };
  // The places next to two points, which may lie beside the text. With `starts_anywhere`, one that begins there takes
  // in the first block that is level with it. None when there is no text around.
  std::optional<Range> Find(Point start, Point end, bool starts_anywhere) const;

private:
  struct Block {
    Rect box;
    std::vector<LineView> lines;
  };
  struct Ends {
    int start = -1, end = -1;  // blocks
  };

  void Add(const LineView& line);
  Rect ToFrame(const Rect& r) const noexcept { return r.Transform(m_to_frame); }
  Point ToFrame(Point p) const noexcept;
  int FindBlockAt(Point p) const noexcept;
  Ends FindBlocks(Point& start, Point end, bool starts_anywhere) const;
  void MoveToText(Point& start, Point end, Ends& ends, int last) const;
  void FindOther(int& index, Point p, int known, int first, int last) const;
  TextPlace FindPlace(int block, Point in_frame, Point on_page) const;

  bool m_right_to_left = false;
  Matrix2D m_to_frame;
  std::vector<Block> m_blocks;
};

}  // namespace qox::PDF::Text
