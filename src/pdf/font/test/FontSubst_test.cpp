/*
 * Tests which font stands in for one that is not embedded, and how it draws, measures and shapes
 * text. Most tests write a font dictionary as text, make a Font of it and look at the request, the
 * outline or the width that follows from it. Results depend on the fonts of the machine, so tests
 * ask first what is installed and skip or relax their checks. Registered files and the server
 * location outlast a single font, so the tests that set them also undo them.
 */
#include "pdf/font/FontSubst.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "graphics/font/FreeTypeLibrary.h"
#include "graphics/font/InstalledFonts.h"
#include "graphics/font/WebFontProvider.h"
#include "io/streams/test/TempFolder.h"
#include "pdf/font/ShapedText.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF::Fnt {
namespace {

using FontSupport::FontFaceInfo;

struct FontSubstTest : testing::Test, TextObjects {
  // Asks for any installed font that covers the whole text, whatever its name or style.
  static bool HasFontFor(const char* text) {
    FontFaceInfo wanted;
    wanted.coverage.AddText(text);
    return FontSupport::FindInstalledFont(wanted);
  }
  // The carrier is the part of a font that has the glyphs, so composite and simple fonts can be
  // asked in the same way.
  static const FontSubst& GetSubst(const Font& font) { return font.GetImpl().GetCarrier().GetInstalledSubst(); }
};

TEST_F(FontSubstTest, AFontIsDescribedByItsNameAndFlags) {
  namespace FS = FontSupport;
  // The subset tag is dropped and joined words are split, and style words leave the family name.
  // In the flags of a descriptor, 64 means italic and 262144 bold. A weight of 700 has code 6, and
  // 0 means that nothing told the weight.
  const struct {
    const char *name, *descriptor, *family;
    uint32_t style, weight;
  } cases[] = {
      {"/ABCDEF+Consolas-Bold", "", "Consolas", FS::e_monospace, 6},
      {"/SourceCodePro", "", "Source Code Pro", FS::e_monospace, 0},
      {"/Cambria", "/Flags 64", "Cambria", FS::e_serif | FS::e_italic, 0},
      {"/X", "/FontFamily (Gill Sans) /FontWeight 700", "Gill Sans", 0, 6},
      {"/X", "/FontName /Georgia /Flags 262144", "Georgia", FS::e_serif, 6},
  };
  for (const auto& c : cases) {
    const Font font(
        Make(std::string("<</Subtype /TrueType /BaseFont ") + c.name + " /FontDescriptor <<" + c.descriptor + ">>>>"));
    const FontFaceInfo request = GetSubstRequest(font.GetImpl());
    EXPECT_EQ(request.family, c.family);
    // The style flags also hold the weight, which is masked out here and compared by itself in the
    // next line.
    EXPECT_EQ(request.style_flags & ~FS::e_weight_mask, c.style) << c.name;
    EXPECT_EQ(request.WeightCode(), c.weight) << c.name;
  }
}

TEST_F(FontSubstTest, AFontByDescriptionKeepsWhatItWasMadeFor) {
  const std::u16string text = u"Ж";
  const Font font = CreateSubstFont(*doc, "Arial-Bold", &text);
  // Name and text together tell fonts apart: the same pair gives the same dictionary, and leaving
  // out the text gives another.
  EXPECT_EQ(CreateSubstFont(*doc, "Arial-Bold", &text).GetSDFObj(), font.GetSDFObj());
  EXPECT_NE(CreateSubstFont(*doc, "Arial-Bold", nullptr).GetSDFObj(), font.GetSDFObj());
  const FontFaceInfo request = GetSubstRequest(font.GetImpl().GetCarrier());
  EXPECT_EQ(request.GetDisplayName(), "Arial Bold");
  EXPECT_TRUE(request.coverage.CoversText("Ж"));
  uint32_t code, cid;
  // Codes of these fonts are UTF-16, so a surrogate pair is one code of four bytes: D83D DE00 is
  // read as 0x1F600.
  EXPECT_EQ(font.MapToCID(StringRef("\xD8\x3D\xDE\x00", 4), code, cid), 4);
  EXPECT_EQ(code, 0x1F600u);
  // This is the width of A in the bold standard font, not in the regular one, where it is 667.
  EXPECT_EQ(font.GetWidth('A'), 722);

  // A font can also be the model for another one. The subset tag goes, and the serifs are known
  // from the name alone, as the flags say only that the font is symbolic.
  const Font tex(Make("<</Subtype /Type1 /BaseFont /ABCDEF+CMR10 /FontDescriptor <</Flags 4>> >>"));
  const Font like_tex = CreateSubstFont(*doc, tex, &text);
  EXPECT_EQ(like_tex.GetName(), "CMR10");
  EXPECT_TRUE(GetSubstRequest(like_tex.GetImpl()).style_flags & FontSupport::e_serif);

  // The family is unknown, but the word Mono is enough for letters of one width.
  const Font one_width = CreateSubstFont(*doc, "Unheard Mono", nullptr);
  EXPECT_EQ(one_width.GetWidth('i'), one_width.GetWidth('W'));

  // The code is in Unicode's private use area. The same character must be found by code here and
  // by the glyph name uniED61 in the simple font below.
  const Font symbol = CreateSubstFont(*doc, "Symbol", nullptr);
  EXPECT_EQ(symbol.GetWidth(0xED61), 631);  // alpha
  GlyphOutline outline;
  EXPECT_TRUE(symbol.GetGlyphPath(0xED61, outline));
  const Font simple(Make("<</Subtype /Type1 /BaseFont /Symbol /Encoding <</Differences [65 /uniED61]>>>>"));
  EXPECT_TRUE(simple.GetGlyphPath(65, outline));
}

TEST_F(FontSubstTest, TextOfFontsThatAreNotEmbeddedIsDrawn) {
  if (!HasFontFor("日本Ж")) GTEST_SKIP() << "no font for this text is installed";
  // The codes are Shift-JIS: 0x93FA, which is drawn below, is the first character of the text
  // asked for above.
  const Font japanese(
      Make("<</Subtype /Type0 /BaseFont /Ryumin-Light /Encoding /90ms-RKSJ-H /DescendantFonts [<</Subtype /CIDFontType0"
           " /FontDescriptor <<>> /CIDSystemInfo <</Registry (Adobe) /Ordering (Japan1)>>>>]>>"));
  // Both codes show the same Cyrillic letter. They differ in width only: 65 has 300 and 66 has 0.
  const Font cyrillic(
      Make("<</Subtype /TrueType /BaseFont /Arial /FirstChar 65 /Widths [300 0] /Encoding <</Differences [65 /afii10024"
           " /afii10024]>>>>"));
  GlyphOutline outline;
  EXPECT_TRUE(japanese.GetGlyphPath(0x93FA, outline));
  ASSERT_TRUE(cyrillic.GetGlyphPath(65, outline));
  // Finds the right edge of the outline. Its points are x and y in turn, so every second number is
  // an x.
  const auto right = [&] {
    double most = 0;
    for (size_t i = 0; i < outline.points.size(); i += 2) most = std::max(most, outline.points[i]);
    return most;
  };
  // The letter is made to fit the 300 that the dictionary gives it, with 10 units to spare for the
  // edge.
  EXPECT_LE(right(), 310);  // squeezed
  ASSERT_TRUE(cyrillic.GetGlyphPath(66, outline));
  EXPECT_GT(right(), 500);  // a width of nothing is none to squeeze to
}

// Codes that stand for glyphs of a font that isn't there
TEST_F(FontSubstTest, GlyphsWithoutTextAreFoundByTheirNumbers) {
  const auto make = [&](const std::string& name) {
    return Font(Make("<</Subtype /Type0 /BaseFont /" + name + " /Encoding /Identity-H /DescendantFonts [<</Subtype" +
                     " /CIDFontType2 /BaseFont /" + name + " /FontDescriptor <</FontName /" + name + ">>>>]>>"));
  };
  // A glyph that can't be drawn gives no points, so the result can be compared without asking for
  // success.
  const auto draw = [](const Font& font, uint32_t code) {
    GlyphOutline outline;
    font.GetGlyphPath(code, outline);
    return outline.points;
  };
  const Font arial = make("ArialMT"), helvetica = Font::Create(*doc, Font::e_helvetica);
  // With the wanted font itself installed, the outlines would be its own and not those of the
  // standard font.
  if (!GetSubst(arial).HasWantedFont()) {
    // Glyph numbers of a well-known font lead to characters even when its file isn't there: 36 is
    // the letter A. The cast below is needed because char may be signed, and '\xC4' would become a
    // huge code.
    for (const auto& [glyph, code] : {std::pair(36, 'A'), {98, '\xC4'}, {228, '\x8E'}})
      EXPECT_EQ(draw(arial, glyph), draw(helvetica, static_cast<unsigned char>(code))) << glyph;
  }
  // For an unknown font, number 36 tells nothing, so it must draw nothing and not a wrong letter.
  EXPECT_TRUE(draw(make("Unheard"), 36).empty());

  const Font installed = make("DejaVuSansMono");
  if (!GetSubst(installed).HasWantedFont()) GTEST_SKIP() << "the font isn't installed";
  const auto face = GetSubst(installed).GetFirstFace();
  // With the font at hand, the number is used as it is: drawing by glyph number and by character
  // must give the same outline.
  EXPECT_EQ(draw(installed, face->GetGlyphIndex('A')), GetSubst(installed).GetGlyph({'A'})->outline.points);
}

TEST_F(FontSubstTest, FontFilesOfTheUserGoFirst) {
  const FontSupport::InstalledFont* installed =
      FontSupport::FindInstalledFont(FontFaceInfo::FromName("DejaVuSansMono"));
  if (!installed) GTEST_SKIP() << "no font is installed";
  // A file that can't be read is refused and leaves no entry behind.
  EXPECT_FALSE(RegisterSubstFontFile("Arial", "/no/such/file"));
  EXPECT_TRUE(FindRegisteredSubstFont("Arial").path.empty());
  ASSERT_TRUE(RegisterSubstFontFile("Arial", installed->file));
  // A file registered for a family also serves its bold name, and it answers to the family name in
  // the file itself.
  for (const char* name : {"Arial", "Arial,Bold", "DejaVuSansMono-Oblique"})
    EXPECT_EQ(FindRegisteredSubstFont(name).path, installed->file) << name;
  GlyphOutline own, standard;
  const char* font = "<</Type /Font /Subtype /Type1 /BaseFont /Arial>>";
  EXPECT_TRUE(Font(Make(font)).GetGlyphPath('A', own));
  // The registrations are not bound to a document. Without this line the second font, and later
  // tests, would still draw with the file.
  ForgetRegisteredSubstFonts();
  EXPECT_TRUE(Font(Make(font)).GetGlyphPath('A', standard));
  EXPECT_NE(own.points, standard.points);
}

TEST_F(FontSubstTest, FontsOfAServerDrawTextOfTheirNames) {
  const FontSupport::InstalledFont* mono = FontSupport::FindInstalledFont(FontFaceInfo::FromName("DejaVuSansMono"));
  if (!mono) GTEST_SKIP() << "no font is installed";
  const Filters::TempFolder folder;
  // The copy gets a name that only the list of the server leads to, so the font can't be found as
  // an installed one by that name.
  std::filesystem::copy(mono->file, folder.Path("House.ttf").ConvertToUtf8());
  folder.File("fonts.json", R"({"versionMajor": 2, "matchPatterns": [
    {"type": "String", "match": "Housefont", "target": "a"}, {"type": "All", "target": "a"}],
    "fontList": [{"id": "a", "coverage": "U+20-17F", "ext": ["ttf"], "variants": {"500": "House"}}]})");
  // The location is read when a provider is made, so the library must drop its old one after each
  // change.
  FontSupport::WebFontProvider::SetDefaultLocation(FontSupport::URLOfFolder(folder.Path("").ConvertToUtf8()));
  FT::GetFontLibrary()->ResetWebFontProvider();
  const auto get_width = [&](const char* name) {
    return Font(Make("<</Type /Font /Subtype /Type1 /BaseFont /" + std::string(name) + ">>")).GetWidth('i');
  };
  // 602 is the width of each letter in the copied font, which shows that the server's font was
  // used.
  EXPECT_NEAR(get_width("Housefont"), 602, 1);
  // The pattern for all names must not pass for a match of this name. Its width is the 222 of the
  // standard font.
  EXPECT_EQ(get_width("Otherfont"), 222);
  // Puts the defaults back for the tests that follow.
  FontSupport::WebFontProvider::SetDefaultLocation("");
  FT::GetFontLibrary()->ResetWebFontProvider();
}

