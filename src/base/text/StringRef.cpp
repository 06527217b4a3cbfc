// Comparison, search and slicing of byte views.
#include "base/core/StringRef.h"
#include "base/core/Ascii.h"

#include <bitset>
#include <cstring>

#include "base/text/Unicode.h"

namespace qox {

bool operator<(StringRef a, StringRef b) noexcept {
  const int order = std::strncmp(a.DataOrEmpty(), b.DataOrEmpty(), std::min(a.size(), b.size()));
  // When the common part compares equal, the shorter text comes first: "ab" before "abc".
  return order != 0 ? order < 0 : a.size() < b.size();
}

bool StringRef::EqualsIgnoreCase(StringRef other) const {
  // Lengths in bytes have to agree, so the Kelvin sign, three bytes, doesn't equal "k", though
  // that is its lower case.
  if (m_size != other.m_size) return false;
  if (m_data == other.m_data) return true;
  StringRef a = *this;
  StringRef b = other;
  while (!a.empty() && !b.empty()) {
    uint32_t a_char = static_cast<unsigned char>(a.Front());
    uint32_t b_char = static_cast<unsigned char>(b.Front());
    size_t a_used = 1;
    size_t b_used = 1;
    // One byte beyond ASCII on either side has both sides decoded; plain ASCII pairs skip that.
    // The two may use different numbers of bytes, so each view advances by its own.
    if ((a_char | b_char) >= 0x80) {
      a_used = Uni::TryCodePointFromUTF8(a.Bytes(), a.size(), &a_char);
      b_used = Uni::TryCodePointFromUTF8(b.Bytes(), b.size(), &b_char);
      if (a_used == 0 || b_used == 0) return a == b;  // not UTF-8 from here on
    }
    if (a_char != b_char && Uni::LowerCase(a_char) != Uni::LowerCase(b_char)) return false;
    a.TakeFront(static_cast<uint32_t>(a_used));
    b.TakeFront(static_cast<uint32_t>(b_used));
  }
  return a.size() == b.size();
}

// With "-" and " " ignored, "ab-c" equals "a bc": characters are dropped only where the two
// differ. Trimming first means that neither text ends in an ignored character, so whatever is left
// over at the end is a real difference.
bool StringRef::EqualsIgnoring(StringRef other, StringRef ignored) const {
  StringRef a = Trim(ignored);
  StringRef b = other.Trim(ignored);
  while (!a.empty() && !b.empty()) {
    if (a.Front() == b.Front()) {
      a.TakeFront(1);
      b.TakeFront(1);
      continue;
    }
    const bool skip_a = ignored.Contains(a.Front());
    const bool skip_b = ignored.Contains(b.Front());
    if (!skip_a && !skip_b) return false;
    if (skip_a) a.TakeFront(1);
    if (skip_b) b.TakeFront(1);
  }
  return a.empty() && b.empty();
}

uint32_t StringRef::FindChar(char c, int32_t from) const noexcept {
  // This also catches the empty view, so memchr gets at least one byte to search.
  if (from < 0 || static_cast<uint32_t>(from) >= m_size) return kNotFound;
  const void* found = std::memchr(m_data + from, c, m_size - from);
  return found ? static_cast<uint32_t>(static_cast<const char*>(found) - m_data) : kNotFound;
}

uint32_t StringRef::Find(StringRef needle) const noexcept {
  // An empty needle is found at 0, even in an empty text.
  if (needle.empty()) return 0;
  if (needle.m_size > m_size) return kNotFound;
  const void* found = memmem(m_data, m_size, needle.m_data, needle.m_size);
  return found ? static_cast<uint32_t>(static_cast<const char*>(found) - m_data) : kNotFound;
}

// The result counts from the start of the whole view: "c" in "abcabc" from 3, over 3 bytes, is
// found at 3 + 2 = 5. A range that reaches past the end is cut short.
uint32_t StringRef::FindInRange(StringRef needle, uint32_t position, uint32_t count) const noexcept {
  const uint32_t start = std::min(position, m_size);
  const uint32_t found = StringRef(m_data + start, std::min(count, m_size - start)).Find(needle);
  return found == kNotFound ? kNotFound : position + found;
}

uint32_t StringRef::FindFirstOf(StringRef set, uint32_t from) const {
  if (from >= m_size) return kNotFound;
  if (set.m_size == 1) {
    const size_t found = View().find(set.m_data[0], from);
    return found == std::string_view::npos ? kNotFound : static_cast<uint32_t>(found);
  }
  // One pass over the set, then one lookup for each byte of the text. The casts keep bytes from
  // 0x80 up from becoming negative indexes. An empty set finds nothing.
  std::bitset<256> wanted;
  for (const char c : set) wanted.set(static_cast<unsigned char>(c));
  for (uint32_t i = from; i < m_size; ++i) {
    if (wanted[static_cast<unsigned char>(m_data[i])]) return i;
  }
  return kNotFound;
}

StringRef StringRef::SubView(int32_t position, uint32_t count) const noexcept {
  // A negative position counts from the end: -3 in "abcdef" gives "def", and -10 starts at 0. The
  // sum is made in 64 bits, as a size may exceed int32_t.
  const int64_t start = position < 0 ? std::max<int64_t>(0, int64_t{m_size} + position) : position;
  if (start >= m_size) return {};
  return {m_data + start, std::min(count, static_cast<uint32_t>(m_size - start))};
}

std::pair<StringRef, StringRef> StringRef::SplitAtChar(char c) const noexcept { return After(StringRef(&c, 1)); }

// Splits at the first separator only: "a=b=c" gives "a" and "b=c". Without one, the whole text is
// the first part; an empty separator puts it all in the second.
std::pair<StringRef, StringRef> StringRef::After(StringRef separator) const noexcept {
  StringRef rest = *this;
  const uint32_t found = Find(separator);
  if (found == kNotFound) return {*this, {}};
  const StringRef before = rest.TakeFront(found);
  rest.TakeFront(separator.size());
  return {before, rest};
}

// A separator at the end adds no empty piece.
std::vector<StringRef> StringRef::Split(char separator) const {
  std::vector<StringRef> pieces;
  StringRef rest = *this;
  // The body runs at least once, so an empty text gives one empty piece. "a,,b," gives "a", "" and
  // "b".
  do {
    pieces.push_back(rest.TakeUntilChar(separator));
    if (!rest.empty()) rest.TakeFront(1);
  } while (!rest.empty());
  return pieces;
}

// Delimiters are dropped on both sides of the token, so the rest begins with the next token and is
// empty after the last.
std::pair<StringRef, StringRef> StringRef::NextToken(StringRef delimiters) const {
  StringRef rest = TrimStart(delimiters);
  const StringRef token = rest.TakeUntilAnyOf(delimiters);
  return {token, rest.TrimStart(delimiters)};
}

// A capital starts the second part when a small letter stands before or after it: "PageRange"
// splits into "Page" and "Range", "PDFText" into "PDF" and "Text". The search starts at 1, so the
// first part of a split is never empty.
std::pair<StringRef, StringRef> StringRef::SplitCamelCase() const noexcept {
  for (uint32_t i = 1; i < m_size; ++i) {
    if (!IsUpper(m_data[i])) continue;
    if (IsLower(m_data[i - 1]) || (i + 1 < m_size && IsLower(m_data[i + 1]))) {
      return {StringRef(m_data, i), StringRef(m_data + i, m_size - i)};
    }
  }
  return {*this, {}};
}

// An empty end means everything after start, untrimmed. A start or an end that isn't found gives
// an empty view.
StringRef StringRef::ExtractBetween(StringRef start, StringRef end, StringRef trim) const {
  const StringRef rest = After(start).second;
  if (end.empty()) return rest;
  const uint32_t found = rest.Find(end);
  return found == kNotFound ? StringRef() : StringRef(rest.m_data, found).Trim(trim);
}

StringRef StringRef::TrimStart(StringRef set) const noexcept {
  uint32_t n = 0;
  while (n < m_size && set.Contains(m_data[n])) ++n;
  return {m_data + n, m_size - n};
}

StringRef StringRef::TrimEnd(StringRef set) const noexcept {
  uint32_t n = m_size;
  while (n > 0 && set.Contains(m_data[n - 1])) --n;
  return {m_data, n};
}

// Takes everything when the character is missing, which relies on kNotFound being no smaller than
// any size. A character that is found stays at the front of the view, and Split drops it itself.
StringRef StringRef::TakeUntilChar(char c) noexcept { return TakeFront(std::min(FindChar(c), m_size)); }

StringRef StringRef::TakeUntilAnyOf(StringRef set) { return TakeFront(std::min(FindFirstOf(set), m_size)); }

// A failure leaves the view as it was, so several prefixes can be tried in a row.
bool StringRef::ConsumePrefix(StringRef prefix) noexcept {
  if (!StartsWith(prefix)) return false;
  TakeFront(prefix.size());
  return true;
}

bool StringRef::ConsumeSuffix(StringRef suffix) noexcept {
  if (!EndsWith(suffix)) return false;
  *this = StringRef(m_data, m_size - suffix.size());
  return true;
}

bool StringRef::ConsumePrefixIgnoreCase(StringRef prefix) {
  // Compares as many bytes as the prefix has, so the count taken off below fits the match.
  if (prefix.size() > m_size || !StringRef(m_data, prefix.size()).EqualsIgnoreCase(prefix)) return false;
  TakeFront(prefix.size());
  return true;
}

}  // namespace qox
