/*
 * Decides by the scheme whether an address may become a link, and completes what people type.
 * GetWebAddress asks IsSafeLink first, then drops control characters and outer blanks, picks a
 * scheme if there is none, and has Encode write the rest. Both functions pass over the same
 * characters, so the scheme that was judged is the one that is written.
 */
#include "convert/pages/LinkAddress.h"

#include <algorithm>
#include <array>
#include <utility>

#include "base/core/Ascii.h"

namespace qox::PDF {
namespace {

// Sequences that are percent-encoded already stay. A second "#" is a letter, and so is any in an address of mail.
std::string Encode(std::string_view text, bool is_mail) {
  constexpr std::string_view kForbidden = "\"<>\\^`{|}[] ";
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string address;
  bool has_fragment = is_mail;
  for (size_t i = 0; i < text.size(); ++i) {
    const auto byte = static_cast<unsigned char>(text[i]);
    // In "100%/%41" the first "%" has no two hex digits behind it and becomes "%25", while "%41"
    // stays.
    const bool is_lone_percent =
        byte == '%' && !(i + 2 < text.size() && HexDigit(text[i + 1]) >= 0 && HexDigit(text[i + 2]) >= 0);
    const bool is_letter = byte == '#' && std::exchange(has_fragment, true);
    if (byte > ' ' && byte < 0x7F && !is_lone_percent && !is_letter && kForbidden.find(text[i]) == kForbidden.npos) {
      address += text[i];
    } else {
      address += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
    }
  }
  return address;
}

}  // namespace

// Browsers pass over control characters, also within the scheme, and over blanks in front of it.
bool IsSafeLink(StringRef address) {
  constexpr std::array<std::string_view, 5> kSafe = {"http", "https", "mailto", "ftp", "tel"};
  std::string scheme;
  for (const char c : address) {
    if (static_cast<unsigned char>(c) < ' ' || (c == ' ' && scheme.empty())) continue;
    if (c == ':') return std::ranges::find(kSafe, scheme) != kSafe.end();
    // A colon behind one of these can't end a scheme, so "/a:b" has none.
    if (c == '/' || c == '?' || c == '#') return true;
    scheme += ToLower(c);
  }
  return true;
}

std::string GetWebAddress(StringRef text) {
  if (!IsSafeLink(text)) return {};
  std::string address;
  for (const char c : text)
    if (static_cast<unsigned char>(c) > ' ' || (c == ' ' && !address.empty())) address += c;
  while (address.ends_with(' ')) address.pop_back();
  if (address.empty()) return {};
  // Without a match, find gives npos, the largest value: a lone colon is thus in front, and an
  // address without a colon never gets in here.
  if (address.find(':') < address.find_first_of("/?#")) return Encode(address, address.starts_with("mailto:"));
  const size_t at = address.find('@');
  // A dot has to follow the "@", and not as the last character; npos fails this comparison, too.
  const bool is_mail = at > 0 && at != address.npos && address.find('.', at) < address.size() - 1;
  return (is_mail ? "mailto:" : "https://") + Encode(address, is_mail);
}

}  // namespace qox::PDF