TEST_F(FontSubstTest, FontsOfPicturesShowNoLetters) {
  GlyphOutline picture, expected;
  const Font dingbats(Make("<</Type /Font /Subtype /Type1 /BaseFont /ZapfDingbats>>"));
  constexpr int kCheckMark = '3', kOneInCircle = 0xAC;
  // The same picture has different codes in different fonts, so each name needs its own table: the
  // check mark is 0xFC in one and the digit 3 in another. In a PDF name, #20 is a space, so the
  // last two cases are spellings of one font.
  for (const auto& [name, code, dingbat] : {std::tuple("Wingdings-Regular", 0xFC, kCheckMark),
                                            {"MonotypeSorts", '3', kCheckMark},
                                            {"Wingdings2", 'j', kOneInCircle},
                                            {"Wingdings#202", 'j', kOneInCircle}}) {
    const Font font(Make("<</Type /Font /Subtype /TrueType /BaseFont /" + std::string(name) + ">>"));
    ASSERT_TRUE(dingbats.GetGlyphPath(dingbat, expected));
    ASSERT_TRUE(font.GetGlyphPath(code, picture)) << name;
    EXPECT_EQ(picture.points, expected.points) << name;
    // Pictures are wide. The width must fit the picture and not the letter with the same code,
    // such as a narrow j.
    EXPECT_GT(font.GetWidth(code), 700) << name;
  }
  // The name in the descriptor tells nothing here, so the base name has to be enough.
  const Font wingdings(
      Make("<</Type /Font /Subtype /TrueType /BaseFont /Wingdings /FontDescriptor <</FontName /x>>>>"));
  // These pictures are not taken from the standard font, so the check holds only where an
  // installed font has the character.
  EXPECT_TRUE(!HasFontFor("♋") || wingdings.GetGlyphPath('a', picture));
  EXPECT_TRUE(!HasFontFor("□") || wingdings.GetGlyphPath(0xA8, picture));  // an empty box to tick
}

