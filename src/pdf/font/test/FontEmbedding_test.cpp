/*
 * Checks that a font survives embedding: its text, widths and outlines are taken before and after,
 * and compared. The main test makes fonts in several ways, marks one code as used, saves the
 * document to memory and reads the font back from there. The later tests rebuild composite fonts
 * directly with CreateCIDFontProgram(), which must keep the bytes of the codes valid. Font files
 * that are absent are passed over.
 */
#include "pdf/font/FontEmbedding.h"

#include <gtest/gtest.h>

#include <fstream>

#include "graphics/font/CFFFontBuilder.h"
#include "io/streams/ExtBufInputFilter.h"
#include "pdf/font/CMapText.h"
#include "pdf/font/FontCreation.h"
#include "pdf/font/FontFromMemory.h"
#include "pdf/font/FontSubst.h"
#include "pdf/font/ShapedText.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"

namespace qox::PDF::Fnt {
namespace {

// Tests run with those of these files that exist. The relative path depends on the folder in which
// the tests are started.
constexpr const char* kTrueType = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
// A box for U+00C4: glyph 1, whose CID is 130
constexpr const char* kCIDKeyed = "src/pdf/font/test/cid-keyed.otf";
constexpr const char* kOpenType = "/usr/share/fonts/opentype/urw-base35/NimbusSans-Regular.otf";
constexpr const char* kType1 = "/usr/share/fonts/type1/urw-base35/C059-Roman.t1";

std::u16string TextOf(const Font& font, uint32_t code) {
  char16_t units[8];
  int32_t count = 0;
  return font.MapToUnicode(code, units, count) ? std::u16string(units, count) : u"?";
}

// Tries the codes one by one from 1, as fonts map text only from code to character. The result is
// 65536 when no code has the character, so callers that need one must check.
uint32_t FindCode(const Font& font, char16_t character) {
  uint32_t code = 1;
  while (code < 65536 && TextOf(font, code) != std::u16string(1, character)) ++code;
  return code;
}

// The tag is computed from the codes and not drawn at random, so the same subset has the same name
// in each run. No codes give six times the letter A.
TEST(FontEmbedding, TagsTellTheCodes) {
  EXPECT_EQ(MakeSubsetTag({}), "AAAAAA+");
  EXPECT_EQ(MakeSubsetTag({{0x41, 1}}), "YDCVTR+");
}

// A font keeps its look when it is saved, whatever it is made from: whole, or with the glyphs in use.
TEST(FontEmbedding, SavedFontsHaveTheSameGlyphsTextAndWidths) {
  using Make = Font (*)(SDF::Document&, const char*, bool);
  const Make simple = [](SDF::Document& doc, const char* path, bool subset) {
    return Font::CreateTrueTypeFont(doc, UString(StringRef(path)), true, subset);
  };
  const Make unicode = [](SDF::Document& doc, const char* path, bool subset) {
    return Font::CreateCIDTrueTypeFont(doc, UString(StringRef(path)), true, subset);
  };
  const Make glyphs = [](SDF::Document& doc, const char* path, bool subset) {
    return Font::CreateCIDTrueTypeFont(doc, UString(StringRef(path)), true, subset, Font::e_glyph_codes);
  };
  // This one has a name only and takes no file, so the path does not matter.
  const Make described = [](SDF::Document& doc, const char*, bool) { return CreateSubstFont(doc, "Arial", nullptr); };
  // The file data is kept between calls, so that a second call passes the same object. The test
  // below expects the same font dictionary for it.
  const Make growing = [](SDF::Document& doc, const char* path, bool) {
    static std::map<std::string, std::shared_ptr<const FT::FontData>> files;
    std::shared_ptr<const FT::FontData>& file = files[path];
    const FontProgram::Bytes bytes = ReadFontFile(UString(StringRef(path)));
    if (!file) file = std::make_shared<const FT::FontData>(std::vector<unsigned char>(bytes.begin(), bytes.end()));
    const Font font = CreateGrowingFont(doc, file, 0);
    AddGlyph(font, FindCode(font, 0xC4), u"\u00C4");
    // A new Font is made from the dictionary after the glyph was added, so that it reads the
    // completed state.
    return Font(font.GetSDFObj());
  };
  for (const char* path : {kTrueType, kOpenType, kCIDKeyed, kType1}) {
    if (!std::ifstream(path)) continue;
    // The last two ways ignore the subset flag. They run with both values all the same, and must
    // come out as subsets when it is set.
    for (const Make make : {simple, unicode, glyphs, growing, described}) {
      for (const bool subset : {false, true}) {
        const auto doc = MakeRef<SDF::Document>();
        Font font = make(*doc, path, subset);
        const uint32_t code = FindCode(font, 0xC4);
        // FindCode() gives 65536 for a character that is not there, and the checks below would
        // then compare nothing of use.
        ASSERT_LT(code, 65536u);
        const double width = font.GetWidth(code);
        GlyphOutline before, after;
        ASSERT_TRUE(font.GetGlyphPath(code, before));
        // Asking again for the same font must give the dictionary that the document already has,
        // not a second copy.
        EXPECT_EQ(make(*doc, path, subset).GetSDFObj(), font.GetSDFObj());
        SDF::Obj* dictionary = font.GetSDFObj();
        // Marks the code as if a page had shown it, with one byte for simple fonts and two for
        // composite ones. A subset is made from these marks.
        AddUsedCode(*dictionary, code, font.IsSimple() ? 1 : 2);
        // Object 0 takes the part of the trailer here. The font hangs on the root so that it can
        // be found again in the saved file.
        doc->GetObj(0)->Put("Root", doc->CreateIndirectDict());
        doc->GetRoot()->Put("Font", dictionary);
        const auto file = SDF::SaveToBuffer(*doc, 0, "%PDF-1.7");

        const auto saved =
            MakeRef<SDF::Document>(std::make_unique<Filters::ExtBufInputFilter>(file.data(), file.size()));
        const Font read(saved->GetRoot()->FindObj("Font"));
        EXPECT_TRUE(read.IsEmbedded());
        EXPECT_TRUE(!subset || read.IsSubsetted());
        EXPECT_EQ(TextOf(read, code), u"\u00C4");
        EXPECT_NEAR(read.GetWidth(code), width, 0.01);
        ASSERT_TRUE(read.GetGlyphPath(code, after));
        // The number of path steps is compared, not their coordinates.
        EXPECT_EQ(after.codes.size(), before.codes.size());
        // The limit would be broken by a large font that was embedded whole in spite of the flag.
        EXPECT_TRUE(!subset || file.size() < 40000u);
      }
    }
  }
}

TEST(FontEmbedding, TextIsShapedWithGlyphCodes) {
  for (const char* path : {kTrueType, kOpenType, kCIDKeyed}) {
    if (!std::ifstream(path)) continue;
    const auto doc = MakeRef<SDF::Document>();
    const Font font = Font::CreateCIDTrueTypeFont(*doc, UString(StringRef(path)), true, false, Font::e_glyph_codes);
    const auto text = ShapedText::Create(font, UString(u"\u00C4"));
    EXPECT_EQ(text->GetShapingStatus(), ShapedText::e_FullShaping) << path;
    // The letter has its own glyph in these fonts, so shaping must not take it apart into a base
    // and an accent.
    EXPECT_EQ(text->GetNumGlyphs(), 1u);
  }
}

// Pages keep the bytes of their text, so the new font must read them as the old one did.
TEST(FontEmbedding, FontsMayShareTheirDescendant) {
  if (!std::ifstream(kTrueType)) GTEST_SKIP();
  const auto doc = MakeRef<SDF::Document>();
  SDF::Obj* const first = Font::CreateCIDTrueTypeFont(*doc, UString(StringRef(kTrueType)), true, false).GetSDFObj();
  // The copy is a second font dictionary over the same descendant. Rebuilding one font must leave
  // the other intact.
  SDF::Obj* const fonts[] = {first, doc->AddObj(first->GetDirect()->Clone())};
  SDF::Obj& root = *doc->GetObj(0)->Put("Root", doc->CreateIndirectDict()).Value();
  root.Put("A", fonts[0]);
  root.Put("B", fonts[1]);
  const uint32_t code = FindCode(Font(fonts[0]), u'A');
  const Font second(fonts[1]);
  // The width is taken before either font is rebuilt, and is what both must have afterwards.
  const double width = second.GetWidth(code);
  for (SDF::Obj* const font : fonts) {
    // The place is noted first, because the new font is looked up there and not through the old
    // pointer.
    SDF::Indirect* const place = font->GetIndirect();
    if (font == fonts[1]) {
      // The first font has been rebuilt by now, and the second must still reach the descendant
      // they shared.
      ASSERT_TRUE(second.GetDescendant());
    }
    CFFFontBuilder builder;
    CreateCIDFontProgram(*doc, *font, {{code, 2}}, builder, {});
    EXPECT_NEAR(Font(place).GetWidth(code), width, 1);
  }
}

TEST(FontEmbedding, CodesKeepTheirBytes) {
  if (!std::ifstream(kTrueType)) GTEST_SKIP();
  struct Code {
    uint32_t value;
    uint8_t length;
  };
  // The same value can have different lengths, and the bytes count: 0x41 with length 4 is 00 00 00
  // 41. The rebuilt font must read exactly these bytes, as pages keep them.
  const Code codes[] = {{0xE38182, 3}, {0xF09F9880, 4}, {0x1F600, 4}, {0x41, 4}, {0xD83DDE00, 4}, {0x81308130, 4}};
  for (const auto& [value, length] : codes) {
    const auto doc = MakeRef<SDF::Document>();
    SDF::Obj* const dictionary =
        Font::CreateCIDTrueTypeFont(*doc, UString(StringRef(kTrueType)), true, false, Font::e_glyph_codes).GetSDFObj();
    const std::string code = Hex(value, 2 * length), in_brackets = '<' + code + "> ";
    // The code space holds this one code, which leads to CID 36. With glyph codes that is the
    // letter A in this font file, as the check of the text below expects.
    const std::string program = "1 begincodespacerange " + in_brackets + in_brackets +
                                "endcodespacerange 1 begincidchar " + in_brackets + "36 endcidchar endcmap";
    dictionary->Put("Encoding", doc->CreateIndirectStream(program.data(), program.size(), nullptr));
    // Without this entry the text has to come from the font program.
    dictionary->Erase("ToUnicode");
    // What the document has kept of the font goes, so that the next line reads the changed
    // dictionary.
    doc->resources.Clear();
    const Font font(dictionary);
    std::string bytes;
    // The highest byte comes first: 0xE38182 with length 3 gives E3, 81, 82.
    for (int i = length; i-- > 0;) bytes += static_cast<char>(value >> 8 * i);
    uint32_t number, cid;
    // The number can differ from the value that was written, as for a surrogate pair, so the steps
    // below go on with the number.
    ASSERT_EQ(font.MapToCID(bytes, number, cid), length) << code;
    GlyphOutline before, after;
    ASSERT_TRUE(font.GetGlyphPath(number, before)) << code;

    CFFFontBuilder builder;
    // The object number is noted before the call, since the new font is read from that place
    // afterwards.
    const uint32_t place = dictionary->GetObjNum();
    CreateCIDFontProgram(*doc, *dictionary, {{number, length}}, builder);
    const Font made(doc->GetObj(place));
    uint32_t new_number;
    EXPECT_EQ(made.MapToCID(bytes, new_number, cid), length) << code;
    EXPECT_EQ(new_number, number) << code;
    EXPECT_EQ(TextOf(made, new_number), u"A") << code;
    EXPECT_TRUE(made.GetGlyphPath(new_number, after) && after.codes.size() == before.codes.size()) << code;
  }
}

}  // namespace
}  // namespace qox::PDF::Fnt
