/*
 * Arranges the entries of a legend in one column or in rows, and draws them with their keys. The
 * constructor does the whole layout: it measures the entries, chooses an arrangement, shortens or
 * drops what exceeds the room, and spreads the rest over a larger size if one is wanted. Corners
 * are relative to the legend, so Draw can put it anywhere afterwards.
 */
#include "layout/paginate/charts/parts/LegendBox.h"

#include <algorithm>

namespace qox::Layout {
namespace {

const ResolvedFormat& GetFormat(PaginationRun& run, const PreparedChart& chart) {
  return GetChartFormat(run, chart.model, chart.model.legend->style);
}

// A bound on the entries worth measuring, as if each took a square of one line height: a room of
// 5000 by 1000 with lines of 200 gives 25 * 5 = 125. A side that is too short still counts as 1.
size_t CountPossible(Vec room, Unit line) {
  constexpr size_t kMost = 1000;
  const auto count = [line](Unit length) { return static_cast<size_t>(std::max(length / std::max(line, 1), 1)); };
  return std::min(count(room.x) * count(room.y), kMost);
}

}  // namespace

LegendBox::LegendBox(PaginationRun& run, const PreparedChart& chart, Vec most, Vec wanted)
    : m_legend(*chart.model.legend),
      m_text_size(GetFormat(run, chart).size),
      m_line_height(GetLineHeight(run, GetFormat(run, chart)) * 11 / 10) {
  std::vector<LegendEntry> entries = ListEntries(chart, CountPossible(most, m_line_height));
  const bool has_lines = std::ranges::any_of(entries, [](const LegendEntry& entry) { return entry.key.is_line; });
  // One key with a line widens the room of all keys, so that the texts begin equally far from
  // their entries' left edges.
  m_key_room = GetKeyWidth(has_lines, m_text_size) + m_text_size / 2;
  for (LegendEntry& entry : entries) {
    ChartLabel label(run, GetFormat(run, chart), entry.text);
    const Vec size = label.GetSize();
    m_entries.push_back(
        {std::move(label), std::move(entry.key), {size.x + m_key_room, std::max(size.y, m_line_height)}, {}});
  }
  if (m_entries.empty()) return;
  StandsInColumn(wanted) ? PlaceInColumn(most) : PlaceInRows(most);
  // Comes last, as it compares the wanted size with the one that the placing has found.
  Stretch(wanted);
}

// A place that is too low for a column, and wide enough, has several.
bool LegendBox::StandsInColumn(Vec wanted) const {
  if (m_legend.side == ChartLegend::Side::top || m_legend.side == ChartLegend::Side::bottom) return false;
  Vec column;
  for (const Entry& entry : m_entries) column = {std::max(column.x, entry.size.x), column.y + entry.size.y};
  // Without a wanted size, the first condition holds and a column results. For a column of 1500 by
  // 2400, a wanted size of 3200 by 1500 is at least twice as wide, and 2400 exceeds 1800, so rows
  // are chosen.
  return wanted.x < 2 * column.x || column.y <= wanted.y * 6 / 5;
}

void LegendBox::PlaceInColumn(Vec most) {
  size_t count = 0;
  for (Entry& entry : m_entries) {
    if (entry.size.x > most.x) {
      entry.label.Fit(most.x - m_key_room, 4, most.x - m_key_room);
      const Vec size = entry.label.GetSize();
      entry.size = {std::min(size.x + m_key_room, most.x), std::max(size.y, m_line_height)};
    }
    // The first entry stays even if it is too high. The first one after it that has no room ends
    // the column, and the later ones are dropped with it.
    if (count > 0 && m_size.y + entry.size.y > most.y) break;
    entry.corner = {0, m_size.y};
    m_size = {std::max(m_size.x, entry.size.x), m_size.y + entry.size.y};
    ++count;
  }
  m_entries.resize(count);
}

// All columns are as wide as the widest entry, unless a single row has room for all. Rows are evenly filled.
void LegendBox::PlaceInRows(Vec most) {
  const Unit gap = m_text_size;
  Unit widest = 0;
  // Begins below zero because there is one gap fewer than entries: three of 1000 with gaps of 200
  // give -200 + 3 * 1200 = 3400.
  int64_t whole = -gap;
  for (const Entry& entry : m_entries) widest = std::max(widest, entry.size.x), whole += entry.size.x + gap;
  widest = std::min(widest, most.x);
  const bool is_one_row = whole <= most.x;
  // The added gap makes up for the last column, which has none behind it: 3300 with columns of
  // 1000 and gaps of 200 gives 3500 / 1200, so 2.
  const auto in_row = is_one_row ? m_entries.size() : static_cast<size_t>(std::max((most.x + gap) / (widest + gap), 1));
  const auto most_rows = static_cast<size_t>(std::max(most.y / std::max(m_line_height, 1), 1));
  const size_t rows = std::min((m_entries.size() + in_row - 1) / in_row, most_rows);
  // Evens out the rows: five entries with room for four in a row need two rows, and three columns
  // then give 3 and 2 instead of 4 and 1.
  const size_t columns = std::min((m_entries.size() + rows - 1) / rows, in_row);
  if (m_entries.size() > rows * columns) m_entries.resize(rows * columns);
  Unit left = 0;
  for (size_t i = 0; i < m_entries.size(); ++i) {
    Entry& entry = m_entries[i];
    if (i % columns == 0) left = 0;
    // A single line, since rows here are one line high.
    if (entry.size.x > widest) entry.label.Fit(widest - m_key_room, 1, widest - m_key_room), entry.size.x = widest;
    entry.corner = {left, static_cast<Unit>(i / columns) * m_line_height};
    m_size = {std::max(m_size.x, left + entry.size.x), entry.corner.y + m_line_height};
    left += (is_one_row ? entry.size.x : widest) + gap;
  }
}

// A legend that the file wants to be larger has more room between its entries.
void LegendBox::Stretch(Vec wanted) {
  const Vec spare{std::max(wanted.x - m_size.x, 0), std::max(wanted.y - m_size.y, 0)};
  const auto move = [](Unit place, Unit length, Unit more) {
    // Moves each corner in proportion, in 64 bits because of the product: with a height of 1000
    // and 500 to spare, 400 becomes 600, and 0 stays. Entries keep their size.
    return length > 0 ? static_cast<Unit>(place + int64_t{more} * place / length) : place;
  };
  for (Entry& entry : m_entries)
    entry.corner = {move(entry.corner.x, m_size.x, spare.x), move(entry.corner.y, m_size.y, spare.y)};
  m_size = m_size + spare;
}

void LegendBox::Draw(PaginationRun& run, Vec corner) const {
  if (IsEmpty()) return;
  constexpr Unit kPadding = 80;
  Shape ground;
  // The ground reaches beyond the size that GetSize reports, by the padding on every side.
  ground.AddRect({corner.x - kPadding, corner.y - kPadding, m_size.x + 2 * kPadding, m_size.y + 2 * kPadding});
  SetFill(ground, m_legend.fill);
  SetLine(ground, m_legend.line);
  AddShape(run.drawing, std::move(ground));
  run.drawing.BeginTag({"P", Element::MakeSerial()});
  for (const Entry& entry : m_entries) {
    const Vec place = corner + entry.corner;
    // Takes off the gap that the constructor added, which leaves the width of the key alone.
    const Unit key = m_key_room - m_text_size / 2;
    DrawKey(run.drawing, entry.key, m_text_size, {place.x + key / 2.0, place.y + m_line_height / 2.0});
    // The line height contains a tenth more than the text needs; half of that goes above it. For
    // 220, the text has 200 and begins 10 lower.
    const Unit above = (m_line_height - m_line_height * 10 / 11) / 2;
    entry.label.Draw(run.drawing, {place.x + m_key_room, place.y + above}, Alignment::begin);
  }
  run.drawing.EndTag();
}

}  // namespace qox::Layout