// There is no descriptor and so no flags. Both kinds of font must know the serifs from the name.
TEST_F(FontSubstTest, TheNameAloneTellsTheKind) {
  for (const char* type : {"TrueType", "Type1"}) {
    const Font font(Make("<</Type /Font /BaseFont /Georgia /Subtype /" + std::string(type) + ">>"));
    EXPECT_TRUE(font.IsSerif()) << type;
  }
}

TEST_F(FontSubstTest, FontsWithoutWidthsHaveThoseOfTheFontThatDraws) {
  for (const char* type : {"TrueType", "Type1"}) {
    const Font font(Make("<</Type /Font /BaseFont /DejaVuSansMono /Subtype /" + std::string(type) + ">>"));
    if (!GetSubst(font).HasWantedFont()) GTEST_SKIP() << "the font isn't installed";
    // The dictionary has no widths, and a standard font in its place would give a much narrower i.
    EXPECT_NEAR(font.GetWidth('i'), 602, 1) << type;
  }
}

TEST_F(FontSubstTest, VerticalTextTurnsWhatLiesOnItsSide) {
  if (!HasFontFor("日本ー。々참")) GTEST_SKIP() << "no font for this text is installed";
  // The name asks for a Japanese font, and the second argument tells whether the text runs
  // horizontally.
  const FontFaceInfo request = FontFaceInfo::FromName("MS-Gothic");
  const FontSubst horizontal(request, true), vertical(request, false);
  // Ideographs and Hangul stand upright in both directions. The full stop, the long vowel mark and
  // Latin letters must change, but the test does not check in which way.
  for (const auto& [character, changes] :
       {std::pair(u'日', false), {u'々', false}, {u'참', false}, {u'。', true}, {u'ー', true}, {u'A', true}}) {
    const auto *a = horizontal.GetGlyph({character}), *b = vertical.GetGlyph({character});
    ASSERT_TRUE(a && b);
    EXPECT_EQ(a->outline.points != b->outline.points, changes) << static_cast<int>(character);
  }
}

