/*
 * Turns UTF-8 into the interpreter's encoding by way of UTF-16 units, and takes the same way back.
 * Both directions first look for a byte that could make a difference and copy the text when there
 * is none.
 */
#include "forms/script/ScriptText.h"

#include <algorithm>

#include "base/text/UString.h"
#include "base/text/Unicode.h"

namespace qox::js {

namespace {

constexpr unsigned char kFirstOfSurrogate = 0xED, kFirstOfFour = 0xF0;

bool HasByteFrom(StringRef text, unsigned char least) {
  return std::any_of(text.begin(), text.end(), [=](char byte) { return static_cast<unsigned char>(byte) >= least; });
}

// The halves of a surrogate pair come here one by one: U+1F600 arrives as D83D and DE00 and leaves
// as ED A0 BD ED B8 80.
void AppendUnit(char16_t unit, std::string& out) {
  if (unit < 0x80) {
    out += static_cast<char>(unit);
  } else if (unit < 0x800) {
    out += static_cast<char>(0xC0 | unit >> 6);
    out += static_cast<char>(0x80 | (unit & 0x3F));
  } else {
    out += static_cast<char>(0xE0 | unit >> 12);
    out += static_cast<char>(0x80 | (unit >> 6 & 0x3F));
    out += static_cast<char>(0x80 | (unit & 0x3F));
  }
}

}  // namespace

std::string ToScriptText(StringRef utf8) {
  if (!HasByteFrom(utf8, kFirstOfFour)) return utf8.ToStdString();
  std::string text;
  for (const char16_t unit : Uni::ToUTF16Native(utf8)) AppendUnit(unit, text);
  return text;
}

// Scripts can make texts of any bytes: those that encode nothing become U+FFFD.
std::string FromScriptText(StringRef text) {
  if (!HasByteFrom(text, 0x80)) return text.ToStdString();
  UString units;
  const uint8_t *byte = text.Bytes(), *const end = byte + text.size();
  while (byte < end) {
    uint32_t code_point = 0xFFFD;
    // Half of a pair: ED A0 BD gives D83D back. ED 9F BF lies below the surrogates and is decoded
    // as usual.
    if (end - byte >= 3 && byte[0] == kFirstOfSurrogate && byte[1] >= 0xA0) {
      units.Body() += static_cast<char16_t>(0xD000 | (byte[1] & 0x3F) << 6 | (byte[2] & 0x3F));
      byte += 3;
      continue;
    }
    // At least one byte is passed over, so the loop ends even when nothing can be decoded.
    byte += std::max<size_t>(1, Uni::TryCodePointFromUTF8(byte, end - byte, &code_point));
    units.PushBack(code_point);
  }
  return units.ConvertToUtf8();
}

}  // namespace qox::js
