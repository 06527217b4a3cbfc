// Outlines of glyphs, kept from line to line and from page to page: the fonts used last, and of each the newest glyphs.
// Small glyphs are also kept as they were drawn. Their places are rounded to a quarter of a pixel.
#pragma once

#include <deque>
#include <list>
#include <unordered_map>

#include "graphics/vector/CoverStamp.h"
#include "graphics/vector/ScanlineRasterizer.h"
#include "pdf/font/Font.h"

namespace qox::PDF {

struct GlyphPath {
  GlyphOutline outline;  // in units of the font; empty for a glyph that shows nothing
  Rect box;
};

// Of one font
class GlyphPathCache {
public:
  explicit GlyphPathCache(const Font& font) : m_font(font) {}
  bool IsOf(const Font& font) const { return m_font && &m_font.GetImpl() == &font.GetImpl(); }
  const GlyphPath& Get(uint32_t code);  // good until the next call
  // Of the same glyph: its pixels, seen from the pixel (x, y). Null for one that is drawn as a path.
  const CoverStamp* GetShape(uint32_t code, const GlyphPath& glyph, const Common::Matrix2D& to_device, int32_t& x,
                             int32_t& y, ScanlineRasterizer& shape);

private:
  struct Size {
    double a, b, c, d;
    std::unordered_map<uint64_t, CoverStamp> shapes;  // by code and quarters
  };
  Size& Select(const Common::Matrix2D& to_device);

  Font m_font;  // the handle keeps its place in memory from being taken by another font
  std::unordered_map<uint32_t, GlyphPath> m_glyphs;
  std::deque<uint32_t> m_order;  // the oldest one first
  std::list<Size> m_sizes;       // the last one used comes first
};

class GlyphPathCaches {
public:
  GlyphPathCache& Select(const Font& font);
  void Clear() noexcept { m_fonts.clear(); }

private:
  std::list<GlyphPathCache> m_fonts;  // the last one used comes first
};

}  // namespace qox::PDF
