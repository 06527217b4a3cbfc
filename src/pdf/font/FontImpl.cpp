/*
 * Implements what the kinds of font share. The constructor reads name, descriptor and metrics from
 * the dictionary and then reports conformance findings. The embedded program waits until a method
 * first asks GetProgram for it, and the outcome is kept. With a program, widths, ascent, descent
 * and outlines come from it; without one, they fall back on the descriptor, a standard substitute
 * or -1. A program that fails to open makes the font count as not embedded.
 */
#include "pdf/font/FontImpl.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "pdf/font/StandardFonts.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/RectArray.h"
#include "sdf/read/PDFAComplianceImpl.h"

namespace qox::PDF {
namespace {

using SDF::N;

constexpr SDF::N kProgramKeys[] = {N::FontFile, N::FontFile2, N::FontFile3};

// Codes of findings in a check of PDF/A conformance
constexpr int kNoFontType = 322, kUnknownSubtype = 323, kNoBaseFont = 324, kProgramOfOtherKind = 341;

// The first live stream in the order of kProgramKeys wins. When none is found, the key of the
// caller stays untouched.
SDF::Obj* FindProgramStream(const SDF::Obj* descriptor, SDF::N* key = nullptr) {
  for (const SDF::N name : kProgramKeys) {
    if (SDF::Obj* stream = SDF::FindLive(descriptor, name)) {
      if (key) *key = name;
      return stream;
    }
  }
  return nullptr;
}

bool IsOneOf(Font::Type type, std::initializer_list<Font::Type> types) {
  return std::find(types.begin(), types.end(), type) != types.end();
}

bool HasKnownSubtype(const SDF::Obj& font) {
  constexpr const char* kKnown[] = {"Type1", "MMType1", "TrueType", "Type3", "Type0", "CIDFontType0", "CIDFontType2"};
  return std::ranges::any_of(kKnown, [&](const char* name) { return SDF::HasName(&font, N::Subtype, name); });
}

// The key alone decides for FontFile and FontFile2; for FontFile3 the subtype of the stream does.
// So OpenType fits a CIDFontType2 font, but CIDFontType0C fits only CIDFontType0.
bool FitsType(SDF::N key, const SDF::Obj& stream, Font::Type type) {
  const bool is_type1 = IsOneOf(type, {Font::e_Type1, Font::e_MMType1});
  const bool is_truetype = IsOneOf(type, {Font::e_TrueType, Font::e_CIDType2});
  if (key == N::FontFile) return is_type1;
  if (key == N::FontFile2) return is_truetype;
  const auto is = [&](const char* subtype) { return SDF::HasName(&stream, N::Subtype, subtype); };
  return (is_type1 && (is("Type1") || is("Type1C"))) || (is_truetype && is("TrueType")) ||
         (is("OpenType") && IsOneOf(type, {Font::e_Type1, Font::e_TrueType, Font::e_CIDType0, Font::e_CIDType2})) ||
         (is("CIDFontType0C") && type == Font::e_CIDType0);
}

// An empty value means that the program lacks the glyph, and is an error. Otherwise 1024 units at
// 2048 per em give 500.
double ToThousandths(const Fnt::FontProgram& program, std::optional<double> units) {
  QOX_REQUIRE(units, "Font does not contain the given glyph index.");
  return *units * 1000 / program.GetUnitsPerEm();
}

}  // namespace

FontImpl::FontImpl(SDF::Obj& dictionary) : m_dictionary(dictionary) {
  const SDF::Obj* name = SDF::FindLive(&dictionary, N::BaseFont);
  // Only a string is kept here. A name object, the usual case, is looked up by GetName at each
  // call.
  if (name && name->IsString()) m_name = name->GetUTF8String();
  ReadFontDescriptor();
  CheckConformance();
}

SDF::Document* FontImpl::GetDoc() const { return m_dictionary.GetDoc(); }

PDFA::PDFAComplianceImpl* FontImpl::GetConformanceLog() const {
  SDF::Document* doc = GetDoc();
  return PDFA::FindLog(doc);
}

void FontImpl::CheckConformance() const {
  PDFA::PDFAComplianceImpl* log = GetConformanceLog();
  if (!log) return;
  if (!SDF::HasName(&m_dictionary, N::Type, N::Font)) log->AddError(kNoFontType);
  if (!HasKnownSubtype(m_dictionary)) log->AddError(kUnknownSubtype, &m_dictionary);
  // This runs in the constructor, where the pure virtual GetType can't be called yet, so the type
  // is read from the dictionary. Type 3 fonts need no BaseFont.
  if (Font::GetTypeFromObj(m_dictionary) != Font::e_Type3 && !m_dictionary.FindObj(N::BaseFont))
    log->AddError(kNoBaseFont);
}

void FontImpl::ReadFontDescriptor() {
  m_descriptor = SDF::FindDict(&m_dictionary, N::FontDescriptor);
  if (!m_descriptor) return;
  // A missing entry counts as 0, which the metrics below treat as not given.
  const auto number = [&](SDF::Key key) {
    const SDF::Obj* found = SDF::FindNumber(m_descriptor, key);
    return found ? found->GetNumber() : 0;
  };
  m_is_embedded = FindProgramStream(m_descriptor) != nullptr;
  // Clamped first, because converting a double outside the range of uint32_t is undefined. A value
  // of -4 becomes 0.
  m_flags = static_cast<uint32_t>(std::clamp(number(N::Flags), 0.0, 4294967295.0));
  m_missing_width = number(N::MissingWidth);
  const double ascent = number(N::Ascent), descent = number(N::Descent);
  // Zero leaves the defaults of the members, 950 and -350. The descent is made negative whatever
  // its sign in the file: 212 and -212 both give -212.
  if (ascent != 0) m_ascent = ascent;
  if (descent != 0) m_descent = -std::abs(descent);
  m_has_metrics = ascent != 0 && descent != 0;
  if (SDF::Obj* box = SDF::FindArray(m_descriptor, N::FontBBox)) {
    m_bbox = SDF::RectArray(box);
    m_bbox.Normalize();
  }
}

StringRef FontImpl::GetName() const {
  if (!m_name.empty()) return m_name;
  const SDF::Obj* name = SDF::FindName(&m_dictionary, N::BaseFont);
  return name ? name->GetName() : "";
}

// The family in the program goes before the one in the descriptor. Only a font with neither
// program nor descriptor is "unknown"; a descriptor without a usable FontFamily gives an empty
// name.
std::string FontImpl::ReadFamilyName() const {
  if (const Fnt::FontProgram* program = GetProgram()) {
    std::string name =
        program->WithFace([](FT_Face face) { return std::string(face->family_name ? face->family_name : ""); });
    if (!name.empty()) return name;
  }
  if (!m_descriptor) return "unknown";
  const SDF::Obj* family = SDF::FindLive(m_descriptor, N::FontFamily);
  return family && (family->IsString() || family->IsName()) ? family->GetUTF8String() : "";
}

StringRef FontImpl::GetFamilyName() const {
  std::call_once(m_family_once, [this] { m_family = ReadFamilyName(); });
  return StringRef(m_family.c_str());
}

int FontImpl::GetWeight() const {
  const SDF::Obj* weight = SDF::FindNumber(m_descriptor, N::FontWeight);
  return weight ? ToInt32Saturated(weight->GetNumber()) : 400;
}

// Codes

int32_t FontImpl::MapToCID(StringRef, uint32_t&, uint32_t&) const {
  QOX_FAIL("This method can be used only on Type0 font");
}
uint32_t FontImpl::MapToCID(uint32_t) const { QOX_FAIL("This method can be used only on Type0 font"); }
Font FontImpl::GetDescendant() const { QOX_FAIL("This method can be used only on Type0 font"); }
double FontImpl::GetVerticalAdvance(uint32_t, double&, double&) const {
  QOX_FAIL("This method can be used only on Type0 font");
}

// Kinds of font that map codes to glyphs override this. With this default, GetBuiltInWidth gives
// -1.
bool FontImpl::GetGlyphIndex(uint32_t, uint32_t& glyph) const {
  glyph = 0;
  return false;
}

// The program

StringRef FontImpl::GetEmbeddedFontName() const {
  const SDF::Obj* name = SDF::FindName(m_descriptor, N::FontName);
  return name ? name->GetName() : "";
}

SDF::Obj* FontImpl::GetEmbeddedFont() const {
  if (!IsEmbedded()) return nullptr;
  const SDF::Obj* mp_font_descriptor = m_descriptor;
  QOX_REQUIRE_AS("mp_font_descriptor", mp_font_descriptor, "Missing FontDescriptor.");
  SDF::N key = N::FontFile;
  SDF::Obj* stm = FindProgramStream(m_descriptor, &key);
  QOX_REQUIRE_AS("stm", stm, "Embedded font not found");
  // A program of the wrong kind is only reported; the stream is returned all the same.
  if (PDFA::PDFAComplianceImpl* log = GetConformanceLog(); log && !FitsType(key, *stm, GetType()))
    log->AddError(kProgramOfOtherKind, &m_dictionary);
  return stm;
}

int32_t FontImpl::GetEmbeddedFontBufSize() const {
  const SDF::Obj* stream = GetEmbeddedFont();
  if (!SDF::FindNumber(stream, N::Length1)) return 0;
  double size = 0;
  // Only Type 1 programs have three parts to add up: lengths of 1200, 30000 and 532 give 31732.
  // For other types the loop ends after Length1.
  for (const SDF::N key : {N::Length1, N::Length2, N::Length3}) {
    if (const SDF::Obj* length = SDF::FindNumber(stream, key)) size += std::trunc(length->GetNumber());
    if (!IsOneOf(GetType(), {Font::e_Type1, Font::e_MMType1})) break;
  }
  return ToInt32Saturated(size);
}

const Fnt::FontProgram* FontImpl::GetProgram() const {
  // Opening it is no change that anybody could see.
  auto* self = const_cast<FontImpl*>(this);
  // Nothing that runs inside OpenProgram, overrides of ProgramOpened included, may call
  // GetProgram: entering call_once again on the same flag would deadlock.
  std::call_once(self->m_program_once, [self] { self->OpenProgram(); });
  return m_program.get();
}

// A program that can't be read is as good as none.
void FontImpl::OpenProgram() {
  if (!m_is_embedded) return;
  try {
    const SDF::Obj* stream = GetEmbeddedFont();
    QOX_REQUIRE(stream && stream->IsStream(), "Embedded font not found");
    m_program = Fnt::OpenProgram(*stream);
    // Inside the try block, so that a program whose glyph tables can't be filled is dropped too.
    ProgramOpened(*m_program);
  } catch (const Common::Exception&) {
    DropProgram();
  }
}

void FontImpl::DropProgram() noexcept {
  m_program.reset();
  // IsEmbedded reads this without passing call_once, hence the atomic. It can be true before the
  // program is first opened and false afterwards.
  m_is_embedded = false;
}

// Measures

uint32_t FontImpl::GetUnitsPerEm() const {
  const Fnt::FontProgram* program = GetProgram();
  return program ? program->GetUnitsPerEm() : Fnt::GetBase14UnitsPerEm(GetSubstitute());
}

double FontImpl::GetAscent() const {
  const Fnt::FontProgram* program = GetProgram();
  return program ? program->GetAscender() * 1000.0 / program->GetUnitsPerEm() : m_ascent;
}

double FontImpl::GetDescent() const {
  const Fnt::FontProgram* program = GetProgram();
  return program ? program->GetDescender() * 1000.0 / program->GetUnitsPerEm() : m_descent;
}

Rect FontImpl::GetBBox() const {
  // A box without width or height counts as missing. Type 3 fonts draw their own glyphs, so no
  // substitute lends them a box.
  const bool has_area = m_bbox.x1 != m_bbox.x2 && m_bbox.y1 != m_bbox.y2;
  const bool is_drawn_by_substitute = GetType() != Font::e_Type3 && !GetProgram();
  return !has_area && is_drawn_by_substitute ? Fnt::GetBase14Font(GetSubstitute()).GetBBox() : m_bbox;
}

// In units of the font. Boxes of fonts are often wrong; then the line of the program, or the height of its small
// letters, tells better.
Rect FontImpl::GetBBoxForSelection() const {
  Rect box = GetBBox();
  const Fnt::FontProgram* program = GetProgram();
  if (program) {
    const double bottom = program->GetDescender() * 1000.0 / program->GetUnitsPerEm();
    const double top = bottom + program->GetLineHeight() * 1000.0 / program->GetUnitsPerEm();
    // The line replaces a box that starts near or above its top, or reaches three times as high.
    // With a bottom of -200 and a top of 1000, a y2 of 3000 is replaced, while 2900 stays.
    if ((top <= 1.1 * box.y1 && bottom == 0) || 3 * top <= box.y2) {
      box.y1 = bottom;
      box.y2 = top;
    }
    if (m_has_metrics && program->GetUnitsPerEm() == 1000) box.y1 = std::max(box.y1, m_descent);
  }
  const SDF::Obj* x_height = SDF::FindNumber(m_descriptor, "XHeight");
  // This overrules the steps above. An x-height of 500 and a box 1600 tall give -200 to 1000.
  if (x_height && x_height->GetNumber() > 0 && box.y2 - box.y1 > 3 * x_height->GetNumber()) {
    box.y1 = -0.4 * x_height->GetNumber();
    box.y2 = 2 * x_height->GetNumber();
  }
  // All values so far are thousandths; at 2048 units per em they grow by 2.048.
  const double scale = program ? program->GetUnitsPerEm() / 1000.0 : 1;
  return Rect(box.x1 * scale, box.y1 * scale, box.x2 * scale, box.y2 * scale);
}

// In units of the program, unlike GetGIDHorzAdvance, which gives thousandths. -1 stands for no
// program, no glyph or no advance.
double FontImpl::GetBuiltInWidth(uint32_t code) const {
  const Fnt::FontProgram* program = GetProgram();
  uint32_t glyph = 0;
  return program && GetGlyphIndex(code, glyph) ? program->GetAdvance(glyph).value_or(-1) : -1;
}

double FontImpl::GetGIDHorzAdvance(uint32_t glyph) const {
  const Fnt::FontProgram* program = GetProgram();
  return program ? ToThousandths(*program, program->GetAdvance(glyph)) : -1;
}

double FontImpl::GetGIDVertAdvance(uint32_t glyph) const {
  const Fnt::FontProgram* program = GetProgram();
  return program ? ToThousandths(*program, program->GetVerticalAdvance(glyph)) : -1;
}

double FontImpl::GetGIDDescender(uint32_t glyph) const {
  const Fnt::FontProgram* program = GetProgram();
  if (!program) return -1;
  // The descender is the same for all glyphs; the glyph is only checked for being there.
  QOX_REQUIRE(program->GetAdvance(glyph), "Font does not contain the given glyph index.");
  return ToThousandths(*program, program->GetTypoDescender());
}

// Outlines

bool FontImpl::GetGlyphPath(uint32_t code, const OutlineRequest& request, GlyphOutline& outline,
                            uint32_t* glyph) const {
  // Both results are reset first, so an early return leaves no outline or glyph of a previous
  // call. With a substitute, the glyph stays 0.
  if (glyph) *glyph = 0;
  outline.Clear();
  const Fnt::FontProgram* program = GetProgram();
  if (!program) return GetSubstGlyphPath(code, request, outline);
  uint32_t index = code;
  // A glyph index skips the mapping, but must still lie below the glyph count.
  if ((!request.is_glyph_index && !GetGlyphIndex(code, index)) || index >= program->GetGlyphCount()) return false;
  // Set before the outline is read, so the caller learns the glyph even when that fails.
  if (glyph) *glyph = index;
  if (!program->GetOutline(index, request.only_cubic, outline)) return false;
  if (request.matrix) Fnt::TransformOutline(outline, *request.matrix);
  return true;
}

}  // namespace qox::PDF
