/*
 * Checks how a Font turns character codes into text, glyph names, widths and outlines, for fonts
 * known only by their dictionary, fonts with a program in them and fonts made from files. Many
 * tests write a dictionary as PDF text, which MakeFont parses and wraps in a Font, and compare
 * what its getters return. The document that takes created fonts comes from the TextObjects base.
 * Some tests read fonts installed on the system or paths relative to the source root, so they
 * depend on the machine and the working directory.
 */
#include "pdf/font/Font.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <thread>

#include "base/core/Exception.h"
#include "io/streams/MappedFile.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/font/Base14FontProvider.h"
#include "pdf/font/FontProgram.h"
#include "pdf/font/StandardFonts.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

struct FontTest : testing::Test, TextObjects {
  // The entries are pasted inside the dictionary, so they come without outer brackets and may
  // replace nothing but add any key after /Type.
  Font MakeFont(const std::string& entries) { return Font(Make("<</Type /Font " + entries + ">>")); }

  // A code without text gives an empty string, which is what a case with u"" expects.
  static std::u16string TextOf(const Font& font, uint32_t code) {
    char16_t units[8];
    int32_t count = 0;
    return font.MapToUnicode(code, units, count) ? std::u16string(units, static_cast<size_t>(count)) : u"";
  }
  template <class F>
  static std::string ErrorOf(F&& call) {
    // With nothing thrown the result is "", so a comparison with a message also fails when the
    // error does not come. Exceptions of other types pass through and fail the test.
    try {
      call();
    } catch (const Common::Exception& e) {
      return e.GetMessage();
    }
    return "";
  }
};

TEST_F(FontTest, NamesOfGlyphsTellTheText) {
  // The names are laid out from code 1 on, and only code 1 is asked for, so further names in a row
  // are just neighbours that show how the font names its glyphs. For /u1F600 one unit is expected,
  // U+F600, the low 16 bits of the number. In /C65, /65 and /A65 the number is a decimal character
  // code: 65 is A.
  const std::pair<const char*, std::u16string> cases[] = {
      {"/Euro", u"\u20AC"}, {"/uni0041.sc", u"A"}, {"/u1F600", u"\uF600"},  {"/f_f_i", u"\uFB03"},
      {"/T_h", u"Th"},      {"/Asmall", u"a"},     {"/zerooldstyle", u"0"}, {"/nonsense", u""},
      {"/C65 /g100", u"A"}, {"/65 /66 /67", u"A"}, {"/A65", u"A"},          {"/afii10017", u"\u0410"},
  };
  for (const auto& [names, text] : cases) {
    const Font font =
        MakeFont("/Subtype /Type1 /BaseFont /X /Encoding <</Differences [1 " + std::string(names) + "]>>");
    EXPECT_EQ(TextOf(font, 1), text) << names;
  }
  // Without /Encoding the code has to go through the font's own encoding and its own glyph names.
  const Font dingbats = MakeFont("/Subtype /Type1 /BaseFont /ZapfDingbats");
  EXPECT_EQ(TextOf(dingbats, 0x21), u"\u2701");
}

TEST_F(FontTest, DifferencesChangeTheBaseEncoding) {
  // A number sets the code of the name after it, and names that follow count on: /A gets 5, /B
  // gets 6. Code 300 does not fit in one byte, and code 7 is expected to hold /D, which follows
  // -7, and not /C.
  const Font font = MakeFont("/Subtype /Type1 /BaseFont /X /Encoding <</Differences [5 /A /B 300 /C -7 /D]>>");
  const auto names = font.GetEncoding();
  EXPECT_STREQ(names[5], "A");
  EXPECT_STREQ(names[6], "B");
  EXPECT_STREQ(names[7], "D");
  EXPECT_STREQ(names[0x27], "quoteright");  // as in StandardEncoding
  const Font win_ansi = MakeFont("/Subtype /TrueType /BaseFont /X /Encoding /WinAnsiEncoding");
  EXPECT_STREQ(win_ansi.GetEncoding()[0x80], "Euro");
  EXPECT_EQ(win_ansi.GetEncoding()[1], nullptr);
  // With no /Encoding the flags of the descriptor decide. 0xF1 is ae in StandardEncoding; with the
  // symbolic flag, 4, it is ntilde as in WinAnsiEncoding.
  EXPECT_STREQ(MakeFont("/Subtype /TrueType /BaseFont /X").GetEncoding()[0xF1], "ae");
  EXPECT_STREQ(MakeFont("/Subtype /TrueType /BaseFont /X /FontDescriptor <</Flags 4>>").GetEncoding()[0xF1], "ntilde");
}

