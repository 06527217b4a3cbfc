/*
 * Each fill and line is settled in layers. The inner call resolves the entry of the style part
 * against the caller's usual value, and its result becomes the fallback for what the owner states
 * itself, so the nesting is the order of precedence.
 */
#include "ooxml/drawing/charts/look/ExtendedLook.h"

#include "io/schema/office/cs.h"
#include "io/schema/office/cx.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace cs = XML::cs;
namespace cx = XML::cx;
using XML::Node;

}  // namespace

Layout::ChartFill ExtendedLook::GetFill(const Node* owner, XML::Name entry, uint32_t usual) const {
  const uint32_t styled = m_look.GetFill(Descend(m_style, entry, cs::el::spPr), usual).color;
  return m_look.GetFill(Descend(owner, cx::el::spPr), styled);
}

Layout::ChartLine ExtendedLook::GetLine(const Node* owner, XML::Name entry, Layout::ChartLine usual) const {
  return m_look.GetLine(Descend(owner, cx::el::spPr),
                        m_look.GetLine(Descend(m_style, entry, cs::el::spPr), std::move(usual)));
}

// Goes from the weakest source to the strongest: base text, colour of fontRef, defRPr, chart
// space, owner. Swapping two steps changes which one wins.
FlowDmlRunProperties ExtendedLook::GetText(const Node* owner, XML::Name entry) const {
  FlowDmlRunProperties text = m_look.GetText();
  const Node* font = Descend(m_style, entry, cs::el::fontRef);
  if (const auto color = font ? FindColor(*font) : std::nullopt) text.fill = *color;
  if (const Node* format = Descend(m_style, entry, cs::el::defRPr)) Overlay(text, ReadTextProperties(*format, nullptr));
  return m_look.ReadText(owner, m_look.ReadText(&m_space, text));
}

}  // namespace qox::OOXML
