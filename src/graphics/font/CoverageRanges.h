// Sets of characters, kept as sorted ranges: what a font covers, or what a text asks of one.
//
// As text, a list is "U+41-5B,U+20": the end of a range is the first code point behind it.
#pragma once

#include <compare>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "base/core/StringRef.h"

namespace qox::FontSupport {

constexpr uint32_t kEndOfUnicode = 0x110000;

struct CodeRange {
  uint32_t first = 0;
  uint32_t count = 0;

  uint32_t End() const noexcept { return first + count; }
  friend auto operator<=>(const CodeRange&, const CodeRange&) = default;
};

// Control characters, U+200B, U+F8FF and U+FEFF need no glyph: any list but an empty one covers them.
class CoverageRanges {
public:
  CoverageRanges() = default;
  static CoverageRanges FromSortedCodePoints(std::span<const uint32_t> code_points);
  static CoverageRanges FromText(StringRef utf8);

  // What can't be read becomes an empty range at 0. Items are sorted, but not merged.
  static CoverageRanges ParseRangeText(StringRef text);
  static std::vector<CodeRange> ParseRangeItems(StringRef text);  // in the order of the text
  std::string FormatRanges() const;

  const std::vector<CodeRange>& Ranges() const noexcept { return m_ranges; }
  bool empty() const noexcept { return m_ranges.empty(); }
  uint32_t CountCodePoints() const noexcept;
  std::vector<uint32_t> ToCodePoints() const;

  void AddText(StringRef utf8);
  void AddCodePoints(std::span<const uint32_t> code_points);
  void AppendMerged(CodeRange range);  // of a list that is built in order
  void Union(const CoverageRanges& other);

  bool Contains(const CoverageRanges& other) const noexcept;
  bool CoversText(StringRef utf8) const;
  bool CoversCodePoint(uint32_t code_point) const noexcept;

  friend bool operator==(const CoverageRanges&, const CoverageRanges&) = default;
  friend auto operator<=>(const CoverageRanges&, const CoverageRanges&) = default;

private:
  bool Holds(uint32_t code_point) const noexcept;

  std::vector<CodeRange> m_ranges;
};

}  // namespace qox::FontSupport
