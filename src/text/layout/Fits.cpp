/*
 * Judges by boxes, baselines and sizes whether pieces of text belong together, and joins lines
 * that do. JoinLine first tries to fit a single run into a gap of a longer line, and otherwise
 * scores the two runs that face each other at the ends. CanFollow only judges and changes nothing.
 */
#include "text/layout/Fits.h"

#include <algorithm>
#include <cmath>

namespace qox::PDF::Text {

double GapBetween(const Rect& a, const Rect& b) noexcept {
  if (b.x1 >= a.x2) return b.x1 - a.x2;
  if (a.x1 >= b.x2) return a.x1 - b.x2;
  return std::max(a.x1, b.x1) - std::min(a.x2, b.x2);
}

bool HaveLikeSizes(const Run& a, const Run& b) noexcept {
  constexpr uint32_t kLongestNumber = 3;
  const Run &small = a.size < b.size ? a : b, &large = a.size < b.size ? b : a;
  const bool is_number = small.glyph_count <= kLongestNumber && small.baseline > large.baseline + 0.1 * large.size;
  // The order of the arguments matters: 12 followed by 6 passes, as 6 <= 7.2, but 6 followed by 12
  // fails, as 6 > 3.6, unless the small one is a raised number, which is measured by the large
  // size.
  return large.size - small.size <= 0.6 * (is_number ? large.size : a.size);
}

double ScoreJoin(const Run& a, const Run& b, uint32_t options) noexcept {
  if ((options & e_content_order) && a.number + 1 != b.number && b.number + 1 != a.number) return 0;
  if (std::abs(a.baseline - b.baseline) > 0.5 * a.size) return 1e6;
  if (!HaveLikeSizes(a, b)) return 1e5;
  const double gap = GapBetween(a.box, b.box), overlap = 0.3 * a.size;
  // Runs that touch or overlap a little score near -1e6, ahead of those a word's gap apart. A
  // deeper overlap scores above zero, which forbids the join.
  if (gap < 0.03 * a.size) return -gap > overlap ? (-gap - overlap) * 1e4 + 1000 : gap - 1e6;
  const double limit = 1.5 * std::max({overlap, a.GlyphWidth(), 0.3 * b.size, b.GlyphWidth()});
  if (gap > limit) return (gap - limit) * 10;
  const bool are_neighbours = a.previous == b.number || b.previous == a.number;
  // At size 10 with glyphs 5 wide the limit is 7.5, so a gap of 4 scores -99996, or twice that for
  // runs placed one after the other.
  return (are_neighbours ? 2 : 1) * (gap - 1e5);
}

namespace {

// Punctuation of another font is often drawn behind the whole line, into the room left for it.
bool FillsGap(const Run& run, const Run& left, const Run& right) noexcept {
  const double near = 0.1 * run.size;
  return run.box.x1 > left.box.x2 - near && run.box.x2 < right.box.x1 + near;
}

// A run that lies within the line goes into a gap, or where it fits better than the neighbours there fit each other.
bool InsertBetween(Line& line, RunPtr& run, uint32_t options) {
  size_t best = 0;
  double best_score = 1e10;
  for (size_t i = 1; i < line.runs.size(); ++i) {
    const Run &left = *line.runs[i - 1], &right = *line.runs[i];
    const double now = ScoreJoin(left, right, options);
    const double a = ScoreJoin(left, *run, options), b = ScoreJoin(right, *run, options);
    if (a < 0 && b < 0 && FillsGap(*run, left, right)) {
      best = i;
      break;
    }
    if (a < now && b < now && a * b > best_score) best = i, best_score = a * b;
  }
  // The search starts at 1, so 0 means that no place was found, and then the run stays with its
  // owner.
  if (best) line.Insert(best, std::move(run));
  return best;
}

}  // namespace

// After true, `other` is used up: its runs are moved away, and an empty pointer may be left in it.
// A caller must read its box and numbers before.
bool JoinLine(Line& line, Line& other, uint32_t options) {
  const Rect &a = line.box, &b = other.box;
  if (other.runs.size() == 1 && line.runs.size() > 1 && b.x1 >= a.x1 && b.x2 <= a.x2)
    return InsertBetween(line, other.runs[0], options);
  if (line.runs.size() == 1 && other.runs.size() > 1 && a.x1 >= b.x1 && a.x2 <= b.x2) {
    if (!InsertBetween(other, line.runs[0], options)) return false;
    line = std::move(other);
    return true;
  }
  const bool in_front = b.x1 <= a.x1;
  const Run& end = in_front ? *line.runs.front() : *line.runs.back();
  const Run& next = in_front ? *other.runs.back() : *other.runs.front();
  if (ScoreJoin(end, next, options) >= 0) return false;
  line.Take(other);
  return true;
}

bool CanFollow(const Block& block, const Block& next, uint32_t options) noexcept {
  if ((options & e_content_order) && next.last + 1 != block.first && block.last + 1 != next.first) return false;
  const Line& line = block.lines.back();
  if (std::abs(block.size - next.size) > 0.6 * line.size) return false;
  const double gap = GapBetween(line.box, next.box);
  // The next line must share 85% of its own width with the last one, so a short last line of a
  // paragraph passes, but one much wider than the line above doesn't.
  if (gap >= 0 || -gap < 0.85 * (next.box.x2 - next.box.x1)) return false;
  const double down = line.baseline - next.lines.front().baseline;
  if (down > 4 * line.size || down < 0.5 * line.size) return false;
  // The second line sets the spacing, and later ones must keep to it within a tenth: 10.8 to 13.2
  // for 12.
  return block.spacing == 0 || (down >= 0.9 * block.spacing && down <= 1.1 * block.spacing);
}

}  // namespace qox::PDF::Text
