// Conversions between UTF-8, UTF-16 and UTF-32.
#include <algorithm>
#include <cstring>

#include "base/core/StringStream.h"
#include "base/text/Unicode.h"

namespace qox::Uni {
namespace {

// Callers know a failure by these texts and lines.
struct Fault {
  const char* condition;
  // A fixed number, not the place of the check in the source, so moving code here leaves what
  // callers see unchanged.
  uint32_t line;
  const char* function;
  const char* message;
};

constexpr Fault kUTF32Range{"cpIn <= 0x10FFFF", 1437, "qox::Uni::CodePoint_to_UTF8_Multi",
                            "UTF32 codepoint is out of range"};
constexpr Fault kUTF32Surrogate{"!((0xD800 <= cpIn) && (cpIn <= 0xDFFF))", 1438, "qox::Uni::CodePoint_to_UTF8_Multi",
                                "Bad UTF32 codepoint"};
constexpr Fault kUTF8Lead{"!((bytesNeeded < 2) || (bytesNeeded > 4))", 1519, "qox::Uni::CodePoint_from_UTF8_Multi",
                          "Invalid UTF8 sequence length"};
constexpr Fault kUTF8Continuation{"(utf8In[i] & UINT32_C(0xC0)) == UINT32_C(0x80)", 1530,
                                  "qox::Uni::CodePoint_from_UTF8_Multi", "Invalid UTF8 data"};
constexpr Fault kUTF8Surrogate{"!((0xD800 <= inUnit) && (inUnit <= 0xDFFF))", 1546,
                               "qox::Uni::CodePoint_from_UTF8_Multi", "Bad UTF8 code point"};
constexpr Fault kUTF8Range{"inUnit <= 0x10FFFF", 1551, "qox::Uni::CodePoint_from_UTF8_Multi",
                           "UTF8 codepoint is out of range"};
constexpr Fault kPairRange{"cpIn <= 0x10FFFF", 1628, "qox::Uni::CodePoint_to_UTF16Nat_Surrogate",
                           "UTF32 codepoint is out of range"};
// Raised by CodePoint_to_UTF16Nat alone, since UTF16::Write lets a surrogate through as a plain
// unit.
constexpr Fault kUnitSurrogate{"false", 1663, "qox::Uni::CodePoint_to_UTF16Nat", "Bad UTF32 - surrogate code point"};
constexpr Fault kPairLow{"hiUnit <= 0xDBFF", 1683, "qox::Uni::CodePoint_from_UTF16Nat_Surrogate",
                         "Bad UTF16 - leading low surrogate"};
constexpr Fault kSwappedPairRange{"cpIn <= 0x10FFFF", 2060, "qox::Uni::CodePoint_to_UTF16Swp_Surrogate",
                                  "Bad UTF32 - out of range"};
constexpr Fault kSwappedPairLow{"hiUnit <= 0xDBFF", 2115, "qox::Uni::CodePoint_from_UTF16Swp_Surrogate",
                                "Bad UTF16 - leading low surrogate"};
constexpr Fault kSwappedPairBroken{"!((loUnit < 0xDC00) || (0xDFFF < loUnit))", 2119,
                                   "qox::Uni::CodePoint_from_UTF16Swp_Surrogate", "Bad UTF16 - missing low surrogate"};

[[noreturn, gnu::cold]] void Raise(const Fault& fault) {
  throw UnicodeException(fault.condition, fault.line, fault.function, fault.message);
}

[[noreturn, gnu::cold]] void RaiseIncomplete(uint32_t line, const char* function) {
  throw UnicodeException("writeCount>0", line, function, "Incomplete Unicode at end of string");
}

// Values below 0xD800 wrap around to huge unsigned numbers, so one comparison tests both ends:
// 0xD7FF gives 0xFFFFFFFF and fails, 0xDFFF gives 0x7FF and passes.
constexpr bool IsSurrogate(uint32_t value) { return value - 0xD800 < 0x800; }

// One sequence of two to four bytes. Returns what is wrong with it, or null; *read is 0 when its end is missing.
inline const Fault* DecodeMulti(const uint8_t* in, size_t length, uint32_t* code_point, size_t* read) noexcept {
  // The first byte is read without a look at length, so callers must pass at least one.
  const uint8_t lead = in[0];
  *read = 0;
  // This refuses ASCII as well as continuation bytes, so a caller that accepts ASCII has to handle
  // it first. From 0xF8 on, a lead byte would announce more than four bytes.
  if (lead < 0xC0 || lead > 0xF7) return &kUTF8Lead;
  // The high four bits are 14 for three bytes and 15 for four, hence the 11. Two-byte leads have
  // 12 or 13 there, which the subtraction would not map to 2 for both, so they are chosen apart.
  const size_t needed = lead < 0xE0 ? 2 : (lead >> 4) - 11;
  // A cut-off sequence is no fault: null together with *read of 0 lets the caller wait for more
  // input. The bytes that are there have not been checked at this point.
  if (needed > length) return nullptr;
  // The mask keeps the payload bits of the lead: 0x1F, 0x0F or 0x07 for two, three or four bytes.
  // E2 82 AC starts with 2, becomes 0x82 and ends as 0x20AC.
  uint32_t value = lead & (0x7F >> needed);
  for (size_t i = 1; i < needed; ++i) {
    if ((in[i] & 0xC0) != 0x80) return &kUTF8Continuation;
    value = value << 6 | (in[i] & 0x3F);
  }
  if (needed == 3 && IsSurrogate(value)) return &kUTF8Surrogate;
  // Four bytes can hold up to 0x1FFFFF; F4 90 80 80, for one, gives 0x110000. The outputs are set
  // only after this last check, so a fault leaves *code_point untouched.
  if (value > 0x10FFFF) return &kUTF8Range;
  *code_point = value;
  *read = needed;
  return nullptr;
}

// The three forms of text. Value and Stored change a unit between its stored and its natural order; Read and Write
// handle one code point and return the units used, 0 when input or room is missing.

struct UTF8 {
  using Unit = uint8_t;
  static uint32_t Value(Unit unit) { return unit; }
  static Unit Stored(uint32_t value) { return static_cast<Unit>(value); }

