/*
 * Keeps one growing font in the document for each pair of font data and name, and records which
 * glyphs are used and what text they stand for. Get finds or creates the FlowFont; its Use enters
 * a glyph with the first text it is used for, and later uses are compared with that. Once a save
 * has finished the fonts, DropFinished clears them out, so that the next Get creates new ones.
 */
#include "pdf/flow/FlowFontCache.h"

#include <cmath>

#include "base/text/UString.h"
#include "base/text/Unicode.h"
#include "pdf/font/FontEmbedding.h"
#include "pdf/font/FontFromMemory.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/KeptObj.h"
#include "sdf/objects/PrivateKeys.h"

namespace qox::PDF {
namespace {

// A save reads these entries when it finishes a font, and takes them away.
constexpr int kOutlineSteps = 32;

uint32_t GetIndexInFile(const FT::FreeTypeFace& face) {
  uint32_t index = 0;
  StringRef(face.GetRequest().font_name).ParseUInt32(&index);
  return index & 0xFFFF;  // above stands the number of a style of a variable font
}

// Empty for glyphs that stand for no character alone, such as ligatures.
std::u16string GetMeaning(const Font& font, uint32_t glyph) {
  constexpr char16_t unknown = 0xFFFD;
  char16_t units[16];
  int32_t count = 0;
  if (!font.MapToUnicode(glyph, units, count)) return {};
  return units[0] == unknown ? std::u16string() : std::u16string(units, static_cast<size_t>(count));
}

}  // namespace

FlowFont::FlowFont(SDF::Document& doc, const FT::FreeTypeFace& face)
    : FlowFont(doc, face.GetData(), GetIndexInFile(face)) {}

FlowFont::FlowFont(SDF::Document& doc, const std::shared_ptr<const FT::FontData>& file, uint32_t index)
    : m_font(CreateGrowingFont(doc, file, index)) {
  SDF::Obj& dictionary = *m_font.GetSDFObj();
  dictionary.PutBool(SDF::kKeepsHeight, true);
  dictionary.PutNumber(SDF::kGlyphRounding, kOutlineSteps);
}

// Also true when the dictionary is gone from the document. It is looked up at each call, as a save
// may have changed it since.
bool FlowFont::IsFinished() const {
  const SDF::Obj* const font = SDF::KeptObj(m_font.GetSDFObj()).Find();
  return !font || !font->IsDict() || !Fnt::CollectsUsedCodes(*font);
}

double FlowFont::FindWidth(uint32_t glyph) {
  if (glyph >= m_widths.size()) m_widths.resize(glyph + 1, -1);
  return m_widths[glyph] = std::nearbyint(m_font.GetGIDHorzAdvance(glyph));
}

bool FlowFont::UseFor(uint32_t glyph, uint32_t character) {
  char16_t units[2];
  size_t count = 0;
  if (character) Uni::CodePoint_to_UTF16Nat(character, units, 2, &count);
  if (!Use(glyph, std::u16string(units, count))) return false;
  // Noted only after success: the inline Use answers true from this list without coming here
  // again.
  if (glyph >= m_characters.size()) m_characters.resize(glyph + 1);
  m_characters[glyph] = character;
  return true;
}

bool FlowFont::Use(uint32_t glyph, const std::u16string& text) {
  const auto [known, is_new] = m_meanings.try_emplace(glyph);
  // The first use decides. Where AddGlyph refuses the text, or the text is empty, the font's own
  // meaning is kept instead. A glyph entered for "A" gives false when it is used for "B" later.
  if (is_new) known->second = AddGlyph(m_font, glyph, text) && !text.empty() ? text : GetMeaning(m_font, glyph);
  return known->second == text;
}

FlowFont& FlowFontCache::Get(const std::shared_ptr<FT::FreeTypeFace>& face) {
  if (m_last.first == face) return *m_last.second;
  // Different face objects with the same data and name share one font.
  const Key key(face->GetData(), face->GetRequest().font_name);
  auto found = m_fonts.find(key);
  if (found == m_fonts.end()) found = m_fonts.emplace(key, FlowFont(m_doc, *face)).first;
  // Entries of a map stay in place when others are added, so this pointer holds until its entry is
  // erased.
  m_last = {face, &found->second};
  return found->second;
}

void FlowFontCache::DropFinished() {
  // Cleared first, since it may point to an entry that goes in the next line.
  m_last = {};
  std::erase_if(m_fonts, [&](const auto& entry) { return entry.second.IsFinished(); });
}

}  // namespace qox::PDF
