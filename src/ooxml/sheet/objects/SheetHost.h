// What the drawings on a sheet ask of it.
#pragma once

#include "ooxml/drawing/charts/build/ChartHost.h"
#include "ooxml/sheet/book/Workbook.h"
#include "ooxml/word/format/Authors.h"
#include "ooxml/word/format/RunFormat.h"

namespace qox::Sheets {

// Keeps references to the workbook, the sheet and the document, so all three must outlive it. The
// run's info lies in the base class.
class SheetHost final : public OOXML::ChartHost {
public:
  SheetHost(Workbook& workbook, const Worksheet& sheet, Layout::FlowDocument& flow, RunInfo& info);

  OOXML::ColorContext GetColors() const override { return {m_workbook.GetTheme()}; }
  RunInfo& GetInfo() const { return m_info; }
  Layout::FlowDocument& GetDocument() const override { return m_flow; }
  void AddFormula(const XML::Node& formula, const Layout::ResolvedFormat& text, Layout::Paragraph& into) const override;
  std::vector<Calc::Scalar> GetValues(StringRef reference) const override;

private:
  Workbook& m_workbook;
  const Worksheet& m_sheet;
  Layout::FlowDocument& m_flow;

  // For formulas
  const OOXML::FormatContext m_context;
  // Mutable because AddFormula is const, yet hands on the styles and authors that stay with this
  // host from one formula to the next.
  mutable OOXML::RunStyles m_styles;
  mutable OOXML::Authors m_authors;
};

}  // namespace qox::Sheets
