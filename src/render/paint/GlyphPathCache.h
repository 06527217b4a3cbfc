// Outlines of glyphs, kept from line to line and from page to page: the fonts used last, and of each the newest glyphs.
// Small glyphs are also kept as they were drawn. Their places are rounded to a quarter of a pixel.
#pragma once

#include <array>
#include <deque>
#include <list>
#include <memory>
#include <unordered_map>

#include "graphics/vector/CoverStamp.h"
#include "graphics/vector/ScanlineRasterizer.h"
#include "pdf/font/Font.h"

namespace qox::PDF {

struct GlyphPath {
  GlyphOutline outline;  // in units of the font; empty for a glyph that shows nothing
  Rect box;
};

// The outlines of one font's glyphs
class GlyphPathCache {
public:
  // The small glyphs as one matrix shows them, wherever they stand
  class Size;

  explicit GlyphPathCache(const Font& font) : m_font(font) {}
  bool IsOf(const Font& font) const { return m_font && &m_font.GetImpl() == &font.GetImpl(); }
  const GlyphPath& Get(uint32_t code);  // good until the next call
  Size& Select(const Matrix2D& to_device);

private:
  Font m_font;  // the handle keeps its place in memory from being taken by another font
  std::unordered_map<uint32_t, GlyphPath> m_glyphs;
  std::deque<uint32_t> m_order;  // the oldest one first
  std::list<Size> m_sizes;       // the last one used comes first
};

class GlyphPathCache::Size {
public:
  Size(GlyphPathCache& font, const Matrix2D& to_device)
      : m_font(font), m_matrix(to_device.m_a, to_device.m_b, to_device.m_c, to_device.m_d) {}
  bool IsOf(const Matrix2D& m) const {
    return m.m_a == m_matrix.m_a && m.m_b == m_matrix.m_b && m.m_c == m_matrix.m_c && m.m_d == m_matrix.m_d;
  }
  // The place is given in quarters of a pixel, of which only the fractions of the pixel count. Null for a glyph that is
  // drawn as a path. `shape` is used for the drawing.
  const CoverStamp* Get(uint32_t code, int32_t x, int32_t y, ScanlineRasterizer& shape);

private:
  struct Glyph {
    bool is_small = false;
    ScanlineRasterizer::Outline outline;
    std::array<std::unique_ptr<const CoverStamp>, 16> stamps;
  };
  Glyph MakeGlyph(uint32_t code, ScanlineRasterizer& shape);

  GlyphPathCache& m_font;
  const Matrix2D m_matrix;
  std::unordered_map<uint32_t, Glyph> m_glyphs;
};

class GlyphPathCaches {
public:
  // Shared, as a pattern that fills the text may need many other fonts.
  std::shared_ptr<GlyphPathCache> Select(const Font& font);
  void Clear() noexcept { m_fonts.clear(); }

private:
  std::list<std::shared_ptr<GlyphPathCache>> m_fonts;  // the last one used comes first
};

}  // namespace qox::PDF
