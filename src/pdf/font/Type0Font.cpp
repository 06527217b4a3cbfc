/*
 * Joins an encoding CMap with a descendant font to give codes their CIDs, text, widths and
 * outlines. A code mostly goes through MapToCID(), and the descendant answers for the CID.
 * MapToUnicode() asks several sources of text in turn, and GetSubstGlyph() builds on it to say
 * what a substitute shall draw. The sources, the characters of the program and the check for
 * identity are worked out on first use under once flags, because const methods fill these mutable
 * fields.
 */
#include "pdf/font/Type0Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <cstdio>

#include "base/text/UString.h"
#include "base/text/Unicode.h"
#include "pdf/font/FontSubst.h"
#include "pdf/font/GlyphNames.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/PrivateKeys.h"

namespace qox::PDF::Fnt {
namespace {

// The constructor casts the implementation of this font to CIDFont, so other types are refused
// here first.
SDF::Obj& DescendantOf(SDF::Obj& dictionary) {
  SDF::Obj& descendant = *dictionary.Get(SDF::N::DescendantFonts).Value()->GetAt(0);
  const Font::Type type = Font::GetTypeFromObj(descendant);
  QOX_REQUIRE_AS("type == Font::e_CIDType0 || type == Font::e_CIDType2",
                 type == Font::e_CIDType0 || type == Font::e_CIDType2, "Wrong type of the descendant font");
  return descendant;
}

// Registry "Adobe" and ordering "Japan1" give "Adobe-Japan1". When either is missing or isn't a
// string the result is empty.
std::string ReadCollection(const SDF::Obj& descendant) {
  const SDF::Obj* info = SDF::FindDict(&descendant, SDF::N::CIDSystemInfo);
  const SDF::Obj* registry = SDF::FindLive(info, SDF::N::Registry);
  const SDF::Obj* ordering = SDF::FindLive(info, SDF::N::Ordering);
  if (!registry || !registry->IsString() || !ordering || !ordering->IsString()) return {};
  return SDF::BytesOf(*registry).ToStdString() + '-' + SDF::BytesOf(*ordering).ToStdString();
}

std::shared_ptr<const CMap> ReadEncoding(SDF::Obj& dictionary, const CIDFont& descendant) {
  SDF::Obj& encoding = *dictionary.Get(SDF::N::Encoding).Value();
  const bool is_horizontal = SDF::HasName(&dictionary, SDF::N::Encoding, "Identity-H");
  // The codes of fonts that are made for a substitute are the characters themselves.
  const SDF::Obj* to_unicode = SDF::FindName(&dictionary, SDF::N::ToUnicode);
  if (is_horizontal && descendant.IsMadeForSubstitute() && to_unicode)
    return std::make_shared<CMapIdentity>(true, CMapIdentity::Codes::UTF16);
  try {
    return CMap::Create(encoding);
  } catch (const CMap::CMapNotFoundExc&) {
    return nullptr;
  }
}

int32_t WriteCharacter(uint32_t character, std::span<char16_t> units) {
  int32_t count;
  CMapIdentity(true).MapToUnicode(character, units, count);
  return count;
}

// Looks at the first unit alone. When that folds to another character, the units after it are
// dropped and count becomes 1; otherwise the text stays as it is.
void FoldPrivateUse(std::span<char16_t> units, int32_t& count) {
  if (!count) return;
  const char16_t folded = Fnt::FoldPrivateUse(units[0]);
  if (folded == units[0]) return;
  units[0] = folded;
  count = 1;
}

// The characters that the program's Unicode character map leads to each glyph from; the first when there are many.
std::vector<uint32_t> ReadCharacters(const FontProgram& program) {
  std::vector<uint32_t> characters;
  program.WithFace([&](FT_Face face) {
    const FT_CharMap before = face->charmap;
    // FreeType returns 0 for success. Without a Unicode map the list stays empty, and
    // FindInProgram() finds nothing in it.
    if (!FT_Select_Charmap(face, FT_ENCODING_UNICODE)) {
      characters.resize(program.GetGlyphCount());
      FT_UInt glyph;
      for (FT_ULong code = FT_Get_First_Char(face, &glyph); glyph; code = FT_Get_Next_Char(face, code, &glyph)) {
        // Leaves out 0xFFFD to 0xFFFF and the same places of the higher planes, such as 0x1FFFE,
        // since they tell nothing about the glyph.
        const bool is_character = (code & 0xFFFF) < 0xFFFD;
        if (glyph < characters.size() && !characters[glyph] && is_character)
          characters[glyph] = static_cast<uint32_t>(code);
      }
    }
    // The face is shared with lookups that go by its selected map. The field is set directly
    // because FT_Set_Charmap() refuses null, which it may have been before.
    face->charmap = before;
  });
  return characters;
}

}  // namespace

// Members are made in the order of their declaration, and each needs an earlier one: m_cid_font
// refers to the implementation behind m_descendant, and the encoding and the collection are read
// with the help of m_cid_font.
Type0Font::Type0Font(SDF::Obj& dictionary)
    : FontImpl(dictionary),
      m_descendant(&DescendantOf(dictionary)),
      m_cid_font(dynamic_cast<const CIDFont&>(m_descendant.GetImpl())),
      m_encoding(ReadEncoding(dictionary, m_cid_font)),
      m_collection(ReadCollection(*m_cid_font.GetSDFObj())) {
  // The direction of writing is known from the encoding, so the descendant has to be told once
  // that is read.
  m_descendant.GetImpl().SetHMode(IsHorizontalMode());
}

Font::Encoding Type0Font::GetEncoding() const { QOX_FAIL("GetEncoding() can't be applied to Type0 font."); }

int32_t Type0Font::MapToCID(StringRef text, uint32_t& code, uint32_t& cid) const {
  if (m_encoding) return m_encoding->ReadCode(text, code, cid);
  // Without an encoding each step still reports one byte, so that a caller who moves on by the
  // result gets to the end of the text.
  code = cid = 0;
  return 1;
}

void Type0Font::FindTextSources() const {
  if (SDF::Obj* to_unicode = SDF::FindLive(&m_dictionary, SDF::N::ToUnicode)) {
    try {
      m_to_unicode = CMap::Create(*to_unicode);
    } catch (const CMap::CMapNotFoundExc&) {
      m_to_unicode = nullptr;
    }
  }
  // The collection is asked for only when there is no usable ToUnicode CMap. "Adobe-Japan1" leads
  // to the CMap "Adobe-Japan1-UCS2".
  if (!m_to_unicode && CMap::IsCollection(m_collection))
    m_collection_text = CMap::CreateFromName(m_collection + "-UCS2");
}

void Type0Font::SetToUnicode(SDF::Obj* to_unicode) {
  // Spends the once flag before the change; otherwise the first MapToUnicode() after it would run
  // FindTextSources() over the CMap that is set here.
  std::call_once(m_sources_once, [this] { FindTextSources(); });
  m_dictionary.Put(SDF::N::ToUnicode, to_unicode);
  m_to_unicode = CMap::Create(*to_unicode);
}

bool Type0Font::MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count, bool) const {
  std::call_once(m_sources_once, [this] { FindTextSources(); });
  count = 0;
  if (units.empty()) return false;
  // The CMap of the collection goes by CID, that of ToUnicode by the code itself, hence the
  // different arguments.
  if ((m_collection_text && m_collection_text->MapToUnicode(MapToCID(code), units, count)) ||
      (m_to_unicode && m_to_unicode->MapToUnicode(code, units, count))) {
    FoldPrivateUse(units, count);
    return true;
  }
  if (FindSupplement(code, units, count) || FindInProgram(code, units, count)) return true;
  count = 1;
  // With a CMap of the document's own over Adobe-Identity, the code is taken for the character and
  // counts as known.
  if (m_collection == "Adobe-Identity" && m_cid_font.GetType() == Font::e_CIDType2 && m_encoding &&
      !CMap::IsPredefinedName(m_encoding->GetName())) {
    units[0] = static_cast<char16_t>(code);
    return true;
  }
  // Unknown codes still give one unit that tells them apart: 0x41 becomes 0xE041. The limit keeps
  // the sum within the private use area, as 0x18FE gives 0xF8FE; from 0x18FF on it is 0xFFFD. The
  // result false tells callers that this isn't real text.
  units[0] = static_cast<char16_t>(code < 0x18FF ? 0xE000 + code : 0xFFFD);
  return false;
}

