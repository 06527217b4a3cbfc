/*
 * Divides lines where an upright rule crosses a gap between letters, then reorders the parts so
 * that the text of one cell stays together. Thin drawings are gathered as rules first, in two
 * lists with an index by height each. A single pass then splits each line and collects rows, and a
 * row is sorted by cell once it is complete, if one of its lines was split. Rows end at level
 * rules or where the lines stop going down the page.
 */
#include "editor/recognition/Cells.h"

#include <algorithm>
#include <iterator>
#include <limits>

#include "editor/recognition/BoxRows.h"

namespace qox::PDF::Editor {
namespace {

constexpr double kThickest = 3;  // rules

class CellFinder {
public:
  explicit CellFinder(Story& story) : m_story(story) {
    for (const Rect& box : story.drawings) {
      const bool is_thin = box.x2 - box.x1 < kThickest, is_low = box.y2 - box.y1 < kThickest;
      // Thin both ways is a dot, thick both ways an area: neither divides cells. A box of 1 by 200
      // is an upright rule.
      if (is_thin == is_low) continue;
      std::vector<Rect>& rules = is_thin ? m_upright : m_level;
      (is_thin ? m_upright_rows : m_level_rows).Add(box, static_cast<uint32_t>(rules.size()));
      // The rows were given the size of the list before this, which is the index that the box gets
      // here.
      rules.push_back(box);
    }
  }

  void Divide() {
    constexpr size_t kMostRules = 2000;  // drawings have more
    if (m_upright.empty() || m_upright.size() + m_level.size() > kMostRules) return;
    std::vector<TextLine> lines;
    size_t row = 0;  // where its first line stands
    bool has_cells = false;
    for (TextLine& line : m_story.lines) {
      // Has to come before sorting, which may put a line of another cell last.
      if (!lines.empty() && !IsSameRow(lines.back(), line)) {
        if (has_cells) SortCells(lines, row);
        row = lines.size();
        has_cells = false;
      }
      std::vector<TextLine> parts = Split(line);
      has_cells |= parts.size() > 1;
      std::ranges::move(parts, std::back_inserter(lines));
    }
    if (has_cells) SortCells(lines, row);
    m_story.lines = std::move(lines);
  }

private:
  // The rightmost rule between the places that stands beside the line; none: less than all places
  double FindRule(const TextLine& line, double from, double to) const {
    double found = -std::numeric_limits<double>::infinity();
    m_upright_rows.Visit(line.y, line.y + line.size / 2, [&](uint32_t number) {
      const Rect& rule = m_upright[number];
      const double x = (rule.x1 + rule.x2) / 2;
      // The rule has to reach from the baseline to half the size above it: for y = 100 and size
      // 10, from 100 to 105.
      if (rule.y1 <= line.y && rule.y2 >= line.y + line.size / 2 && x >= from && x <= to) found = std::max(found, x);
    });
    return found;
  }

  std::vector<TextLine> Split(TextLine& line) const {
    std::vector<TextLine> parts;
    // Taken out first, so that the copies of the line below don't copy all letters each time.
    const std::vector<Letter> letters = std::move(line.letters);
    size_t begin = 0;
    const auto add = [&](size_t end, double right) {
      TextLine& part = parts.emplace_back(line);
      part.letters.assign(letters.begin() + static_cast<ptrdiff_t>(begin),
                          letters.begin() + static_cast<ptrdiff_t>(end));
      part.begin = letters[begin].x;
      part.end = right;
    };
    if (line.along == Point{1, 0})
      for (size_t i = 1; i + 1 < letters.size(); ++i) {
        const Letter& blank = letters[i];
        // Only the last blank of several counts, and no part may be left without letters.
        if (!blank.IsBlank() || letters[i + 1].IsBlank() || i == begin) continue;
        if (FindRule(line, blank.x, letters[i + 1].x) < blank.x) continue;
        add(i, blank.x);
        begin = i + 1;
      }
    add(letters.size(), line.end);
    return parts;
  }

  bool IsSameRow(const TextLine& above, const TextLine& line) const {
    if (above.flow != line.flow || above.along != line.along || line.y >= above.y) return false;
    bool has_rule = false;
    m_level_rows.Visit(line.y, above.y, [&](uint32_t number) {
      const Rect& rule = m_level[number];
      has_rule |= rule.y1 > line.y && rule.y2 < above.y && rule.x1 < line.end && rule.x2 > line.begin;
    });
    return !has_rule;
  }

  void SortCells(std::vector<TextLine>& lines, size_t row) const {
    std::vector<std::pair<double, TextLine>> cells;  // by the rules on their left
    for (size_t i = row; i < lines.size(); ++i) {
      const double edge = FindRule(lines[i], -std::numeric_limits<double>::infinity(), lines[i].begin);
      cells.emplace_back(edge, std::move(lines[i]));
    }
    // Stable, so that lines of one cell keep their order: with a rule at 100, A1 B1 A2 B2 have the
    // edges -∞, 100, -∞, 100 and become A1 A2 B1 B2.
    std::ranges::stable_sort(cells, {}, [](const auto& cell) { return cell.first; });
    for (size_t i = row; i < lines.size(); ++i) lines[i] = std::move(cells[i - row].second);
  }

  Story& m_story;
  std::vector<Rect> m_upright, m_level;  // rules
  BoxRows m_upright_rows, m_level_rows;
};

}  // namespace

void DivideCells(Story& story) { CellFinder(story).Divide(); }

}  // namespace qox::PDF::Editor
