// Profiles as files, for documents that must bring what their colours mean. All readers know version 2.1 of the format.
#pragma once

#include <cstdint>
#include <vector>

namespace qox::CMS {

std::vector<uint8_t> MakeScreenProfileFile();  // sRGB
std::vector<uint8_t> MakeGrayProfileFile();    // its shades of grey

}  // namespace qox::CMS
