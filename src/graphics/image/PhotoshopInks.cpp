/*
 * Walks through the blocks marked "8BIM" and picks out two types, one with the names of inks and
 * one with their Lab colours. The walk ends at the first block that has another mark or doesn't
 * fit, and keeps what was found until then. If a type occurs twice, the later block replaces the
 * earlier one.
 */
#include "graphics/image/PhotoshopInks.h"

#include <cstring>
#include <map>

#include "base/text/UString.h"
#include "graphics/image/FileBytes.h"

namespace qox::Img {
namespace {

using Bytes = std::span<const unsigned char>;

std::vector<std::string> ReadNames(Bytes data) {
  std::vector<std::string> names;
  while (data.size() > 4) {
    const size_t count = BigEndian(data).Get32(0);
    data = data.subspan(4);
    // The count is in units of two bytes; halving the size avoids an overflow in doubling the
    // count.
    if (count > data.size() / 2) break;
    std::u16string name;
    for (size_t i = 0; i < count; ++i) {
      const uint32_t unit = BigEndian(data).Get16(2 * i);
      // A zero ends the name early, but all its units are still skipped below.
      if (unit == 0) break;
      name.push_back(static_cast<char16_t>(unit));
    }
    names.push_back(UString(UStringRef(name.data(), name.size())).ConvertToUtf8());
    data = data.subspan(2 * count);
  }
  return names;
}

std::vector<std::array<double, 3>> ReadLabs(Bytes data) {
  constexpr size_t kHead = 4, kRecord = 14;
  constexpr uint32_t kLab = 7;
  const ByteOrder number = BigEndian(data);
  std::vector<std::array<double, 3>> labs;
  const size_t count = number.Get16(2);
  if (kHead + count * kRecord > data.size()) return labs;
  std::map<uint32_t, size_t> places;  // by the ink's number
  for (size_t at = kHead; at < kHead + count * kRecord; at += kRecord) {
    const uint32_t ink = number.Get16(at + 2);
    if (ink == 0) continue;
    // An ink that occurred before keeps its place, so a later Lab record replaces its colour.
    const size_t place = places.emplace(ink, labs.size()).first->second;
    if (number.Get16(at + 4) != kLab) continue;
    if (place >= labs.size()) labs.resize(place + 1);
    // Signed hundredths: 5000 is 50, and FF38 is -200, thus -2.
    for (size_t k = 0; k < 3; ++k) labs[place][k] = static_cast<int16_t>(number.Get16(at + 6 + 2 * k)) / 100.0;
  }
  return labs;
}

}  // namespace

PhotoshopInks ReadPhotoshopInks(Bytes blocks) {
  PhotoshopInks inks;
  while (blocks.size() >= 12 && std::memcmp(blocks.data(), "8BIM", 4) == 0) {
    // The length byte and the name together fill an even number of bytes: a length of 0 takes 2, 3
    // takes 4 and 4 takes 6.
    const size_t name_size = (size_t{blocks[6]} + 2) & ~size_t{1};
    const size_t begin = 6 + name_size + 4;
    if (begin > blocks.size()) break;
    const size_t size = BigEndian(blocks).Get32(begin - 4);
    if (size > blocks.size() - begin) break;
    const Bytes data = blocks.subspan(begin, size);
    const uint32_t type = BigEndian(blocks).Get16(4);
    if (type == 1045) inks.names = ReadNames(data);
    if (type == 1067) inks.labs = ReadLabs(data);
    // Data of odd size have a filling byte behind them, which the last block may lack; hence the
    // minimum.
    blocks = blocks.subspan(std::min(blocks.size(), begin + size + size % 2));
  }
  return inks;
}

}  // namespace qox::Img
