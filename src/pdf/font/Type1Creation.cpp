// New fonts from Type 1 and CFF font files.
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_FONT_FORMATS_H
#include FT_TYPE1_TABLES_H

#include <algorithm>
#include <array>
#include <string>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "base/sys/PathOps.h"
#include "io/codecs/Codecs.h"
#include "io/streams/MappedFile.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/font/Type1File.h"
#include "pdf/font/Type1Font.h"
#include "sdf/doc/SDFDoc.h"

namespace qox::PDF {
namespace {

using Fnt::FontProgram;
using SDF::N;

FontProgram::Bytes ReadFile(const UString& path) {
  QOX_REQUIRE(PathOps::Exists(path.View()), "The font file could not be opened or read");
  Filters::MappedFile file(path);
  Filters::FilterReader reader(file);
  FontProgram::Bytes bytes;
  QOX_REQUIRE(ReadAllBytes(reader, bytes) > 0, "The font file could not be opened or read");
  return bytes;
}

std::string GetPostScriptName(FT_Face face) {
  if (const char* name = FT_Get_Postscript_Name(face)) return name;
  std::string family = face->family_name ? face->family_name : "TimesNewRoman";
  std::erase(family, ' ');
  return family;
}

// Measures in thousandths, of one face that nobody else uses.
class Measures {
public:
  Measures(FT_Face face, uint32_t units_per_em) : m_face(face), m_scale(1000.0 / units_per_em) {}

  double Scaled(double units) const { return units * m_scale; }
  double Rounded(double units) const { return RoundEven(Scaled(units)); }
  const FT_Glyph_Metrics* Load(FT_ULong code) const {
    const FT_UInt glyph = FT_Get_Char_Index(m_face, code);
    return FT_Load_Glyph(m_face, glyph, FT_LOAD_NO_SCALE | FT_LOAD_NO_BITMAP) ? nullptr : &m_face->glyph->metrics;
  }

private:
  FT_Face m_face;
  double m_scale;
};

void FillWidths(const Measures& measures, SDF::Obj& font, SDF::Obj& descriptor) {
  font.PutNumber(N::FirstChar, 0);
  font.PutNumber(N::LastChar, 255);
  SDF::Obj* widths = font.PutArray(N::Widths);
  double sum = 0, widest = 0;
  int count = 0;
  for (FT_ULong code = 0; code < 256; ++code) {
    const FT_Glyph_Metrics* glyph = measures.Load(code);
    const double width = glyph ? measures.Scaled(static_cast<double>(glyph->horiAdvance)) : 0;
    widths->PushBackNumber(width);
    sum += width;
    widest = std::max(widest, width);
    if (glyph) ++count;
  }
  descriptor.PutNumber(N::AvgWidth, count ? sum / count : 0);
  descriptor.PutNumber(N::MaxWidth, widest);
}

void FillDescriptor(FT_Face face, const Measures& measures, const std::string& name, SDF::Obj& descriptor) {
  descriptor.PutName(N::Type, N::FontDescriptor);
  descriptor.PutName(N::FontName, name);
  const double ascent = measures.Rounded(face->ascender);
  descriptor.PutNumber(N::Ascent, ascent);
  descriptor.PutNumber(N::Descent, measures.Rounded(face->descender));
  const FT_BBox& box = face->bbox;
  descriptor.PutRect(N::FontBBox, measures.Rounded(static_cast<double>(box.xMin)),
                     measures.Rounded(static_cast<double>(box.yMin)), measures.Rounded(static_cast<double>(box.xMax)),
                     measures.Rounded(static_cast<double>(box.yMax)));
  PS_FontInfoRec info{};
  descriptor.PutNumber(N::ItalicAngle, FT_Get_PS_Font_Info(face, &info) ? 0 : static_cast<double>(info.italic_angle));
  uint32_t flags = e_symbolic;
  if (FT_IS_FIXED_WIDTH(face)) flags |= e_fixed_pitch;
  if (face->style_flags & FT_STYLE_FLAG_ITALIC) flags |= e_italic;
  descriptor.PutNumber(N::Flags, flags);
  const FT_Glyph_Metrics* x = measures.Load('X');
  descriptor.PutNumber(N::CapHeight, x ? measures.Rounded(static_cast<double>(x->height)) : ascent);
  const FT_Glyph_Metrics* l = measures.Load('l');
  descriptor.PutNumber(N::StemV, l ? measures.Rounded(static_cast<double>(l->width)) : 0);
}

void Embed(SDF::SDFDoc& doc, const FontProgram& program, bool is_cff, bool is_sfnt, SDF::Obj& descriptor) {
  const auto add = [&](const FontProgram::Bytes& bytes, SDF::N key) {
    SDF::Obj* stream =
        doc.CreateIndirectStream(bytes.data(), bytes.size(), std::make_unique<Filters::FlateEncode>(nullptr));
    descriptor.Put(key, stream);
    return stream;
  };
  if (is_cff) {
    add(program.GetBytes(), N::FontFile3)->PutName(N::Subtype, is_sfnt ? "OpenType" : "Type1C");
    return;
  }
  const auto parts = Fnt::ReadType1File(StringRef(program.GetBytes().data(), program.GetBytes().size()));
  SDF::Obj* stream = add(parts.bytes, N::FontFile);
  stream->PutNumber(N::Length1, parts.lengths[0]);
  stream->PutNumber(N::Length2, parts.lengths[1]);
  stream->PutNumber(N::Length3, parts.lengths[2]);
}

}  // namespace

// The document keeps a font under its file and flags: asked again, it gives the same.
Font Font::CreateType1Font(SDF::SDFDoc& doc, const UString& path, bool embed) {
  const FontProgram program(ReadFile(path));
  return program.WithFace([&](FT_Face face) {
    const std::string name = GetPostScriptName(face);
    const std::string key = name + "_" + path.ConvertToUtf8() + (embed ? "_embedded" : "");
    if (SDF::Obj* known = doc.GetImpl().GetFontFromTable(key); known && !known->IsFree()) return Font(known);

    QOX_REQUIRE(Fnt::SelectBuiltInCharmap(face), "Failed to select font charmap.");
    SDF::Obj* font = doc.CreateIndirectDict();
    font->PutName(N::Type, N::Font);
    font->PutName(N::Subtype, N::Type1);
    font->PutName(N::BaseFont, name);
    SDF::Obj* descriptor = doc.CreateIndirectDict();
    font->Put(N::FontDescriptor, descriptor);
    const Measures measures(face, program.GetUnitsPerEm());
    FillDescriptor(face, measures, name, *descriptor);
    FillWidths(measures, *font, *descriptor);
    if (embed) {
      font->PutArray("_Subst");
      Embed(doc, program, StringRef(FT_Get_Font_Format(face)) == "CFF", FT_IS_SFNT(face), *descriptor);
    }
    doc.GetImpl().PutFontInTable(key, *font);
    return Font(font);
  });
}

}  // namespace qox::PDF
