/*
 * Lays out the values of the series as a table whose columns divide the width of the categories
 * evenly, while the names stand to the left of it. The constructor makes the labels and settles
 * the heights of the rows and the width of the names; Fit then sets the columns and the height of
 * the header. GetHeight and Draw rely on both, so Fit comes first.
 */
#include "layout/paginate/charts/parts/DataTable.h"

#include "layout/paginate/charts/data/ShownNumbers.h"

namespace qox::Layout {
namespace {

constexpr uint32_t kMostColumns = 1000;  // more would be too narrow for any text

}  // namespace

// The chart must have a table, which is kept by reference and has to outlive this object. The
// order is reversed just for categories that lie along a horizontal axis.
DataTable::DataTable(PaginationRun& run, const PreparedChart& chart, const PreparedAxis& categories, Unit widest)
    : m_table(*chart.model.table),
      m_columns(std::min(categories.categories, kMostColumns)),
      m_is_reversed(!categories.is_upright && categories.model->is_reversed) {
  const ResolvedFormat& format =
      GetChartFormat(run, chart.model, m_table.style ? m_table.style : categories.model->style);
  m_line_height = GetLineHeight(run, format) * 11 / 10, m_text_size = format.size;
  for (uint32_t i = 0; i < m_columns; ++i) m_header.emplace_back(run, format, chart.ShowCategory(categories, i));
  // One text size is free space around the name, of which Draw leaves half at the left; the key is
  // added if it is shown.
  const Unit key = m_text_size + (m_table.shows_keys ? GetKeyWidth(true, m_text_size) : 0);
  widest = std::max(widest - key, m_text_size);
  for (const uint32_t place : chart.in_legend) {
    const ChartSeries& series = *chart.series[place].model;
    Row& row = m_rows.emplace_back(Row{ChartLabel(run, format, series.name), GetKey(series), {}, 0});
    row.cells.resize(static_cast<size_t>(m_columns));
    // Values carry the number of their category, so gaps are possible: a cell without a value
    // stays an empty label. Points beyond the last column are left out.
    for (const ChartNumber& value : series.values)
      if (value.point < m_columns)
        row.cells[value.point] = ChartLabel(run, format, ShowNumber(value.value, series.format));
    // Three lines at most, and words wider than the room are cut, so that a long name can't push
    // the plot aside.
    row.name.Fit(widest, 3, widest);
    row.height = std::max(row.name.GetSize().y, m_line_height);
    m_name_width = std::max(m_name_width, row.name.GetSize().x + key);
  }
}

void DataTable::Fit(Unit width) {
  m_width = std::max(width, 1);
  // GetColumn divides m_width, which therefore has to be set before.
  const Unit column = GetColumn(1);
  m_header_height = m_line_height;
  for (ChartLabel& name : m_header) {
    name.Fit(column, 4, column);
    m_header_height = std::max(m_header_height, name.GetSize().y);
  }
}

Unit DataTable::GetHeight() const {
  Unit height = m_header_height;
  for (const Row& row : m_rows) height += row.height;
  return height;
}

void DataTable::Draw(Drawing& drawing, Vec corner) const {
  DrawGrid(drawing, corner);
  const auto draw_cell = [&](const ChartLabel& text, size_t column, Unit top, Unit height) {
    const Vec size = text.GetSize();
    // With five columns, the first cell goes to column 4 and the last to column 0.
    if (m_is_reversed) column = m_header.size() - 1 - column;
    // The difference of two edges, so that rounding leaves no gaps: a width of 1000 in three
    // columns has edges at 0, 333, 666 and 1000, and the last column is 334 wide.
    const Unit left = GetColumn(column), width = GetColumn(column + 1) - left;
    text.Draw(drawing, {corner.x + left + (width - size.x) / 2, top + (height - size.y) / 2});
  };
  drawing.BeginTag({"P", Element::MakeSerial()});
  for (size_t i = 0; i < m_header.size(); ++i) draw_cell(m_header[i], i, corner.y, m_header_height);
  Unit top = corner.y + m_header_height;
  for (const Row& row : m_rows) {
    // Names lie left of the corner, which is that of the first column.
    Unit left = corner.x - m_name_width + m_text_size / 2;
    if (m_table.shows_keys) {
      const Unit key = GetKeyWidth(true, m_text_size);
      DrawKey(drawing, row.key, m_text_size, {left + key / 2.0, top + row.height / 2.0});
      left += key;
    }
    row.name.Draw(drawing, {left, top + (row.height - row.name.GetSize().y) / 2}, Alignment::begin);
    for (size_t i = 0; i < row.cells.size(); ++i)
      if (!row.cells[i].IsEmpty()) draw_cell(row.cells[i], i, top, row.height);
    top += row.height;
  }
  drawing.EndTag();
}

// The corner above the names stays free.
void DataTable::DrawGrid(Drawing& drawing, Vec corner) const {
  // The left edge is that of the names; the columns begin at the corner.
  const double left = corner.x - m_name_width, right = corner.x + m_width, bottom = corner.y + GetHeight();
  const double below_header = corner.y + m_header_height;
  const auto draw = [&](Point from, Point to) { DrawLine(drawing, from, to, m_table.line); };
  if (m_table.has_outline) {
    // Begins at the corner rather than at `left`, as there is no header above the names.
    draw({double(corner.x), double(corner.y)}, {right, double(corner.y)});
    draw({left, bottom}, {right, bottom});
    draw({left, below_header}, {left, bottom});
    draw({right, double(corner.y)}, {right, bottom});
  }
  if (m_table.has_rows) {
    double place = below_header;
    for (const Row& row : m_rows) {
      // The line above each row, the first of them below the header; the bottom edge belongs to
      // the outline.
      draw({left, place}, {right, place});
      place += row.height;
    }
  }
  // The left edge of each column, from the header down; the right edge of the last one belongs to
  // the outline.
  if (m_table.has_columns)
    for (size_t i = 0; i < static_cast<size_t>(m_columns); ++i)
      draw({double(corner.x + GetColumn(i)), double(corner.y)}, {double(corner.x + GetColumn(i)), bottom});
}

}  // namespace qox::Layout
