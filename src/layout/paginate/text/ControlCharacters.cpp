/*
 * Tells whether a text begins with a control character or an invisible mark and how many bytes
 * that takes, so that a caller can skip it.
 */
#include "layout/paginate/text/ControlCharacters.h"

namespace qox::Layout {
namespace {

// What only tells in which order letters stand: U+200E, U+200F, U+202A to U+202E, U+2066 to U+2069
bool IsOrderMark(StringRef text) {
  // Shorter texts give 0, which lies in none of the ranges.
  const auto last = static_cast<unsigned char>(text.size() < 3 ? 0 : text[2]);
  if (text.StartsWith("\xE2\x80")) return last == 0x8E || last == 0x8F || (last >= 0xAA && last <= 0xAE);
  return text.StartsWith("\xE2\x81") && last >= 0xA6 && last <= 0xA9;
}

}  // namespace

// The text must not be empty, as its first byte is read at once.
Control FindControl(StringRef text) {
  const char c = text[0], next = text.size() > 1 ? text[1] : '\0';
  if (text.StartsWith("\xEF\xBB\xBF")) return {Signal::none, 3, true};
  if (IsOrderMark(text)) return {Signal::none, 3};
  if (static_cast<unsigned char>(c) >= ' ' && c != '\x7F') return {Signal::none, 0};
  switch (c) {
    case '\t':
      return {Signal::tab, 1};
    case '\n':
      // Both orders of the two characters make one line end; a lone \r ends the column instead.
      return {Signal::line_end, next == '\r' ? 2u : 1u};
    case '\f':
      return {Signal::page_end, 1};
    case '\r':
      return next == '\n' ? Control{Signal::line_end, 2} : Control{Signal::column_end, 1};
    default:
      return {Signal::none, 1};
  }
}

}  // namespace qox::Layout
