/*
 * Keeps the measures of a line or block in step with what it holds: each run or line that comes in
 * widens the box and shifts the mean size at once. The old count is taken before the new piece is
 * stored, and what is needed from it is read before it is moved away.
 */
#include "text/layout/Blocks.h"

#include <algorithm>
#include <iterator>

namespace qox::PDF::Text {

// Before the run joins the others
void Line::Measure(const Run& run) {
  const double count = static_cast<double>(runs.size());
  box = runs.empty() ? run.box : Unite(box, run.box);
  size = (size * count + run.size) / (count + 1);
  // On a tie the earlier run keeps the baseline.
  if (run.glyph_count <= longest) return;
  longest = run.glyph_count;
  baseline = run.baseline;
}

void Line::Insert(size_t place, RunPtr run) {
  Measure(*run);
  runs.insert(runs.begin() + static_cast<ptrdiff_t>(place), std::move(run));
}

void Line::Add(RunPtr run) {
  size_t place = runs.size();
  const double end = run->box.x2 - 0.03 * run->size;  // what begins there follows the run
  while (place > 0 && runs[place - 1]->box.x1 >= end) --place;
  // A run that begins left of the whole line goes in front, even if it is so wide that the search
  // above stopped early.
  if (!runs.empty() && run->box.x1 < box.x1) place = 0;
  Insert(place, std::move(run));
}

void Line::Take(Line& other) {
  const bool in_front = other.box.x1 <= box.x1;
  const double count = static_cast<double>(runs.size()), more = static_cast<double>(other.runs.size());
  box = Unite(box, other.box);
  size = (size * count + other.size * more) / (count + more);
  if (other.longest > longest) {
    longest = other.longest;
    baseline = other.baseline;
  }
  runs.insert(in_front ? runs.begin() : runs.end(), std::make_move_iterator(other.runs.begin()),
              std::make_move_iterator(other.runs.end()));
  other.runs.clear();
}

void Block::Add(Line line) {
  const double count = static_cast<double>(lines.size());
  box = lines.empty() ? line.box : Unite(box, line.box);
  size = (size * count + line.size) / (count + 1);
  for (const RunPtr& run : line.runs) {
    first = std::min(first, run->number);
    last = std::max(last, run->number);
  }
  lines.push_back(std::move(line));
  // `count` is now the number of gaps: baselines 700, 688 and 676 give 24 / 2 = 12.
  if (lines.size() > 1) spacing = (lines.front().baseline - lines.back().baseline) / count;
}

}  // namespace qox::PDF::Text
