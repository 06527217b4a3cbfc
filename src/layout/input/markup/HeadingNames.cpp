/*
 * Makes link names from headings and from addresses. Both go through MakeName, so that a link
 * finds its heading however it is capitalised.
 */
#include "layout/input/markup/HeadingNames.h"

#include <unicode/uchar.h>

#include "base/core/StringStream.h"
#include "base/text/Unicode.h"

namespace qox::Layout {
namespace {

std::string MakeName(StringRef text) {
  std::string name;
  while (!text.empty()) {
    uint32_t character = 0;
    text.PopFrontCodePoint(&character);
    const bool is_kept = character == '-' || character == '_' || u_isalnum(static_cast<UChar32>(character)) ||
                         (U_GET_GC_MASK(static_cast<UChar32>(character)) & U_GC_M_MASK) != 0;
    // Spaces aren't merged: "A & B" loses its "&" and becomes "a--b".
    if (character == ' ')
      character = '-';
    else if (!is_kept)
      continue;
    character = Uni::LowerCase(character);
    name += Uni::FromUTF32(&character, 1, false);
  }
  return name;
}

}  // namespace

std::string HeadingNames::Add(StringRef heading) {
  const std::string name = MakeName(heading);
  // The count from before this heading: 0 leaves the name plain, and the third one gets "-2".
  const uint32_t count = m_counts[name]++;
  return count ? name + '-' + std::to_string(count) : name;
}

std::string ReadHeadingName(StringRef address) {
  address.ConsumePrefix("#");
  StdStringStream decoded;
  const StringRef name = address.PercentDecoded(decoded);
  // Bytes that are no UTF-8 when decoded are left as written: "#%FF" gives "ff".
  return MakeName(Uni::IsStrictUTF8(name) ? name : address);
}

}  // namespace qox::Layout
