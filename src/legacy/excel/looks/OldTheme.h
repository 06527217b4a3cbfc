// The theme that colours of later editions belong to.
//
//   record   12 bytes, 32 bits version; then a ZIP file with the theme in it, which may go on in more records. Without
//            one it is the usual theme of Excel 2007
#pragma once

#include "io/opc/OfficePackage.h"
#include "legacy/excel/file/OldWorkbook.h"

namespace qox::Legacy {

void AddTheme(opc::Part& workbook_part, const OldWorkbook& workbook);  // nothing when there is none

}  // namespace qox::Legacy
