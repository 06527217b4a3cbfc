// How the parts of an extended chart look: as they state it themselves, else as the style part of the chart has it.
// That part has an entry for each kind of parts, such as cs:title.
#pragma once

#include "ooxml/drawing/charts/look/ChartLook.h"

namespace qox::OOXML {

class ExtendedLook {
public:
  ExtendedLook(const XML::Node& chart_space, const ChartLook& look)
      : m_space(chart_space), m_look(look), m_style(look.GetUsualLooks()) {}

  const ChartLook& GetBase() const { return m_look; }

  // `owner` is the element that may hold cx:spPr and cx:txPr, or null.
  Layout::ChartFill GetFill(const XML::Node* owner, XML::Name entry, uint32_t usual) const;
  Layout::ChartLine GetLine(const XML::Node* owner, XML::Name entry, Layout::ChartLine usual) const;
  FlowDmlRunProperties GetText(const XML::Node* owner, XML::Name entry) const;
  std::shared_ptr<Layout::Style> GetStyle(const XML::Node* owner, XML::Name entry) const {
    return m_look.MakeStyle(GetText(owner, entry));
  }

private:
  const XML::Node& m_space;
  const ChartLook& m_look;
  const XML::Node* m_style;  // cs:chartStyle; null: the chart has none
};

}  // namespace qox::OOXML
