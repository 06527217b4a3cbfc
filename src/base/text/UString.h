// The library's Unicode string: UTF-16 code units in a body that the string owns or only refers to.
// The body is what a C caller holds as a QOX_UString.
#pragma once

#include <iosfwd>
#include <string>

#include "base/core/FlexVector.h"
#include "base/core/UStringRef.h"

namespace qox {

class iStringStream;

class UString {
public:
  // How 8-bit text is turned into units.
  enum SourceEncoding : int {
    e_src_ascii = 0,  // a byte is a unit
    e_src_pdfdoc = 1,
    e_src_cp1252 = 2,
    e_src_pdftext = 3,  // a PDF text string: the byte-order mark decides, else PDFDocEncoding
    e_src_utf16be = 4,
    e_src_utf8 = 5,
    e_src_escaped_bytes = 6,  // any bytes, kept losslessly: see ConvertToName
    e_src_default = 7,
  };

  UString();
  UString(const UString& other);
  UString(UString&& other) noexcept;
  UString(const char16_t* text);
  UString(const char16_t* text, int count);
  explicit UString(UStringRef text) : UString(text.data(), static_cast<int>(text.size())) {}
  explicit UString(char16_t unit);
  explicit UString(StringRef text, SourceEncoding encoding = e_src_utf8) : UString() { Assign(text, encoding); }
  UString(const char* text, int length, SourceEncoding encoding);  // a negative length: up to the first zero byte
  // Refers to a body that somebody else owns and that outlives this string.
  static UString Borrow(std::u16string* body) noexcept { return UString(body, 0); }
  ~UString();

  UString& operator=(const UString& other);
  UString& operator=(UString&& other);
  UString operator+(const UString& other) const;
  UString& operator+=(const UString& other);
  void Assign(StringRef text, SourceEncoding encoding);  // a code that is none gives an empty string
  friend bool operator==(const UString& a, const UString& b) noexcept { return *a.m_body == *b.m_body; }
  friend bool operator<(const UString& a, const UString& b) noexcept { return *a.m_body < *b.m_body; }

  uint32_t GetLength() const noexcept { return static_cast<uint32_t>(m_body->size()); }
  bool Empty() const noexcept { return m_body->empty(); }
  const char16_t* GetBuffer() const noexcept { return m_body->c_str(); }
  char16_t GetAt(int index) const noexcept { return (*m_body)[index]; }
  UStringRef View() const noexcept { return *m_body; }
  std::u16string& Body() noexcept { return *m_body; }
  const std::u16string& Body() const noexcept { return *m_body; }
  // Gives the body to the caller, who deletes it; this string is left empty.
  std::u16string* ReleaseBody();

  // count < 0: to the end. Raises std::out_of_range when the offset lies beyond the end.
  UString SubStr(int offset, int count = -1) const;
  int Compare(const UString& other, int count = 0) const noexcept;
  void PushBack(uint32_t code_point);
  void Replace(char16_t from, char16_t to) noexcept;
  void ToLower();
  void ToUpper();

  std::string ConvertToUtf8() const;  // half a surrogate pair becomes U+FFFD
  std::string ConvertToAscii(bool latin1 = false) const;
  std::u32string ConvertToUtf32() const;
  FlexVector<unsigned char, 128> ConvertToPDFText() const;
  // The bytes that e_src_escaped_bytes was made from.
  StringRef ConvertToName(iStringStream& out) const;

private:
  static constexpr unsigned char kOwned = 0x80;

  UString(std::u16string* body, unsigned char flags) noexcept : m_body(body), m_flags(flags) {}

  std::u16string* m_body;  // never null, but after a move
  unsigned char m_flags;   // bit 7: owns the body
};

std::ostream& operator<<(std::ostream& out, const UString& text);

// What the C functions need beyond the class. A conversion writes what fits into a buffer and returns the number of
// elements written; without a buffer it returns the number needed. `terminate` adds a zero element to both.
// A negative length or count of a source means up to its first zero.
void AssignText(UString& target, const char* text, int length, int encoding);
UString FromUtf32(const uint32_t* text, int count);
uint32_t WriteAscii(const UString& text, char* out, uint32_t size, bool terminate, bool latin1);
uint32_t WriteUtf8(const UString& text, char* out, uint32_t size, bool terminate);
uint32_t WriteUtf32(const UString& text, uint32_t* out, uint32_t size, bool terminate);
uint32_t WritePDFText(const UString& text, char* out, uint32_t size, bool force_unicode);

}  // namespace qox