  static size_t Read(const Unit* in, size_t length, uint32_t* code_point) {
    if (in[0] < 0x80) {
      *code_point = in[0];
      return 1;
    }
    size_t read;
    if (const Fault* fault = DecodeMulti(in, length, code_point, &read)) Raise(*fault);
    // This is 0 for a sequence cut off by the end of the input, which makes Convert stop in front
    // of it.
    return read;
  }

  static size_t Write(uint32_t value, Unit* out, size_t room) {
    // Room is not checked for a single byte, so the caller must have space for one unit. The loop
    // condition of Convert sees to that.
    if (value < 0x80) {
      out[0] = static_cast<Unit>(value);
      return 1;
    }
    // Both validity checks come before the one for room, so a bad code point raises even if it
    // would not have fitted.
    if (value > 0x10FFFF) Raise(kUTF32Range);
    if (IsSurrogate(value)) Raise(kUTF32Surrogate);
    const size_t length = value < 0x800 ? 2 : value < 0x10000 ? 3 : 4;
    if (length > room) return 0;
    // Fills from the back, six bits at a time, until value holds just the bits of the lead byte.
    // For 0x20AC this stores AC, then 82, and leaves 2.
    for (size_t i = length - 1; i > 0; --i, value >>= 6) out[i] = 0x80 | (value & 0x3F);
    // The shift puts as many one bits at the top of the low byte as the sequence has bytes, and
    // the cast drops the rest: for three bytes 0xFF << 5 is 0x1FE0, so the marker is 0xE0 and the
    // lead for 0x20AC is 0xE2.
    out[0] = static_cast<Unit>(0xFF << (8 - length) | value);
    return length;
  }
};

// Swapped means that the units are stored in the byte order opposite to the host's.
template <bool Swapped>
struct UTF16 {
  using Unit = char16_t;
  static uint32_t Value(Unit unit) { return Swapped ? __builtin_bswap16(unit) : unit; }
  static Unit Stored(uint32_t value) {
    return Swapped ? __builtin_bswap16(static_cast<uint16_t>(value)) : static_cast<Unit>(value);
  }

  static size_t Read(const Unit* in, size_t length, uint32_t* code_point) {
    const uint32_t first = Value(in[0]);
    if (!IsSurrogate(first)) {
      *code_point = first;
      return 1;
    }
    if (first > 0xDBFF) Raise(Swapped ? kSwappedPairLow : kPairLow);
    // A high surrogate at the very end may have its partner in the next piece of input, so it is
    // reported as incomplete and not as bad.
    if (length < 2) return 0;
    // Each unit of a pair carries ten bits: D83D DE00 gives 0x3D << 10 | 0x200, which is 0xF600,
    // and adding 0x10000 makes 0x1F600.
    const uint32_t second = Value(in[1]);
    // In the host's order a pair with a wrong second unit has always been read.
    if (Swapped && second >> 10 != 0xDC00 >> 10) Raise(kSwappedPairBroken);
    *code_point = ((first & 0x3FF) << 10 | (second & 0x3FF)) + 0x10000;
    return 2;
  }

