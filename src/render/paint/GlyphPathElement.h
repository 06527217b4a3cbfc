// The outlines of text as an element, so that they are filled, stroked and clipped like any path.
#pragma once

#include "pdf/content/Element.h"

namespace qox::PDF {

class GlyphPathElement final : public Element {
public:
  enum Use : uint32_t { fill = 1, stroke = 2, clip = 4 };

  // The text and the path must outlive it.
  GlyphPathElement(const Element& text, uint32_t use) : m_text(text), m_use(use) {}
  void SetPath(std::span<const uint8_t> codes, std::span<const double> points) {
    m_codes = codes;
    m_points = points;
  }

  Type GetType() const override { return e_path; }
  GState& GetGState() const override { return m_text.GetGState(); }
  const Matrix2D& GetCTM() const override { return m_text.GetCTM(); }
  const Matrix2D& GetTextMatrix() const override { return m_text.GetTextMatrix(); }
  bool IsClippingPath() const override { return m_use & clip; }
  bool IsStroked() const override { return m_use & stroke; }
  bool IsFilled() const override { return m_use & fill; }
  std::span<const uint8_t> GetPathTypes() const override { return m_codes; }
  std::span<const double> GetPathPoints() const override { return m_points; }

private:
  const Element& m_text;
  uint32_t m_use;
  std::span<const uint8_t> m_codes;
  std::span<const double> m_points;
};

}  // namespace qox::PDF
