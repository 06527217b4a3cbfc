// Text of old office files, RTF and mail, which is stored in the code pages of its time. What comes out is UTF-8.
#pragma once

#include <cstdint>
#include <string>

#include "legacy/cfb/ByteReader.h"

namespace qox::Legacy {

// Numbers of Windows' code pages
enum CodePage : uint32_t {
  e_page_symbol = 42,  // letters of fonts of signs: U+F020 to U+F0FF
  e_page_johab = 1361,
  e_page_utf16 = 1200,
  e_page_western = 1252,
  e_page_utf8 = 65001,
};

// Bytes that mean nothing there become U+FFFD. Unknown code pages are read as 1252.
std::string DecodeText(Bytes bytes, uint32_t code_page);
std::string DecodeText(Bytes bytes, const std::string& charset);  // by a name as mail has it: "iso-8859-2"
bool IsKnownCharset(const std::string& name);

// What XML may hold: up to the first zero byte, without control characters but tabs and line breaks.
std::string CleanText(StringRef text);

}  // namespace qox::Legacy
