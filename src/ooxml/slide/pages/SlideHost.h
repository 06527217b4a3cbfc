// What the drawings on a slide ask of it.
#pragma once

#include "ooxml/drawing/charts/build/ChartHost.h"
#include "ooxml/slide/deck/Deck.h"
#include "ooxml/slide/tables/SlideTableStyle.h"
#include "ooxml/word/format/Authors.h"
#include "ooxml/word/format/RunFormat.h"

namespace qox::Slides {

// DrawSlide makes one for each page it draws, steps of animations included, and drops it when the
// page is done.
class SlideHost final : public OOXML::ChartHost {
public:
  // `number` is what fields of type slidenum show.
  SlideHost(const Deck& deck, const SlideTableStyles& tables, const SlidePage& slide, int32_t number,
            Layout::FlowDocument& flow, RunInfo& info);

  OOXML::ColorContext GetColors() const override { return m_slide.GetColors(); }
  Layout::FlowDocument& GetDocument() const override { return m_flow; }
  void AddFormula(const XML::Node& formula, const Layout::ResolvedFormat& text, Layout::Paragraph& into) const override;
  void DrawTable(const OOXML::DrawingObject& table, Layout::Canvas& into) const override;
  std::string GetFieldText(StringRef type) const override;
  std::string GetLink(const opc::Part& part, StringRef id) const override;
  bool ShowsThroughCharts() const override { return true; }

private:
  // All four are references: deck, tables, slide and document must outlive the host. The slide's
  // shapes may be moved away meanwhile, but its theme and colours are still asked for.
  const Deck& m_deck;
  const SlideTableStyles& m_tables;
  const SlidePage& m_slide;
  const int32_t m_number;
  Layout::FlowDocument& m_flow;

  // For formulas
  const OOXML::FormatContext m_context;
  // Mutable because AddFormula is const but passes them on; the formulas of one page share them.
  mutable OOXML::RunStyles m_styles;
  mutable OOXML::Authors m_authors;
};

std::string MakeAnchorName(const opc::Part& slide);  // that links lead to

}  // namespace qox::Slides
