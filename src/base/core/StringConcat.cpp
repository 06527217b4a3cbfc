/*
 * Builds text from a backward-linked chain of pieces or from a printf format. For a chain, Flatten
 * restores the reading order, WidestText bounds each piece, the sink is extended once by the sum,
 * and PieceWriter fills that room from the front before the unused tail is given back. The printf
 * functions measure nothing: stb_sprintf hands them chunks, which are appended to the sink as they
 * come.
 */
#include "base/core/StringConcat.h"

#include <stb_sprintf.h>

#include <charconv>
#include <cstring>

namespace qox {
namespace {

using PieceList = FlexVector<const ConcatPiece*, 32>;

template <class T>
const T* Pointer(const ConcatPiece& piece) noexcept {
  return reinterpret_cast<const T*>(static_cast<uintptr_t>(piece.m_value));
}

// The pieces in text order, arrays replaced by their elements.
PieceList Flatten(const ConcatPiece& last) {
  // Counted in 64 bits, because several arrays may together exceed 32 bits while Resize takes only
  // a 32-bit count.
  uint64_t count = 0;
  for (const ConcatPiece* p = &last; p; p = p->m_prev) count += p->m_kind == ConcatPiece::e_piece_array ? p->m_size : 1;
  if (count > UINT32_MAX) ThrowArrayTooLarge(count * sizeof(void*));
  PieceList pieces;
  pieces.Resize(static_cast<uint32_t>(count));
  // The chain runs from last to first, so the slots are filled from the end. For A, an array of x
  // and y, then B, four slots are filled in the order B, y, x, A.
  const ConcatPiece** to = pieces.end();
  for (const ConcatPiece* p = &last; p; p = p->m_prev) {
    if (p->m_kind == ConcatPiece::e_piece_array) {
      for (uint32_t i = p->m_size; i-- > 0;) *--to = Pointer<ConcatPiece>(*p) + i;
    } else {
      *--to = p;
    }
  }
  return pieces;
}

// Upper bounds in characters: "-2147483648" takes 11 and "4294967295" takes 10. The numeric bounds
// are for the default formats; a longer result from a custom format is cut at the end of the room.
// Format pieces and nested arrays write nothing and count as 0.
uint64_t WidestText(const ConcatPiece& piece) noexcept {
  switch (piece.m_kind) {
    case ConcatPiece::e_piece_double:
      return 16;
    case ConcatPiece::e_piece_int32:
      return 11;
    case ConcatPiece::e_piece_uint32:
      return 10;
    case ConcatPiece::e_piece_hex32:
    case ConcatPiece::e_piece_rgba:
      return 8;
    case ConcatPiece::e_piece_int64:
      return 21;
    case ConcatPiece::e_piece_uint64:
      return 20;
    case ConcatPiece::e_piece_hex64:
      return 16;
    case ConcatPiece::e_piece_text:
      return piece.m_size;
    case ConcatPiece::e_piece_hex_bytes:
      return 2 * uint64_t{piece.m_size};
    default:
      return 0;
  }
}

// Writes the pieces one after the other into room that was measured for them.
// Behind the room lies the sink's own zero byte, where a formatter may put its terminator.
class PieceWriter {
public:
  explicit PieceWriter(WritableSpan room) noexcept : m_to(room.data), m_end(room.data + room.size) {}

  uint32_t Left() const noexcept { return static_cast<uint32_t>(m_end - m_to); }

  void Write(const ConcatPiece& piece) {
    switch (piece.m_kind) {
      case ConcatPiece::e_piece_double:
        return Formatted(piece, std::bit_cast<double>(piece.m_value));
      case ConcatPiece::e_piece_int32:
        return Formatted(piece, static_cast<int32_t>(piece.m_value));
      case ConcatPiece::e_piece_uint32:
      case ConcatPiece::e_piece_hex32:
        return Formatted(piece, static_cast<uint32_t>(piece.m_value));
      case ConcatPiece::e_piece_rgba: {
        // Reads the bytes in memory order, which is lowest first on a little-endian machine:
        // 0xFF332211 gives "112233" and 0x80332211 gives "11223380".
        const auto* bytes = reinterpret_cast<const unsigned char*>(&piece.m_value);
        return HexPairs(bytes, bytes[3] == 255 ? 3 : 4);
      }
      case ConcatPiece::e_piece_int64:
        return Integer(static_cast<int64_t>(piece.m_value), 10);
      case ConcatPiece::e_piece_uint64:
        return Integer(piece.m_value, 10);
      case ConcatPiece::e_piece_hex64:
        return Integer(piece.m_value, 16);
      case ConcatPiece::e_piece_text:
        return Text(Pointer<char>(piece), piece.m_size);
      case ConcatPiece::e_piece_hex_bytes:
        return HexPairs(Pointer<unsigned char>(piece), piece.m_size);
      case ConcatPiece::e_piece_format:
        return SetFormat(piece.m_size, Pointer<char>(piece));
    }
  }

private:
  // Indexed by kind minus 1, so the order must follow the first four values of ConcatPiece::Kind.
  static constexpr const char* kDefaultFormats[] = {"%g", "%i", "%u", "%x"};

