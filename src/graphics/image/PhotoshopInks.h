// What image editors note about the inks of separated pictures, in blocks that follow each other:
//
//   "8BIM", a number of 16 bits, a name of an even length that begins with its own, the size of the data in 32 bits,
//   the data, filled up to an even size. All numbers have their high byte first.
//
//   1045  names: each a number of UTF-16 units and these units, up to a zero
//   1067  colours: a version, a number, and records of an ink's number (32 bits), a colour space (7: Lab) and four
//         components in hundredths
#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace qox::Img {

struct PhotoshopInks {
  std::vector<std::string> names;
  std::vector<std::array<double, 3>> labs;  // in the order in which the inks come up
};

// Damaged blocks end the reading.
PhotoshopInks ReadPhotoshopInks(std::span<const unsigned char> blocks);

}  // namespace qox::Img
