// What a CMap maps: codes of one length, each to a CID or to the UTF-16 units of a text, as sorted ranges.
//
// A range maps its codes to consecutive values: CIDs, or texts that differ in their last unit. When definitions
// overlap, single codes go before ranges, and earlier ones before later ones.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "pdf/font/CodeRanges.h"

namespace qox::PDF::Fnt {

class CMapTable {
public:
  struct Range {
    uint32_t first, last;
    uint32_t value;      // of the first code: a CID, or the last unit of its text
    uint32_t text_at;    // where the units before that one are in the table's texts
    uint32_t text_size;  // and how many there are
    uint32_t ValueOf(uint32_t code) const noexcept { return value + (code - first); }
    Range From(uint32_t code) const noexcept { return {code, last, ValueOf(code), text_at, text_size}; }
    bool IsContinuedBy(const Range& next) const noexcept {
      return ValueOf(next.first) == next.value && text_at == next.text_at && text_size == next.text_size;
    }
  };

  void AddCID(uint32_t first, uint32_t last, uint32_t cid) { Add({first, last, cid, 0, 0}); }
  void AddText(uint32_t first, uint32_t last, std::u16string_view text);  // with at least one unit
  void Finish();  // sorts what was added; to be called before anything is looked up

  bool Empty() const noexcept { return m_ranges.empty(); }
  const std::vector<Range>& Ranges() const noexcept { return m_ranges; }
  const Range* Find(uint32_t code) const noexcept { return FindRange(m_ranges, code); }
  // The first unit of the code's text, or its CID.
  uint32_t FirstValue(const Range& range, uint32_t code) const noexcept {
    return range.text_size ? m_texts[range.text_at] : range.ValueOf(code);
  }
  std::u16string_view TextBefore(const Range& range) const noexcept {
    return std::u16string_view(m_texts).substr(range.text_at, range.text_size);
  }
  // Adds what the other table maps and this one doesn't.
  void Inherit(const CMapTable& other);

private:
  void Add(const Range& range) {
    if (range.first <= range.last) (range.first == range.last ? m_singles : m_ranges).push_back(range);
  }

  std::vector<Range> m_ranges;
  std::vector<Range> m_singles;  // none after Finish
  std::u16string m_texts;
};

}  // namespace qox::PDF::Fnt
