// Each sweep goes down the page and keeps the blocks above that can still be reached.
#include "text/layout/BlockMerger.h"

#include <algorithm>
#include <cmath>

#include "text/layout/Fits.h"

namespace qox::PDF::Text {
namespace {

constexpr double kNarrow = 3;  // in font sizes: numbers below each other are no paragraph

bool Overlap(const Rect& a, const Rect& b) noexcept { return a.x1 < b.x2 && b.x1 < a.x2 && a.y1 < b.y2 && b.y1 < a.y2; }

// From the top of the page down, then from left to right
void SortTopDown(std::vector<Block>& blocks) {
  std::stable_sort(blocks.begin(), blocks.end(), [](const Block& a, const Block& b) {
    return a.box.y2 != b.box.y2 ? a.box.y2 > b.box.y2 : a.box.x1 < b.box.x1;
  });
}

class Sweep {
public:
  Sweep(std::vector<Block>& blocks, uint32_t options, const std::atomic<bool>* cancel) noexcept
      : m_blocks(blocks), m_options(options), m_cancel(cancel) {}

  // `reach` is how far below a block, in its font sizes, the next one may begin. True when blocks were joined.
  template <class Join>
  bool Run(double reach, Join join) {
    SortTopDown(m_blocks);
    m_open.clear();
    bool has_joined = false;
    for (m_at = 0; m_at < m_blocks.size() && !(m_cancel && *m_cancel); ++m_at) {
      Block& block = m_blocks[m_at];
      std::erase_if(m_open, [&](size_t i) { return m_blocks[i].box.y1 - reach * m_blocks[i].size > block.box.y2; });
      const auto taker = std::find_if(m_open.begin(), m_open.end(), [&](size_t i) { return join(m_blocks[i], block); });
      if (taker == m_open.end()) {
        m_open.push_back(m_at);
      } else {
        has_joined = true;
        block.lines.clear();
      }
    }
    std::erase_if(m_blocks, [](const Block& block) { return block.lines.empty(); });
    return has_joined;
  }

  bool JoinLines(Block& a, Block& b) const {
    if (a.IsInset() || b.IsInset()) return false;
    if (a.IsParagraph() != b.IsParagraph()) return JoinPiece(a, b);
    if (a.IsParagraph() || !JoinLine(a.lines[0], b.lines[0], m_options)) return false;
    Line line = std::move(a.lines[0]);
    a = Block(std::move(line));
    return true;
  }

  // A paragraph takes a piece of one of its lines, which is as near as the next word.
  bool JoinPiece(Block& a, Block& b) const {
    Block &paragraph = a.IsParagraph() ? a : b, &piece = a.IsParagraph() ? b : a;
    const Line& part = piece.lines[0];
    const auto line = std::partition_point(paragraph.lines.begin(), paragraph.lines.end(),
                                           [&](const Line& l) { return l.baseline > part.baseline + 0.1 * l.size; });
    if (line == paragraph.lines.end() || std::abs(line->baseline - part.baseline) > 0.1 * line->size ||
        std::abs(GapBetween(line->box, part.box)) > 0.4 * line->size)
      return false;
    const Rect both = Unite(paragraph.box, part.box);
    const uint32_t first = std::min(a.first, b.first), last = std::max(a.last, b.last);
    if (!JoinLine(*line, piece.lines[0], m_options)) return false;
    if (&paragraph != &a) a = std::move(paragraph);
    a.box = both;
    a.first = first;
    a.last = last;
    return true;
  }

  bool JoinParagraph(Block& a, Block& b) const {
    if (a.IsInset() || b.IsInset() || b.IsParagraph() || !CanFollow(a, b, m_options)) return false;
    const Rect both = Unite(a.box, b.box);
    if (both.x2 - both.x1 < kNarrow * a.size) return false;
    const auto is_between = [&](const Block& other) {
      return &other != &a && &other != &b && !other.lines.empty() && Overlap(other.box, both);
    };
    if (std::any_of(m_open.begin(), m_open.end(), [&](size_t i) { return is_between(m_blocks[i]); })) return false;
    for (size_t i = m_at + 1; i < m_blocks.size() && m_blocks[i].box.y2 > both.y1; ++i) {
      if (is_between(m_blocks[i])) return false;
    }
    a.Add(std::move(b.lines[0]));
    return true;
  }

private:
  std::vector<Block>& m_blocks;
  uint32_t m_options;
  const std::atomic<bool>* m_cancel;
  std::vector<size_t> m_open;
  size_t m_at = 0;
};

// Paragraphs as wide as the text take in pieces of their lines that stand alone.
void JoinWideParagraphs(std::vector<Block>& blocks, uint32_t options) {
  double left = 1e300, right = -1e300;
  for (const Block& block : blocks) left = std::min(left, block.box.x1), right = std::max(right, block.box.x2);
  for (Block& wide : blocks) {
    if (!wide.IsParagraph() || wide.box.x2 - wide.box.x1 <= 0.9 * (right - left)) continue;
    for (Block& other : blocks) {
      if (other.lines.size() != 1 || other.IsInset() || other.box.y1 > wide.box.y2 || other.box.y2 < wide.box.y1)
        continue;
      const auto takes = [&](Line& line) { return JoinLine(line, other.lines[0], options); };
      if (std::none_of(wide.lines.begin(), wide.lines.end(), takes)) continue;
      wide.box = Unite(wide.box, other.box);
      other.lines.clear();
    }
  }
  std::erase_if(blocks, [](const Block& block) { return block.lines.empty(); });
}

}  // namespace

void MergeBlocks(std::vector<Block>& blocks, uint32_t options, const std::atomic<bool>* cancel) {
  Sweep sweep(blocks, options, cancel);
  constexpr int kSweeps = 8;  // enough for all that real pages need
  for (int i = 0; i < kSweeps; ++i) {
    if (!sweep.Run(0.5, [&](Block& a, Block& b) { return sweep.JoinLines(a, b); })) break;
  }
  for (int i = 0; i < kSweeps; ++i) {
    if (!sweep.Run(1.5, [&](Block& a, Block& b) { return sweep.JoinParagraph(a, b); })) break;
  }
  JoinWideParagraphs(blocks, options);
}

}  // namespace qox::PDF::Text
