/*
 * Puts runs together to lines and blocks while they arrive in the order of the content. Add
 * compares each run with the line that is being built: it goes on with that line, begins the next
 * one below or above, or closes the block and begins another. The open block lives in `m_lines`,
 * with its size, its spacing and the end at which it grows. Closed blocks are gathered by
 * direction until Finish hands them out, so it has to come last.
 */
#include "text/layout/LineAssembly.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "text/layout/Fits.h"

namespace qox::PDF::Text {
namespace {

uint64_t HashText(const Run& run) noexcept {
  uint64_t hash = 14695981039346656037u;
  for (const Fragment& fragment : run.fragments) {
    for (const Glyph& glyph : fragment.glyphs) hash = (hash ^ glyph.unit) * 1099511628211u;
    // Ends each fragment with a blank, so that "ab" and "a b" differ.
    hash = (hash ^ ' ') * 1099511628211u;
  }
  return hash;
}

}  // namespace

void LineAssembly::Add(RunPtr run, uint32_t direction) {
  run->previous = m_previous;
  const bool turns = direction != m_direction;
  // IsDuplicate also records the run, so it is asked last, and only where duplicates are to be
  // dropped. A dropped run leaves `m_previous` alone, and the next one still names the last run
  // that was kept.
  if (!run->is_actual_text && !(m_options & e_keep_duplicates) && IsDuplicate(*run)) return;
  m_previous = run->number;
  const Fit fit = m_lines.empty() || turns ? Fit::none : Find(*run);
  if (fit == Fit::line) {
    Current().Add(std::move(run));
    m_size = Current().size;
    return;
  }
  if (fit == Fit::none) {
    std::deque<Line> held;
    // The last line opens the new block when it lies nearer to this run than to its own block.
    // With baselines 700, 688 and 671 the mean spacing is 13.67; a run at 662 is only 9 below,
    // less than 0.7 of that, so the line at 671 goes with it.
    if (std::exchange(m_last_line_goes, false) && !turns && m_lines.size() > 1 && !m_at_front) {
      held.push_back(std::move(m_lines.back()));
      m_lines.pop_back();
    }
    // Has to come before the direction changes, as the block is filed under `m_direction`.
    Flush();
    m_direction = direction;
    m_lines = std::move(held);
    m_size = run->size;
    m_spacing = 0;
  }
  m_at_front = fit == Fit::above;
  // Lines that climb the page go in front, which keeps the block in order from top to bottom.
  m_lines.emplace(m_at_front ? m_lines.begin() : m_lines.end(), std::move(run));
}

LineAssembly::Fit LineAssembly::Find(const Run& run) {
  const Line& line = Current();
  return Continues(line, run) ? Fit::line : FindNextLine(line, run);
}

bool LineAssembly::Continues(const Line& line, const Run& run) const {
  const bool in_front = run.box.x1 <= line.box.x1;
  const size_t count = line.runs.size();
  const Run& end = in_front ? *line.runs.front() : *line.runs.back();
  if (LineContinues(end, run, run.adjustment)) return true;
  // The last run may be a raised digit that the text behind it doesn't fit; then the run before
  // the digit decides.
  return count > 1 && !in_front && BridgesRaisedGlyph(*line.runs[count - 2], end, run);
}

bool LineAssembly::AreNeighbours(const Run& a, const Run& b) const noexcept {
  return !(m_options & e_content_order) || a.number + 1 == b.number || b.number + 1 == a.number;
}

bool LineAssembly::LineContinues(const Run& a, const Run& b, double adjustment) const {
  if (!AreNeighbours(a, b)) return false;
  if (std::abs(a.baseline - b.baseline) > 0.55 * std::max(a.size, b.size)) return false;
  const bool is_raised = std::abs(a.baseline - b.baseline) > 0.05 * std::max(a.size, b.size);
  if (!HaveLikeSizes(a, b)) {
    // A small run in a line of large ones
    const double line = m_lines.empty() ? 0 : (m_at_front ? m_lines.front() : m_lines.back()).size;
    // After a digit of size 6 in a line whose mean is 10, text of size 12 still goes on: it is
    // compared with the line instead of the digit.
    if (!(a.size < line && line < 2 * a.size && std::abs(line - b.size) < 0.6 * line)) return false;
  }
  const double gap = GapBetween(a.box, b.box);
  if (gap >= 0.03 * a.size) {
    const double wide_a = std::max(0.3 * a.size, a.GlyphWidth()), wide_b = std::max(0.3 * b.size, b.GlyphWidth());
    if (m_options & e_ignore_adjustment) adjustment = 0;
    // With glyphs 5 wide at size 10, a gap may reach 15, but 7.5 after a positive adjustment and
    // 25 after a negative one. From right to left it is 3.75. A raised run has to be within 5
    // besides.
    const double limit = m_right_to_left ? 0.75 * std::min(wide_a, wide_b)
                                         : std::max(wide_a, wide_b) * (adjustment > 0   ? 1.5
                                                                       : adjustment < 0 ? 5
                                                                                        : 3);
    return gap <= limit && !(is_raised && gap > std::max(wide_a, wide_b));
  }
  if (m_right_to_left || -gap <= 0.3 * a.size || a.glyph_count < 2 || b.glyph_count < 2) return true;
  const double middle_a = (a.box.x1 + a.box.x2) / 2, middle_b = (b.box.x1 + b.box.x2) / 2;
  // Longer runs may overlap deeply only if the second begins behind the middle of the first: after
  // one from 0 to 100, a run from 60 to 160 goes on, one from 40 doesn't.
  return middle_a <= middle_b && middle_a < b.box.x1;
}

// A footnote's number between two words doesn't part them.
bool LineAssembly::BridgesRaisedGlyph(const Run& a, const Run& raised, const Run& c) const {
  if (raised.glyph_count != 1 || raised.size >= a.size || raised.size >= c.size) return false;
  if (!(a.box.x1 < raised.box.x1 && raised.box.x1 < c.box.x1)) return false;
  if (raised.baseline <= a.baseline + 0.2 * a.size || raised.baseline <= c.baseline + 0.2 * c.size) return false;
  // Sets the raised glyph down on the baseline of the text before it, at that text's size, and
  // asks whether the next run would follow it there.
  Run on_line;
  on_line.box = raised.box;
  on_line.glyph_count = 1;
  on_line.number = raised.number;
  on_line.baseline = a.baseline;
  on_line.size = a.size;
  return LineContinues(on_line, c, c.adjustment);
}

// Changes the mean size and spacing when it finds a fit, so it may be asked only once for a run,
// and the run must then be placed as it says.
LineAssembly::Fit LineAssembly::FindNextLine(const Line& line, const Run& run) {
  const Run& a = *line.runs.front();
  if (!AreNeighbours(*line.runs.back(), run)) return Fit::none;
  if (std::abs(m_size - run.size) > 0.6 * line.size) return Fit::none;
  const double gap = GapBetween(line.box, run.box), width = run.box.x2 - run.box.x1;
  if (gap >= 0 || -gap < 0.7 * std::min(width, line.box.x2 - line.box.x1)) return Fit::none;
  const double down = line.baseline - run.baseline;
  if (std::abs(down) < 0.5 * a.size || std::abs(down) > 4 * a.size) return Fit::none;
  if (m_spacing != 0) {
    if ((down > 0) != (m_spacing > 0)) return Fit::none;
    if (std::abs(down) < 0.7 * std::abs(m_spacing)) {
      m_last_line_goes = true;
      return Fit::none;
    }
    if (std::abs(down) > 1.45 * std::abs(m_spacing)) return Fit::none;
  }
  const bool is_below = down > 0;
  // A block of two or more lines grows at one end only; a single line may still go either way.
  if (is_below ? m_at_front && m_lines.size() > 1 : !m_at_front && m_lines.size() > 1) return Fit::none;
  const double count = static_cast<double>(m_lines.size());
  m_size = (m_size * count + run.size) / (count + 1);
  m_spacing = m_spacing == 0 ? down : (m_spacing * count + down) / (count + 1);
  return is_below ? Fit::below : Fit::above;
}

// Shadows and bold letters are often the same text drawn again, a little beside itself.
bool LineAssembly::IsDuplicate(const Run& run) {
  const Extent b{run.box.x1, run.box.x2, run.baseline};  // glyphs of blurred shadows are higher
  constexpr double kSlant = 0.618;                       // no direction in which dots are set
  // Folds the place into one number, so that the sorted texts can be searched in a narrow strip.
  // Matches differ by less than 1 + 0.618 * 2 = 2.24 times `near`, so a reach of 3 misses none.
  const std::pair place(HashText(run), b.x1 + kSlant * b.baseline);
  const double near = 0.1 * run.size;
  for (auto text = m_texts.lower_bound({place.first, place.second - 3 * near});
       text != m_texts.end() && text->first <= std::pair(place.first, place.second + 3 * near); ++text) {
    const Extent& a = text->second;
    if (std::abs(a.x1 - b.x1) < near && std::abs(a.x2 - b.x2) < near && std::abs(a.baseline - b.baseline) < 2 * near)
      return true;
  }
  m_texts.emplace(place, b);
  return false;
}

// Without open lines it adds no block, so a change of direction at the start leaves nothing empty
// behind.
void LineAssembly::Flush() {
  if (m_lines.empty()) return;
  const auto known = std::find_if(m_groups.begin(), m_groups.end(),
                                  [this](const Group& group) { return group.direction == m_direction; });
  Group& group = known == m_groups.end() ? m_groups.emplace_back(Group{m_direction, {}}) : *known;
  Block& block = group.blocks.emplace_back();
  for (Line& line : m_lines) block.Add(std::move(line));
  m_lines.clear();
}

std::vector<LineAssembly::Group> LineAssembly::Finish() {
  Flush();
  return std::move(m_groups);
}

}  // namespace qox::PDF::Text
