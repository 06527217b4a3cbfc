// Puts runs together to lines and lines to blocks, in the order of the content: a run goes on with the line that was
// written last, begins the line above or below it, or begins a new block.
#pragma once

#include <deque>
#include <map>
#include <utility>
#include <vector>

#include "text/layout/Blocks.h"

namespace qox::PDF::Text {

class LineAssembly {
public:
  LineAssembly(uint32_t options, bool right_to_left) noexcept : m_options(options), m_right_to_left(right_to_left) {}
  void Add(RunPtr run, uint32_t direction);
  void ForgetTexts() noexcept { m_texts.clear(); }  // which then may come once more
  // The blocks of each direction, which come in the order of their first text
  struct Group {
    uint32_t direction;
    std::vector<Block> blocks;
  };
  std::vector<Group> Finish();

private:
  enum class Fit { line, below, above, none };
  Fit Find(const Run& run);
  bool Continues(const Line& line, const Run& run) const;
  bool LineContinues(const Run& a, const Run& b, double adjustment) const;
  bool BridgesRaisedGlyph(const Run& a, const Run& raised, const Run& c) const;
  Fit FindNextLine(const Line& line, const Run& run);
  bool IsDuplicate(const Run& run);
  bool AreNeighbours(const Run& a, const Run& b) const noexcept;
  Line& Current() { return m_at_front ? m_lines.front() : m_lines.back(); }
  void Flush();

  uint32_t m_options;
  bool m_right_to_left;
  std::vector<Group> m_groups;
  std::deque<Line> m_lines;  // of the block that is being built, from top to bottom
  bool m_at_front = false;   // the top line is the one that was written last
  double m_size = 0, m_spacing = 0;
  bool m_last_line_goes = false;  // to the next block: it stands nearer to that
  uint32_t m_direction = 0, m_previous = 0;
  struct Extent {
    double x1, x2, baseline;
  };
  // Where runs with a text stand, by its hash and their distance from a slanted line: a page may have thousands of
  // dots, most often in rows and columns.
  std::multimap<std::pair<uint64_t, double>, Extent> m_texts;
};

}  // namespace qox::PDF::Text
