// The legend of a chart: its entries below or beside each other.
#pragma once

#include "layout/paginate/charts/parts/ChartLabel.h"
#include "layout/paginate/charts/parts/LegendKeys.h"

namespace qox::Layout {

class LegendBox {
public:
  // The chart has a legend. `most` is what it may take, `wanted` the size that the file states for it; 0: none
  LegendBox(PaginationRun& run, const PreparedChart& chart, Vec most, Vec wanted);

  bool IsEmpty() const { return m_entries.empty(); }
  Vec GetSize() const { return m_size; }
  void Draw(PaginationRun& run, Vec corner) const;

private:
  struct Entry {
    ChartLabel label;
    LegendKey key;
    Vec size;    // with the key
    Vec corner;  // in the legend
  };

  bool StandsInColumn(Vec wanted) const;
  void PlaceInColumn(Vec most);
  void PlaceInRows(Vec most);
  void Stretch(Vec wanted);

  const ChartLegend& m_legend;
  const Unit m_text_size, m_line_height;
  Unit m_key_room = 0;
  std::vector<Entry> m_entries;
  Vec m_size;
};

}  // namespace qox::Layout
