// Workbooks of Excel 97 to 2003 as packages of today.
#pragma once

#include "base/sys/RunInfo.h"
#include "io/opc/OfficePackage.h"
#include "legacy/cfb/CompoundFile.h"

namespace qox::Legacy {

// An error when the sheets have more cells than `most_cells`; 0: any number.
std::unique_ptr<opc::Package> ConvertOldWorkbook(CompoundFile file, StringRef password, uint32_t most_cells,
                                                 RunInfo& info);

}  // namespace qox::Legacy
