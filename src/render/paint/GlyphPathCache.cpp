/*
 * Finds glyph outlines and ready-drawn stamps in three steps: the caches pick the one of a font,
 * that picks the Size of a matrix, and the Size makes or finds the stamp of a glyph. A Size takes
 * its outlines from the font's cache it belongs to, so it can't outlive that. Each level is
 * bounded, and what was returned earlier can vanish when a later call makes room.
 */
#include "render/paint/GlyphPathCache.h"

#include <algorithm>
#include <cmath>

#include "graphics/vector/PathLines.h"
#include "graphics/vector/Quad.h"

namespace qox::PDF {
namespace {

constexpr size_t kMostFonts = 31, kMostGlyphs = 257, kMostSizes = 8, kMostGlyphsOfSize = 1024;
constexpr double kLargestStamp = 40;  // in pixels
constexpr double kAnywhere = 1e9;
constexpr Rect kPlane(-kAnywhere, -kAnywhere, kAnywhere, kAnywhere);

Rect BoxOfPoints(const std::vector<double>& points) {
  // Without a single whole point the box is the default one; an odd number left at the end is
  // ignored.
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
  // A glyph without a path is kept as an empty outline too, so the font isn't asked for it again
  // and again.
  if (!m_font.GetGlyphPath(code, glyph.outline)) glyph.outline.Clear();
  glyph.box = BoxOfPoints(glyph.outline.points);
  // The oldest entry goes, however often it was used; m_order and m_glyphs must change together,
  // or the front would name a glyph that is gone.
  if (m_glyphs.size() == kMostGlyphs) {
    m_glyphs.erase(m_order.front());
    m_order.pop_front();
  }
  m_order.push_back(code);
  return m_glyphs.emplace(code, std::move(glyph)).first->second;
}

GlyphPathCache::Size& GlyphPathCache::Select(const Matrix2D& to_device) {
  const auto is_it = [&](const Size& size) { return size.IsOf(to_device); };
  if (const auto known = std::find_if(m_sizes.begin(), m_sizes.end(), is_it); known != m_sizes.end()) {
    // Splicing moves the list node itself, so references to a Size stay good until it is dropped
    // from the end.
    m_sizes.splice(m_sizes.begin(), m_sizes, known);
  } else {
    if (m_sizes.size() == kMostSizes) m_sizes.pop_back();
    m_sizes.emplace_front(*this, to_device);
  }
  return m_sizes.front();
}

GlyphPathCache::Size::Glyph GlyphPathCache::Size::MakeGlyph(uint32_t code, ScanlineRasterizer& shape) {
  const GlyphPath& path = m_font.Get(code);
  const Rect box = BoxOf(ToQuad(path.box, m_matrix));
  Glyph glyph;
  // The size is that of the turned and scaled box. Comparisons with a NaN are false, so such a
  // glyph isn't small and gets no stamp.
  glyph.is_small = box.x2 - box.x1 <= kLargestStamp && box.y2 - box.y1 <= kLargestStamp;
  if (!glyph.is_small) return glyph;
  shape.Reset(kPlane);
  AddLines({path.outline.codes, path.outline.points}, m_matrix, shape);
  glyph.outline = shape.GetOutline();
  return glyph;
}

const CoverStamp* GlyphPathCache::Size::Get(uint32_t code, int32_t x, int32_t y, ScanlineRasterizer& shape) {
  auto known = m_glyphs.find(code);
  if (known == m_glyphs.end()) {
    // All stamps of this size go at once, and with them the pointers returned before.
    if (m_glyphs.size() == kMostGlyphsOfSize) m_glyphs.clear();
    known = m_glyphs.emplace(code, MakeGlyph(code, shape)).first;
  }
  Glyph& glyph = known->second;
  if (!glyph.is_small) return nullptr;
  // The low two bits also give the right quarter for negative places: -1 becomes 3, the last
  // quarter of the pixel before. For x = 5 and y = 2 the index is 2 * 4 + 1 = 9.
  std::unique_ptr<const CoverStamp>& stamp = glyph.stamps[static_cast<size_t>((y & 3) << 2 | (x & 3))];
  if (!stamp) {
    constexpr int32_t kQuarter = ScanlineRasterizer::kUnits / 4;
    shape.Reset(kPlane);
    shape.SetRule(ScanlineRasterizer::FillRule::non_zero);
    shape.AddOutline(glyph.outline, (x & 3) * kQuarter, (y & 3) * kQuarter);
    stamp = std::make_unique<const CoverStamp>(shape);
  }
  return stamp.get();
}

std::shared_ptr<GlyphPathCache> GlyphPathCaches::Select(const Font& font) {
  const auto is_it = [&font](const std::shared_ptr<GlyphPathCache>& cache) { return cache->IsOf(font); };
  if (const auto known = std::find_if(m_fonts.begin(), m_fonts.end(), is_it); known != m_fonts.end()) {
    m_fonts.splice(m_fonts.begin(), m_fonts, known);
  } else {
    // A cache dropped here lives on for as long as a caller holds its shared pointer.
    if (m_fonts.size() == kMostFonts) m_fonts.pop_back();
    m_fonts.push_front(std::make_shared<GlyphPathCache>(font));
  }
  return m_fonts.front();
}

}  // namespace qox::PDF
