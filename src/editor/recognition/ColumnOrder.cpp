/*
 * Puts lines that were read across columns side by side back into the order of the columns. Each
 * line joins the column whose last line it continues, or begins a new one, and the columns are
 * then written one after another.
 */
#include "editor/recognition/ColumnOrder.h"

#include <algorithm>
#include <cmath>

namespace qox::PDF::Editor {
namespace {

bool Follows(const TextLine& above, const TextLine& line) {
  constexpr double kSameSize = 0.1, kFarthest = 1.6, kMostIndent = 3;  // of the size
  // For size 10, the line has to be more than 5 and less than 16 lower.
  const double spacing = above.y - line.y;
  return line.along == above.along && line.runs_from_right == above.runs_from_right && line.size > 0 &&
         std::abs(line.size - above.size) <= kSameSize * line.size && spacing > line.size / 2 &&
         spacing < kFarthest * line.size &&
         std::abs(line.GetStretch().begin - above.GetStretch().begin) < kMostIndent * line.size;
}

// Cells of tables are shorter, and stay in their rows.
bool IsProse(const TextLine& line) {
  constexpr double kShortest = 15;  // sizes
  return line.end - line.begin > kShortest * line.size && !line.HasTab();
}

}  // namespace

void OrderLines(std::vector<TextLine>& lines) {
  constexpr size_t kMostColumns = 4;
  std::vector<std::vector<uint32_t>> columns;
  size_t last = 0;  // the column of the line before
  bool is_ordered = true;
  for (uint32_t i = 0; i < lines.size(); ++i) {
    size_t column = columns.size();
    if (i > 0 && Follows(lines[i - 1], lines[i]))
      column = last;
    else
      for (size_t k = columns.size(); k > 0 && k + kMostColumns > columns.size(); --k)
        if (const TextLine& above = lines[columns[k - 1].back()];
            Follows(above, lines[i]) && IsProse(above) && IsProse(lines[i])) {
          column = k - 1;
          break;
        }
    if (column == columns.size()) columns.emplace_back();
    // While each line joins the newest column, joining all columns would give the old order again.
    // L1 R1 L2 R2 fails at L2 and becomes L1 L2 R1 R2.
    is_ordered &= column + 1 == columns.size();
    columns[column].push_back(i);
    last = column;
  }
  if (is_ordered) return;
  std::vector<TextLine> ordered;
  ordered.reserve(lines.size());
  // Lines are moved only now, as the search above still compares them by index.
  for (const std::vector<uint32_t>& column : columns)
    for (const uint32_t i : column) ordered.push_back(std::move(lines[i]));
  lines = std::move(ordered);
}

}  // namespace qox::PDF::Editor
