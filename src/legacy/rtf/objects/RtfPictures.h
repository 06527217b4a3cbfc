// Pictures of RTF documents: words that tell their kind and size, then the file as hexadecimal digits or behind \bin.
#pragma once

#include <memory>
#include <optional>

#include "io/opc/OfficePackage.h"
#include "legacy/drawing/TextRule.h"
#include "legacy/rtf/read/RtfReader.h"

namespace qox::Legacy {

struct RtfPicture {
  const opc::Part* file = nullptr;  // null: there is none that can be shown
  double width = 0, height = 0;     // in points, without what is cut off
  std::array<int32_t, 4> crops{};   // as in InlinePicture
  TextRule rule;
};

// Reads the rest of the group.
RtfPicture ReadRtfPicture(RtfReader& reader, opc::Package& package);

}  // namespace qox::Legacy
