#include "render/paint/GlyphPathCache.h"

#include <algorithm>
#include <cmath>

#include "render/page/Quad.h"
#include "render/paint/DevicePath.h"

namespace qox::PDF {
namespace {

constexpr size_t kMostFonts = 31, kMostGlyphs = 257, kMostSizes = 8, kMostShapes = 4096;
constexpr double kLargestShape = 40;  // in pixels
constexpr double kAnywhere = 1e9;

Rect BoxOfPoints(const std::vector<double>& points) {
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
  glyph.box = BoxOfPoints(glyph.outline.points);
  if (m_glyphs.size() == kMostGlyphs) {
    m_glyphs.erase(m_order.front());
    m_order.pop_front();
  }
  m_order.push_back(code);
  return m_glyphs.emplace(code, std::move(glyph)).first->second;
}

GlyphPathCache::Size& GlyphPathCache::Select(const Common::Matrix2D& m) {
  const auto is_it = [&m](const Size& s) { return s.a == m.m_a && s.b == m.m_b && s.c == m.m_c && s.d == m.m_d; };
  if (const auto known = std::find_if(m_sizes.begin(), m_sizes.end(), is_it); known != m_sizes.end()) {
    m_sizes.splice(m_sizes.begin(), m_sizes, known);
  } else {
    if (m_sizes.size() == kMostSizes) m_sizes.pop_back();
    m_sizes.push_front({m.m_a, m.m_b, m.m_c, m.m_d, {}});
  }
  return m_sizes.front();
}

const CoverStamp* GlyphPathCache::GetShape(uint32_t code, const GlyphPath& glyph, const Common::Matrix2D& to_device,
                                           int32_t& x, int32_t& y, ScanlineRasterizer& shape) {
  const auto quarters = [](double place) { return RoundEven(place * 4); };
  const int32_t across = quarters(to_device.m_h), down = quarters(to_device.m_v);
  x = across >> 2;
  y = down >> 2;
  Size& size = Select(to_device);
  const uint64_t key = uint64_t{code} << 4 | static_cast<uint32_t>(across & 3) << 2 | static_cast<uint32_t>(down & 3);
  if (const auto known = size.shapes.find(key); known != size.shapes.end()) return &known->second;

  Common::Matrix2D placed = to_device;
  placed.m_h = (across & 3) / 4.;
  placed.m_v = (down & 3) / 4.;
  const Rect box = BoxOf(ToQuad(glyph.box, placed));
  if (!(box.x2 - box.x1 <= kLargestShape && box.y2 - box.y1 <= kLargestShape)) return nullptr;
  shape.Reset(Rect(-kAnywhere, -kAnywhere, kAnywhere, kAnywhere));
  shape.SetRule(ScanlineRasterizer::FillRule::non_zero);
  DevicePath outline({glyph.outline.codes, glyph.outline.points}, placed);
  shape.AddPath(outline);
  if (size.shapes.size() == kMostShapes) size.shapes.clear();
  return &size.shapes.emplace(key, CoverStamp(shape)).first->second;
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
