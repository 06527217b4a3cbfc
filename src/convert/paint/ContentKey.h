// What tells apart content that is written once and used again: a pattern's cell, a mask, a glyph.
#pragma once

#include <string>

#include "base/values/Matrix2D.h"

namespace qox::PDF {

class ContentKey {
public:
  explicit ContentKey(const char* kind) : m_text(kind) {}
  ContentKey& Add(const void* object) {
    m_text.append(reinterpret_cast<const char*>(&object), sizeof object);
    return *this;
  }
  ContentKey& Add(double number);
  ContentKey& Add(const Matrix2D& m) { return Add(m.m_a).Add(m.m_b).Add(m.m_c).Add(m.m_d).Add(m.m_h).Add(m.m_v); }
  ContentKey& Add(const std::string& text) { return m_text += text, *this; }
  const std::string& Get() const noexcept { return m_text; }

private:
  std::string m_text;
};

}  // namespace qox::PDF
