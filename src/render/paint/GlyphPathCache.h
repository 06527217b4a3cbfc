// Outlines of glyphs, kept from line to line and from page to page: the fonts used last, and of each the newest glyphs.
#pragma once

#include <deque>
#include <list>
#include <unordered_map>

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

private:
  Font m_font;  // the handle keeps its place in memory from being taken by another font
  std::unordered_map<uint32_t, GlyphPath> m_glyphs;
  std::deque<uint32_t> m_order;  // the oldest one first
};

class GlyphPathCaches {
public:
  GlyphPathCache& Select(const Font& font);
  void Clear() noexcept { m_fonts.clear(); }

private:
  std::list<GlyphPathCache> m_fonts;  // the last one used comes first
};

}  // namespace qox::PDF
