/*
 * Runs the glyph procedures of Type 3 fonts through an element reader to learn their metrics,
 * their common box and whether they yield any elements. GlyphReader begins each reading with the
 * font's resources. Metrics and emptiness need at most the first element of a glyph, while
 * measuring goes on until the glyph states a usable box or ends.
 */
#include "pdf/content/Type3Glyphs.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "pdf/content/ElementReaderImpl.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

constexpr uint32_t kCodes = 256;

class GlyphReader {
public:
  GlyphReader(const Font& font, SDF::Obj& procedure)
      : m_scope(m_reader.ScopedBegin(procedure, SDF::FindDict(font.GetSDFObj(), SDF::N::Resources))) {}
  const Element* Next() { return m_reader.Next(); }
  const GState& GetState() const { return *m_reader.GetCurrentGState(); }

private:
  // Declared before m_scope, which is made from it and has to be destroyed first.
  ElementReaderImpl m_reader;
  const ElementReaderImpl::Scope m_scope;
};

// What a glyph states of its box counts, or else what it draws. Text within glyphs is left out: it may be of this font.
void AddGlyphBox(const Font& font, SDF::Obj& procedure, std::optional<Rect>& box) {
  // Grows the box shared by all glyphs. The first rectangle replaces the empty optional; starting
  // from a zero Rect would always draw the origin in.
  const auto add = [&box](const Rect& r) {
    box = box ? Rect(std::min(box->x1, r.x1), std::min(box->y1, r.y1), std::max(box->x2, r.x2), std::max(box->y2, r.y2))
              : r;
  };
  GlyphReader reader(font, procedure);
  while (const Element* element = reader.Next()) {
    const std::span<const double> stated = element->GetGState().GetType3GlyphMetrics();
    // A stated box without height is passed over, and the elements drawn are joined instead.
    if (stated.size() == 6 && stated[3] != stated[5]) return add({stated[2], stated[3], stated[4], stated[5]});
    if (Rect drawn; element->GetType() != Element::e_text && element->GetBBox(drawn)) add(drawn);
  }
}

Rect MeasureGlyphs(const Font& font) {
  std::optional<Rect> box;
  for (uint32_t code = 0; code < kCodes; ++code) {
    SDF::Obj* procedure = font.GetType3GlyphStream(code);
    if (!procedure) continue;
    // Caught per glyph, so the loop goes on, and what the glyph added before the error stays in
    // the box.
    try {
      AddGlyphBox(font, *procedure, box);
    } catch (const Common::Exception&) {  // a damaged glyph doesn't hide the others
    }
  }
  return box.value_or(Rect());
}

}  // namespace

std::optional<Type3GlyphMetrics> GetType3GlyphMetrics(const Font& font, uint32_t code) {
  SDF::Obj* procedure = font.GetType3GlyphStream(code);
  if (!procedure) return std::nullopt;
  GlyphReader reader(font, *procedure);
  const Element* first = reader.Next();
  // A glyph that draws nothing, such as a space, yields no element, but the reader's state still
  // holds the metrics it stated.
  const std::span<const double> n = (first ? first->GetGState() : reader.GetState()).GetType3GlyphMetrics();
  // Two numbers are an advance alone, as the d0 operator gives it; six are an advance and a box,
  // as from d1.
  if (n.size() == 2) return Type3GlyphMetrics{{n[0], n[1]}, {}, true};
  if (n.size() == 6) return Type3GlyphMetrics{{n[0], n[1]}, {n[2], n[3], n[4], n[5]}, false};
  return std::nullopt;
}

// Only of a font without a box it may be worth to know.
bool IsType3FontEmpty(const Font& font) {
  const Rect box = font.GetBBox();
  // One edge other than zero is enough to answer without reading a glyph.
  if (font.GetType() != Font::e_Type3 || box.x1 || box.y1 || box.x2 || box.y2) return false;
  // The first element of any kind in any glyph ends the search.
  for (uint32_t code = 0; code < kCodes; ++code)
    if (SDF::Obj* procedure = font.GetType3GlyphStream(code); procedure && GlyphReader(font, *procedure).Next())
      return false;
  return true;
}

Rect GetType3GlyphsBox(const Font& font) {
  // The lambda holds font by reference, so it may run only while font lives.
  return font.KeepType3GlyphsBox([&font] { return MeasureGlyphs(font); });
}

}  // namespace qox::PDF