  // Takes a surrogate as a unit.
  static size_t Write(uint32_t value, Unit* out, size_t room) {
    if (value < 0x10000) {
      out[0] = Stored(value);
      return 1;
    }
    if (value > 0x10FFFF) Raise(Swapped ? kSwappedPairRange : kPairRange);
    // Nothing has been stored yet, so half a pair never reaches the output.
    if (room < 2) return 0;
    out[0] = Stored(0xD800 | (value - 0x10000) >> 10);
    // The low ten bits need no subtraction, because 0x10000 has none of them set. 0x1F600 gives
    // D83D and then DE00.
    out[1] = Stored(0xDC00 | (value & 0x3FF));
    return 2;
  }
};

template <bool Swapped>
struct UTF32 {
  using Unit = uint32_t;
  static uint32_t Value(Unit unit) { return Swapped ? __builtin_bswap32(unit) : unit; }
  // Swapping bytes undoes itself, so one function serves both directions.
  static Unit Stored(uint32_t value) { return Value(value); }

  // Takes any value. Checking is left to the Write of the target form, which is why the same bad
  // input can raise for one target and pass for another.
  static size_t Read(const Unit* in, size_t, uint32_t* code_point) {
    *code_point = Value(in[0]);
    return 1;
  }
  static size_t Write(uint32_t value, Unit* out, size_t) {
    out[0] = Stored(value);
    return 1;
  }
};

// Copies the ASCII at the front, at most n units. Whole blocks are tested and copied at once: wide registers do that.
template <class From, class To>
size_t CopyASCII(const typename From::Unit* __restrict in, typename To::Unit* __restrict out, size_t n) {
  constexpr size_t kBlock = 16;
  size_t i = 0;
  for (; i + kBlock <= n; i += kBlock) {
    // The OR of a block holds each bit that is set in some unit, so it is below 0x80 exactly when
    // all sixteen are. Swapping bytes moves bits without mixing them, so the units can be combined
    // as stored and swapped once.
    typename From::Unit all = 0;
    for (size_t k = 0; k < kBlock; ++k) all |= in[i + k];
    if (From::Value(all) >= 0x80) break;
    for (size_t k = 0; k < kBlock; ++k) out[i + k] = To::Stored(From::Value(in[i + k]));
  }
  // Takes the tail shorter than a block, and also the ASCII in front of the unit that made a block
  // fail.
  for (; i < n; ++i) {
    const uint32_t value = From::Value(in[i]);
    if (value >= 0x80) break;
    out[i] = To::Stored(value);
  }
  return i;
}

template <class From, class To>
void Convert(const typename From::Unit* in, size_t length, typename To::Unit* out, size_t room, size_t* read,
             size_t* written) {
  size_t i = 0;
  size_t o = 0;
  // Having at least one unit on both sides is what Read and Write rely on, since neither checks
  // for the first one.
  while (i < length && o < room) {
    if (From::Value(in[i]) < 0x80) {
      // An ASCII character is one unit in each form, so the smaller of the two remainders bounds
      // both sides. The first unit is known to be ASCII, so n is at least 1 and the loop advances.
      const size_t n = CopyASCII<From, To>(in + i, out + o, std::min(length - i, room - o));
      i += n;
      o += n;
      continue;
    }
    uint32_t code_point;
    const size_t used = From::Read(in + i, length - i, &code_point);
    if (used == 0) break;
    const size_t made = To::Write(code_point, out + o, room - o);
    // The code point does not fit whole. Since i has not moved yet, the caller gets it counted as
    // unread and can pass it again with a new buffer.
    if (made == 0) break;
    i += used;
    o += made;
  }
  *read = i;
  *written = o;
}

// Converts all of a text, a buffer at a time: most texts fit into one, so that the result has just their size.
template <class From, class To, class Result>
Result ConvertAll(const typename From::Unit* in, size_t length, uint32_t line, const char* function) {
  // 16384 bytes, which is 8192 units of UTF-16. It must hold at least one code point of any
  // length, as the check for written == 0 below depends on that.
  typename To::Unit buffer[16384 / sizeof(typename To::Unit)];
  Result result;
  while (length > 0) {
    size_t read;
    size_t written;
    Convert<From, To>(in, length, buffer, std::size(buffer), &read, &written);
    // An empty buffer has room for any code point, so no progress means that the text ends inside
    // one. For "a" and a lone high surrogate, the first pass writes the "a" and the second raises.
    if (written == 0) RaiseIncomplete(line, function);
    // Reached with an empty result only in the first pass, when the text did not fit into one
    // buffer. Half as much again is a guess; append still grows the result if needed.
    if (read < length && result.empty()) result.reserve(length + length / 2);
    result.append(reinterpret_cast<const typename Result::value_type*>(buffer), written);
    in += read;
    length -= read;
  }
  return result;
}

}  // namespace

// Raises for surrogates and values above 0x10FFFF. *written is 0 when a sequence of several bytes
// does not fit.
void CodePoint_to_UTF8_Multi(uint32_t code_point, uint8_t* out, size_t room, size_t* written) {
  *written = UTF8::Write(code_point, out, room);
}

// Meant for sequences of two to four bytes: an ASCII byte raises kUTF8Lead. Cut-off input does not
// raise but sets *read to 0.
void CodePoint_from_UTF8_Multi(const uint8_t* utf8, size_t length, uint32_t* code_point, size_t* read) {
  if (const Fault* fault = DecodeMulti(utf8, length, code_point, read)) Raise(*fault);
}

// Returns 0 for empty, malformed and cut-off input alike. It can be noexcept because DecodeMulti
// hands back the fault instead of raising it.
size_t TryCodePointFromUTF8(const uint8_t* utf8, size_t length, uint32_t* code_point) noexcept {
  if (length == 0) return 0;
  if (utf8[0] < 0x80) {
    *code_point = utf8[0];
    return 1;
  }
  size_t read;
  return DecodeMulti(utf8, length, code_point, &read) ? 0 : read;
}

void CodePoint_to_UTF16Nat(uint32_t code_point, char16_t* out, size_t room, size_t* written) {
  *written = 0;
  // Write would store a unit without asking for room. With no room at all, even a surrogate
  // returns 0 here and does not raise.
  if (room == 0) return;
  if (IsSurrogate(code_point)) Raise(kUnitSurrogate);
  *written = UTF16<false>::Write(code_point, out, room);
}

// Read looks at the first unit unconditionally, so empty input is answered here.
void CodePoint_from_UTF16Nat(const char16_t* in, size_t length, uint32_t* code_point, size_t* read) {
  *read = length ? UTF16<false>::Read(in, length, code_point) : 0;
}

void CodePoint_from_UTF16Swp(const char16_t* in, size_t length, uint32_t* code_point, size_t* read) {
  *read = length ? UTF16<true>::Read(in, length, code_point) : 0;
}

void ConvertUTF8ToUTF16Native(const uint8_t* in, size_t length, char16_t* out, size_t room, size_t* read,
                              size_t* written) {
  Convert<UTF8, UTF16<false>>(in, length, out, room, read, written);
}

void ConvertUTF8ToUTF16Swp(const uint8_t* in, size_t length, char16_t* out, size_t room, size_t* read,
                           size_t* written) {
  Convert<UTF8, UTF16<true>>(in, length, out, room, read, written);
}

void ConvertUTF8ToUTF32(const uint8_t* in, size_t length, uint32_t* out, size_t room, size_t* read, size_t* written) {
  Convert<UTF8, UTF32<false>>(in, length, out, room, read, written);
}

void ConvertUTF8ToUTF32Swp(const uint8_t* in, size_t length, uint32_t* out, size_t room, size_t* read,
                           size_t* written) {
  Convert<UTF8, UTF32<true>>(in, length, out, room, read, written);
}

void ConvertUTF16NativeToUTF8(const char16_t* in, size_t length, uint8_t* out, size_t room, size_t* read,
                              size_t* written) {
  Convert<UTF16<false>, UTF8>(in, length, out, room, read, written);
}

void ConvertUTF16SwpToUTF8(const char16_t* in, size_t length, uint8_t* out, size_t room, size_t* read,
                           size_t* written) {
  Convert<UTF16<true>, UTF8>(in, length, out, room, read, written);
}

void ConvertUTF32ToUTF8(const uint32_t* in, size_t length, uint8_t* out, size_t room, size_t* read, size_t* written) {
  Convert<UTF32<false>, UTF8>(in, length, out, room, read, written);
}

void ConvertUTF32SwpToUTF8(const uint32_t* in, size_t length, uint8_t* out, size_t room, size_t* read,
                           size_t* written) {
  Convert<UTF32<true>, UTF8>(in, length, out, room, read, written);
}

// A surrogate value in the input passes through as a unit, while ConvertUTF32ToUTF8 raises for it.
void ConvertUTF32ToUTF16Native(const uint32_t* in, size_t length, char16_t* out, size_t room, size_t* read,
                               size_t* written) {
  Convert<UTF32<false>, UTF16<false>>(in, length, out, room, read, written);
}

// The line and name given here appear only when the text ends inside a character; malformed input
// raises with those of its Fault.
std::u16string ToUTF16Native(StringRef utf8) {
  return ConvertAll<UTF8, UTF16<false>, std::u16string>(utf8.Bytes(), utf8.size(), 1168, "qox::Uni::ToUTF16Native");
}

std::string FromUTF16Native(UStringRef text) {
  return ConvertAll<UTF16<false>, UTF8, std::string>(text.data(), text.size(), 1273, "qox::Uni::FromUTF16Native");
}

std::string FromUTF16(UStringRef text, bool big_endian) {
  constexpr auto kFunction = "qox::Uni::FromUTF16";
  // Big-endian text takes the swapped form, so the host is taken to be little-endian.
  return big_endian ? ConvertAll<UTF16<true>, UTF8, std::string>(text.data(), text.size(), 1252, kFunction)
                    : ConvertAll<UTF16<false>, UTF8, std::string>(text.data(), text.size(), 1252, kFunction);
}

std::string FromUTF32(const uint32_t* text, size_t length, bool big_endian) {
  constexpr auto kFunction = "qox::Uni::FromUTF32";
  return big_endian ? ConvertAll<UTF32<true>, UTF8, std::string>(text, length, 1314, kFunction)
                    : ConvertAll<UTF32<false>, UTF8, std::string>(text, length, 1314, kFunction);
}

// Must agree with what Convert writes for the same text, because AppendUTF8FromUTF16 reserves
// exactly this many bytes.
uint32_t CountUTF8BytesFromUTF16Native(UStringRef text) {
  // A unit can give three bytes, so the sum is kept in 64 bits until it has been compared with the
  // limit.
  uint64_t count = 0;
  const char16_t* in = text.begin();
  const char16_t* const end = text.end();
  while (in < end) {
    const char16_t* const run = in;
    while (in < end && *in < 0x80) ++in;
    count += in - run;
    for (; in < end && *in >= 0x80; ++in) {
      if (!IsSurrogate(*in)) {
        count += *in < 0x800 ? 2 : 3;
        continue;
      }
      uint32_t code_point;
      // Called for its checks, not for the code point: it raises for a leading low surrogate and
      // returns 0 for a high one at the end.
      if (UTF16<false>::Read(in, end - in, &code_point) == 0) {
        RaiseIncomplete(1290, "qox::Uni::CountUTF8BytesFromUTF16Native");
      }
      count += 4;
      // Steps over the second unit of the pair; the loop itself steps over the first.
      ++in;
    }
  }
  if (count > kMaxArrayBytes) ThrowArrayTooLarge(count);
  return static_cast<uint32_t>(count);
}

void AppendUTF8FromUTF16(UStringRef text, iStringStream& out) {
  // Counting runs first and raises for bad text, so out has not been touched by then.
  const WritableSpan room = out.AppendStringSpace(CountUTF8BytesFromUTF16Native(text));
  size_t read;
  size_t written;
  ConvertUTF16NativeToUTF8(text.data(), text.size(), reinterpret_cast<uint8_t*>(room.data), room.size, &read, &written);
}

std::string ConvertDetectedToUTF8(StringRef data) {
  // The comparisons below need the enumerators of each width to lie next to each other in the
  // enumeration.
  const DetectedEncoding encoding = DetectEncoding(data);
  // The bytes may lie at any address: copies are aligned.
  if (encoding >= e_det_utf16le_bom && encoding <= e_det_utf16be) {
    // The division drops an odd last byte, and the copy below is sized by the units, not by the
    // data.
    std::u16string units(data.size() / 2, u'\0');
    std::memcpy(units.data(), data.data(), units.size() * 2);
    return FromUTF16(units, IsBigEndianEncoding(encoding));
  }
  if (encoding >= e_det_utf32le_bom && encoding <= e_det_utf32be) {
    std::vector<uint32_t> values(data.size() / 4);
    std::memcpy(values.data(), data.data(), values.size() * 4);
    return FromUTF32(values.data(), values.size(), IsBigEndianEncoding(encoding));
  }
  // Anything not detected as UTF-16 or UTF-32 is handed on byte for byte, without a check that it
  // is UTF-8.
  return data.ToStdString();
}

}  // namespace qox::Uni