  // The change holds for later pieces of this writer only. Kinds other than 1 to 4 are ignored,
  // which keeps the index inside m_formats.
  void SetFormat(uint32_t kind, const char* format) noexcept {
    if (kind < 1 || kind > std::size(kDefaultFormats)) return;
    m_formats[kind - 1] = format ? format : kDefaultFormats[kind - 1];
  }

  template <class T>
  void Formatted(const ConcatPiece& piece, T value) {
    // One below INT32_MAX, so that adding the terminator's byte cannot overflow the int.
    const uint32_t room = std::min<uint32_t>(Left(), INT32_MAX - 1);
    const int length = stbsp_snprintf(m_to, static_cast<int>(room) + 1, m_formats[piece.m_kind - 1], value);
    // The returned length may exceed what fitted or be negative; the clamp keeps m_to between its
    // old place and m_end.
    m_to += std::clamp<int64_t>(length, 0, room);
  }

  template <class T>
  void Integer(T value, int base) {
    char digits[40];
    const char* end = std::to_chars(digits, std::end(digits), value, base).ptr;
    Text(digits, static_cast<uint32_t>(end - digits));
  }

  void Text(const char* text, uint32_t size) noexcept {
    size = std::min(size, Left());
    // An empty text has a null pointer, which memcpy must not be given even for zero bytes.
    if (size) std::memcpy(m_to, text, size);
    m_to += size;
  }

  void HexPairs(const unsigned char* bytes, uint32_t count) noexcept {
    constexpr char digits[] = "0123456789abcdef";
    // Halving the room means that a pair is written whole or not at all: with 5 characters left,
    // two bytes are written.
    count = std::min(count, Left() / 2);
    for (uint32_t i = 0; i < count; ++i) {
      *m_to++ = digits[bytes[i] >> 4];
      *m_to++ = digits[bytes[i] & 15];
    }
  }

  char* m_to;
  char* m_end;
  const char* m_formats[std::size(kDefaultFormats)] = {kDefaultFormats[0], kDefaultFormats[1], kDefaultFormats[2],
                                                       kDefaultFormats[3]};
};

// Callback for stb_sprintf. The returned buffer is where the next chunk goes, so the bytes must be
// copied out before returning; a null result would stop the formatting.
char* AppendChunk(const char* chunk, void* sink, int length) {
  *static_cast<iStringStream*>(sink) << StringRef(chunk, length);
  return const_cast<char*>(chunk);
}

}  // namespace

// For "page_", 12, ".png" the bounds are 5 + 11 + 4 = 20; 11 characters are written and 9 given
// back. Text pieces must not point into the sink itself, since extending it may move its storage
// before they are read.
StringRef StringConcatInto(iStringStream& out, const ConcatPiece& last) {
  const PieceList pieces = Flatten(last);
  uint64_t width = 0;
  for (const ConcatPiece* piece : pieces) width += WidestText(*piece);
  if (width > kMaxArrayBytes) ThrowArrayTooLarge(width);
  PieceWriter writer(out.AppendStringSpace(static_cast<uint32_t>(width)));
  for (const ConcatPiece* piece : pieces) writer.Write(*piece);
  out.GiveBackSpace(writer.Left());
  return out.GetStringRef();
}

std::string StringConcat(const ConcatPiece& last) {
  StdStringStream out;
  StringConcatInto(out, last);
  // Text() returns a reference to the stream's member, so without the move the string would be
  // copied.
  return std::move(out.Text());
}

std::string StringPrintfV(const char* format, va_list args) {
  StdStringStream out;
  char chunk[STB_SPRINTF_MIN];
  stbsp_vsprintfcb(AppendChunk, &out, chunk, format, args);
  return std::move(out.Text());
}

std::string StringPrintf(const char* format, ...) {
  va_list args;
  va_start(args, format);
  std::string text = StringPrintfV(format, args);
  va_end(args);
  return text;
}

}  // namespace qox
