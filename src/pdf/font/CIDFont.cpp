/*
 * Turns the metric arrays and the glyph map of a CIDFont dictionary into tables, once, in the
 * constructor, and answers lookups by CID from them. Widths and vertical metrics are kept as
 * ranges, the glyph map as a plain array. Opening the font program may replace that array through
 * ProgramOpened, so glyphs are to be looked up after GetProgram.
 */
#include "pdf/font/CIDFont.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_CID_H

#include <cmath>

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "pdf/font/CodeRanges.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/PrivateKeys.h"

namespace qox::PDF::Fnt {
namespace {

// Bounds the glyph table, whether it is read from the dictionary or from the program.
constexpr size_t kMostCIDs = 65536;

bool IsSpace(char16_t c) {
  return (c >= 1 && c <= 0x20) || c == 0xA0 || (c >= 0x2000 && c <= 0x200F) || (c >= 0x2028 && c <= 0x202F) ||
         (c >= 0x206A && c <= 0x206F);
}

// The range is tested first because converting a double that doesn't fit is undefined. Negative
// numbers, NaN and 2^32 or more become 0, and fractions are cut: 3.7 gives 3.
uint32_t ToCID(const SDF::Obj& number) {
  const double value = number.GetNumber();
  return value > 0 && value < 0x1p32 ? static_cast<uint32_t>(value) : 0;
}

int32_t ToInt(const SDF::Obj& number) {
  const double value = number.GetNumber();
  return std::abs(value) < 0x1p31 ? static_cast<int32_t>(value) : 0;
}

// Entries of "first last value.." or "first [value.. value..]", with so many numbers to a value. What is left at the
// end of a damaged array is dropped.
template <class Add>
void ReadMetrics(const SDF::Obj* array, size_t numbers, Add add) {
  // With one number to a value, [10 [500 600] 20 22 700] gives 500 to CID 10, 600 to 11 and 700 to
  // 20 through 22.
  for (size_t i = 0; array && i + 1 < array->Size();) {
    const uint32_t first = ToCID(*array->GetAt(i));
    const SDF::Obj& second = *array->GetAt(i + 1);
    if (second.IsArray()) {
      // Takes complete values only: of seven numbers in groups of three, the seventh is ignored.
      for (size_t k = 0; k + numbers <= second.Size(); k += numbers) {
        const auto cid = first + static_cast<uint32_t>(k / numbers);
        add(cid, cid, second, k);
      }
      i += 2;
    } else {
      const uint32_t last = ToCID(second);
      // A range may be empty by exactly one, such as "5 4", and is then passed over; "5 3" raises.
      // The sum has 64 bits so that a last CID of 0xFFFFFFFF doesn't wrap to 0.
      QOX_REQUIRE(uint64_t{first} <= uint64_t{last} + 1, "Range start must be less than or equal to end");
      if (i + 2 + numbers <= array->Size() && first <= last) add(first, last, *array, i + 2);
      i += 2 + numbers;
    }
  }
}

}  // namespace

// Raises when a metrics array holds a reversed range, as ReadMetrics checks it.
CIDFont::CIDFont(SDF::Obj& dictionary, Font::Type type)
    : FontImpl(dictionary), m_type(type), m_is_made_for_substitute(dictionary.FindObj(SDF::kCharSet)) {
  ReadWidths();
  ReadVerticalMetrics();
  ReadGlyphMap();
}

void CIDFont::ReadWidths() {
  if (const SDF::Obj* width = SDF::FindNumber(&m_dictionary, SDF::N::DW)) m_default_width = ToInt(*width);
  ReadMetrics(SDF::FindArray(&m_dictionary, SDF::N::W), 1,
              [this](uint32_t first, uint32_t last, const SDF::Obj& values, size_t at) {
                const double width = values.GetAt(at)->GetNumber();
                m_max_width = std::max(m_max_width, width);
                // Neighbours of equal width grow into one range while they are read: "1 [500 500
                // 500]" is stored as 1 to 3.
                const bool goes_on = !m_widths.empty() && uint64_t{m_widths.back().last} + 1 == first;
                if (goes_on && m_widths.back().width == width)
                  m_widths.back().last = last;
                else
                  m_widths.push_back({first, last, width});
              });
  SortRanges(m_widths);
}

void CIDFont::ReadVerticalMetrics() {
  // An array of another length is ignored as a whole, and both defaults stay as the class sets
  // them.
  if (const SDF::Obj* defaults = SDF::FindArray(&m_dictionary, "DW2"); defaults && defaults->Size() == 2) {
    m_default_origin = ToInt(*defaults->GetAt(0));
    m_default_advance = ToInt(*defaults->GetAt(1));
  }
  ReadMetrics(
      SDF::FindArray(&m_dictionary, "W2"), 3, [this](uint32_t first, uint32_t last, const SDF::Obj& values, size_t at) {
        m_vertical.push_back(
            {first, last, {ToInt(*values.GetAt(at)), ToInt(*values.GetAt(at + 1)), ToInt(*values.GetAt(at + 2))}});
      });
  SortRanges(m_vertical);
}

void CIDFont::ReadGlyphMap() {
  const SDF::Obj* map = SDF::FindLive(&m_dictionary, SDF::N::CIDToGIDMap);
  // Without a stream, as with the name Identity, the table stays empty, and MapToGlyph takes the
  // CID for the glyph.
  if (!map || !map->IsStream()) return;
  const auto data = map->GetDecodedStream();
  Filters::FilterReader reader(*data);
  // Reads at most 65536 entries of two bytes, high byte first: 01 02 is glyph 258. A shorter
  // stream gives a shorter table, and an odd last byte is dropped.
  std::vector<unsigned char> bytes(2 * kMostCIDs);
  bytes.resize(reader.Read(bytes.data(), bytes.size()));
  m_glyphs.resize(bytes.size() / 2);
  for (size_t i = 0; i < m_glyphs.size(); ++i)
    m_glyphs[i] = static_cast<uint16_t>(bytes[2 * i] << 8 | bytes[2 * i + 1]);
}

// A subset in an OpenType file may number its glyphs anew and keep their CIDs. Those of a bare program FreeType finds
// by itself.
void CIDFont::ProgramOpened(const FontProgram& program) {
  if (m_type != Font::e_CIDType0) return;
  program.WithFace([&](FT_Face face) {
    FT_UInt cid = 0;
    // Glyph 0 serves as the probe. If it has no CID, the map from the dictionary stays in force.
    if (!FT_IS_SFNT(face) || FT_Get_CID_From_Glyph_Index(face, 0, &cid)) return;  // its glyphs have no CIDs
    m_glyphs.clear();
    // Turns the program's way from glyph to CID around. Glyph 1 with CID 34 makes the table 35
    // long and sets entry 34 to 1. Gaps hold 0, and of two glyphs with one CID the later wins.
    for (uint32_t glyph = 0; glyph < std::min<size_t>(program.GetGlyphCount(), kMostCIDs); ++glyph) {
      if (FT_Get_CID_From_Glyph_Index(face, glyph, &cid) || cid >= kMostCIDs) continue;
      if (cid >= m_glyphs.size()) m_glyphs.resize(cid + 1);
      m_glyphs[cid] = static_cast<uint16_t>(glyph);
    }
  });
}

StringRef CIDFont::GetOrdering() const {
  const SDF::Obj* ordering = SDF::FindLive(SDF::FindDict(&m_dictionary, SDF::N::CIDSystemInfo), SDF::N::Ordering);
  return ordering && ordering->IsString() ? SDF::BytesOf(*ordering) : StringRef();
}

Font::Encoding CIDFont::GetEncoding() const { QOX_FAIL("GetEncoding() can't be applied to CIDFont font."); }

bool CIDFont::MapToUnicode(uint32_t, std::span<char16_t>, int32_t&, bool) const {
  QOX_FAIL("MapToUnicode() can't be applied to CIDFont font.");
}

// A width from the dictionary goes first. A font made for a substitute asks that one next, with
// the CID as its glyph if the caller names none. The default comes last.
double CIDFont::GetWidth(uint32_t cid, const SubstGlyph* subst) const {
  if (const Width* found = FindRange(m_widths, cid)) return found->width;
  if (m_is_made_for_substitute) return GetSubstGlyphWidth(subst ? *subst : SubstGlyph{cid});
  return m_default_width;
}

double CIDFont::GetVerticalAdvance(uint32_t cid, double& x, double& y) const {
  if (const Vertical* found = FindRange(m_vertical, cid)) {
    x = found->metrics[1];
    y = found->metrics[2];
    return found->metrics[0];
  }
  // Without metrics of its own, a glyph is centred on the vertical line: a width of 555 puts the
  // origin at 277.
  x = std::trunc(GetWidth(cid) / 2);
  y = m_default_origin;
  return m_default_advance;
}

// A CID beyond a table that isn't empty gives glyph 0 and false.
bool CIDFont::MapToGlyph(uint32_t cid, uint32_t& glyph) const {
  const bool is_mapped = m_glyphs.empty() || cid < m_glyphs.size();
  glyph = !is_mapped ? 0 : m_glyphs.empty() ? cid : m_glyphs[cid];
  return is_mapped;
}

bool CIDFont::GetGlyphIndex(uint32_t cid, uint32_t& glyph) const {
  // GetProgram has to come before MapToGlyph, since opening the program can fill the table anew.
  const FontProgram* program = GetProgram();
  if (program && MapToGlyph(cid, glyph) && glyph < program->GetGlyphCount()) return true;
  glyph = 0;
  return false;
}

bool CIDFont::HasIdentityCIDToGIDMap() const {
  return SDF::HasName(&m_dictionary, SDF::N::CIDToGIDMap, SDF::N::Identity);
}

bool CIDFont::IsCFF() const {
  const SDF::Obj* program = SDF::FindLive(m_descriptor, SDF::N::FontFile3);
  return program && program->IsStream() && SDF::HasName(program, SDF::N::Subtype, SDF::N::CIDFontType0C);
}

// Goes through the glyphs of the program and not through CIDs. The text comes from `parent`
// because MapToUnicode of this class raises.
std::set<uint16_t> CIDFont::GetGlyphIndexSet(const Font& parent, bool skip_spaces) const {
  std::set<uint16_t> glyphs;
  const FontProgram* program = GetProgram();
  const uint32_t count = program ? std::min<uint32_t>(program->GetGlyphCount(), 65536) : 0;
  if (count && !skip_spaces) glyphs.insert(0);
  for (uint32_t glyph = 1; glyph < count; ++glyph) {
    const GlyphOutline* outline = program->GetOutline(glyph);
    if (!outline) continue;
    char16_t unit;
    int32_t units = 0;
    const bool is_space = parent.MapToUnicode(glyph, {&unit, 1}, units) && units && IsSpace(unit);
    // Spaces have no outline to show that they are needed, so the flag decides about them. Other
    // glyphs need an outline that isn't empty.
    if (is_space ? !skip_spaces : !outline->codes.empty()) glyphs.insert(static_cast<uint16_t>(glyph));
  }
  // With a map, a TrueType glyph that no CID leads to can't be shown and is removed. That includes
  // glyph 0 if the map doesn't name it.
  if (m_type != Font::e_CIDType2 || m_glyphs.empty()) return glyphs;
  const std::set<uint16_t> mapped(m_glyphs.begin(), m_glyphs.end());
  std::erase_if(glyphs, [&](uint16_t glyph) { return !mapped.contains(glyph); });
  return glyphs;
}

}  // namespace qox::PDF::Fnt
