// A page is cut where nothing stands: into parts that lie above each other, and each of them into its columns, if it
// has any. What lies in a column is cut in the same way.
#include "text/layout/ReadingOrder.h"

#include <algorithm>
#include <functional>
#include <span>
#include <utility>

namespace qox::PDF::Text {
namespace {

constexpr int kMostCuts = 100;  // within each other: far more than pages need

// In font sizes
constexpr double kOverlap = 0.25;  // of lines below each other, with raised digits and with the tails of letters
constexpr double kGutter = 0.8;    // the least room between columns
constexpr double kNarrowGutter = 0.1, kManyLines = 15;
constexpr double kBand = 1.3;  // above a text: room that sets its heading apart
constexpr double kLongLine = 12;

using Blocks = std::span<Block*>;

struct Gutter {
  double left, right;
};

double TopOf(const Block* block) { return block->box.y2 - kOverlap * block->size; }
double BottomOf(const Block* block) { return block->box.y1 + kOverlap * block->size; }

// Blocks that share a height. All others lie above or below them.
struct Strip {
  Blocks blocks;
  double top, bottom, size;
};

std::vector<Strip> FindStrips(Blocks blocks) {
  std::ranges::stable_sort(blocks, std::greater(), TopOf);
  std::vector<Strip> strips;
  for (size_t i = 0; i < blocks.size(); ++i) {
    const double top = TopOf(blocks[i]), bottom = BottomOf(blocks[i]), size = blocks[i]->size;
    if (strips.empty() || top <= strips.back().bottom) {
      strips.push_back({blocks.subspan(i, 1), top, bottom, size});
      continue;
    }
    Strip& strip = strips.back();
    strip.blocks = {strip.blocks.data(), strip.blocks.size() + 1};
    strip.bottom = std::min(strip.bottom, bottom);
    strip.size = std::max(strip.size, size);
  }
  return strips;
}

// Beside many lines, little room is enough: they don't leave any by chance.
double GetLeastGutter(const Strip& strip) {
  return strip.top - strip.bottom > kManyLines * strip.size ? kNarrowGutter : kGutter;
}

std::vector<Gutter> FindGutters(const Strip& strip) {
  const double least = GetLeastGutter(strip);
  std::vector<Block*> blocks(strip.blocks.begin(), strip.blocks.end());
  std::ranges::stable_sort(blocks, {}, [](const Block* block) { return block->box.x1; });
  std::vector<Gutter> gutters;
  double right = blocks[0]->box.x2, size = blocks[0]->size;
  for (const Block* block : blocks) {
    if (block->box.x1 - right > least * std::min(size, block->size)) gutters.push_back({right, block->box.x1});
    if (block->box.x2 > right) right = block->box.x2, size = block->size;
  }
  return gutters;
}

// What a strip leaves free of gutters
std::vector<Gutter> Narrow(std::vector<Gutter> gutters, const Strip& strip) {
  for (const Block* block : strip.blocks) {
    const Rect& box = block->box;
    for (Gutter& gutter : gutters) {
      if (box.x1 >= gutter.right || box.x2 <= gutter.left) continue;
      if (box.x1 > gutter.left) {
        gutter.right = box.x1;
      } else {
        gutter.left = box.x2;
      }
    }
  }
  const double least = GetLeastGutter(strip) * strip.size;
  std::erase_if(gutters, [least](const Gutter& g) { return g.right - g.left <= least; });
  return gutters;
}

// Long lines go on in their column. Short ones are cells, which are read row by row.
class LineLengths {
public:
  void Add(const Block& block) {
    const double width = block.box.x2 - block.box.x1, area = width * (block.box.y2 - block.box.y1);
    m_all += area;
    m_most = std::max(m_most, block.lines.size());
    if (width > kLongLine * block.size) m_long += area;
  }
  void Add(const Strip& strip) {
    for (const Block* block : strip.blocks) Add(*block);
  }
  bool AreLong() const noexcept { return m_long > 0.9 * m_all; }
  bool AreLabels() const noexcept { return m_long < 0.5 * m_all; }
  bool AreTitles() const noexcept { return m_most < 3 || AreLabels(); }

private:
  double m_all = 0, m_long = 0;
  size_t m_most = 0;  // in a paragraph
};

ptrdiff_t ColumnOf(const Block* block, const std::vector<Gutter>& gutters) {
  return std::ranges::count_if(gutters, [block](const Gutter& g) { return g.right <= block->box.x1; });
}

// The numbers of paragraphs stand in a column of their own, but belong to these, which are beside them, as a rule to
// the right.
std::vector<Gutter> JoinLabels(std::vector<Gutter> gutters, Blocks blocks) {
  std::vector<LineLengths> columns(gutters.size() + 1);
  for (const Block* block : blocks) columns[static_cast<size_t>(ColumnOf(block, gutters))].Add(*block);
  std::vector<Gutter> kept;
  for (size_t i = 0; i < gutters.size(); ++i) {
    const bool ends_with_labels = i + 2 == columns.size() && columns[i + 1].AreLabels();
    if (!columns[i].AreLabels() && !ends_with_labels) kept.push_back(gutters[i]);
  }
  return kept;
}

class Cutter {
public:
  std::vector<Flow> Take(std::vector<Block>& blocks) {
    std::vector<Block*> all;
    for (Block& block : blocks) all.push_back(&block);
    if (!all.empty()) Cut(all, 0);
    return std::move(m_flows);
  }

private:
  void Cut(Blocks blocks, int depth) {
    if (blocks.size() < 2 || depth == kMostCuts) return Write(blocks);
    const std::vector<Strip> strips = FindStrips(blocks);
    for (size_t i = 0; i < strips.size();) {
      std::vector<Gutter> gutters = FindGutters(strips[i]);
      const size_t end = FindEnd(strips, i, gutters);
      const Blocks part = Join(strips[i], strips[end - 1]);
      if (!gutters.empty()) {
        CutColumns(part, gutters, depth);
      } else {
        WriteFirst(part);
        if (part.size() > 1 && depth + 1 < kMostCuts)
          return Cut({part.data() + 1, blocks.data() + blocks.size()}, depth + 1);
        Write(part.subspan(1));  // of a map with very many names, above a text that still has its columns
      }
      i = end;
    }
  }

