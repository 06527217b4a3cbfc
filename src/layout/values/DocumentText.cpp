/*
 * Repairs UTF-16 before it is converted to UTF-8, which has no valid form for lone halves.
 */
#include "layout/values/DocumentText.h"

#include "base/text/Unicode.h"

namespace qox::Layout {

std::string ToDocumentText(std::u16string units) {
  const auto is_half = [&](size_t i, char16_t kind) { return i < units.size() && (units[i] & 0xFC00) == kind; };
  for (size_t i = 0; i < units.size(); ++i) {
    // A whole pair is passed in one step, or its second half would seem alone.
    if (is_half(i, 0xD800) && is_half(i + 1, 0xDC00))
      ++i;
    else if (is_half(i, 0xD800) || is_half(i, 0xDC00))
      units[i] = 0xFFFD;
  }
  return Uni::FromUTF16Native(units);
}

}  // namespace qox::Layout