TEST_F(FontTest, WidthsComeFromTheDictionaryOrTheStandardFonts) {
  // /Widths is shorter than the range it should cover. Code 33 is entry 33 - 32 = 1, so 200; code
  // 34 is in the range but past the array and gets /MissingWidth; code 256 is no single byte and
  // gets 0.
  const Font given = MakeFont(
      "/Subtype /Type1 /BaseFont /X /FirstChar 32 /LastChar 126 /Widths [100 200] "
      "/FontDescriptor <</MissingWidth 7>>");
  EXPECT_EQ(given.GetWidth(33), 200);
  EXPECT_EQ(given.GetWidth(34), 7);
  EXPECT_EQ(given.GetWidth(256), 0);
  // No /Widths here, so the name selects the metrics. Code 9 gets the width of the space in
  // Helvetica, Arial,Bold counts as Helvetica-Bold, and an unknown name gets 667, the width of A
  // in Helvetica.
  const std::tuple<const char*, int, double> cases[] = {
      {"Helvetica", ' ', 278},     {"Helvetica", 9, 278},    {"Helvetica-Bold", 'A', 722},
      {"Times-Italic", 'A', 611},  {"Courier", 'W', 600},    {"Symbol", 0x61, 631},
      {"ZapfDingbats", 0x21, 974}, {"Arial,Bold", 'A', 722}, {"Garamond-Unknown", 'A', 667}};
  for (const auto& [name, code, width] : cases)
    EXPECT_EQ(MakeFont("/Subtype /Type1 /BaseFont /" + std::string(name)).GetWidth(code), width) << name;
  // No getter is called, so the range has to be checked while the Font is made.
  EXPECT_EQ(ErrorOf([&] { MakeFont("/Subtype /Type1 /BaseFont /X /FirstChar 300"); }),
            "Font has invalid advance widths.");
}

TEST_F(FontTest, RecognisesStandardFonts) {
  // Names match loosely: a subset prefix such as ABCDEF+ is skipped, and the style may follow a
  // comma or a hyphen. Symbol has no italic, so that style is dropped, and a family that resembles
  // none gives e_null.
  const std::pair<const char*, int> cases[] = {{"TimesNewRomanPS-BoldItalicMT", Font::e_times_bold_italic},
                                               {"ABCDEF+Arial,Bold", Font::e_helvetica_bold},
                                               {"Helvetica-Condensed-Oblique", Font::e_helvetica_oblique},
                                               {"Symbol,Italic", Font::e_symbol},
                                               {"Verdana", Font::e_null}};
  for (const auto& [name, index] : cases) EXPECT_EQ(Fnt::GetBase14Index(name), index) << name;
  const Font courier = MakeFont("/Subtype /Type1 /BaseFont /Courier-Oblique");  // nothing else tells its look
  EXPECT_TRUE(courier.IsFixedWidth() && courier.IsSerif() && courier.IsItalic());
}

