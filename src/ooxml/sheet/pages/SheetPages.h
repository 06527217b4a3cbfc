// The pages of one sheet, each a flow document with a table, made when somebody asks.
#pragma once

#include "layout/document/FlowDocument.h"
#include "layout/elements/boxes/Box.h"
#include "ooxml/sheet/grid/PageCuts.h"
#include "ooxml/sheet/pages/PageObjects.h"

namespace qox::Sheets {

class SheetPages {
public:
  // All of them must outlive it.
  SheetPages(Workbook& workbook, Worksheet sheet, CellTexts& texts, RunInfo& info, bool is_template = false);

  size_t CountPages() const { return m_cuts.pages.size(); }  // 0: nothing is seen on the sheet
  // The numbers are those of the document: of this page, and of all of them, as far as that is known.
  std::shared_ptr<Layout::FlowDocument> Build(size_t index, uint32_t number, uint32_t page_count);

  // All of the sheet in one table, which is to be filled. The paginator cuts it.
  void BuildTemplate(Layout::FlowDocument& document, Layout::Section& section);
  void FitPaper(Layout::Section& section) const;  // to the filled table

  const Worksheet& GetSheet() const { return m_sheet; }

private:
  bool IsDialog() const;  // of which only a notice is shown
  CellPlace FindDrawnEnd() const;
  const SheetObjects& PlaceObjects();
  void DropEmptyPages();
  void PrepareDocument(Layout::FlowDocument& document) const;
  Layout::Vec BuildContent(const CellRange& page, Layout::FlowDocument& document, Layout::Box& frame);
  void SetPaper(Layout::Vec content, Layout::PageFormat& page) const;
  std::shared_ptr<const Layout::Shape> FindBackground(const Layout::PageFormat& page) const;
  void Place(Layout::Vec content, Layout::Box& frame, Layout::Section& section) const;

  RunInfo& m_info;
  Workbook& m_workbook;
  const Worksheet m_sheet;
  CellTexts& m_texts;
  const SheetSetup m_setup;
  SheetLooks m_looks;
  MergedCells m_merged;
  SheetObjects m_objects;
  const std::vector<Sparkline> m_sparklines;
  Grid m_grid;
  const PageObjects m_drawn;
  PageCuts m_cuts;
};

}  // namespace qox::Sheets
