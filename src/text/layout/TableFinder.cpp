/*
 * Goes through the blocks in content order, gathers neighbours at one height into rows, and holds
 * these back for as long as each fits the columns of the row before it. When a row doesn't fit or
 * a block stands alone, the rows held so far become a table or go back to the ordinary blocks.
 * Rows are indices into the vector, so that keeps its size until the end.
 */
#include "text/layout/TableFinder.h"

#include <algorithm>
#include <cmath>

namespace qox::PDF::Text {
namespace {

constexpr size_t kFewestRows = 3, kMostColumns = 500;
constexpr double kLongLine = 12;  // in font sizes

struct Row {
  size_t begin, end;  // its cells among the blocks
  Rect box;
  size_t Count() const noexcept { return end - begin; }
};

// A row goes on to the right, at the same height.
Row FindRow(const std::vector<Block>& blocks, size_t begin) {
  Row row{begin, begin + 1, blocks[begin].box};
  for (; row.end < blocks.size() && row.Count() < kMostColumns; ++row.end) {
    const Rect &last = blocks[row.end - 1].box, &next = blocks[row.end].box;
    // The overlap must reach half the height of the lower box: with a row from 10 to 22 and a
    // block from 14 to 20, both values are 6 and the block joins.
    const double shared = std::min(row.box.y2, next.y2) - std::max(row.box.y1, next.y1);
    const double height = std::min(row.box.y2 - row.box.y1, next.y2 - next.y1);
    if (next.x1 < last.x2 || shared < 0.5 * height) break;
    row.box = Unite(row.box, next);
  }
  return row;
}

// Cells of a column begin, end or have their middles at the same place.
bool StandInOneColumn(const Block& a, const Block& b) noexcept {
  const double near = 0.5 * std::min(a.size, b.size);
  // The sum of both edges is twice the middle, hence twice the tolerance: at size 10, middles may
  // differ by less than 5.
  return std::abs(a.box.x1 - b.box.x1) < near || std::abs(a.box.x2 - b.box.x2) < near ||
         std::abs(a.box.x1 + a.box.x2 - b.box.x1 - b.box.x2) < 2 * near;
}

bool HaveSameColumns(const std::vector<Block>& blocks, const Row& above, const Row& row) {
  if (row.box.y2 > above.box.y1 + 0.2 * blocks[row.begin].size) return false;
  // Each cell of the shorter row needs a partner in the longer one, so 2 cells can follow 3 where
  // one is empty.
  const Row &few = above.Count() < row.Count() ? above : row, &many = above.Count() < row.Count() ? row : above;
  for (size_t i = few.begin; i < few.end; ++i) {
    const auto fits = [&](const Block& other) { return StandInOneColumn(blocks[i], other); };
    const auto first = blocks.begin();
    if (std::none_of(first + static_cast<ptrdiff_t>(many.begin), first + static_cast<ptrdiff_t>(many.end), fits))
      return false;
  }
  return true;
}

// Some programs write the lines of two columns of text in turns. These lines are close, long, and all of a length.
bool IsRunningText(const std::vector<Block>& blocks, const std::vector<Row>& rows) {
  const Row &first = rows.front(), &last = rows.back();
  // Divides by zero for a single row, so the caller tests kFewestRows first. Tops at 700, 688 and
  // 676 give a pitch of 12, which at size 10 is within 14 and leaves the widths to decide.
  const double pitch = (first.box.y2 - last.box.y2) / static_cast<double>(rows.size() - 1);
  if (pitch > 1.4 * blocks[first.begin].size) return false;
  double widest = 0, sum = 0;
  for (const Row& row : rows) {
    const Rect& cell = blocks[row.begin].box;
    widest = std::max(widest, cell.x2 - cell.x1);
    sum += cell.x2 - cell.x1;
  }
  return widest > kLongLine * blocks[first.begin].size && sum > 0.8 * widest * static_cast<double>(rows.size());
}

}  // namespace

std::vector<FoundTable> TakeTables(std::vector<Block>& blocks) {
  std::vector<FoundTable> tables;
  std::vector<Block> others;
  std::vector<Row> rows;
  const auto take = [&blocks](const Row& row, std::vector<Block>& target) {
    for (size_t i = row.begin; i < row.end; ++i) target.push_back(std::move(blocks[i]));
  };
  const auto finish = [&] {
    const bool is_table = rows.size() >= kFewestRows && !IsRunningText(blocks, rows);
    if (is_table) tables.push_back({{}, rows.front().box});
    for (const Row& row : rows) {
      if (is_table) tables.back().box = Unite(tables.back().box, row.box);
      take(row, is_table ? tables.back().rows.emplace_back() : others);
    }
    rows.clear();
  };
  for (size_t i = 0; i < blocks.size();) {
    const Row row = FindRow(blocks, i);
    // Comes before the lone block is stored, so that rejected rows stay ahead of it in content
    // order.
    if (row.Count() < 2 || (!rows.empty() && !HaveSameColumns(blocks, rows.back(), row))) finish();
    if (row.Count() < 2) {
      others.push_back(std::move(blocks[i++]));
      continue;
    }
    rows.push_back(row);
    i = row.end;
  }
  finish();
  blocks = std::move(others);
  return tables;
}

}  // namespace qox::PDF::Text
