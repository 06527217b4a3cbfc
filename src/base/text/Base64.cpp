// Base64 with the alphabet of RFC 4648.
#include "base/text/Base64Text.h"

#include <array>
#include <string_view>

#include "base/core/Exception.h"
#include "base/core/StringStream.h"

namespace qox {
namespace {

constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

// Built at compile time. -1 marks each byte that is no digit, "=" included, so the element type
// has to be signed.
constexpr auto kValues = [] {
  std::array<signed char, 256> values;
  values.fill(-1);
  for (size_t i = 0; i < kAlphabet.size(); ++i) values[static_cast<unsigned char>(kAlphabet[i])] = i;
  return values;
}();

uint32_t Value(char c) {
  const auto byte = static_cast<unsigned char>(c);
  const int value = kValues[byte];
  if (value < 0) [[unlikely]] {
    QOX_REQUIRE_AS("ret >= 0", false, "Invalid Base64 character: '\\%o'\n", byte);
  }
  return value;
}

}  // namespace

// Trimming the padding first lets the length alone tell how many bytes the last group holds: two
// digits left over give one byte, three give two. A single digit has only six bits and can't make
// a byte.
StringRef StringRef::Base64Decoded(iStringStream& out) const {
  const StringRef in = TrimEnd("=");
  QOX_REQUIRE_AS("in_size % 4 != 1", in.size() % 4 != 1, "Invalid base64 data!");
  // Widened to 64 bits because three times the length may not fit in 32. Seven digits give 7 * 3 /
  // 4 = 5 bytes: three from the whole group, two from the rest.
  const auto size = static_cast<uint32_t>(uint64_t{in.size()} * 3 / 4);
  const WritableSpan room = out.AppendSpace(size);
  char* to = room.data;
  const char* from = in.begin();
  for (uint32_t group = in.size() / 4; group > 0; --group, from += 4) {
    const uint32_t bits = Value(from[0]) << 18 | Value(from[1]) << 12 | Value(from[2]) << 6 | Value(from[3]);
    *to++ = static_cast<char>(bits >> 16);
    *to++ = static_cast<char>(bits >> 8);
    *to++ = static_cast<char>(bits);
  }
  if (from < in.end()) {
    const bool two = in.end() - from == 3;
    // Lines the digits up so that the first byte is in bits 8 to 15. "QQ" gives 16 << 10 | 16 << 4
    // = 0x4100, hence the byte 0x41.
    const uint32_t bits = Value(from[0]) << 10 | Value(from[1]) << 4 | (two ? Value(from[2]) >> 2 : 0);
    *to++ = static_cast<char>(bits >> 8);
    if (two) *to++ = static_cast<char>(bits);
  }
  return {room.data, size};
}

// Drops line breaks only; a blank or a tab still fails in Value. The result lies in the space
// taken from `out`, so it outlives the local copy.
StringRef StringRef::Base64DecodedMultiline(iStringStream& out) const {
  std::string text = ToStdString();
  std::erase_if(text, [](char c) { return c == '\n' || c == '\r'; });
  return StringRef(text).Base64Decoded(out);
}

std::string Common::Base64EncodeText(const void* bytes, size_t size) {
  const auto* from = static_cast<const unsigned char*>(bytes);
  std::string text;
  text.reserve((size + 2) / 3 * 4);
  for (; size > 0; from += 3) {
    const size_t n = std::min<size_t>(size, 3);
    const uint32_t bits = from[0] << 16 | (n > 1 ? from[1] << 8 : 0) | (n > 2 ? from[2] : 0);
    // n bytes fill n + 1 digits, and "=" pads the rest: the one byte 0x41 becomes "QQ==".
    for (size_t i = 0; i < 4; ++i) text += i <= n ? kAlphabet[bits >> (18 - 6 * i) & 63] : '=';
    size -= n;
  }
  return text;
}

std::string Common::Base64DecodeText(StringRef text) {
  std::string bytes;
  bytes.reserve(uint64_t{text.size()} * 3 / 4);
  uint32_t bits = 0;
  int num_bits = 0;
  for (const char c : text.View()) {
    const int value = kValues[static_cast<unsigned char>(c)];
    if (value < 0) break;
    // Old bits may run out at the top. Only the low num_bits count, and fewer than eight are
    // pending before each digit; those left at the end are dropped.
    bits = bits << 6 | value;
    num_bits += 6;
    if (num_bits < 8) continue;
    num_bits -= 8;
    bytes += static_cast<char>(bits >> num_bits);
  }
  return bytes;
}

}  // namespace qox