  // The columns of a strip go on for as long as their gutters do, which become narrower on the way.
  static size_t FindEnd(const std::vector<Strip>& strips, size_t begin, std::vector<Gutter>& gutters) {
    if (gutters.empty()) return begin + 1;
    std::vector<Gutter> left = gutters;
    LineLengths lengths;
    lengths.Add(strips[begin]);
    size_t end = begin + 1;
    for (; end < strips.size(); ++end) {
      const Strip &above = strips[end - 1], &next = strips[end];
      if (above.bottom - next.top > kBand * std::max(above.size, next.size) && lengths.AreTitles()) break;
      std::vector<Gutter> narrowed = Narrow(left, next);
      if (narrowed.empty()) break;
      left = std::move(narrowed);
      lengths.Add(next);
    }
    if (!lengths.AreLong()) return begin + 1;
    left = JoinLabels(std::move(left), Join(strips[begin], strips[end - 1]));
    if (left.empty()) return begin + 1;
    gutters = std::move(left);
    return end;
  }

  static Blocks Join(const Strip& first, const Strip& last) {
    return {first.blocks.data(), last.blocks.data() + last.blocks.size()};
  }

  void CutColumns(Blocks blocks, const std::vector<Gutter>& gutters, int depth) {
    const auto column_of = [&gutters](const Block* block) { return ColumnOf(block, gutters); };
    std::ranges::stable_sort(blocks, {}, column_of);
    for (size_t begin = 0, end; begin < blocks.size(); begin = end) {
      const auto column = column_of(blocks[begin]);
      for (end = begin + 1; end < blocks.size() && column_of(blocks[end]) == column;) ++end;
      Cut(blocks.subspan(begin, end - begin), depth + 1);
      m_begins_flow = true;
    }
  }

  // Of blocks that stand around each other, the leftmost one in the row of the uppermost one. The others may have
  // columns without it.
  void WriteFirst(Blocks blocks) {
    const Block& top = *blocks[0];
    const auto end = std::ranges::find_if(blocks, [&top](const Block* block) {
      return block->box.y2 < top.box.y2 - 0.5 * std::max(top.size, block->size);
    });
    const auto first = std::ranges::min_element(blocks.begin(), end, {}, [](const Block* b) { return b->box.x1; });
    std::rotate(blocks.begin(), first, first + 1);
    Write(blocks.first(1));
  }

  void Write(Blocks blocks) {
    if (std::exchange(m_begins_flow, false)) m_flows.emplace_back();
    for (Block* block : blocks) m_flows.back().blocks.push_back(std::move(*block));
  }

  std::vector<Flow> m_flows;
  bool m_begins_flow = true;
};

}  // namespace

std::vector<Flow> OrderBlocks(std::vector<Block> blocks, uint32_t options) {
  if (!(options & e_content_order)) return Cutter().Take(blocks);
  std::ranges::stable_sort(blocks, {}, &Block::first);
  std::vector<Flow> flows(1);
  flows[0].blocks = std::move(blocks);
  return flows;
}

}  // namespace qox::PDF::Text
