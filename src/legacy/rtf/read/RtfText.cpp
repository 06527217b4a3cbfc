/*
 * Turns tokens into UTF-8 text in the order they come. Bytes gather in m_bytes and are decoded
 * together, so a character of several bytes may be spread over several tokens; a new code page, a
 * character told by its number or Take makes Decode move them to m_text. m_skipped and m_half
 * carry over from one token to the next, for replacements still to be dropped and for the first
 * half of a surrogate pair.
 */
#include "legacy/rtf/read/RtfText.h"

#include <algorithm>

#include "base/text/Unicode.h"

namespace qox::Legacy {

namespace {

struct Character {
  StringRef word;
  char16_t unit;
};
constexpr Character kCharacters[] = {
    {"rquote", 0x2019},  {"lquote", 0x2018},  {"rdblquote", 0x201D}, {"ldblquote", 0x201C},
    {"endash", 0x2013},  {"emdash", 0x2014},  {"bullet", 0x2022},    {"emspace", 0x2003},
    {"enspace", 0x2002}, {"qmspace", 0x2005}, {"zwj", 0x200D},       {"zwnj", 0x200C},
    {"zwbo", 0x200B},    {"zwnbo", 0x2060},   {"ltrmark", 0x200E},   {"rtlmark", 0x200F},
};

}  // namespace

char16_t GetRtfCharacter(const RtfToken& token) noexcept {
  if (token.kind == RtfToken::sign) switch (token.text.Front()) {
      case '~':
        return 0xA0;
      case '_':
        return 0x2011;
      case '-':
        return 0xAD;
      case '\\':
      case '{':
      case '}':
      case '|':
      case ':':
        return static_cast<char16_t>(token.text.Front());
      default:
        return 0;
    }
  // No name in the table is shorter than three letters, so shorter words are spared the search.
  if (token.kind != RtfToken::word || token.text.size() < 3) return 0;
  const auto* row = std::ranges::find(kCharacters, token.text, &Character::word);
  return row == std::end(kCharacters) ? u'\0' : row->unit;
}

void RtfText::SetCodePage(uint32_t code_page) {
  if (code_page == m_code_page) return;
  // The bytes gathered so far still belong to the old page.
  Decode();
  m_code_page = code_page;
}

void RtfText::Decode() {
  if (m_bytes.empty()) return;
  const Bytes bytes(reinterpret_cast<const unsigned char*>(m_bytes.data()), m_bytes.size());
  m_text += CleanText(DecodeText(bytes, m_code_page));
  m_bytes.clear();
}

void RtfText::AddBytes(StringRef bytes) {
  m_half = 0;
  m_bytes.append(bytes.data(), bytes.size());
}

bool RtfText::Add(const RtfToken& token, int replaced) {
  if (token.kind == RtfToken::letters) {
    const uint32_t skipped = std::min<uint32_t>(token.text.size(), static_cast<uint32_t>(m_skipped));
    m_skipped -= static_cast<int>(skipped);
    if (skipped < token.text.size()) AddBytes({token.text.data() + skipped, token.text.size() - skipped});
    return true;
  }
  if (token.Is("u")) {
    AddCharacter(static_cast<char16_t>(token.number));
    m_skipped = std::max(replaced, 0);
    return true;
  }
  const char16_t unit = token.kind == RtfToken::byte ? u'\0' : GetRtfCharacter(token);
  if (token.kind != RtfToken::byte && unit == 0) return false;
  if (m_skipped > 0) {
    --m_skipped;
  } else if (token.kind == RtfToken::byte) {
    const char byte = static_cast<char>(token.number);
    if (byte != 0) AddBytes({&byte, 1});
  } else {
    AddCharacter(unit);
  }
  return true;
}

// Units of a pair come one by one: 0xD83D is kept, and 0xDE00 behind it makes U+1F600. A second
// half alone is dropped, as are units below 0x20 other than the tab.
void RtfText::AddCharacter(char16_t unit) {
  Decode();
  const bool is_second = (unit & 0xFC00) == 0xDC00;
  if ((unit & 0xFC00) == 0xD800) {
    m_half = unit;
    return;
  }
  const char16_t units[] = {m_half, unit};
  if (is_second && m_half)
    m_text += Uni::FromUTF16Native({units, 2});
  else if (!is_second && (unit >= 0x20 || unit == '\t'))
    m_text += Uni::FromUTF16Native({units + 1, 1});
  m_half = 0;
}

std::string RtfText::Take() {
  Decode();
  m_half = 0;
  return std::exchange(m_text, {});
}

std::string ReadRtfText(RtfReader& reader, uint32_t code_page) {
  RtfText text(code_page);
  int replaced = 1;
  for (RtfGroup group(reader); const RtfToken* token = group.Next();) {
    if (token->kind == RtfToken::open || token->kind == RtfToken::close) text.StopSkipping();
    if (token->Is("uc")) replaced = token->number;
    text.Add(*token, replaced);
  }
  return text.Take();
}

}  // namespace qox::Legacy
