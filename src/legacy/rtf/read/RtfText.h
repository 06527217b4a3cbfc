// Text of RTF documents on its way to UTF-8. Bytes lie in a code page, characters beyond it are told twice: by their
// number, then by others for programs that know no Unicode, which are skipped here.
#pragma once

#include "legacy/cfb/TextDecode.h"
#include "legacy/rtf/read/RtfReader.h"

namespace qox::Legacy {

class RtfText {
public:
  explicit RtfText(uint32_t code_page = e_page_western) noexcept : m_code_page(code_page) {}

  void SetCodePage(uint32_t code_page);  // of the bytes that follow
  uint32_t GetCodePage() const noexcept { return m_code_page; }
  // Whether the token is text or a character. `replaced` characters stand behind each that is told by its number.
  bool Add(const RtfToken& token, int replaced);
  void AddCharacter(char16_t unit);
  void StopSkipping() noexcept { m_skipped = 0; }  // as a brace does
  bool IsEmpty() const noexcept { return m_bytes.empty() && m_text.empty() && !m_half; }
  std::string Take();

private:
  void Decode();
  void AddBytes(StringRef bytes);

  uint32_t m_code_page;
  int m_skipped = 0;    // characters still to be skipped
  char16_t m_half = 0;  // the first half of a pair
  std::string m_bytes;  // not yet decoded
  std::string m_text;
};

// The character that a word or sign stands for; 0: none.
char16_t GetRtfCharacter(const RtfToken& token) noexcept;

// The text of a group without its formats, as names have it.
std::string ReadRtfText(RtfReader& reader, uint32_t code_page);

}  // namespace qox::Legacy
