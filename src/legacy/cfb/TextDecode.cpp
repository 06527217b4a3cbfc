/*
 * Turns bytes in a given code page or charset into UTF-8. Printable ASCII is passed through where
 * the code page allows it, a few code pages have decoders of their own, and the rest get a charset
 * name and go through an ICU converter. Names that ICU doesn't know fall back to windows-1252, so
 * a caller who needs to tell the difference asks IsKnownCharset first.
 */
#include "legacy/cfb/TextDecode.h"

#include <iconv.h>
#include <unicode/ucnv.h>

#include <memory>

#include "base/text/UString.h"
#include "base/text/Unicode.h"

namespace qox::Legacy {

namespace {

using Converter = std::unique_ptr<UConverter, void (*)(UConverter*)>;

// Null when ICU can't open the name. Its warnings count as success.
Converter OpenConverter(const char* name) {
  UErrorCode error = U_ZERO_ERROR;
  Converter converter(ucnv_open(name, &error), ucnv_close);
  return U_SUCCESS(error) ? std::move(converter) : Converter(nullptr, ucnv_close);
}

// Names that ICU doesn't derive from the number. The pages of the Macintosh are read as their neighbours of Windows.
std::string GetCharset(uint32_t code_page) {
  constexpr std::pair<uint32_t, const char*> kNames[] = {
      {932, "ibm-943_P15A-2003"},
      {936, "gbk"},
      {949, "windows-949"},
      {950, "windows-950"},
      {1201, "utf-16be"},
      {10000, "macintosh"},
      {10001, "ibm-943_P15A-2003"},
      {10002, "windows-950"},
      {10003, "windows-949"},
      {10004, "windows-1256"},
      {10005, "windows-1255"},
      {10006, "x-mac-greek"},
      {10007, "x-mac-cyrillic"},
      {10008, "gbk"},
      {10021, "windows-874"},
      {10029, "x-mac-centraleurroman"},
      {10081, "x-mac-turkish"},
      {20127, "us-ascii"},
      {20866, "koi8-r"},
      {20932, "euc-jp"},
      {21866, "koi8-u"},
      {50220, "iso-2022-jp"},
      {50221, "iso-2022-jp"},
      {50222, "iso-2022-jp"},
      {50225, "iso-2022-kr"},
      {51932, "euc-jp"},
      {51936, "gb2312"},
      {51949, "euc-kr"},
      {52936, "hz-gb-2312"},
      {54936, "gb18030"},
      {65000, "utf-7"},
  };
  for (const auto& [number, name] : kNames)
    if (number == code_page) return name;
  // 28591 to 28605 are numbered like the parts of ISO 8859: 28592 gives iso-8859-2. What is left
  // becomes a name such as cp437, and if ICU has none like it, DecodeText falls back.
  if (code_page > 28590 && code_page < 28606) return "iso-8859-" + std::to_string(code_page - 28590);
  const bool is_windows = code_page == 874 || (code_page >= 1250 && code_page <= 1258);
  return (is_windows ? "windows-" : "cp") + std::to_string(code_page);
}

// Decodes in pieces of up to 2048 units. A full buffer is reported as an overflow, which here only
// means another round: the converter keeps its state and the place in the input moves on.
std::string DecodeBy(UConverter& converter, Bytes bytes) {
  std::string text;
  text.reserve(bytes.size() + bytes.size() / 2);
  UChar units[2048];
  const char *at = reinterpret_cast<const char*>(bytes.data()), *const end = at + bytes.size();
  UErrorCode error = U_BUFFER_OVERFLOW_ERROR;
  char16_t half = 0;  // of a pair that the buffer has cut
  while (error == U_BUFFER_OVERFLOW_ERROR) {
    UChar* filled = units;
    if (half) *filled++ = half;
    half = 0;
    error = U_ZERO_ERROR;
    ucnv_toUnicode(&converter, &filled, units + std::size(units), &at, end, nullptr, true, &error);
    // If the last unit of a full buffer is the first half of a pair, it waits and opens the next
    // piece, since the two make a character only when converted together.
    if (error == U_BUFFER_OVERFLOW_ERROR && (filled[-1] & 0xFC00) == 0xD800) half = *--filled;
    text += Uni::FromUTF16Native({units, static_cast<size_t>(filled - units)});
  }
  return text;
}

// Half a pair, which old files may have at the end of a cut text, means nothing.
std::string ToUtf8(const std::u16string& units) { return UString(UStringRef(units)).ConvertToUtf8(); }

// An odd byte at the end is dropped: 7 bytes give 3 units. They are copied because the input may
// not be aligned for them.
std::string DecodeUtf16(Bytes bytes) {
  std::u16string units(bytes.size() / 2, u'\0');
  std::memcpy(units.data(), bytes.data(), units.size() * 2);
  return ToUtf8(units);
}

std::string DecodeSymbols(Bytes bytes) {
  std::u16string units;
  // 0x41 becomes U+F041, while tabs and line breaks stay what they are.
  for (const unsigned char byte : bytes) units += static_cast<char16_t>(byte < 0x20 ? byte : 0xF000 + byte);
  return ToUtf8(units);
}

// ICU doesn't have this one.
std::string DecodeJohab(Bytes bytes) {
  const iconv_t converter = iconv_open("UTF-8", "JOHAB");
  if (converter == reinterpret_cast<iconv_t>(-1)) return DecodeText(bytes, 949);
  // Three bytes of room for each byte read are enough for a replacement character in place of
  // every one. The unused rest is cut off at the end.
  std::string text(bytes.size() * 3, '\0');
  char *from = reinterpret_cast<char*>(const_cast<unsigned char*>(bytes.data())), *to = text.data();
  size_t left = bytes.size(), room = text.size();
  // iconv stops at a sequence it can't read and leaves the pointers there. One byte is replaced
  // and skipped, then it goes on with the next, so a bad byte doesn't cost the text behind it.
  while (left > 0 && iconv(converter, &from, &left, &to, &room) == size_t(-1) && left > 0 && room >= 3) {
    std::memcpy(to, "\xEF\xBF\xBD", 3);
    to += 3, room -= 3, ++from, --left;
  }
  iconv_close(converter);
  text.resize(to - text.data());
  return text;
}

}  // namespace

std::string DecodeText(Bytes bytes, uint32_t code_page) {
  if (bytes.empty()) return {};
  // UTF-16 and symbol fonts are left out, as printable bytes mean something else there.
  const bool is_plain = code_page != e_page_utf16 && code_page != 1201 && code_page != e_page_symbol &&
                        std::all_of(bytes.begin(), bytes.end(), [](unsigned char c) { return c >= 0x20 && c < 0x7F; });
  // From 50220 on there are encodings that write other characters in printable ASCII, as UTF-7
  // does with "+AGE-" for "a", so these take the long way. UTF-8 has a higher number but no such
  // trouble.
  if (is_plain && (code_page < 50220 || code_page == e_page_utf8)) return AsText(bytes).ToStdString();
  switch (code_page) {
    case e_page_utf16:
      return DecodeUtf16(bytes);
    case e_page_symbol:
      return DecodeSymbols(bytes);
    case e_page_johab:
      return DecodeJohab(bytes);
    case e_page_utf8:
      return DecodeText(bytes, "utf-8");
    default:
      return DecodeText(bytes, GetCharset(code_page));
  }
}

std::string DecodeText(Bytes bytes, const std::string& charset) {
  Converter converter = OpenConverter(charset.c_str());
  if (!converter) converter = OpenConverter("windows-1252");
  // Should even windows-1252 be missing from ICU, the bytes are returned undecoded.
  return converter ? DecodeBy(*converter, bytes) : AsText(bytes).ToStdString();
}

bool IsKnownCharset(const std::string& name) { return !name.empty() && OpenConverter(name.c_str()); }

std::string CleanText(StringRef text) {
  std::string clean;
  for (const char c : text) {
    if (c == '\0') break;
    // The cast keeps the bytes of longer UTF-8 sequences: where char is signed they are negative
    // and would count as control characters.
    if (static_cast<unsigned char>(c) >= 0x20 || c == '\t' || c == '\n' || c == '\r') clean += c;
  }
  return clean;
}

}  // namespace qox::Legacy
