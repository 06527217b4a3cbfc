// The series of a chart. Those with depth are read as flat ones, surfaces as columns of the same heights.
#pragma once

#include "ooxml/drawing/charts/look/ChartLook.h"

namespace qox::OOXML {

std::string GetUsualName(uint32_t number);  // of a series without one

class SeriesReader {
public:
  // The axes of the chart are there already. `size` is that of the chart.
  SeriesReader(const ChartLook& look, Layout::Vec size, Layout::ChartModel& into)
      : m_look(look), m_size(size), m_chart(into) {}

  // One element of the plot, such as c:barChart; others are passed over.
  void Read(const XML::Node& group);

private:
  struct Kind {
    XML::Name name;
    Layout::ChartSeries::Kind kind;
    Layout::ChartSeries::Look look;
    bool fills_area;
  };

  static const Kind* FindKind(XML::Name name);
  void ReadGroupLook(const XML::Node& group, const Kind& kind);
  Layout::ChartSeries MakeUsual(const XML::Node& group, const Kind& kind);
  uint32_t FindAxis(const XML::Node& group, const Kind& kind, bool is_for_names);
  void ReadSeries(const XML::Node& node, const XML::Node& group, const Layout::ChartSeries& usual, uint32_t count);
  void ReadData(const XML::Node& node, Layout::ChartSeries& series);
  void NameCategories(const XML::Node* source, Layout::ChartAxis& axis);
  void ReadLook(const XML::Node& node, const XML::Node& group, uint32_t usual_color, Layout::ChartSeries& series);
  Layout::ChartMarker ReadMarker(const XML::Node* marker, uint32_t color, const Layout::ChartMarker& usual) const;
  void ReadPoints(const XML::Node& node, const XML::Node& group, uint32_t count, Layout::ChartSeries& series);
  void TakeLabelTexts(const XML::Node& node, const Layout::ChartSeries& series,
                      std::map<uint32_t, Layout::ChartPoint>& own) const;
  void ReadPoint(const XML::Node& node, const Layout::ChartSeries& series, Layout::ChartPoint& point) const;

  const ChartLook& m_look;
  const Layout::Vec m_size;
  Layout::ChartModel& m_chart;
  uint32_t m_groups = 0;
};

}  // namespace qox::OOXML
