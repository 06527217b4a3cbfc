// What stands for sheets that are dialogs of old macros: their title, and that the rest isn't shown.
#pragma once

#include "layout/elements/tables/Table.h"
#include "layout/styles/Style.h"
#include "ooxml/sheet/book/Workbook.h"

namespace qox::Sheets {

Layout::Vec BuildDialogNotice(const Workbook& workbook, const Worksheet& sheet,
                              const std::shared_ptr<Layout::Style>& style, Layout::Table& table);

}  // namespace qox::Sheets