// An A: one triangle with a smaller one in it, standing on the baseline, y down.
TEST_F(FontTest, OutlinesOfEmbeddedAndMissingPrograms) {
  const Font embedded = Font::Create(*doc, Font::e_helvetica, true);
  const Font missing = MakeFont("/Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding");
  ASSERT_TRUE(embedded.IsEmbedded());
  ASSERT_FALSE(missing.IsEmbedded());
  for (const Font& font : {embedded, missing}) {
    GlyphOutline a;
    ASSERT_TRUE(font.GetGlyphPath('A', a));
    EXPECT_EQ(std::count(a.codes.begin(), a.codes.end(), e_moveto), 2);
    EXPECT_EQ(std::count(a.codes.begin(), a.codes.end(), e_closepath), 2);
    // Points hold x and y in turn, so the loop starts at 1 to visit y alone. As y points down, the
    // top is the smallest value: an A 729 units high reaches up to -729.
    double top = 0, bottom = -1000;
    for (size_t i = 1; i < a.points.size(); i += 2) {
      top = std::min(top, a.points[i]);
      bottom = std::max(bottom, a.points[i]);
    }
    EXPECT_NEAR(top, -729, 15);
    EXPECT_NEAR(bottom, 0, 1);
    // This maps x to 0.5x + 10 and y to -0.5y, so a top at -729 would land at 364.5.
    const Matrix2D flipped(0.5, 0, 0, -0.5, 10, 0);
    GlyphOutline half;
    ASSERT_TRUE(font.GetGlyphPath('A', half, true, &flipped));
    EXPECT_DOUBLE_EQ(half.points[1], -0.5 * a.points[1]);
    EXPECT_DOUBLE_EQ(half.points[0], 0.5 * a.points[0] + 10);
  }
}

TEST_F(FontTest, SlantedLettersStandWhereUprightOnesDo) {
  // Finds the smallest x, at the even places of the points. The check of GetGlyphPath matters:
  // without points both names would give 1e9 and seem to agree.
  const auto left_of = [&](const std::string& name) {
    GlyphOutline outline;
    EXPECT_TRUE(MakeFont("/Subtype /Type1 /BaseFont /" + name).GetGlyphPath('H', outline));
    double left = 1e9;
    for (size_t i = 0; i < outline.points.size(); i += 2) left = std::min(left, outline.points[i]);
    return left;
  };
  // The leftmost point of a slanted H is its foot on the baseline, which the slant must leave in
  // place.
  EXPECT_NEAR(left_of("Helvetica-Oblique"), left_of("Helvetica"), 10);
  EXPECT_NEAR(left_of("Helvetica-BoldOblique"), left_of("Helvetica-Bold"), 10);
}

TEST_F(FontTest, GlyphsAreSqueezedToTheWidthOfTheDocument) {
  // Measures the drawn M, code 77, when the dictionary claims the given advance for it.
  const auto width_of = [&](const char* width) {
    GlyphOutline outline;
    MakeFont("/Subtype /TrueType /BaseFont /Arial /FirstChar 77 /LastChar 77 /Widths [" + std::string(width) + "]")
        .GetGlyphPath('M', outline);
    double left = 1e9, right = -1e9;
    for (size_t i = 0; i < outline.points.size(); i += 2) {
      left = std::min(left, outline.points[i]);
      right = std::max(right, outline.points[i]);
    }
    return right - left;
  };
  // 833 is the advance M has in the standard font, so nothing is scaled. An advance of 416.5 is
  // half of that and halves the outline.
  const double natural = width_of("833");
  EXPECT_NEAR(width_of("416.5"), natural / 2, 1);
  EXPECT_EQ(width_of("0"), natural);  // accents without an advance
  // Glyphs are only narrowed: a larger advance leaves the outline as it is instead of stretching
  // it 2000 / 833 times.
  EXPECT_EQ(width_of("2000"), natural);
}

TEST_F(FontTest, DamagedProgramsAreAsGoodAsNone) {
  SDF::Obj* dictionary = Make("<</Type /Font /Subtype /TrueType /BaseFont /X /FontDescriptor <<>> >>");
  // /Length1 claims two billion bytes while the stream has 14, none of them a font. The stream
  // goes in before the Font is made, which must then act as if it had no program: width and
  // outline come from the standard fonts.
  dictionary->FindObj("FontDescriptor")->Put("FontFile2", MakeStream("/Length1 2000000000", "no font at all"));
  const Font font(dictionary);
  EXPECT_FALSE(font.IsEmbedded());
  EXPECT_EQ(font.GetWidth('A'), 667);
  GlyphOutline outline;
  EXPECT_TRUE(font.GetGlyphPath('A', outline));
}