// Text that was written with this font since its ToUnicode entry was made.
bool Type0Font::FindSupplement(uint32_t code, std::span<char16_t> units, int32_t& count) const {
  const SDF::Obj* supplement = SDF::FindDict(&m_dictionary, SDF::kMoreText);
  if (!supplement) return false;
  // Room for eight digits and the final zero. Code 0x41 has the key "0041", code 0x12345 has
  // "00012345".
  char key[9];
  std::snprintf(key, sizeof key, code > 0xFFFF ? "%08X" : "%04X", code);
  const SDF::Obj* value = supplement->FindObj(key);
  if (value && value->IsNumber()) {
    const double character = value->GetNumber();
    // A number outside the range of Unicode gives count 0, and the search goes on in the program.
    count = character >= 0 && character <= 0x10FFFF ? WriteCharacter(static_cast<uint32_t>(character), units) : 0;
  } else if (value && value->IsString() && Uni::IsStrictUTF8(SDF::BytesOf(*value))) {
    const std::u16string text = Uni::ToUTF16Native(SDF::BytesOf(*value));
    count = static_cast<int32_t>(std::min(text.size(), units.size()));
    std::copy_n(text.data(), count, units.data());
  }
  return count > 0;
}

// Goes from the code to the CID, to the glyph, and back to a character that leads to this glyph.
// When nothing is found count keeps its value, so it has to come in as 0.
bool Type0Font::FindInProgram(uint32_t code, std::span<char16_t> units, int32_t& count) const {
  const FontProgram* program = m_cid_font.GetProgram();
  uint32_t glyph;
  if (!program || !m_cid_font.MapToGlyph(MapToCID(code), glyph)) return false;
  std::call_once(m_characters_once, [&] { m_characters = ReadCharacters(*program); });
  if (glyph < m_characters.size() && m_characters[glyph]) count = WriteCharacter(m_characters[glyph], units);
  return count > 0;
}

