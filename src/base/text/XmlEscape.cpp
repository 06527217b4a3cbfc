/*
 * Escapes text for XML and turns references back into characters. The UTF-8 escapers share one
 * loop that copies untouched stretches whole and asks a small function about each byte, while the
 * ASCII escapers build their output character by character from entities and hexadecimal
 * references. Cleaning UTF-16 is a separate step that replaces what XML forbids and leaves markup
 * alone, so escaping has to follow it. Unescaping copies through whatever it does not recognize.
 */
#include "base/text/XmlEscape.h"

#include <cstring>
#include <string_view>

#include "base/text/UString.h"
#include "base/text/Unicode.h"

namespace qox {
namespace {

using std::string_view;

// Null for a character that needs none.
const char* Entity(uint32_t c) {
  switch (c) {
    case '"':
      return "&quot;";
    case '&':
      return "&amp;";
    case '<':
      return "&lt;";
    case '>':
      return "&gt;";
    default:
      return nullptr;
  }
}

// Copies the text but for the bytes that `replacement(text, index)` gives something for.
template <class Replacement>
std::string ReplaceBytes(string_view text, Replacement replacement) {
  std::string out;
  out.reserve(text.size() + text.size() / 8);
  size_t copied = 0;
  for (size_t i = 0; i < text.size(); ++i) {
    // Null keeps the byte, while an empty string removes it; XMLEscapeAttribute uses both.
    const char* instead = replacement(text, i);
    if (!instead) continue;
    out.append(text, copied, i - copied).append(instead);
    copied = i + 1;
  }
  return out.append(text, copied);
}

void AppendReference(std::string& out, uint32_t value, int min_digits) {
  // The limit of 8 also keeps the shift below 32 bits. With a minimum of 2, the value 9 gives
  // "&#x09;" and 0x5D0 grows to three digits.
  int digits = min_digits;
  while (digits < 8 && value >> (4 * digits)) ++digits;
  out += "&#x";
  while (digits-- > 0) out += "0123456789ABCDEF"[value >> (4 * digits) & 15];
  out += ';';
}

void AppendAscii(std::string& out, uint32_t c) {
  if (const char* entity = Entity(c)) {
    out += entity;
  } else if (c >= 0x20 && c < 0x7F) {
    out += static_cast<char>(c);
  } else {
    // The bounds are exclusive: 254 gives "&#xFE;" and 255 gives "&#x00FF;".
    AppendReference(out, c, c < 255 ? 2 : c < 65535 ? 4 : 6);
  }
}

bool IsHighSurrogate(uint32_t unit) { return unit >> 10 == 0xD800 >> 10; }
bool IsLowSurrogate(uint32_t unit) { return unit >> 10 == 0xDC00 >> 10; }

// The code point of the pair at `i`, 0 when there is none.
uint32_t PairAt(UStringRef text, uint32_t i) {
  // 0 can stand for no pair because the smallest pair already gives 0x10000.
  if (!IsHighSurrogate(text[i]) || i + 1 >= text.size() || !IsLowSurrogate(text[i + 1])) return 0;
  return 0x10000 + ((text[i] - 0xD800u) << 10) + (text[i + 1] - 0xDC00u);
}

}  // namespace

std::string XMLEscape(StringRef text) {
  return ReplaceBytes(text.View(), [](string_view all, size_t i) -> const char* {
    const auto c = static_cast<unsigned char>(all[i]);
    if (c >= 0x20) return Entity(c);
    if (c == '\t' || c == '\n') return nullptr;
    // Only a carriage return directly before a line feed is written as a reference. At the end of
    // the text substr yields an empty view, so the comparison is simply false.
    if (c == '\r') return all.substr(i + 1, 1) == "\n" ? "&#13;" : nullptr;
    // XML 1.0 does not allow the other control characters even as references, so each becomes a
    // tab.
    return "&#9;";
  });
}

std::string XMLEscapeAttribute(StringRef text) {
  return ReplaceBytes(text.View(), [](string_view all, size_t i) -> const char* {
    const auto c = static_cast<unsigned char>(all[i]);
    if (c >= 0x20) return Entity(c);
    if (c == '\r') return "&#13;";
    // The carriage return before it has already given its reference, so "a\r\nb" becomes
    // "a&#13;b".
    if (c == '\n') return i > 0 && all[i - 1] == '\r' ? "" : "&#10;";  // one reference for the two
    return "&#9;";
  });
}

void XMLEscapeChar(uint32_t code_point, char* buffer, int32_t size) {
  if (size <= 0) return;
  std::string text;
  AppendAscii(text, code_point);
  std::strncpy(buffer, text.c_str(), size);
  // strncpy writes no zero when the text fills the buffer, so a reference that is too long is cut
  // here.
  buffer[size - 1] = 0;
}

std::string XMLEscapeUnitsToAscii(UStringRef text) {
  std::string out;
  out.reserve(text.size());
  for (const char16_t unit : text) AppendAscii(out, unit);
  return out;
}

std::string XMLEscapeCodePointsToAscii(UStringRef text) {
  std::string out;
  out.reserve(text.size());
  for (uint32_t i = 0; i < text.size(); ++i) {
    if (const uint32_t code_point = PairAt(text, i)) {
      AppendReference(out, code_point, 5);
      ++i;
    } else {
      AppendAscii(out, text[i]);
    }
  }
  return out;
}

std::string ToXMLSafeUtf8(UStringRef text) {
  uint32_t size = text.size();
  // One terminating zero may be counted in the size; kept, it would turn into a tab.
  if (size && text[size - 1] == 0) --size;
  const auto allowed = [](char16_t unit) {
    // Shifting by 11 compares the whole range from 0xD800 to 0xDFFF at once, so paired surrogates
    // fail here too and are looked at separately.
    return unit >= 0x20 ? unit < 0xFFFE && unit >> 11 != 0xD800 >> 11 : unit == '\t' || unit == '\n' || unit == '\r';
  };
  std::u16string safe(text.data(), size);
  for (uint32_t i = 0; i < size; ++i) {
    if (allowed(safe[i])) continue;
    if (PairAt(safe, i)) {
      ++i;
    } else {
      // This also replaces lone surrogates, for which the conversion below would raise.
      safe[i] = '\t';
    }
  }
  return Uni::FromUTF16Native(safe);
}

namespace {

// Appends what a reference, given without "&" and ";", stands for. False when that is nothing known.
bool AppendReferenced(std::string& out, StringRef name) {
  constexpr std::pair<string_view, char> kNames[] = {
      {"amp", '&'}, {"lt", '<'}, {"gt", '>'}, {"quot", '"'}, {"apos", '\''}};
  for (const auto& [known, c] : kNames) {
    if (name == known) return out += c, true;
  }
  if (!name.ConsumePrefix("#")) return false;
  uint32_t code_point;
  if (!(name.ConsumePrefix("x") ? name.ParseHexUInt32(&code_point) : name.ParseUInt32(&code_point))) return false;
  UString character;
  character.PushBack(code_point);
  out += character.ConvertToUtf8();
  return true;
}

}  // namespace

std::string XMLUnescape(StringRef text) {
  const string_view all = text.View();
  std::string out;
  out.reserve(all.size());
  size_t copied = 0;
  for (size_t start = all.find('&'); start != all.npos;) {
    // Another "&" before the ";" means that the first one began no reference, and the search goes
    // on from the later one.
    const size_t end = all.find_first_of("&;", start + 1);
    if (end == all.npos) break;
    if (all[end] == ';') {
      out.append(all, copied, start - copied);
      // When the name is unknown nothing was appended, and copied goes back to the "&" so that it
      // is copied with the text that follows.
      copied = AppendReferenced(out, all.substr(start + 1, end - start - 1)) ? end + 1 : start;
    }
    start = all.find('&', end);
  }
  return out.append(all, copied);
}

}  // namespace qox