TEST_F(FontTest, Type3GlyphsAreContent) {
  const Font font = MakeFont(
      "/Subtype /Type3 /FontMatrix [.01 0 0 .01 0 0] /FontBBox [100 50 0 0] /Encoding <</Differences [65 /square]>> "
      "/CharProcs <</square (a procedure)>> /FirstChar 65 /LastChar 65 /Widths [90]");
  // Code 65 leads through /Differences to the name square and on to its entry in /CharProcs. Code
  // 66 leads to no entry.
  EXPECT_TRUE(font.GetType3GlyphStream(65));
  EXPECT_FALSE(font.GetType3GlyphStream(66));
  EXPECT_EQ(font.GetType3FontMatrix().m_a, .01);
  // The box is written with its corners swapped, and x2 must still be the larger side.
  EXPECT_EQ(font.GetBBoxForSelection().x2, 100);
  EXPECT_EQ(font.GetWidth(65), 90);
  GlyphOutline outline;
  EXPECT_EQ(ErrorOf([&] { font.GetGlyphPath(65, outline); }), "GetGlyphPath() can't be applied to Type3 font.");
  // A default Font has no dictionary, so asking for its type throws.
  EXPECT_EQ(ErrorOf([] { Font().GetType(); }), "Bad font");
}

TEST_F(FontTest, FontFilesBecomeFonts) {
  // Each file is paired with the descriptor key that must hold its program: FontFile for Type 1,
  // FontFile3 for OpenType.
  const std::pair<const char*, const char*> cases[] = {
      {"/usr/share/texmf/fonts/type1/public/tex-gyre/qhvr.pfb", "FontFile"},
      {"/usr/share/fonts/type1/urw-base35/C059-Bold.t1", "FontFile"},
      {"/usr/share/fonts/opentype/urw-base35/NimbusSans-Regular.otf", "FontFile3"}};
  for (const auto& [path, key] : cases) {
    SCOPED_TRACE(path);
    const Font font = Font::CreateType1Font(*doc, UString(StringRef(path)));
    EXPECT_TRUE(font.IsEmbedded());
    EXPECT_GT(font.GetWidth('A'), 500);
    EXPECT_EQ(font.GetBuiltInWidth('A'), font.GetWidth('A'));
    const SDF::Obj* program = font.GetDescriptor()->FindObj(key);
    ASSERT_TRUE(program);
    if (key == std::string("FontFile")) {
      EXPECT_EQ(Fnt::ReadProgram(*program)[0], '%');  // the marks of the file are gone
      EXPECT_LE(font.GetEmbeddedFontBufSize(), static_cast<int>(Fnt::ReadProgram(*program).size()));
    }
    // Asking again for the same file in the same document gives the very same object, so the
    // program is not stored twice. Declining to embed must not return that embedded font.
    EXPECT_EQ(Font::CreateType1Font(*doc, UString(StringRef(path))).GetSDFObj(), font.GetSDFObj());
    EXPECT_FALSE(Font::CreateType1Font(*doc, UString(StringRef(path)), false).IsEmbedded());
  }
}

TEST_F(FontTest, OtherFilesBecomeNone) {
  const UString path(StringRef("src/pdf/font/FontCreation.h"));
  // The plus turns each lambda into a plain function pointer; the list needs one common type, and
  // every lambda has its own.
  for (const auto make : {+[](SDF::Document&to, const UString&file) { return Font::CreateType1Font(to, file); },
                          +[](SDF::Document&to, const UString&file) { return Font::CreateTrueTypeFont(to, file); },
                          +[](SDF::Document&to, const UString&file) { return Font::CreateCIDTrueTypeFont(to, file); }})
    EXPECT_EQ(ErrorOf([&] { make(*doc, path); }), "The font file could not be opened or read");
}

