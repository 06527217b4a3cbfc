// Short texts out of numbers and strings: one measuring pass, one reservation, and each piece is written in place.
//
//   StringConcat("page_", 12, ".png")   StringConcatInto(sink, "0x", ConcatPiece::Hex(code))
#pragma once

#include <bit>
#include <concepts>
#include <cstdarg>
#include <string>

#include "base/core/StringStream.h"

namespace qox {

// One operand of a concatenation. It owns nothing, and m_prev names the piece that comes before it.
struct ConcatPiece {
  enum Kind : int32_t {
    e_piece_double = 1,  // "%g"
    e_piece_int32 = 2,   // "%i"
    e_piece_uint32 = 3,  // "%u"
    e_piece_hex32 = 4,   // "%x"
    e_piece_rgba = 5,    // four bytes as hexadecimal pairs, only three when the last is 255
    e_piece_int64 = 6,
    e_piece_uint64 = 7,
    e_piece_hex64 = 8,
    e_piece_text = 9,
    e_piece_hex_bytes = 10,  // each byte as a hexadecimal pair
    e_piece_array = 11,      // m_size pieces in a row; arrays among them are left out
    e_piece_format = 13,     // from here on, another printf format for the kind in m_size, one of the first four
  };

  uint64_t m_value = 0;  // the number, the bits of a double, or an address
  uint32_t m_size = 0;
  const ConcatPiece* m_prev = nullptr;
  int32_t m_kind = 0;

  ConcatPiece() noexcept = default;
  ConcatPiece(Kind kind, uint64_t value, uint32_t size = 0) noexcept : m_value(value), m_size(size), m_kind(kind) {}
  ConcatPiece(double value) noexcept : ConcatPiece(e_piece_double, std::bit_cast<uint64_t>(value)) {}
  template <std::signed_integral T>
  ConcatPiece(T value) noexcept : ConcatPiece(sizeof(T) > 4 ? e_piece_int64 : e_piece_int32, value) {}
  template <std::unsigned_integral T>
  ConcatPiece(T value) noexcept : ConcatPiece(sizeof(T) > 4 ? e_piece_uint64 : e_piece_uint32, value) {}
  template <class T>
  requires std::same_as<T, char> || std::same_as<T, bool> ConcatPiece(T)
  = delete;  // neither a number nor a text
  ConcatPiece(StringRef text) noexcept : ConcatPiece(e_piece_text, Address(text.data()), text.size()) {}
  ConcatPiece(const char* text) noexcept : ConcatPiece(StringRef(text)) {}

  static ConcatPiece Hex(uint32_t value) noexcept { return {e_piece_hex32, value}; }
  static ConcatPiece Hex64(uint64_t value) noexcept { return {e_piece_hex64, value}; }
  static ConcatPiece HexBytes(StringRef bytes) noexcept {
    return {e_piece_hex_bytes, Address(bytes.data()), bytes.size()};
  }
  static ConcatPiece Array(const ConcatPiece* pieces, uint32_t count) noexcept {
    return {e_piece_array, Address(pieces), count};
  }
  static ConcatPiece Format(Kind kind, const char* format) noexcept {  // null: the default again
    return {e_piece_format, Address(format), static_cast<uint32_t>(kind)};
  }

private:
  static uint64_t Address(const void* p) noexcept { return reinterpret_cast<uintptr_t>(p); }
};

// Appends the text of a chain, given by its last piece; the result is all that the sink holds.
StringRef StringConcatInto(iStringStream& out, const ConcatPiece& last);
std::string StringConcat(const ConcatPiece& last);

// The same for pieces in reading order.
template <class First, class Second, class... Rest>
StringRef StringConcatInto(iStringStream& out, const First& first, const Second& second, const Rest&... rest) {
  ConcatPiece pieces[] = {ConcatPiece(first), ConcatPiece(second), ConcatPiece(rest)...};
  for (size_t i = 1; i < std::size(pieces); ++i) pieces[i].m_prev = &pieces[i - 1];
  return StringConcatInto(out, pieces[std::size(pieces) - 1]);
}
template <class First, class Second, class... Rest>
std::string StringConcat(const First& first, const Second& second, const Rest&... rest) {
  StdStringStream out;
  StringConcatInto(out, first, second, rest...);
  return std::move(out.Text());
}

// printf formatting that no locale changes.
[[gnu::format(printf, 1, 2)]] std::string StringPrintf(const char* format, ...);
std::string StringPrintfV(const char* format, va_list args);

}  // namespace qox
