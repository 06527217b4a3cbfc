#include "sdf/read/TokenReader.h"

#include "sdf/read/CharClass.h"

namespace qox::SDF {

void TokenReader::SkipSpace() noexcept {
  auto at = m_cur;  // for the compiler, the member could be one of the bytes
  while (at != m_end && kWhiteSpace.has[*at]) ++at;
  m_cur = at;
}

// A double holds so few digits, and the power of ten that divides them, without rounding.
bool TokenReader::ReadPlainNumber(double& value) noexcept {
  constexpr ptrdiff_t kFewDigits = 15;
  static constexpr double kPowersOfTen[] = {1,   1e1, 1e2,  1e3,  1e4,  1e5,  1e6, 1e7,
                                            1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14};
  SkipSpace();
  unsigned char* at = m_cur;
  if (at == m_end) return false;

  const bool is_negative = *at == '-';
  at += is_negative;
  const unsigned char *const first = at, *point = nullptr;
  uint64_t digits = 0;
  for (; at != m_end; ++at) {
    if (const unsigned digit = *at - unsigned{'0'}; digit < 10) {
      digits = digits * 10 + digit;
    } else if (*at == '.' && !point) {
      point = at;
    } else {
      break;
    }
  }
  const ptrdiff_t size = at - first;
  if (size > kFewDigits || size == (point != nullptr) || at == m_end || !kTokenEnds.has[*at]) return false;
  value = static_cast<double>(static_cast<int64_t>(digits));
  if (point) value /= kPowersOfTen[at - point - 1];
  if (is_negative) value = -value;
  m_cur = at;
  return true;
}

bool TokenReader::ReadShortWord(std::string& word) {
  constexpr ptrdiff_t kShort = 15;  // a string holds so many in place
  SkipSpace();
  unsigned char* const end = m_end - m_cur > kShort ? m_cur + kShort + 1 : m_end;
  unsigned char* at = m_cur;
  while (at != end && !kTokenEnds.has[*at]) ++at;
  if (at == end || at == m_cur) return false;
  word.assign(reinterpret_cast<const char*>(m_cur), static_cast<size_t>(at - m_cur));
  m_cur = at;
  return true;
}

}  // namespace qox::SDF
