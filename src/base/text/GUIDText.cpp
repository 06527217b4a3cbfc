/*
 * Writes 32 upper-case hex digits, four hyphens and two braces, which fill the caller's buffer
 * exactly, without a terminator; the result points into that buffer.
 */
#include "base/text/GUIDText.h"

namespace qox {

StringRef FormatGUID(const unsigned char (&guid)[16], char (&buffer)[38]) {
  static constexpr char kDigits[] = "0123456789ABCDEF";
  char* out = buffer;
  *out++ = '{';
  for (int i = 0; i < 16; ++i) {
    if (i == 4 || i == 6 || i == 8 || i == 10) *out++ = '-';
    *out++ = kDigits[guid[i] >> 4];
    *out++ = kDigits[guid[i] & 15];
  }
  *out = '}';
  return {buffer, sizeof buffer};
}

}  // namespace qox
