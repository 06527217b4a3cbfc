// Cells of tables without rules, whose texts were read as one line:
//
//   Name              Age City        a row with cells that begin at both places
//   Christopher Long  7   Linz        tells where the others have to be divided
#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>
#include <optional>
#include <unordered_map>

#include "editor/recognition/BoxRows.h"
#include "editor/recognition/Cells.h"
#include "editor/recognition/Paragraphs.h"

namespace qox::PDF::Editor {
namespace {

class CellAligner {
public:
  explicit CellAligner(std::vector<TextLine>& lines) : m_lines(lines) {
    for (uint32_t i = 0; i < lines.size(); ++i) {
      if (!CanBeCell(lines[i])) continue;
      m_rows.Add({0, lines[i].y, 0, lines[i].y}, i);
      m_begins.push_back(i);
    }
    std::ranges::sort(m_begins, {}, [&lines](uint32_t i) { return lines[i].begin; });
  }

  // True: further ones may show now.
  bool Divide() {
    std::vector<TextLine> lines;
    for (TextLine& line : m_lines)
      if (CanBeCell(line)) Find(line);
    if (m_found.empty()) return false;
    for (TextLine& line : m_lines) {
      const auto places = m_found.find(&line);
      if (places == m_found.end())
        lines.push_back(std::move(line));
      else
        std::ranges::move(Split(line, places->second), std::back_inserter(lines));
    }
    m_lines = std::move(lines);
    return true;
  }

private:
  static constexpr double kSame = 0.25;  // points: cells begin exactly below each other

  static bool CanBeCell(const TextLine& line) {
    return line.along == Point{1, 0} && !line.runs_from_right && line.size > 0 && !line.letters.empty();
  }

  // Whether cells stand beside the one that begins at the place, in its row
  bool HasCellAt(const TextLine& row, double place) const {
    constexpr double kSameRow = 0.1;  // of the size
    const double off = kSameRow * row.size;
    bool has_any = false;
    m_rows.Visit(row.y - off, row.y + off, [&](uint32_t i) {
      has_any |= std::abs(m_lines[i].y - row.y) < off && std::abs(m_lines[i].begin - place) < kSame;
    });
    return has_any;
  }

  // Whether another row nearby has a cell that begins where the line does, and one that begins at the place
  bool IsColumn(const TextLine& line, double place) const {
    constexpr double kNear = 12;  // sizes
    auto at = std::ranges::lower_bound(m_begins, place - kSame, {}, [this](uint32_t i) { return m_lines[i].begin; });
    for (; at != m_begins.end() && m_lines[*at].begin < place + kSame; ++at) {
      const double distance = std::abs(m_lines[*at].y - line.y);
      if (distance > line.size / 2 && distance < kNear * line.size && HasCellAt(m_lines[*at], line.begin)) return true;
    }
    return false;
  }

  // The least width of a blank between cells: one like the others of a long line divides words, whatever begins below
  // it by chance.
  static double GetLeastGap(const TextLine& line) {
    constexpr int kLong = 6;         // blanks
    constexpr double kAlike = 1.15;  // of the usual one
    return std::ranges::count_if(line.letters, &Letter::IsBlank) < kLong ? -std::numeric_limits<double>::infinity()
                                                                         : kAlike * GetUsualBlank(line);
  }

  // Wide gaps are tabs: what stands behind them is aligned already.
  void Find(const TextLine& line) {
    constexpr double kWidest = 1.5;   // sizes
    std::optional<double> least_gap;  // measured once a column is found: most lines have none
    for (size_t i = 1; i + 1 < line.letters.size(); ++i) {
      const Letter &blank = line.letters[i], &next = line.letters[i + 1];
      if (!blank.IsBlank() || blank.advance >= kWidest * line.size || next.IsBlank() || !IsColumn(line, next.x))
        continue;
      if (!least_gap) least_gap = GetLeastGap(line);
      if (blank.advance >= *least_gap) m_found[&line].push_back(i);
    }
  }

  static std::vector<TextLine> Split(const TextLine& line, const std::vector<size_t>& blanks) {
    std::vector<TextLine> parts;
    for (size_t i = 0; i <= blanks.size(); ++i) {
      const size_t begin = i == 0 ? 0 : blanks[i - 1] + 1, end = i < blanks.size() ? blanks[i] : line.letters.size();
      TextLine& part = parts.emplace_back(line);
      part.letters.assign(line.letters.begin() + static_cast<ptrdiff_t>(begin),
                          line.letters.begin() + static_cast<ptrdiff_t>(end));
      part.begin = line.letters[begin].x;
      if (i < blanks.size()) part.end = line.letters[end].x;
    }
    return parts;
  }

  std::vector<TextLine>& m_lines;
  BoxRows m_rows;
  std::vector<uint32_t> m_begins;                                      // lines, by where they begin
  std::unordered_map<const TextLine*, std::vector<size_t>> m_found{};  // blanks between cells
};

}  // namespace

void DivideAlignedCells(Story& story) {
  constexpr size_t kMostLines = 5000;
  constexpr int kMostRounds = 3;
  for (int i = 0; i < kMostRounds && story.lines.size() <= kMostLines; ++i)
    if (!CellAligner(story.lines).Divide()) return;
}

}  // namespace qox::PDF::Editor
