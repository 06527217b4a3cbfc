// Numbers and booleans in byte views.
#include <locale.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <limits>

#include "base/core/Ascii.h"
#include "base/core/StringRef.h"

namespace qox {
namespace {

// Numbers look the same whatever the host's locale is.
double ToDouble(const char* text, char** end) {
  // Made on the first call and kept until the process ends.
  static const locale_t kClassic = newlocale(LC_ALL_MASK, "C", nullptr);
  return strtod_l(text, end, kClassic);
}

// `text` ends with a zero byte behind `length` others, which must all belong to the number.
bool ToInt32(const char* text, size_t length, int32_t* value) {
  char* end;
  // Base 0 lets the prefix choose: "0x1F" is 31, and "010" is octal, so 8.
  const long long number = std::strtoll(text, &end, 0);
  // A zero byte inside the view stops strtoll early and fails here, while an empty text passes
  // with the value 0.
  if (end != text + length) return false;
  using Limits = std::numeric_limits<int32_t>;
  *value = static_cast<int32_t>(std::clamp<long long>(number, Limits::min(), Limits::max()));
  return true;
}

}  // namespace

// "0" is a number, "00" and " 0" are not: stored option texts depend on it.
bool StringRef::ParseUInt32(uint32_t* value) const noexcept {
  if (*this == "0") {
    *value = 0;
    return true;
  }
  // Spaces and zeros go in any mix, so "007 pt" leaves the digits "7". What follows a space behind
  // them is ignored.
  StringRef rest = TrimStart(" 0");
  const StringRef digits = rest.TakeWhile(IsDigit);
  // Ten digits give 9999999999 at most, far below the end of uint64_t, so the sum can't wrap
  // before the range check refuses 4294967296 and up.
  if (digits.empty() || digits.size() > 10 || (!rest.empty() && rest.Front() != ' ')) return false;
  uint64_t number = 0;
  for (const char c : digits) number = number * 10 + (c - '0');
  if (number > std::numeric_limits<uint32_t>::max()) return false;
  *value = static_cast<uint32_t>(number);
  return true;
}

bool StringRef::ParseHexUInt32(uint32_t* value) const noexcept {
  if (empty()) return false;
  StringRef rest = TrimStart(" ");
  const StringRef digits = rest.TakeUntilChar(' ').TrimStart("0");
  // Eight digits fill the 32 bits exactly. With zeros stripped first, "0000000001" still passes,
  // and a view of zeros alone leaves no digit and gives 0.
  if (digits.size() > 8) return false;
  uint32_t number = 0;
  for (const char c : digits) {
    const int digit = HexDigit(c);
    if (digit < 0) return false;
    number = number << 4 | digit;
  }
  *value = number;
  return true;
}

bool StringRef::ParseInt32(int32_t* value) const noexcept {
  char text[33] = {};
  if (m_size >= sizeof text) return false;
  std::memcpy(text, DataOrEmpty(), m_size);
  return ToInt32(text, m_size, value);
}

bool StringRef::ParseHexInt32(int32_t* value) const noexcept {
  char text[33] = "0x";
  // Two bytes of prefix and 30 of text leave the last of the 33 as terminator. "FFFFFFFF" comes
  // out clamped to 2147483647, not as -1.
  if (m_size > 30) return false;
  std::memcpy(text + 2, DataOrEmpty(), m_size);
  return ToInt32(text, m_size + 2, value);
}

bool StringRef::ParseDouble(double* value) const noexcept {
  char text[512];
  if (m_size >= sizeof text) return false;
  std::memcpy(text, DataOrEmpty(), m_size);
  text[m_size] = '\0';
  char* end;
  const double number = ToDouble(text, &end);
  if (end != text + m_size) return false;
  *value = number;
  return true;
}

bool StringRef::ConsumeDouble(double* value) noexcept {
  if (StartsWithAnyOf(" \t\n\v\f\r")) return false;
  char text[64] = {};
  std::memcpy(text, DataOrEmpty(), std::min<size_t>(m_size, sizeof text - 1));
  char* end;
  *value = ToDouble(text, &end);
  // Without a number `end` equals `text`: nothing is taken off, yet `*value` has become 0.
  TakeFront(static_cast<uint32_t>(end - text));
  return end != text;
}

bool StringRef::ConsumeUInt32(uint32_t* value) noexcept {
  // Works on a copy, so a failed parse leaves the view as it was.
  StringRef rest = *this;
  if (!rest.TakeWhile(IsDigit).ParseUInt32(value)) return false;
  *this = rest;
  return true;
}

bool StringRef::ParseBool(bool* value) const {
  StringRef rest = Trim(" ");
  const StringRef word = rest.TakeUntilChar(' ');
  const bool yes = word.EqualsIgnoreCase("true") || word.EqualsIgnoreCase("t");
  if (!yes && !word.EqualsIgnoreCase("false") && !word.EqualsIgnoreCase("f")) return false;
  *value = yes;
  return true;
}

}  // namespace qox