TEST_F(FontSubstTest, TextIsShapedWithCompositeFontsOnly) {
  const UString text(StringRef("fix"));
  // A simple font is refused, with a reason and an empty result but no exception.
  const auto refused = ShapedText::Create(Font::Create(*doc, Font::e_helvetica), text);
  EXPECT_EQ(refused->GetShapingStatus(), ShapedText::e_NoShaping);
  EXPECT_EQ(refused->GetFailureReason(), ShapedText::e_UnsupportedFontType);
  EXPECT_EQ(refused->GetNumGlyphs(), 0u);
  const auto shaped = ShapedText::Create(CreateSubstFont(*doc, "DejaVuSans", nullptr), text);
  if (shaped->GetFailureReason() == ShapedText::e_FontDataNotFound) GTEST_SKIP() << "no fonts are installed";
  // The codes of this font are characters and not glyph numbers. That is reported as the reason,
  // yet the glyphs are there.
  EXPECT_EQ(shaped->GetFailureReason(), ShapedText::e_NotIndexEncoded);
  // One glyph for each letter: f and i must not be joined into a ligature.
  ASSERT_EQ(shaped->GetNumGlyphs(), 3u);
  EXPECT_GT(shaped->GetGlyphXPos(1), 0);
  // With three glyphs the last index is 2, so 3 must raise an error.
  EXPECT_THROW(shaped->GetGlyph(3), Common::Exception);
}