TEST_F(FontTest, WebFontsAreUnpackedToBeEmbedded) {
  const Font font = Font::CreateCIDTrueTypeFont(*doc, u"src/pdf/font/test/windows-codes.woff2", true, false);
  const SDF::Obj* program = font.GetSDFObj()->FindObjWithPath("DescendantFonts/0/FontDescriptor/FontFile2");
  ASSERT_TRUE(program);
  // These four bytes open an unpacked TrueType program. The length is given because the literal
  // begins with a zero byte, where a C string would end.
  EXPECT_EQ(StringRef(Fnt::ReadProgram(*program).data(), 4), StringRef("\0\1\0\0", 4));
}

TEST_F(FontTest, TrueTypeCodesFindTheirGlyphs) {
  const auto make_program = [&](const char16_t* path) {
    Filters::MappedFile file{UString(path)};
    Filters::FilterReader reader(file);
    FlexVector<unsigned char, 0> program;
    ReadAllBytes(reader, program);
    return MakeStream("/Subtype /OpenType", std::string(program.begin(), program.end()));
  };
  // make_font captures this variable by reference, so assigning another program further down
  // changes the fonts of all later calls.
  SDF::Obj* stream = make_program(u"/usr/share/fonts/opentype/urw-base35/NimbusMonoPS-Regular.otf");
  const auto make_font = [&](const char* entries) {
    // Entries follow the default descriptor, so a call that brings its own /FontDescriptor means
    // the later one to hold.
    SDF::Obj* font =
        Make("<</Subtype /TrueType /BaseFont /X /FontDescriptor <</Flags 32>> " + std::string(entries) + ">>");
    font->FindObj("FontDescriptor")->Put("FontFile3", stream);
    return font;
  };
  const auto glyph_of = [&](const char* entries, uint32_t code) {
    // The result of GetGlyphIndex is not looked at: a code that finds nothing shows as glyph 0.
    uint32_t glyph = 0;
    Font(make_font(entries)).GetGlyphIndex(code, glyph);
    return glyph;
  };
  const uint32_t a = glyph_of("", 'A');
  EXPECT_GT(a, 0u);
  EXPECT_EQ(glyph_of("/Encoding /WinAnsiEncoding", 'A'), a);
  EXPECT_EQ(glyph_of("/Encoding <</Differences [1 /A]>>", 1), a);
  EXPECT_EQ(glyph_of("/Encoding /WinAnsiEncoding", 0x80), glyph_of("/Encoding <</Differences [1 /Euro]>>", 1));
  // The name g35 gives the glyph number itself.
  EXPECT_EQ(glyph_of("/ToUnicode 0 /Encoding <</Differences [66 /g35]>>", 66), 35u);
  EXPECT_EQ(glyph_of("", 300), 0u);

  // A subset that numbers its letters
  SDF::Obj* const numbered = make_font("/FontDescriptor <</Flags 4>>");
  // The map says that code 0x41 shows B, so the font has no code for A. The same font without the
  // map still reads 0x41 as A.
  numbered->Put("ToUnicode", MakeStream("",
                                        "1 begincodespacerange <00> <FF> endcodespacerange 1 beginbfchar <41> <0042> "
                                        "endbfchar"));
  EXPECT_FALSE(Font(numbered).CanMapText(u"A"));
  EXPECT_TRUE(Font(make_font("/FontDescriptor <</Flags 4>>")).CanMapText(u"A"));

  // A map for the Macintosh that has the codes of Windows
  stream = make_program(u"src/pdf/font/test/windows-codes.ttf");
  // The degree sign is 0xB0 in WinAnsiEncoding but 0xA1 in Mac Roman. As this map is keyed by the
  // Windows codes, 0xB0 has to be looked up unchanged.
  EXPECT_EQ(glyph_of("/FontDescriptor <</Flags 4>> /Encoding /WinAnsiEncoding", 0xB0), 2u);
  EXPECT_FALSE(Font(make_font("/Encoding /WinAnsiEncoding")).CanMapText(u"A"));  // which the program lacks
}

