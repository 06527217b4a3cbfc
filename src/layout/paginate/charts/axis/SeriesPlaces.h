// Where the points of a series stand in the plot: in units, from the corner of the chart.
#pragma once

#include "layout/paginate/charts/parts/AxisFrame.h"

namespace qox::Layout {

class SeriesPlaces {
public:
  SeriesPlaces(const PreparedChart& chart, const PreparedSeries& series, const AxisFrame& frame);

  Point Find(double along, double value) const { return Join(ScaleAlong(m_along->GetPlace(along)), GetValue(value)); }
  // A box stands beside the others of its category.
  Point FindInBox(double along, double value) const { return Join(GetBoxMiddle(along), GetValue(value)); }
  Point FindEnd(const PreparedPoint& point) const { return FindInBox(point.along, point.to); }
  // Where the first axis crosses the other one, unless the point stands on others.
  Point FindBase(const PreparedPoint& point) const;
  bool IsInPlot(Point place) const;

  // Whether the first axis is upright, so that boxes lie
  bool IsLying() const { return m_is_lying; }
  double GetBoxWidth() const { return m_box_width; }  // 0 of lines

private:
  double ScaleAlong(double place) const;
  double GetBoxMiddle(double along) const { return ScaleAlong(m_along->GetPointPlace(along)) + m_box_shift; }
  double GetValue(double value) const { return Scale(m_values->GetPlace(value)); }
  double Scale(double place) const;
  Point Join(double along, double value) const { return m_is_lying ? Point{value, along} : Point{along, value}; }

  Area m_plot;
  const AxisScale *m_along, *m_values;
  bool m_is_lying, m_is_mirrored, m_is_stacked;
  double m_base = 0;  // of what stands on the axis
  double m_box_width = 0, m_box_shift = 0;
};

}  // namespace qox::Layout
