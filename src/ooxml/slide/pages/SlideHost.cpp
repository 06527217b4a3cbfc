/*
 * Answers what drawings ask while a slide is drawn: formulas and tables are passed on to their
 * builders, and slide numbers and links are worked out here from the number and the deck.
 */
#include "ooxml/slide/pages/SlideHost.h"

#include "ooxml/slide/tables/SlideTable.h"
#include "ooxml/word/math/OfficeMath.h"

namespace qox::Slides {

namespace {

OOXML::FormatContext MakeContext(const SlidePage& slide) {
  OOXML::FormatContext context{OOXML::WordColors(*slide.theme), {}, true};
  // Names of colours go by the slide's map, the one that GetColors gives out too.
  context.colors.names = slide.colors;
  return context;
}

}  // namespace

SlideHost::SlideHost(const Deck& deck, const SlideTableStyles& tables, const SlidePage& slide, int32_t number,
                     Layout::FlowDocument& flow, RunInfo& info)
    : ChartHost(info),
      m_deck(deck),
      m_tables(tables),
      m_slide(slide),
      m_number(number),
      m_flow(flow),
      m_context(MakeContext(slide)) {}

void SlideHost::AddFormula(const XML::Node& formula, const Layout::ResolvedFormat& text,
                           Layout::Paragraph& into) const {
  OOXML::AddShapeFormula({m_context, m_deck.options, m_styles, m_authors}, formula, text, into);
}

void SlideHost::DrawTable(const OOXML::DrawingObject& table, Layout::Canvas& into) const {
  BuildSlideTable(table, m_tables, *this, into);
}

std::string SlideHost::GetFieldText(StringRef type) const {
  // Other types of fields give an empty text.
  return type == "slidenum" ? std::to_string(m_number) : std::string();
}

// Links to slides that nobody sees lead nowhere.
std::string SlideHost::GetLink(const opc::Part& part, StringRef id) const {
  if (id.empty()) return {};
  const opc::Part* slide = part.Related(id);
  // An id that leads to no part of the file is taken for a link to somewhere outside.
  if (!slide) return part.Link(id).ToStdString();
  return m_deck.Shows(*slide) ? "@" + MakeAnchorName(*slide) : std::string();
}

// SlideInput names the anchor on a slide's first page with this, and GetLink puts "@" before the
// same name. Both must keep using it, or links lose their targets.
std::string MakeAnchorName(const opc::Part& slide) { return slide.Name().ToStdString(); }

}  // namespace qox::Slides
