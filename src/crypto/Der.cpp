/*
 * Writes and reads DER values with plain byte operations. The writers all end in Value, which adds
 * up the pieces, writes the header and copies the pieces behind it; its result can be a piece of
 * the next outer value. For reading, ContentOf and Split rely on ReadHeader to compare the stated
 * length with the data. The spans they return point into the caller's bytes, which must outlive
 * them.
 */
#include "crypto/Der.h"

#include <algorithm>

#include "base/core/Exception.h"

namespace qox::Crypto::DER {
namespace {

// Lengths below 128 are one byte; others follow the number of their bytes.
void AppendHeader(Bytes& to, uint8_t tag, size_t length) {
  to.push_back(tag);
  if (length < 128) return to.push_back(static_cast<uint8_t>(length));
  // Counts the bytes that the length needs: 300 is 0x12C, takes two and is written as 82 01 2C.
  // The bound of 8 keeps the shift below the 64 bits of the type.
  int size = 1;
  while (size < 8 && length >> 8 * size) ++size;
  to.push_back(static_cast<uint8_t>(0x80 | size));
  while (size-- > 0) to.push_back(static_cast<uint8_t>(length >> 8 * size));
}

// Seven bits a byte; all bytes but the last have the eighth bit.
void AppendArc(Bytes& to, uint64_t arc) {
  // Finds the shift of the topmost group of seven bits. For 840 it is 7, which gives 86 48.
  int shift = 0;
  while (arc >> shift >= 128) shift += 7;
  for (; shift > 0; shift -= 7) to.push_back(static_cast<uint8_t>(0x80 | arc >> shift));
  to.push_back(arc & 0x7F);
}

}  // namespace

Bytes Value(uint8_t tag, std::initializer_list<std::span<const uint8_t>> values) {
  size_t length = 0;
  for (const auto& value : values) length += value.size();
  Bytes der;
  // A header has at most ten bytes: the tag, the count and eight bytes of length.
  der.reserve(length + 10);
  AppendHeader(der, tag, length);
  for (const auto& value : values) der.insert(der.end(), value.begin(), value.end());
  return der;
}

Bytes Value(uint8_t tag, std::span<const uint8_t> content) { return Value(tag, {content}); }

Bytes SetOf(uint8_t tag, std::vector<std::span<const uint8_t>> values) {
  // Only the spans change places; the bytes they point to stay as they are.
  std::ranges::sort(values, [](const auto& a, const auto& b) { return std::ranges::lexicographical_compare(a, b); });
  Bytes content;
  for (const auto& value : values) content.insert(content.end(), value.begin(), value.end());
  return Value(tag, content);
}

Bytes Unsigned(std::span<const uint8_t> magnitude) {
  while (magnitude.size() > 1 && magnitude[0] == 0) magnitude = magnitude.subspan(1);
  // Leading zeros are gone by now, as DER wants the shortest form. 128 becomes 02 02 00 80, and
  // both an empty magnitude and a zero become 02 01 00.
  constexpr uint8_t kZero[] = {0};
  // A first bit that is set would make the number negative.
  const bool needs_zero = magnitude.empty() || magnitude[0] & 0x80;
  return Value(kInteger, {std::span(kZero, needs_zero ? 1 : 0), magnitude});
}

Bytes Unsigned(uint64_t number) {
  uint8_t bytes[8];
  for (int i = 8; i-- > 0; number >>= 8) bytes[i] = static_cast<uint8_t>(number);
  return Unsigned(bytes);
}

Bytes Identifier(std::span<const uint32_t> arcs) {
  QOX_REQUIRE(arcs.size() >= 2 && arcs[0] <= 2 && (arcs[0] == 2 || arcs[1] < 40),
              "The numbers are no object identifier");
  Bytes content;
  // The first two numbers share one arc: 1.3 gives 43 and 2.16 gives 96. This can be undone only
  // because the second number is below 40 under 0 and 1.
  AppendArc(content, arcs[0] * uint64_t{40} + arcs[1]);
  for (const uint32_t arc : arcs.subspan(2)) AppendArc(content, arc);
  return Value(kObjectIdentifier, content);
}

namespace {

// The bytes before the content of the value that the data begin with, and those of the content; 0 for damaged ones.
std::pair<size_t, size_t> ReadHeader(std::span<const uint8_t> data) {
  if (data.size() < 2) return {};
  size_t length = data[1], header = 2;
  if (length >= 0x80) {
    header += length & 0x7F;
    // Refuses 0x80, the indefinite length that DER doesn't have, more than four length bytes, and
    // a header that is cut off. The bytes 82 01 2C after a tag give a header of 4 and a length of
    // 300.
    if (header == 2 || header > 2 + sizeof(uint32_t) || header > data.size()) return {};
    length = 0;
    for (size_t i = 2; i < header; ++i) length = length << 8 | data[i];
  }
  // The header fits the data here, so the subtraction can't wrap, as a sum with a large length
  // might.
  if (length > data.size() - header) return {};
  return {header, length};
}

}  // namespace

std::span<const uint8_t> ContentOf(uint8_t tag, std::span<const uint8_t> value) {
  QOX_REQUIRE(!value.empty() && value[0] == tag, "The data begin with another kind of value");
  const auto [header, length] = ReadHeader(value);
  QOX_REQUIRE(header > 0 && header + length == value.size(), "The data are longer or shorter than they say");
  return value.subspan(header);
}

std::vector<std::span<const uint8_t>> Split(std::span<const uint8_t> content) {
  std::vector<std::span<const uint8_t>> values;
  while (!content.empty()) {
    const auto [header, length] = ReadHeader(content);
    // Nothing would be taken off the content in this case, and the loop would never end.
    if (header == 0) break;
    values.push_back(content.first(header + length));
    content = content.subspan(header + length);
  }
  return values;
}

}  // namespace qox::Crypto::DER
