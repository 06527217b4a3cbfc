#include "convert/pages/LinkAddress.h"

#include <algorithm>
#include <array>
#include <string>

namespace qox::PDF {

// Browsers pass over control characters, also within the scheme, and over blanks in front of it.
bool IsSafeLink(StringRef address) {
  constexpr std::array<std::string_view, 5> kSafe = {"http", "https", "mailto", "ftp", "tel"};
  std::string scheme;
  for (const char c : address) {
    if (static_cast<unsigned char>(c) < ' ' || (c == ' ' && scheme.empty())) continue;
    if (c == ':') return std::ranges::find(kSafe, scheme) != kSafe.end();
    if (c == '/' || c == '?' || c == '#') return true;
    scheme += c >= 'A' && c <= 'Z' ? static_cast<char>(c + 'a' - 'A') : c;
  }
  return true;
}

}  // namespace qox::PDF
