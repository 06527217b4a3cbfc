// A view of bytes that somebody else owns: 8-bit text everywhere in the library, UTF-8 unless said otherwise.
// An empty view always has a null pointer, whatever it was made from. Positions and lengths are 32-bit.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace qox {

class iStringStream;

class StringRef {
public:
  static constexpr uint32_t kNotFound = 0xFFFFFFFF;

  constexpr StringRef() noexcept = default;
  constexpr StringRef(const char* data, size_t size) noexcept
      : m_data(size ? data : nullptr), m_size(data ? static_cast<uint32_t>(size) : 0) {}
  StringRef(const unsigned char* data, size_t size) noexcept : StringRef(reinterpret_cast<const char*>(data), size) {}
  constexpr StringRef(const char* text) noexcept  // NOLINT: literals are views everywhere
      : StringRef(text, text ? std::char_traits<char>::length(text) : 0) {}
  constexpr StringRef(std::string_view text) noexcept : StringRef(text.data(), text.size()) {}
  StringRef(const std::string& text) noexcept : StringRef(text.data(), text.size()) {}

  constexpr const char* data() const noexcept { return m_data; }
  const unsigned char* Bytes() const noexcept { return reinterpret_cast<const unsigned char*>(m_data); }
  constexpr uint32_t size() const noexcept { return m_size; }
  constexpr bool empty() const noexcept { return m_size == 0; }
  constexpr const char* begin() const noexcept { return m_data; }
  constexpr const char* end() const noexcept { return m_data + m_size; }
  constexpr char operator[](uint32_t i) const noexcept { return m_data[i]; }
  constexpr char Front() const noexcept { return m_size ? m_data[0] : '\0'; }
  constexpr char Back() const noexcept { return m_size ? m_data[m_size - 1] : '\0'; }
  constexpr const char* DataOrEmpty() const noexcept { return m_data ? m_data : ""; }
  constexpr std::string_view View() const noexcept { return {m_data, m_size}; }
  std::string ToStdString() const { return std::string(View()); }

  friend bool operator==(StringRef a, StringRef b) noexcept { return a.View() == b.View(); }
  // Order of the C runtime's strncmp: a zero byte ends the comparison, then the shorter view is the smaller.
  friend bool operator<(StringRef a, StringRef b) noexcept;
  friend bool operator>(StringRef a, StringRef b) noexcept { return b < a; }

  // Comparison
  bool EqualsIgnoreCase(StringRef other) const;
  bool EqualsIgnoring(StringRef other, StringRef ignored) const;
  bool StartsWith(StringRef prefix) const noexcept { return View().starts_with(prefix.View()); }
  bool EndsWith(StringRef suffix) const noexcept { return View().ends_with(suffix.View()); }
  bool StartsWithAnyOf(StringRef set) const noexcept { return m_size && set.Contains(m_data[0]); }
  bool Contains(char c) const noexcept { return FindChar(c) != kNotFound; }

  // Search: an index into this view, or kNotFound
  uint32_t FindChar(char c) const noexcept { return FindChar(c, 0); }
  uint32_t FindChar(char c, int32_t from) const noexcept;
  uint32_t Find(StringRef needle) const noexcept;
  uint32_t FindInRange(StringRef needle, uint32_t position, uint32_t count) const noexcept;
  uint32_t FindFirstOf(StringRef set, uint32_t from = 0) const;

  // Slicing
  StringRef SubView(int32_t position, uint32_t count = kNotFound) const noexcept;
  std::pair<StringRef, StringRef> SplitAtChar(char c) const noexcept;
  std::pair<StringRef, StringRef> After(StringRef separator) const noexcept;
  std::vector<StringRef> Split(char separator) const;
  std::pair<StringRef, StringRef> NextToken(StringRef delimiters) const;
  std::pair<StringRef, StringRef> SplitCamelCase() const noexcept;
  StringRef ExtractBetween(StringRef start, StringRef end, StringRef trim = StringRef("", 0)) const;
  StringRef TrimStart(StringRef set) const noexcept;
  StringRef TrimEnd(StringRef set) const noexcept;
  StringRef Trim(StringRef set) const noexcept { return TrimStart(set).TrimEnd(set); }

  // These take what they return off this view
  StringRef TakeUntilChar(char c) noexcept;
  StringRef TakeUntilAnyOf(StringRef set);
  template <class Predicate>
  StringRef TakeWhile(Predicate wanted) {
    uint32_t n = 0;
    while (n < m_size && wanted(m_data[n])) ++n;
    return TakeFront(n);
  }
  bool ConsumePrefix(StringRef prefix) noexcept;
  bool ConsumeSuffix(StringRef suffix) noexcept;
  bool ConsumePrefixIgnoreCase(StringRef prefix);
  StringRef TakeFront(uint32_t n) noexcept {  // at most all of it
    n = n < m_size ? n : m_size;
    StringRef taken(m_data, n);
    *this = StringRef(m_data + n, m_size - n);
    return taken;
  }

  // Numbers and booleans: false, and the value left alone, when the text is none
  bool ParseUInt32(uint32_t* value) const noexcept;
  bool ParseHexUInt32(uint32_t* value) const noexcept;
  bool ParseInt32(int32_t* value) const noexcept;
  bool ParseHexInt32(int32_t* value) const noexcept;
  bool ParseDouble(double* value) const noexcept;
  bool ConsumeDouble(double* value) noexcept;
  bool ConsumeUInt32(uint32_t* value) noexcept;
  bool ParseBool(bool* value) const;

  // UTF-8 code points off either end; text that is not UTF-8 raises Uni::UnicodeException. The forms with an
  // out-parameter return the number of bytes taken: 0 for an empty view or one that ends inside a sequence.
  uint32_t PopFrontCodePoint();
  uint32_t PopFrontCodePoint(uint32_t* code_point);
  uint32_t PopBackCodePoint(uint32_t* code_point);

  uint32_t Hash() const noexcept;
  // Returns all that the sink holds, or an empty view when an escape is malformed.
  StringRef PercentDecoded(iStringStream& out) const;
  // These return the bytes that they appended. The second one accepts line ends anywhere.
  StringRef Base64Decoded(iStringStream& out) const;
  StringRef Base64DecodedMultiline(iStringStream& out) const;
  // Four tabs before every line.
  std::string IndentLines() const;
  // Insertions and deletions that turn one text into the other; with `substitution` a changed byte counts once.
  uint32_t EditDistance(StringRef other, bool substitution) const;

private:
  const char* m_data = nullptr;
  uint32_t m_size = 0;
};

// Every line end becomes one line feed.
void NormalizeLineEndings(std::string& text);

namespace stringref_detail {
// Appends UTF-8 text to the sink with every code point passed through `map`, such as Uni::LowerCase.
// Returns what was appended.
StringRef do_transform(StringRef text, iStringStream& out, uint32_t (*map)(uint32_t));
}  // namespace stringref_detail

}  // namespace qox
