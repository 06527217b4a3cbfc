// The segments of a JPEG file before its picture: FF, the marker, and a length that counts its own two bytes.
#pragma once

#include <cstdint>
#include <vector>

namespace qox::PDF {

bool IsProgressiveJPEG(const std::vector<uint8_t>& file);
int CountJPEGColours(const std::vector<uint8_t>& file);  // 0 when the file doesn't say it

// Notes a resolution in dots per inch, where the file has a place for one, and drops what cameras and editors note
// (APP1 and APP13), which may say otherwise.
void SetJPEGResolution(std::vector<uint8_t>& file, double resolution);

}  // namespace qox::PDF
