// The letters of columns and the numbers of rows, as some sheets are printed with them.
#pragma once

#include "ooxml/sheet/pages/PageTable.h"

namespace qox::Sheets {

// Adds them, around a place for the table of the page. Of hidden rows and columns there are none.
Layout::ContentNode& AddHeadings(const PageSource& source, const std::vector<PageBand>& rows,
                                 const std::vector<PageBand>& columns, Layout::ContentNode& into);

}  // namespace qox::Sheets
