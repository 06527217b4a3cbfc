#include "pdf/font/Type3Font.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "pdf/content/ElementReaderImpl.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Fnt {

using SDF::N;

Type3Font::Type3Font(SDF::Obj& dictionary) : SimpleFont(dictionary) {
  const SDF::Obj& procedures = *dictionary.Get(N::CharProcs).Value();
  InitBaseEncoding();
  AddEncodingDifferences();
  FillUnicode();
  InitWidths();
  if (SDF::Obj* box = SDF::FindArray(&dictionary, N::FontBBox)) {
    m_bbox.Attach(box);
    m_bbox.mp_rect = nullptr;
    m_bbox.Normalize();
  }
  for (size_t code = 0; code < 256; ++code)
    if (m_encoding[code]) m_procedures[code] = SDF::FindLive(&procedures, m_encoding[code]);
}

StringRef Type3Font::GetName() const {
  const SDF::Obj* name = SDF::FindName(&m_dictionary, N::Name);
  return name ? name->GetName() : "";
}

// A glyph that tells nothing about its character: most such fonts have the codes of plain text.
bool Type3Font::MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count, bool use_to_unicode) const {
  if (units.empty()) return false;
  if (SimpleFont::MapToUnicode(code, units, count, use_to_unicode)) return true;
  if (code >= 256) units[0] = static_cast<char16_t>(code - 0x2000);
  if (code >= 32 && code < 256) units[0] = static_cast<char16_t>(code);
  return false;
}

Common::Matrix2D Type3Font::GetType3FontMatrix() const {
  const SDF::Obj& numbers = *m_dictionary.Get(N::FontMatrix).Value();
  const auto at = [&](size_t i) { return numbers.GetAt(i)->GetNumber(); };
  return {at(0), at(1), at(2), at(3), at(4), at(5)};
}

SDF::Obj* Type3Font::GetType3GlyphStream(uint32_t char_code) const {
  QOX_REQUIRE(char_code < 256, "Invalid charcode");
  return m_procedures[char_code];
}

std::optional<Type3GlyphMetrics> Type3Font::GetType3GlyphMetricsFromDOp(uint32_t code) const {
  SDF::Obj* procedure = GetType3GlyphStream(code);
  if (!procedure) return std::nullopt;
  ElementReaderImpl reader;
  const auto scope = reader.ScopedBegin(*procedure, SDF::FindDict(&m_dictionary, N::Resources));
  const Element* first = reader.Next();
  const GState& state = first ? first->GetGState() : *reader.GetCurrentGState();
  const std::span<const double> n = state.GetType3GlyphMetrics();
  if (n.size() == 2) return Type3GlyphMetrics{{n[0], n[1]}, {}, true};
  if (n.size() == 6) return Type3GlyphMetrics{{n[0], n[1]}, {n[2], n[3], n[4], n[5]}, false};
  return std::nullopt;
}

// Only of a font without a box it may be worth to know.
bool Type3Font::IsType3FontEmpty() const {
  if (m_bbox.x1 || m_bbox.y1 || m_bbox.x2 || m_bbox.y2) return false;
  std::call_once(m_tried_once, [this] { m_draws_nothing = !HasDrawingGlyph(); });
  return m_draws_nothing;
}

bool Type3Font::HasDrawingGlyph() const {
  return std::any_of(m_procedures.begin(), m_procedures.end(), [this](SDF::Obj* procedure) {
    if (!procedure) return false;
    ElementReaderImpl reader;
    const auto scope = reader.ScopedBegin(*procedure, SDF::FindDict(&m_dictionary, N::Resources));
    return reader.Next() != nullptr;
  });
}

// What a glyph states of its box counts, or else what it draws. Text within glyphs is left out: it may be of this font.
void Type3Font::AddGlyphBox(SDF::Obj& procedure, std::optional<Rect>& box) const {
  const auto add = [&box](const Rect& r) {
    box = box ? Rect(std::min(box->x1, r.x1), std::min(box->y1, r.y1), std::max(box->x2, r.x2), std::max(box->y2, r.y2))
              : r;
  };
  ElementReaderImpl reader;
  const auto scope = reader.ScopedBegin(procedure, SDF::FindDict(&m_dictionary, N::Resources));
  while (const Element* element = reader.Next()) {
    const std::span<const double> stated = element->GetGState().GetType3GlyphMetrics();
    if (stated.size() == 6 && stated[3] != stated[5]) return add({stated[2], stated[3], stated[4], stated[5]});
    if (Rect drawn; element->GetType() != Element::e_text && element->GetBBox(drawn)) add(drawn);
  }
}

Rect Type3Font::GetType3GlyphsBox() const {
  std::call_once(m_measured_once, [this] {
    std::optional<Rect> box;
    for (SDF::Obj* procedure : m_procedures) {
      if (!procedure) continue;
      try {
        AddGlyphBox(*procedure, box);
      } catch (const Common::Exception&) {  // a damaged glyph doesn't hide the others
      }
    }
    m_glyphs_box = box.value_or(Rect());
  });
  return m_glyphs_box;
}

uint32_t Type3Font::GetUnitsPerEm() const { QOX_FAIL("GetUnitsPerEm() can't be applied to Type3 font."); }
bool Type3Font::GetGlyphPath(uint32_t, const OutlineRequest&, GlyphOutline&, uint32_t*) const {
  QOX_FAIL("GetGlyphPath() can't be applied to Type3 font.");
}
SDF::Obj* Type3Font::GetEmbeddedFont() const { QOX_FAIL("GetEmbeddedFont() can't be applied to Type3 font."); }
int32_t Type3Font::GetEmbeddedFontBufSize() const {
  QOX_FAIL("GetEmbeddedFontBufSize() can't be applied to Type3 font.");
}

}  // namespace qox::PDF::Fnt
