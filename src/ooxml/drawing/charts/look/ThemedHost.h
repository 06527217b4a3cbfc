// The document that a chart stands in, as the chart sees it: one that came from elsewhere has brought its theme along.
#pragma once

#include "ooxml/drawing/objects/iDrawingHost.h"
#include "ooxml/drawing/paint/FlowTheme.h"

namespace qox::OOXML {

class ThemedHost final : public iDrawingHost {
public:
  ThemedHost(const XML::Node& chart_space, const opc::Part& part, const iDrawingHost& document);

  ColorContext GetColors() const override;
  Layout::FlowDocument& GetDocument() const override { return m_document.GetDocument(); }
  void DrawChart(const DrawingObject& chart, Layout::Canvas& into) const override { m_document.DrawChart(chart, into); }
  void AddFormula(const XML::Node& formula, const Layout::ResolvedFormat& text,
                  Layout::Paragraph& into) const override {
    m_document.AddFormula(formula, text, into);
  }
  void BuildWordText(const DrawingObject& object, const WordTextLook& look, Layout::Box& into) const override {
    m_document.BuildWordText(object, look, into);
  }
  void DrawTable(const DrawingObject& table, Layout::Canvas& into) const override { m_document.DrawTable(table, into); }
  std::string GetFieldText(StringRef type) const override { return m_document.GetFieldText(type); }
  std::string GetLink(const opc::Part& part, StringRef id) const override { return m_document.GetLink(part, id); }
  std::vector<Calc::Scalar> GetValues(StringRef reference) const override { return m_document.GetValues(reference); }
  bool ShowsThroughCharts() const override { return m_document.ShowsThroughCharts(); }

private:
  const iDrawingHost& m_document;
  std::optional<FlowTheme> m_theme;  // none: that of the document
  std::optional<ColorMap> m_map;     // likewise
};

// What a part beside the chart holds. A damaged one takes only looks away, not the chart.
const XML::Node* FindBeside(const opc::Part& chart, StringRef type, XML::Name name);

}  // namespace qox::OOXML
