// The label of a point: its text, and what is drawn below it.
#pragma once

#include "base/values/Point.h"
#include "layout/paginate/charts/parts/ChartLabel.h"

namespace qox::Layout {

class DataLabel {
public:
  // The lines are no wider than `width`, where words allow it.
  DataLabel(PaginationRun& run, const ChartModel& chart, const ChartLabels& look, StringRef text, Unit width);

  void Fit(Unit width) { m_text.Fit(std::max(width - 2 * m_padding, 1)); }  // if words allow it
  Vec GetSize() const;
  Unit GetWidestWord() const { return m_text.GetWidestWord() + 2 * m_padding; }
  void Turn(double degrees) { m_text.Turn(degrees); }
  // With its middle there, moved as the file wants it, and as near as it can be inside of the chart.
  Area Place(Point middle, Vec chart_size) const;
  void Draw(Drawing& drawing, Area place) const;

private:
  const ChartLabels* m_look;
  ChartLabel m_text;
  Unit m_padding = 0;
};

}  // namespace qox::Layout
