// Simple case mapping: one code point to one code point.
#include <unicode/uchar.h>

#include "base/text/Unicode.h"

namespace qox::Uni {
namespace {

// Case pairs that came after Unicode 7.0 stay unmapped, so that texts compare as they always did.
bool IsKnown(uint32_t code_point) {
  UVersionInfo age;
  u_charAge(static_cast<UChar32>(code_point), age);
  return age[0] <= 7;
}

int32_t Delta(uint32_t code_point, UChar32 mapped) {
  const int32_t delta = static_cast<int32_t>(code_point) - mapped;
  return delta == 0 || (IsKnown(code_point) && IsKnown(mapped)) ? delta : 0;
}

}  // namespace

int32_t ToUpper(uint32_t code_point) noexcept {
  if (code_point < 0x80) return code_point - 'a' < 26 ? 32 : 0;
  return Delta(code_point, u_toupper(static_cast<UChar32>(code_point)));
}

int32_t ToLower(uint32_t code_point) noexcept {
  if (code_point < 0x80) return code_point - 'A' < 26 ? -32 : 0;
  return Delta(code_point, u_tolower(static_cast<UChar32>(code_point)));
}

uint32_t SimpleCaseFold(uint32_t code_point) noexcept {
  return static_cast<uint32_t>(u_foldCase(static_cast<UChar32>(code_point), U_FOLD_CASE_DEFAULT));
}

}  // namespace qox::Uni
