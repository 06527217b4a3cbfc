/*
 * Appends numbers to a string of bytes. Dictionaries and charstrings both try the shared short
 * forms first and differ in what follows: the former have a four-byte integer and packed decimal
 * text, the latter a fixed-point form and arithmetic. Writers of reals hand whole values to the
 * integer writers.
 */
#include "graphics/font/CFFNumbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>

#include "base/core/Exception.h"

namespace qox::PDF::Fnt {
namespace {

constexpr char kAdd[] = {12, 10}, kMultiply[] = {12, 24};

// The forms of one to three bytes, which both kinds of numbers share.
bool PutShortInteger(std::string& out, int32_t value) {
  if (value < -32768 || value > 32767) return false;
  // Up to 107 either way, one byte is enough. From 108 to 1131 it takes two: 1000 leaves a rest of
  // 892, which gives 250 (247 + 3) and 124.
  const int32_t rest = std::abs(value) - 108;
  if (rest < 0) {
    out += static_cast<char>(value + 139);
  } else if (rest < 1024) {
    out += static_cast<char>(rest / 256 + (value > 0 ? 247 : 251));
    out += static_cast<char>(rest);
  } else {
    out += 28;
    PutBigEndian(out, value, 2);
  }
  return true;
}

bool IsInteger(double value) {
  QOX_REQUIRE_AS("!Math::IsNotANumber(num)", !std::isnan(value), "Unexpected NaN in CFF data");
  // Callers cast to int32_t next, so the range is checked here.
  QOX_REQUIRE(std::abs(value) < 0x1p31, "The font has a number that is too large");
  return value == std::trunc(value);
}

}  // namespace

void PutBigEndian(std::string& out, uint32_t value, int num_bytes) {
  while (num_bytes) out += static_cast<char>(value >> 8 * --num_bytes);
}

void PutDictInteger(std::string& out, int32_t value) {
  if (PutShortInteger(out, value)) return;
  out += 29;
  PutBigEndian(out, value, 4);
}

// Two characters a byte, closed by a half byte of ones.
void PutDictReal(std::string& out, double value) {
  if (IsInteger(value)) return PutDictInteger(out, static_cast<int32_t>(value));
  char text[32];
  const char* end = std::to_chars(text, text + sizeof text, value, std::chars_format::general, 6).ptr;
  std::string halves;
  for (const char* c = text; c != end; ++c) {
    if (*c == 'e') {
      halves += *++c == '-' ? 12 : 11;
    } else {
      halves += static_cast<char>(*c == '.' ? 10 : *c == '-' ? 14 : *c - '0');
    }
  }
  // Adds one half or two, so that even a text of even length gets its end mark: 0.25 becomes 0A 25
  // FF.
  halves.append(2 - halves.size() % 2, 15);
  out += 30;
  for (size_t i = 0; i < halves.size(); i += 2) out += static_cast<char>(halves[i] << 4 | halves[i + 1]);
}

void PutCharstringInteger(std::string& out, int32_t value) {
  if (PutShortInteger(out, value)) return;
  // 100000 becomes 97 * 1024 + 672. The shift rounds down, so the low part isn't negative for
  // negative values either. A high part beyond 16 bits is split again.
  PutCharstringInteger(out, value >> 10);
  PutCharstringInteger(out, 1024);
  out.append(kMultiply, 2);
  PutCharstringInteger(out, value & 1023);
  out.append(kAdd, 2);
}

void PutCharstringNumber(std::string& out, double value) {
  if (IsInteger(value)) return PutCharstringInteger(out, static_cast<int32_t>(value));
  if (value >= -32768 && value < 32768) {
    out += static_cast<char>(255);
    // Just below 32768, rounding can give 2^31, which int32_t can't hold.
    return PutBigEndian(out, static_cast<int32_t>(std::min(std::round(value * 65536), 0x1p31 - 1)), 4);
  }
  // 40000.5 is written as 40000, then 0.5, then an addition.
  const double whole = std::floor(value);
  PutCharstringNumber(out, whole);
  PutCharstringNumber(out, value - whole);
  out.append(kAdd, 2);
}

}  // namespace qox::PDF::Fnt
