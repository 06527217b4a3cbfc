// Presentations of PowerPoint 97 to 2003 as packages of the later format, which hold what readers of slides ask for.
#pragma once

#include "base/sys/RunInfo.h"
#include "io/opc/OfficePackage.h"
#include "legacy/cfb/CompoundFile.h"

namespace qox::Legacy {

// A wrong password raises its own error. What is damaged costs itself, with a warning.
std::unique_ptr<opc::Package> ConvertOldSlides(CompoundFile file, StringRef password, RunInfo& info);

}  // namespace qox::Legacy
