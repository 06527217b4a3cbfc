/*
 * Checks where the standard fonts and CMaps come from: the file built into the library, or one a
 * client sets with Lumosa::SetResourceData. That choice outlives a test, so the tests that set a
 * file end by passing an empty span, which brings the built-in file back.
 */
#include "pdf/font/LumosaResources.h"

#include <gtest/gtest.h>

#include "base/core/BuiltinData.h"
#include "base/core/Exception.h"
#include "io/codecs/test/Run.h"
#include "io/streams/test/TempFolder.h"
#include "pdf/font/GlyphNames.h"
#include "pdf/font/StandardFonts.h"
#include "sdf/doc/Document.h"

namespace qox::PDF::Resource {
namespace {

// Decodes the stream, so that programs compare equal however they are compressed.
std::string Program(const char* font) {
  return Filters::ReadAll(*GetFontDict(font)->FindObjWithPath("FontDescriptor/FontFile")->GetDecodedStream());
}

// The span only points into the text, which has to outlive it.
std::span<const unsigned char> Bytes(const std::string& text) {
  return {reinterpret_cast<const unsigned char*>(text.data()), text.size()};
}

TEST(LumosaResources, TheBuiltInFileHasFontsAndCMaps) {
  EXPECT_TRUE(Program("Times-Roman").starts_with("%!PS-AdobeFont"));
  EXPECT_NE(Filters::ReadAll(*GetCMapStream("UniJIS-UTF16-V")).find("begincmap"), std::string::npos);
  EXPECT_EQ(GetCMapStream("Klingon-H"), nullptr);
  EXPECT_THROW(GetFontDict("Comic"), Common::Exception);
}

TEST(LumosaResources, AClientsFileTakesItsPlace) {
  Filters::TempFolder folder;
  const auto built_in = BuiltinResourceFile();
  folder.File("built_in", std::string(built_in.begin(), built_in.end()));
  // Runs qpdf, which must be installed, on files in the folder. Each call overwrites the same
  // output, so the contents are returned as a copy.
  const auto make = [&](const std::string& arguments) {
    EXPECT_EQ(folder.Run("qpdf " + arguments + " made"), "");
    return folder.Contents("made");
  };
  const std::string program = Program("Courier");

  // An encrypted one, whose fonts are not compressed.
  const std::string own = make("built_in --stream-data=uncompress --encrypt '' owner 256 --");
  Lumosa::SetResourceData(Bytes(own));
  const SDF::Obj* stored = GetFontDict("Courier")->FindObjWithPath("FontDescriptor/FontFile");
  // The file came with plain streams, yet the stored program is compressed and shorter than its
  // decoded text: it is packed when it is taken in.
  EXPECT_TRUE(stored->FindObj("Filter")->IsName("FlateDecode"));
  EXPECT_LT(stored->GetRawStreamLength(), program.size());
  EXPECT_EQ(Program("Courier"), program);
  EXPECT_NE(Filters::ReadAll(*GetCMapStream("H")).find("begincmap"), std::string::npos);

  const SDF::Obj* font = GetFontDict("Courier");
  // Three files that must be refused: no PDF, a PDF without the fonts, and one that needs a user
  // password. After each refusal the same font object is still served, so a failed call changes
  // nothing.
  const std::string no_pdf = "garbage", no_fonts = make("--empty --pages built_in 1 --"),
                    locked = make("built_in --encrypt user owner 256 --");
  for (const std::string& wrong : {no_pdf, no_fonts, locked}) {
    EXPECT_THROW(Lumosa::SetResourceData(Bytes(wrong)), Common::Exception);
    EXPECT_EQ(GetFontDict("Courier"), font);
  }
  Lumosa::SetResourceData({});
  EXPECT_EQ(Program("Courier"), program);
}

// The glyphs that were drawn when the library was built, and those of the programs, which a client's file has
TEST(LumosaResources, GlyphsAreTheSameWithAndWithoutPrograms) {
  const auto read = [] {
    std::vector<GlyphOutline> all;
    for (int font = 0; font < 14; ++font) {
      EXPECT_EQ(Fnt::GetBase14UnitsPerEm(font), 1000u);
      for (const auto encoding : {Fnt::GetBuiltInEncoding(font), Fnt::BaseEncoding::WinAnsi}) {
        for (const char* const name : Fnt::GetEncodingTable(encoding)) {
          if (!name) continue;
          // An outline is added even for a name the font lacks, so both passes give lists that
          // match place by place.
          all.emplace_back();
          // The space succeeds in every font, though it may not be listed as a glyph.
          EXPECT_EQ(Fnt::GetBase14GlyphPath(font, name, 400, true, all.back()),
                    StringRef(name) == "space" || Fnt::Base14HasGlyph(name, font));
        }
      }
    }
    return all;
  };
  const std::vector<GlyphOutline> drawn = read();
  Lumosa::SetResourceData(BuiltinResourceFile());
  const std::vector<GlyphOutline> loaded = read();
  Lumosa::SetResourceData({});
  ASSERT_EQ(drawn.size(), loaded.size());
  for (size_t i = 0; i < drawn.size(); ++i) {
    ASSERT_EQ(drawn[i].codes, loaded[i].codes);
    ASSERT_EQ(drawn[i].points, loaded[i].points);
  }
}

}  // namespace
}  // namespace qox::PDF::Resource
