// The pages of one sheet, each a flow document with a table, made when somebody asks.
#pragma once

#include "layout/document/FlowDocument.h"
#include "layout/elements/boxes/Box.h"
#include "ooxml/sheet/grid/PageCuts.h"

namespace qox::Sheets {

class SheetPages {
public:
  // All of them must outlive it.
  SheetPages(Workbook& workbook, Worksheet sheet, CellTexts& texts, RunInfo& info);

  size_t CountPages() const { return m_cuts.pages.size(); }  // 0: nothing is seen on the sheet
  // The numbers are those of the document: of this page, and of all of them, as far as that is known.
  std::shared_ptr<Layout::FlowDocument> Build(size_t index, uint32_t number, uint32_t page_count);

  const Worksheet& GetSheet() const { return m_sheet; }

private:
  void DropEmptyPages();
  void SetPaper(Layout::Vec content, Layout::PageFormat& page) const;
  void Place(Layout::Vec content, Layout::Box& frame, Layout::Section& section) const;

  Workbook& m_workbook;
  const Worksheet m_sheet;
  CellTexts& m_texts;
  const SheetSetup m_setup;
  SheetLooks m_looks;
  MergedCells m_merged;
  const Grid m_grid;
  PageCuts m_cuts;
};

}  // namespace qox::Sheets
