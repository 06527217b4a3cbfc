// How the parts of a chart look: as they state it themselves, or else as the style of the chart has it. Colours come
// out as they are seen.
#pragma once

#include "layout/elements/charts/ChartModel.h"
#include "ooxml/drawing/charts/look/NumberedStyle.h"
#include "ooxml/drawing/charts/look/ThemedHost.h"
#include "ooxml/drawing/text/FlowDmlRunProperties.h"

namespace qox::OOXML {

class ChartLook {
public:
  ChartLook(const XML::Node& chart_space, const opc::Part& part, const iDrawingHost& host);

  const opc::Part& GetPart() const { return m_part; }
  const iDrawingHost& GetHost() const { return m_host; }

  // What the style part of the chart has for an element, such as cs:gridlineMajor, that has no c:spPr; null: nothing
  const XML::Node* FindUsualLook(XML::Name element) const;
  const XML::Node* GetUsualLooks() const { return m_usual_looks; }  // cs:chartStyle; null: the chart has none

  // `look` is the part's c:spPr or cx:spPr, or null.
  Layout::ChartFill GetFill(const XML::Node* look, uint32_t usual) const;
  Layout::ChartLine GetLine(const XML::Node* look, Layout::ChartLine usual) const;
  uint32_t GetSeriesColor(uint32_t number, uint32_t count) const;

  const NumberedStyle& GetNumberedStyle() const { return m_numbered; }
  ColorContext GetColors() const;  // with that of the first series, which a style may ask for
  // Of axes, legends and tables: on black grounds as light as their text
  Layout::ChartLine GetFrameLine(const XML::Node* look, Layout::ChartLine usual) const;

  // Of text that states nothing, and the same with what c:txPr or cx:txPr of the parent says
  const FlowDmlRunProperties& GetText() const { return m_text; }
  FlowDmlRunProperties ReadText(const XML::Node* parent, FlowDmlRunProperties text) const;
  FlowDmlRunProperties GetTitleText(bool is_of_chart) const;
  std::shared_ptr<Layout::Style> GetStyle(const XML::Node* parent) const;  // null: as that of the chart
  std::shared_ptr<Layout::Style> MakeStyle(const FlowDmlRunProperties& text) const;

private:
  const opc::Part& m_part;
  const ThemedHost m_host;
  const XML::Node* const m_usual_looks;
  FlowDmlRunProperties m_text;
  bool m_states_size = false;
  uint32_t m_style = 0;
  const NumberedStyle m_numbered;
  std::optional<uint32_t> m_first_color;
};

// How far the text of c:txPr or of a text body is turned, clockwise in degrees; none: it doesn't say.
std::optional<double> ReadTurn(const XML::Node* body);

}  // namespace qox::OOXML
