// Workbooks of Excel 97 to 2003 as packages of today.
#pragma once

#include "base/sys/RunInfo.h"
#include "io/opc/OfficePackage.h"
#include "legacy/cfb/CompoundFile.h"

namespace qox::Legacy {

std::unique_ptr<opc::Package> ConvertOldWorkbook(CompoundFile file, StringRef password, RunInfo& info);

}  // namespace qox::Legacy
