/*
 * Cuts the bytes of an RTF document into tokens whose texts point into the file or at a literal,
 * so the file has to outlive them. Next tells text, braces and tabs apart and leaves what follows
 * a backslash to ReadBackslash, which passes on to ReadWord or ReadByte. They share m_at, the
 * place of the next unread byte. RtfGroup counts braces on top of this to find where a group ends.
 */
#include "legacy/rtf/read/RtfReader.h"

#include <limits>

namespace qox::Legacy {

namespace {

constexpr bool IsLetter(char c) noexcept { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
constexpr bool IsDigit(char c) noexcept { return c >= '0' && c <= '9'; }
constexpr bool IsText(char c) noexcept {
  return c != '\\' && c != '{' && c != '}' && c != '\r' && c != '\n' && c != '\t' && c != '\0';
}

constexpr int GetHexDigit(char c) noexcept {
  if (IsDigit(c)) return c - '0';
  if (c >= 'a' && c <= 'f') return c - 'a' + 10;
  return c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
}

}  // namespace

// A lone line break or zero byte fits no case and is passed over. At the end, further calls give a
// token of kind end again.
RtfToken RtfReader::Next() noexcept {
  while (m_at < m_file.size()) {
    const char c = m_file[m_at];
    if (IsText(c)) {
      const uint32_t start = m_at;
      while (m_at < m_file.size() && IsText(m_file[m_at])) ++m_at;
      return {RtfToken::letters, false, 0, {m_file.data() + start, m_at - start}};
    }
    ++m_at;
    if (c == '{') return {RtfToken::open, false, 0, {}};
    if (c == '}') return {RtfToken::close, false, 0, {}};
    if (c == '\\') return ReadBackslash();
    if (c == '\t') return {RtfToken::word, false, 0, "tab"};
  }
  return {};
}

RtfToken RtfReader::ReadBackslash() noexcept {
  if (m_at == m_file.size()) return {};
  const char c = m_file[m_at];
  if (IsLetter(c)) return ReadWord();
  ++m_at;
  if (c == '\'') return ReadByte();
  if (c == '\n' || c == '\r') return {RtfToken::word, false, 0, "par"};
  return {RtfToken::sign, false, 0, {m_file.data() + m_at - 1, 1}};
}

// Numbers of more than 32 bits are held at the bound.
RtfToken RtfReader::ReadWord() noexcept {
  constexpr int64_t kMost = std::numeric_limits<int32_t>::max();
  const uint32_t start = m_at, size = m_file.size();
  while (m_at < size && IsLetter(m_file[m_at])) ++m_at;
  RtfToken token{RtfToken::word, false, 0, {m_file.data() + start, m_at - start}};
  // A hyphen is a sign only with a digit behind it; otherwise it stays in the file as text.
  const bool is_negative = m_at + 1 < size && m_file[m_at] == '-' && IsDigit(m_file[m_at + 1]);
  m_at += is_negative;
  int64_t number = 0;
  // Capped after every digit, the product never outgrows 64 bits, however long the number is.
  for (; m_at < size && IsDigit(m_file[m_at]); ++m_at, token.has_number = true)
    number = std::min(kMost, number * 10 + m_file[m_at] - '0');
  token.number = static_cast<int32_t>(is_negative ? -number : number);
  if (m_at < size && m_file[m_at] == ' ') ++m_at;
  if (token.text != "bin") return token;
  // A negative count takes nothing, and one beyond the end takes just the bytes that are left.
  const uint32_t count = std::min<uint32_t>(size - m_at, static_cast<uint32_t>(std::max(token.number, 0)));
  m_at += count;
  return {RtfToken::data, false, 0, {m_file.data() + m_at - count, count}};
}

// Without two digits it means nothing, and what follows is text.
RtfToken RtfReader::ReadByte() noexcept {
  const int high = m_at < m_file.size() ? GetHexDigit(m_file[m_at]) : -1,
            low = m_at + 1 < m_file.size() ? GetHexDigit(m_file[m_at + 1]) : -1;
  if (high < 0 || low < 0) return {RtfToken::sign, false, 0, "'"};
  m_at += 2;
  return {RtfToken::byte, true, high << 4 | low, {}};
}

void RtfReader::SkipGroup() noexcept {
  for (RtfGroup group(*this); group.Next();) {
  }
}

const RtfToken* RtfGroup::Next() noexcept {
  m_token = m_reader.Next();
  if (m_token.kind == RtfToken::end) return nullptr;
  if (m_token.kind == RtfToken::open) ++m_depth;
  // In a{b}c} the first closing brace takes the depth from 1 to 0 and is handed out; the second
  // finds 0 and ends the loop.
  if (m_token.kind == RtfToken::close && m_depth-- == 0) {
    m_reader.StepBackToBrace();
    return nullptr;
  }
  return &m_token;
}

}  // namespace qox::Legacy
