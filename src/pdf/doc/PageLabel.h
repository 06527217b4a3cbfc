// How the pages of a range are named: a prefix and a number in some style, such as "A-3" or "iv".
#pragma once

#include <cstdint>

#include "base/text/UString.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

class PageLabel {
public:
  enum Style : uint32_t {
    e_decimal,
    e_roman_uppercase,
    e_roman_lowercase,
    e_alphabetic_uppercase,
    e_alphabetic_lowercase,
    e_none
  };

  // The pages of its range, from 1. `last` is -1 for a range that runs to the end of the document.
  explicit PageLabel(SDF::Obj* label = nullptr, int32_t first = -1, int32_t last = -1) noexcept
      : mp_obj(label), m_first_page(first), m_last_page(last) {}
  PageLabel(SDF::Document& doc, uint32_t style, const UString& prefix, int32_t start);

  bool IsValid() const;
  SDF::Obj* GetSDFObj() const noexcept { return mp_obj; }
  int32_t GetFirstPageNum() const noexcept { return m_first_page; }
  int32_t GetLastPageNum() const noexcept { return m_last_page; }

  uint32_t GetStyle() const;
  void SetStyle(uint32_t style);
  UString GetPrefix() const;
  void SetPrefix(const UString& prefix);
  int32_t GetStart() const;
  void SetStart(int32_t start);
  UString GetLabelTitle(int32_t page_number) const;
  friend bool operator==(const PageLabel& a, const PageLabel& b);

private:
  SDF::Obj* mp_obj;
  int32_t m_first_page, m_last_page;
};

}  // namespace qox::PDF
