// New fonts from Type 1 and CFF font files.
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_FONT_FORMATS_H
#include FT_TYPE1_TABLES_H

#include <array>
#include <string>

#include "base/core/Exception.h"
#include "io/codecs/Codecs.h"
#include "pdf/font/FontCreation.h"
#include "pdf/font/FontEmbedding.h"
#include "pdf/font/Type1File.h"
#include "pdf/font/Type1Font.h"
#include "pdf/font/UnfinishedFonts.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

using Fnt::FontProgram;
using SDF::N;

// Stores the bytes of the program in a compressed stream and enters it in the descriptor. CFF goes
// in whole under FontFile3, where the subtype tells a font in an sfnt wrapper from bare CFF. Type
// 1 goes under FontFile and needs the lengths of its three parts, which ReadType1File() finds.
void Embed(SDF::Document& doc, const FontProgram& program, bool is_cff, bool is_sfnt, SDF::Obj& descriptor) {
  const auto add = [&](std::span<const unsigned char> bytes, SDF::N key) {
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
Font Font::CreateType1Font(SDF::Document& doc, const UString& path, bool embed) {
  const FontProgram program = Fnt::OpenFontFile(Fnt::ReadFontFile(path));
  return program.WithFace([&](FT_Face face) {
    const std::string name = Fnt::GetFontName(face);
    // The key holds name, path and flag, so the embedded and the plain font of one file are kept
    // apart.
    const std::string key = name + "_" + path.ConvertToUtf8() + (embed ? "_embedded" : "");
    // An object that the document has freed since is not given out again; a new font is made
    // instead.
    if (SDF::Obj* known = doc.Part<UnfinishedFonts>().Find(key); known && !known->IsFree()) return Font(known);

    // FT_Get_Char_Index() below goes by the selected map. A failure here comes before any object
    // is made in the document.
    QOX_REQUIRE(Fnt::SelectBuiltInCharmap(face), "Failed to select font charmap.");
    SDF::Obj* font = doc.CreateIndirectDict();
    font->PutName(N::Type, N::Font);
    font->PutName(N::Subtype, N::Type1);
    font->PutName(N::BaseFont, name);
    SDF::Obj* descriptor = doc.CreateIndirectDict();
    font->Put(N::FontDescriptor, descriptor);
    Fnt::FillFontDescriptor(face, *descriptor);
    PS_FontInfoRec info{};
    // FreeType returns 0 for success. Without this information the descriptor stays as
    // FillFontDescriptor() left it.
    if (!FT_Get_PS_Font_Info(face, &info))
      descriptor->PutNumber(N::ItalicAngle, static_cast<double>(info.italic_angle));
    std::array<uint32_t, 256> glyphs;
    // Codes that the map lacks get glyph 0.
    for (uint32_t code = 0; code < glyphs.size(); ++code) glyphs[code] = FT_Get_Char_Index(face, code);
    Fnt::FillWidths(face, glyphs, *font, *descriptor);
    if (embed) {
      Fnt::MarkForSubset(*font);
      Embed(doc, program, StringRef(FT_Get_Font_Format(face)) == "CFF", FT_IS_SFNT(face), *descriptor);
    }
    // The font is entered once it is complete, so a failure on the way leaves no half-made font to
    // be found under the key.
    doc.Part<UnfinishedFonts>().Put(key, *font);
    return Font(font);
  });
}

}  // namespace qox::PDF
