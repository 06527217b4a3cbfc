// Shaped text as an array of strings: in front of each glyph stands where it is, seen from the one before, and the text
// that it stands for, unless the font says the same.
//
//   [[dx dy (text)] (glyph) [dx dy] (glyph) ...]
#include "pdf/content/ElementBuilder.h"
#include "pdf/font/FontImpl.h"
#include "pdf/font/ShapedText.h"

namespace qox::PDF {
namespace {

std::string GetCharacterBytes(uint32_t character) {
  UString text;
  text.PushBack(character);
  return ToUnicodeBytes(text.Body());
}

bool MapsTo(const Font& font, uint32_t code, uint32_t character) {
  char16_t units[16];
  int32_t count = 0;
  font.MapToUnicode(code, units, count);
  UString text;
  text.PushBack(character);
  return text.Body() == std::u16string_view(units, std::clamp<int32_t>(count, 0, std::size(units)));
}

struct Glyph {
  int32_t x, y;
  uint32_t code;
  std::string text;
};

// Without codes that are glyph indices, the font has to find the glyphs of the characters again.
std::vector<Glyph> CollectGlyphs(const ShapedText& shaped, const Font& font, bool has_glyph_codes) {
  std::vector<Glyph> glyphs;
  bool is_long_piece = false;  // one that several glyphs or characters share
  for (const ShapedGlyph& record : shaped.GetRecords()) {
    if (!has_glyph_codes) {
      if (record.character) glyphs.push_back({record.x, record.y, record.character, {}});
      continue;
    }
    if (record.cluster_bytes) is_long_piece = record.cluster_bytes > 1;
    if (record.glyph == ShapedGlyph::kNoGlyph) {
      if (record.character && !glyphs.empty() && !glyphs.back().text.empty())
        glyphs.back().text += GetCharacterBytes(record.character);
      continue;
    }
    Glyph& glyph = glyphs.emplace_back(record.x, record.y, record.glyph, std::string());
    if (is_long_piece || (record.character != ' ' && !MapsTo(font, record.glyph, record.character)))
      glyph.text = record.character ? GetCharacterBytes(record.character) : "\xFE\xFF";
  }
  return glyphs;
}

}  // namespace

Element& ElementBuilder::CreateShapedTextRun(const ShapedText& shaped) {
  const GState& state = m_builder.State();
  const Font font = state.GetFont();
  if (shaped.GetShapingStatus() == ShapedText::e_NoShaping || shaped.GetRecords().empty())
    return CreateTextRunFromUString(shaped.GetText(), font);

  const double unit = state.GetFontSize() / shaped.GetScale();
  double x = 0, y = 0, length = 0;
  SDF::ObjHolder array(new SDF::Array);
  for (const Glyph& glyph : CollectGlyphs(shaped, font, font.GetImpl().HasIdentityCIDToGIDMap())) {
    SDF::Obj& place = *array->PushBackArray();
    place.PushBackNumber(glyph.x * unit - x);
    place.PushBackNumber(-glyph.y * unit - y);
    if (!glyph.text.empty()) place.PushBackString(glyph.text);
    array->PushBackString(GetCharacterBytes(glyph.code));
    x = glyph.x * unit;
    y = -glyph.y * unit;
    length += font.GetWidth(glyph.code) * state.GetFontSize() / 1000;
  }
  m_builder.Prepare();
  m_builder.ShowTextArray(std::move(array), length);
  return m_builder;
}

}  // namespace qox::PDF