TEST_F(FontTest, StandardFontsForLayout) {
  Fnt::Base14FontProvider provider;
  const auto find = [&](const char* family, uint32_t weight_code, bool italic, const char* text) {
    FontSupport::FontFaceInfo wanted;
    wanted.family = family;
    wanted.SetWeightCode(weight_code);
    if (italic) wanted.style_flags |= FontSupport::e_italic;
    // The text limits the search to faces that have all its characters; an empty text asks for
    // none.
    wanted.SetCoverageFromText(UString(StringRef(text)).View());
    return provider.FindFace(wanted, {64000, 72});
  };
  const auto bold = find("Helvetica", 7, true, "Text");
  ASSERT_TRUE(bold);
  EXPECT_EQ(bold->GetGlyphAdvance(bold->GetGlyphIndex('A')), 722);
  // Helv is another name for Helvetica, and weights 7 and 8 both lead to the bold face, the same
  // object each time.
  EXPECT_EQ(find("Helv", 8, true, ""), bold);
  // Unlike the names in a font dictionary, Arial is not taken for Helvetica here.
  EXPECT_FALSE(find("Arial", 0, false, ""));
  EXPECT_FALSE(find("Symbol", 0, true, ""));
  EXPECT_FALSE(find("Times", 0, false, "\u6F22"));
}

// Every font of the collection can be read and drawn.
TEST_F(FontTest, ReadsTheFontsOfTheCorpus) {
  const char* corpus = std::getenv("LUMOSA_CORPUS");
  if (!corpus) GTEST_SKIP();
  size_t fonts = 0, unreadable = 0;
  GlyphOutline outline;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(std::string(corpus) + "/pdf/viewer")) {
    if (entry.path().extension() != ".pdf") continue;
    try {
      auto file = std::make_unique<Filters::MappedFile>(UString(StringRef(entry.path().string())));
      const auto read = MakeRef<SDF::Document>(std::move(file), true);
      // Entries of the table may be null or free, so both are ruled out before the object is asked
      // for its type.
      for (SDF::Indirect* object : read->xref) {
        if (!object || object->IsFree() || !object->IsDict() || !SDF::HasName(object, SDF::N::Type, SDF::N::Font))
          continue;
        ++fonts;
        const Font font = Font::TryToRead(object);
        if (!font) ++unreadable;
        // The order matters: GetType throws for an empty Font, and GetGlyphPath throws for Type 3.
        if (!font || font.GetType() == Font::e_Type3) continue;
        for (uint32_t code = 0; code < 256; ++code) font.GetGlyphPath(code, outline);
      }
    } catch (const Common::Exception&) {  // documents may be damaged
    }
  }
  // Guards against an empty folder, with which the next check would mean nothing. That one divides
  // whole numbers: of 1234 fonts at most 11 may be unreadable.
  EXPECT_GT(fonts, 1000u);
  EXPECT_LT(unreadable, fonts / 100);
}

// Eight threads ask one new font for everything at once.
TEST_F(FontTest, ThreadsShareAFont) {
  const Font font = Font::Create(*doc, Font::e_times_roman, true);
  // The vector has its full size before the threads start, so the sums stay in place while each
  // thread writes to its own. The font alone is shared.
  std::vector<size_t> points(8);
  std::vector<std::thread> threads;
  for (size_t& sum : points)
    threads.emplace_back([&] {
      GlyphOutline outline;
      for (uint32_t code = 32; code < 256; ++code)
        if (font.GetGlyphPath(code, outline)) sum += outline.points.size();
    });
  for (std::thread& thread : threads) thread.join();
  // Threads that all drew nothing would agree too, so the first sum must be large before the
  // others are compared with it.
  EXPECT_GT(points[0], 1000u);
  EXPECT_EQ(std::count(points.begin(), points.end(), points[0]), 8);
}

}  // namespace
}  // namespace qox::PDF
