// Headers and footers of sheets: texts such as "&L&"Arial,Bold"Report&RPage &P of &N".
#pragma once

#include "layout/elements/LayoutGroup.h"
#include "ooxml/sheet/book/Workbook.h"
#include "ooxml/sheet/grid/SheetSetup.h"

namespace qox::Sheets {

struct HeaderPage {
  uint32_t number = 0;      // in the document, from 1; 0: whatever page it is
  bool is_first = false;    // of its sheet
  uint32_t page_count = 0;  // of the document
  double scale = 1;         // of the cells
};

// Whether one of them shows how many pages there are
bool ShowsPageCount(const Worksheet& sheet);

// What one page has; null: nothing
std::shared_ptr<const Layout::Group> BuildHeader(Workbook& workbook, const Worksheet& sheet, const HeaderPage& page);
std::shared_ptr<const Layout::Group> BuildFooter(Workbook& workbook, const Worksheet& sheet, const HeaderPage& page);

}  // namespace qox::Sheets
