/*
 * Reads glyph outlines from one packed block of bytes, in which places are counted from its start.
 * Find searches the list of a font for the name and keeps a pointer to the data behind the
 * advance. Read then unpacks codes and points from there.
 */
#include "pdf/font/StandardOutlines.h"

#include <string_view>

#include "base/core/BuiltinData.h"

namespace qox::PDF::Fnt {
namespace {

constexpr double kUnit = 1000. / (1280 * 64);  // of the points, in thousandths of the size

uint32_t ReadPlace(const unsigned char* at) {
  return at[0] | uint32_t{at[1]} << 8 | uint32_t{at[2]} << 16 | uint32_t{at[3]} << 24;
}

// Seven bits a byte, lowest first; 128 and above means that more follow. The bytes 172 and 2 give
// 44 + 256 = 300.
uint32_t ReadNumber(const unsigned char*& at) {
  uint32_t number = 0;
  for (int shift = 0;; shift += 7) {
    const uint32_t byte = *at++;
    number |= (byte & 127) << shift;
    if (byte < 128) return number;
  }
}

}  // namespace

std::optional<StandardOutline> StandardOutline::Find(int font, StringRef name) {
  const unsigned char* const all = BuiltinOutlines();
  const unsigned char* const glyphs = all + ReadPlace(all + 4 * font);
  uint32_t low = 0, high = ReadPlace(glyphs);
  while (low < high) {
    const uint32_t middle = (low + high) / 2;
    // The + 1 skips the count at the head of the list. The search needs the names in byte order.
    const unsigned char* at = all + ReadPlace(glyphs + 4 * (middle + 1));
    const std::string_view found(reinterpret_cast<const char*>(at));
    const int order = found.compare(name.View());
    if (order == 0) {
      StandardOutline outline;
      at += found.size() + 1;
      outline.m_advance = ReadNumber(at);
      outline.m_data = at;
      return outline;
    }
    order < 0 ? void(low = middle + 1) : void(high = middle);
  }
  return std::nullopt;
}

void StandardOutline::Read(GlyphOutline& outline) const {
  const unsigned char* at = m_data;
  const uint32_t count = ReadNumber(at);
  outline.codes.insert(outline.codes.end(), at, at + count);
  size_t numbers = 0;
  for (const unsigned char* const end = at + count; at != end; ++at) numbers += GetPointNumbers(*at);
  outline.points.reserve(outline.points.size() + numbers);
  int32_t last[2] = {};
  for (size_t i = 0; i < numbers; ++i) {
    const uint32_t way = ReadNumber(at);
    // The lowest bit is the sign: 2 means 1, and 3 means -2. Each is a step from the last x or y.
    last[i % 2] += static_cast<int32_t>(way >> 1 ^ -(way & 1));
    outline.points.push_back(last[i % 2] * kUnit);
  }
}

}  // namespace qox::PDF::Fnt
