// The parts that newer documents have beside their text, from the header of an RTF document.
#pragma once

#include "legacy/rtf/format/RtfHeader.h"

namespace qox::Legacy {

XML::Tree MakeRtfStyles(const RtfHeader& header);
XML::Tree MakeRtfFonts(const RtfHeader& header);
XML::Tree MakeRtfNumbering(const RtfHeader& header);
XML::Tree MakeRtfSettings(const RtfHeader& header);

}  // namespace qox::Legacy
