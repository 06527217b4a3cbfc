#include "render/paint/GlyphPathCache.h"

#include <algorithm>

namespace qox::PDF {
namespace {

constexpr size_t kMostFonts = 31, kMostGlyphs = 257;

Rect BoxOf(const std::vector<double>& points) {
  if (points.size() < 2) return {};
  Rect box(points[0], points[1], points[0], points[1]);
  for (size_t i = 2; i + 1 < points.size(); i += 2) {
    box.x1 = std::min(box.x1, points[i]);
    box.x2 = std::max(box.x2, points[i]);
    box.y1 = std::min(box.y1, points[i + 1]);
    box.y2 = std::max(box.y2, points[i + 1]);
  }
  return box;
}

}  // namespace

const GlyphPath& GlyphPathCache::Get(uint32_t code) {
  if (const auto known = m_glyphs.find(code); known != m_glyphs.end()) return known->second;
  GlyphPath glyph;
  if (!m_font.GetGlyphPath(code, glyph.outline)) glyph.outline.Clear();
  glyph.box = BoxOf(glyph.outline.points);
  if (m_glyphs.size() == kMostGlyphs) {
    m_glyphs.erase(m_order.front());
    m_order.pop_front();
  }
  m_order.push_back(code);
  return m_glyphs.emplace(code, std::move(glyph)).first->second;
}

GlyphPathCache& GlyphPathCaches::Select(const Font& font) {
  const auto is_it = [&font](const GlyphPathCache& cache) { return cache.IsOf(font); };
  if (const auto known = std::find_if(m_fonts.begin(), m_fonts.end(), is_it); known != m_fonts.end()) {
    m_fonts.splice(m_fonts.begin(), m_fonts, known);
  } else {
    if (m_fonts.size() == kMostFonts) m_fonts.pop_back();
    m_fonts.emplace_front(font);
  }
  return m_fonts.front();
}

}  // namespace qox::PDF
