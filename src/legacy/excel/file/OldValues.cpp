/*
 * Decodes packed numbers and error codes, and writes numbers as text.
 */
#include "legacy/excel/file/OldValues.h"

#include <bit>
#include <charconv>

namespace qox::Legacy {

double ReadShortNumber(uint32_t bits) {
  // The shift keeps the sign. 4939 is 1234 * 4 + 3: both bits are set, so 1234 / 100 gives 12.34.
  const double number =
      bits & 2 ? static_cast<int32_t>(bits) >> 2 : std::bit_cast<double>(uint64_t{bits & 0xFFFFFFFC} << 32);
  return bits & 1 ? number / 100 : number;
}

std::string WriteNumber(double number) {
  // The shortest form of a double takes at most 24 characters.
  char text[32];
  const auto end = std::to_chars(text, text + sizeof text, number).ptr;
  return {text, end};
}

StringRef GetErrorName(uint8_t code) {
  switch (code) {
    case 0x07:
      return "#DIV/0!";
    case 0x0F:
      return "#VALUE!";
    case 0x17:
      return "#REF!";
    case 0x1D:
      return "#NAME?";
    case 0x24:
      return "#NUM!";
    case 0x2A:
      return "#N/A";
    default:
      return "#NULL!";
  }
}

}  // namespace qox::Legacy
