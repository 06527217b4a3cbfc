// Finds the room of a plot with axes: labels, titles and the data table take what they need around it. As the width of
// the plot decides how its labels stand, this needs a few tries.
#pragma once

#include "layout/paginate/charts/parts/AxisFrame.h"
#include "layout/paginate/charts/parts/AxisTexts.h"
#include "layout/paginate/charts/parts/DataTable.h"
#include "layout/paginate/charts/parts/TitleBox.h"

namespace qox::Layout {

class PlotFitter {
public:
  // `room` is what title and legend have left, from the corner of the chart.
  PlotFitter(PaginationRun& run, const Chart& chart, const PreparedChart& prepared, Vec size, Area room);

  bool HasRoom() const { return m_frame.plot.width > 0 && m_frame.plot.height > 0; }
  const AxisFrame& GetFrame() const { return m_frame; }
  void DrawGround();  // the plot and its grid, below the series
  void DrawAxes();    // with all that stands around them

private:
  struct Axis {
    std::unique_ptr<AxisTexts> texts;  // null where it has no labels
    TitleBox title;
  };

  void MakeScales(Area room);
  void MakeAxes();
  Area FindStatedPlot(Area room) const;
  void Fit(Area room);
  Sides<Unit> Measure(Area plot);
  Sides<Unit> FindExcess(const Sides<Unit>& around, Area plot) const;
  Unit GetAxisLength(size_t axis, Area plot) const { return m_chart.axes[axis].is_upright ? plot.height : plot.width; }
  bool IsTabled(size_t axis) const;
  double FindLine(size_t axis) const;       // where the axis stands, as a part of the plot
  double FindLabelEdge(size_t axis) const;  // where its labels begin
  Vec FindBegin(size_t axis, double across) const;
  std::vector<double> ListMarks(size_t axis, const std::vector<AxisTick>& ticks) const;
  void DrawGrid(size_t axis, const std::vector<AxisTick>& ticks, const ChartLine& line);
  void DrawTicks(size_t axis, const std::vector<AxisTick>& ticks, ChartTicks kind, double length);
  void DrawTitle(size_t axis, Unit away);

  PaginationRun& m_run;
  const Chart& m_node;
  const PreparedChart& m_chart;
  const Vec m_size;
  const Area m_room;
  AxisFrame m_frame;
  std::vector<Axis> m_axes;
  std::optional<DataTable> m_table;
  size_t m_table_axis = 0;
};

}  // namespace qox::Layout
