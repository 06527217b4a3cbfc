// The values of a chart in rows and columns below its plot: each stands under its category.
#pragma once

#include "layout/paginate/charts/parts/ChartLabel.h"
#include "layout/paginate/charts/parts/LegendKeys.h"

namespace qox::Layout {

class DataTable {
public:
  // Names of series are at most as wide as `widest`.
  DataTable(PaginationRun& run, const PreparedChart& chart, const PreparedAxis& categories, Unit widest);

  void Fit(Unit width);  // of all categories
  Unit GetHeight() const;
  Unit GetNameWidth() const { return m_name_width; }  // left of the plot
  void Draw(Drawing& drawing, Vec corner) const;      // `corner` is that of the categories

private:
  struct Row {
    ChartLabel name;
    LegendKey key;
    std::vector<ChartLabel> cells;  // one a category
    Unit height = 0;
  };

  Unit GetColumn(size_t number) const {
    return static_cast<Unit>(int64_t{m_width} * static_cast<int64_t>(number) / std::max<int64_t>(m_columns, 1));
  }
  void DrawGrid(Drawing& drawing, Vec corner) const;

  const ChartDataTable& m_table;
  Unit m_line_height = 0, m_text_size = 0, m_name_width = 0, m_header_height = 0, m_width = 0;
  int64_t m_columns = 0;
  bool m_is_reversed = false;  // the first category stands on the right
  std::vector<ChartLabel> m_header;
  std::vector<Row> m_rows;
};

}  // namespace qox::Layout