// Whichever font shapes the text, another one may draw it.
TEST_F(FontSubstTest, ShapedLettersTakeTheirOwnWidths) {
  if (!HasFontFor("Ж")) GTEST_SKIP() << "no font for this text is installed";
  const Font font = CreateSubstFont(*doc, "Helvetica", nullptr);
  // Asking for a letter outside the standard font first brings another font into play. The letters
  // shaped afterwards must not take their widths from that one.
  font.GetWidth(u'Ж');
  const auto shaped = ShapedText::Create(font, UString(StringRef("Hiii")));
  ASSERT_EQ(shaped->GetNumGlyphs(), 4u);
  // Positions are four times the widths in thousandths: H has 722, so the next letter starts at
  // 2888.
  EXPECT_EQ(shaped->GetGlyphXPos(1), 4 * 722);
  // Two letters i of 222 each follow the H, so the last one starts at 4 * 1166 = 4664.
  EXPECT_EQ(shaped->GetGlyphXPos(3), 4 * (722 + 222 + 222));
}

TEST_F(FontSubstTest, ShapedGlyphsStandInVisualOrder) {
  // The text is in reading order: Latin, two Hebrew letters, a number, one more Hebrew letter.
  const UString text(u"ab \u05D0\u05D1 12 \u05D2");
  const auto shaped = ShapedText::Create(CreateSubstFont(*doc, "DejaVuSans", nullptr), text);
  if (shaped->GetFailureReason() == ShapedText::e_FontDataNotFound) GTEST_SKIP() << "no fonts are installed";
  std::u32string order;
  int32_t right_edge = 0;
  for (const ShapedGlyph& glyph : shaped->GetRecords()) {
    order += static_cast<char32_t>(glyph.character);
    // Glyphs must come from left to right without overlap, each starting at or after the end of
    // the one before.
    EXPECT_GE(glyph.x, right_edge);
    right_edge = glyph.x + glyph.advance;
  }
  // The right-to-left part is turned round as a whole, so its last letter stands first, but the
  // digits of 12 keep their order.
  EXPECT_EQ(order, U"ab \u05D2 12 \u05D1\u05D0");
}

}  // namespace
}  // namespace qox::PDF::Fnt