bool Type0Font::GetGlyphIndex(uint32_t code, uint32_t& glyph) const {
  // Without an encoding the code itself serves as CID here, whereas MapToCID() gives 0.
  return m_cid_font.GetGlyphIndex(m_encoding ? m_encoding->MapToCID(code) : code, glyph);
}

// Fonts with PostScript outlines have no such map. Their codes may be the numbers of the glyphs all the same.
bool Type0Font::HasIdentityCIDToGIDMap() const {
  if (m_cid_font.HasIdentityCIDToGIDMap()) return true;
  const FontProgram* program = m_cid_font.GetType() == Font::e_CIDType0 ? m_cid_font.GetProgram() : nullptr;
  if (!program) return false;
  std::call_once(m_glyph_codes_once, [&] {
    // Codes are compared up to the number of glyphs, at most 0x10000: with 300 glyphs, 0 to 299
    // must each lead to the glyph of the same number. The first that doesn't ends the search.
    const uint32_t end = std::min(program->GetGlyphCount(), 0x10000u);
    uint32_t code = 0, glyph;
    while (code < end && GetGlyphIndex(code, glyph) && glyph == code) ++code;
    m_has_glyph_codes = code == end;
  });
  return m_has_glyph_codes;
}

double Type0Font::GetVerticalAdvance(uint32_t code, double& x, double& y) const {
  return m_cid_font.GetVerticalAdvance(MapToCID(code), x, y);
}

// Fonts whose CIDs say more than the characters of their collection
bool Type0Font::HasOwnCIDs() const {
  const bool is_listed = m_cid_font.GetName().View().find("GGothicBBBPro") != std::string_view::npos;
  return is_listed && m_cid_font.GetType() == Font::e_CIDType0 && m_encoding &&
         (m_encoding->GetName() == "Identity-H" || m_encoding->GetName() == "Identity-V");
}

// What a substitute shall draw for a code: its character. When nobody knows that, the CID is the number of a glyph.
SubstGlyph Type0Font::GetSubstGlyph(uint32_t code) const {
  char16_t units[2];
  int32_t count;
  const bool is_known = MapToUnicode(code, units, count, true) && count > 0;
  // If the wanted font is installed, the CID is used as its glyph number. If not, unknown text is
  // guessed from the family and the CID, while known text goes on to its character below.
  if (!is_known || HasOwnCIDs()) {
    const FontSubst& installed = m_cid_font.GetInstalledSubst();
    const uint32_t cid = MapToCID(code);
    if (installed.HasWantedFont()) return {cid, true};
    if (!is_known) return {FindUnicodeOfGlyph(installed.GetRequest().family, cid)};
  }
  // The shifts test for a high and a low surrogate. 0xD842 and 0xDFB7 give 0x10000 + (0x42 << 10 |
  // 0x3B7), which is 0x20BB7.
  if (count > 1 && units[0] >> 10 == 0xD800 >> 10 && units[1] >> 10 == 0xDC00 >> 10)
    return {0x10000u + ((units[0] & 0x3FFu) << 10 | (units[1] & 0x3FFu))};
  // Of longer text only the first unit counts. Half of a surrogate pair is no character, so the
  // code takes its place.
  return {m_cid_font.GetInstalledSubst().ResolveSymbol(units[0] >> 11 == 0xD800 >> 11 ? code : units[0])};
}

double Type0Font::GetWidth(uint32_t code, const SubstGlyph* subst) const {
  const uint32_t cid = MapToCID(code);
  // The character is worked out only when the descendant is made for a substitute and the caller
  // hasn't said what is drawn.
  if (subst || !m_cid_font.IsMadeForSubstitute()) return m_cid_font.GetWidth(cid, subst);
  const SubstGlyph glyph = GetSubstGlyph(code);
  return m_cid_font.GetWidth(cid, &glyph);
}

bool Type0Font::GetGlyphPath(uint32_t code, const OutlineRequest& request, GlyphOutline& outline,
                             uint32_t* glyph) const {
  const uint32_t cid = request.is_glyph_index ? code : MapToCID(code);
  if (request.subst || m_cid_font.GetProgram()) return m_cid_font.GetGlyphPath(cid, request, outline, glyph);
  const SubstGlyph character = GetSubstGlyph(code);
  // Code 0 without any text draws nothing, rather than a sign for a missing character.
  if (code == 0 && character.value == 0xFFFD) return false;
  // The request of the caller stays as it is. The copy points to a local variable and is good for
  // this call only.
  OutlineRequest with_character = request;
  with_character.is_glyph_index = false;
  with_character.subst = &character;
  return m_cid_font.GetGlyphPath(cid, with_character, outline, glyph);
}

}  // namespace qox::PDF::Fnt
