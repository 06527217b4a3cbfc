// Unicode: conversions between UTF-8, UTF-16 and UTF-32, case mapping, and the 8-bit encodings of PDF.
//
// "Native" and "Nat" mean the host's byte order, "Swp" the other one. A bounded converter takes whole items only,
// as many as the room holds, and reports what it read and wrote; malformed input raises UnicodeException.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>

#include "base/core/Exception.h"
#include "base/core/StringRef.h"
#include "base/core/UStringRef.h"

namespace qox {
class iStringStream;
}

namespace qox::Uni {

class UnicodeException : public Common::Exception {
public:
  UnicodeException(const char* condition, uint32_t line, const char* function, const char* message)
      : Exception(condition, line, "Common/UnicodeUtils", function, message, 0) {}
  const char* GetName() const noexcept override { return "UnicodeException"; }
};

// One code point. A count of 0 means that input or room is missing.
void CodePoint_to_UTF8_Multi(uint32_t code_point, uint8_t* out, size_t room, size_t* written);
void CodePoint_from_UTF8_Multi(const uint8_t* utf8, size_t length, uint32_t* code_point, size_t* read);
void CodePoint_to_UTF16Nat(uint32_t code_point, char16_t* out, size_t room, size_t* written);
void CodePoint_from_UTF16Nat(const char16_t* in, size_t length, uint32_t* code_point, size_t* read);
void CodePoint_from_UTF16Swp(const char16_t* in, size_t length, uint32_t* code_point, size_t* read);
// Takes any code point off UTF-8 text and returns its length, 0 when the text is malformed or ends inside it.
size_t TryCodePointFromUTF8(const uint8_t* utf8, size_t length, uint32_t* code_point) noexcept;

// Bounded converters
void ConvertUTF8ToUTF16Native(const uint8_t* in, size_t length, char16_t* out, size_t room, size_t* read,
                              size_t* written);
void ConvertUTF8ToUTF16Swp(const uint8_t* in, size_t length, char16_t* out, size_t room, size_t* read, size_t* written);
void ConvertUTF8ToUTF32(const uint8_t* in, size_t length, uint32_t* out, size_t room, size_t* read, size_t* written);
void ConvertUTF8ToUTF32Swp(const uint8_t* in, size_t length, uint32_t* out, size_t room, size_t* read, size_t* written);
void ConvertUTF16NativeToUTF8(const char16_t* in, size_t length, uint8_t* out, size_t room, size_t* read,
                              size_t* written);
void ConvertUTF16SwpToUTF8(const char16_t* in, size_t length, uint8_t* out, size_t room, size_t* read, size_t* written);
void ConvertUTF32ToUTF8(const uint32_t* in, size_t length, uint8_t* out, size_t room, size_t* read, size_t* written);
void ConvertUTF32SwpToUTF8(const uint32_t* in, size_t length, uint8_t* out, size_t room, size_t* read, size_t* written);
void ConvertUTF32ToUTF16Native(const uint32_t* in, size_t length, char16_t* out, size_t room, size_t* read,
                               size_t* written);

// Whole strings
std::u16string ToUTF16Native(StringRef utf8);
std::string FromUTF16Native(UStringRef text);
std::string FromUTF16(UStringRef text, bool big_endian);
std::string FromUTF32(const uint32_t* text, size_t length, bool big_endian);
uint32_t CountUTF8BytesFromUTF16Native(UStringRef text);
void AppendUTF8FromUTF16(UStringRef text, iStringStream& out);
// Text of an unknown encoding; a byte-order mark is kept.
std::string ConvertDetectedToUTF8(StringRef data);

// Simple case mapping of Unicode 7.0. ToUpper and ToLower give the code point minus its mapping, 0 without one.
int32_t ToUpper(uint32_t code_point) noexcept;
int32_t ToLower(uint32_t code_point) noexcept;
inline uint32_t UpperCase(uint32_t code_point) noexcept { return code_point - ToUpper(code_point); }
inline uint32_t LowerCase(uint32_t code_point) noexcept { return code_point - ToLower(code_point); }
uint32_t SimpleCaseFold(uint32_t code_point) noexcept;

extern const std::array<char16_t, 256> PDFDocEncodingToUnicode;
extern const std::array<char16_t, 256> CP1252ToUnicode;
int UnicodeToPDFDocEncoding(char16_t unit) noexcept;  // -1: no byte stands for it

enum DetectedEncoding : int {
  e_det_utf8_bom,
  e_det_utf8,
  e_det_utf16le_bom,
  e_det_utf16le,
  e_det_utf16be_bom,
  e_det_utf16be,
  e_det_utf32le_bom,
  e_det_utf32le,
  e_det_utf32be_bom,
  e_det_utf32be,
  e_det_none,
};
DetectedEncoding DetectBOM(StringRef data) noexcept;
DetectedEncoding DetectUTF8(StringRef data) noexcept;  // lets overlong forms and surrogates pass
bool IsStrictUTF8(StringRef data) noexcept;            // lets nothing pass but UTF-8 without zero bytes
DetectedEncoding DetectEncoding(StringRef data) noexcept;
bool IsBigEndianEncoding(DetectedEncoding encoding) noexcept;

}  // namespace qox::Uni
