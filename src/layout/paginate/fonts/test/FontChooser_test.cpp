/*
 * Checks which faces FontChooser picks for a text, where it splits the text, and how high the
 * lines become. The tests run with whatever fonts the machine has, so they mostly compare one
 * choice with another instead of naming the expected font, and some are skipped where a suitable
 * font is absent. The usual path is to make a format, hand it to Keep, and pass the pointer from
 * there to Choose or GetHeight. Characters that no font covers show up as warnings in the RunInfo,
 * which several tests read to tell a poor choice from a poorly equipped machine.
 */
#include "layout/paginate/fonts/FontChooser.h"

#include <gtest/gtest.h>

#include "graphics/font/InstalledFonts.h"
#include "layout/paginate/fonts/Clusters.h"
#include "layout/paginate/fonts/EmbeddedFonts.h"

namespace qox::Layout {
namespace {

ResolvedFormat Named(const char* font, uint32_t flags = 0) {
  ResolvedFormat format;
  format.font = font;
  format.flags = flags;
  return format;
}

// Each test gets a new chooser and a RunInfo without warnings from earlier tests. A skip in SetUp
// keeps the body of the test from running, so the bodies may take it that at least one font is
// installed.
class FontChooserTest : public testing::Test {
protected:
  void SetUp() override {
    if (FontSupport::GetInstalledFonts().empty()) GTEST_SKIP() << "no fonts are installed";
  }

  // Must stand before the chooser, which is built with it.
  RunInfo info;
  FontChooser fonts{info};
};

TEST_F(FontChooserTest, EqualFormatsHaveOneAddress) {
  // These are pointers, so equal contents at two addresses would fail.
  EXPECT_EQ(fonts.Keep(Named("Arial")), fonts.Keep(Named("Arial")));
  EXPECT_NE(fonts.Keep(Named("Arial")), fonts.Keep(Named("Arial", e_bold)));
}

// Each piece must have all of its text, letters with their accents in one piece.
TEST_F(FontChooserTest, EachPieceHasItsCharacters) {
  const ResolvedFormat* format = fonts.Keep(Named("Arial"));
  // Latin letters stand at both ends, with Greek and Chinese between them, so the first and the
  // last piece should come back to the same face.
  const std::string text = "A\u0301b \u03b1\u03b2 \u4e2d\u6587, \u5b57 z";
  const std::vector<FontPiece> pieces = fonts.Choose(format, text);
  ASSERT_FALSE(pieces.empty());
  EXPECT_EQ(pieces.back().end, text.size());
  EXPECT_EQ(pieces.front().face, pieces.back().face);
  uint32_t start = 0;
  // A piece tells only where it ends; it starts where the one before ended.
  for (const FontPiece& piece : pieces) {
    const StringRef part = StringRef(text).SubView(start, piece.end - start);
    // Composing turns the A and its accent into one character, which a font may have even if it
    // lacks the separate accent. A warning excuses a gap, as then no font had the character.
    EXPECT_TRUE(piece.face->GetCoverage().CoversText(Compose(part)) || !info.warnings.empty()) << part.ToStdString();
    // The accent takes two bytes in UTF-8, hence the 2: no piece may begin with it.
    EXPECT_NE(part.View().substr(0, 2), "\u0301");
    start = piece.end;
  }
}

TEST_F(FontChooserTest, TheFirstInstalledFontOfAListIsTaken) {
  // The unknown name goes first in both lists, one with commas and one with a semicolon, so the
  // chooser has to split them and pass over it.
  const std::string name = FontSupport::GetInstalledFonts().back().names[0];
  for (const std::string& list : {"Nobody's, " + name + ", serif", "Nobody's;" + name})
    EXPECT_EQ(fonts.Choose(fonts.Keep(Named(list.c_str())), " ")[0].face,
              fonts.Choose(fonts.Keep(Named(name.c_str())), " ")[0].face)
        << list;
}

// Else some letters would come from a second font, and lines be as high as the higher one.
TEST_F(FontChooserTest, AMissingFontIsReplacedByOneForTheLanguage) {
  ResolvedFormat format = Named("Nobody's");
  format.language = "he-IL";
  const auto covers = [](const FontPiece& piece) { return piece.face->GetCoverage().CoversText("\u05d0"); };
  // Tells whether the machine has a font with this Hebrew letter at all. Below, the text is just a
  // space, so only the language can lead to such a font.
  const bool is_known = covers(fonts.Choose(fonts.Keep(Named("Nobody's")), "\u05d0")[0]);
  EXPECT_EQ(covers(fonts.Choose(fonts.Keep(format), " ")[0]), is_known);
}

// Many fonts for Arabic lack some letters of Urdu, which other words then need.
TEST_F(FontChooserTest, LaterWordsKeepTheFaceOfEarlierOnes) {
  ResolvedFormat format = Named("Arial");
  format.language = "ur-PK";
  const ResolvedFormat* kept = fonts.Keep(format);
  // This call must come first: its letters are common to Arabic fonts, while the second word has
  // letters that Urdu needs in addition.
  const auto first = fonts.Choose(kept, "\u0642\u0645");
  const auto second = fonts.Choose(kept, "\u0631\u0648\u067e\u06d2");
  if (!info.warnings.empty()) GTEST_SKIP() << "no font has Urdu letters";
  EXPECT_EQ(second.size(), 1u);
  EXPECT_EQ(first[0].face, second[0].face);
}

// Digits in Arabic text would differ from those in other text of the same font.
TEST_F(FontChooserTest, AStandInOfTheSameWidthsServesAllLanguages) {
  const auto face_of = [&](const char* font, const char* language) {
    ResolvedFormat format = Named(font);
    format.language = language;
    return fonts.Choose(fonts.Keep(format), "1")[0].face;
  };
  if (face_of("Arial", "") == face_of("Nobody's", "")) GTEST_SKIP() << "nothing goes for Arial here";
  for (const char* language : {"ar-SA", "he-IL", "th-TH"})
    EXPECT_EQ(face_of("Arial", language), face_of("Arial", "")) << language;
}

// Each document has its own, whatever the names.
TEST_F(FontChooserTest, FontsOfTheDocumentGoFirst) {
  const auto& installed = FontSupport::GetInstalledFonts();
  // Two different files go by the name of Arial in turn, so an installed Arial can't pass for
  // both.
  for (const FontSupport::InstalledFont* font : {&installed.front(), &installed.back()}) {
    const os::File file(font->file, os::OpenMode::kRead);
    EmbeddedFonts embedded;
    embedded.Add("Arial", false, false, std::make_shared<const FT::FontData>(os::Mapping(file, 0, file.Size(), false)));
    FontChooser chooser(info);
    // The other name has to be there before AddFonts hands the fonts to the chooser.
    embedded.AddOtherName("Nobody's", "Arial");
    chooser.AddFonts(embedded);
    const auto face_of = [&](uint32_t flags) {
      // Capitals must make no difference to the name.
      return chooser.Choose(chooser.Keep(Named("ARIAL", flags)), " ")[0].face->GetFamilyName();
    };
    EXPECT_EQ(face_of(0), face_of(e_bold)) << "its nearest style";
    EXPECT_EQ(chooser.Choose(chooser.Keep(Named("Nobody's")), " ")[0].face->GetFamilyName(), face_of(0));
    EXPECT_TRUE(std::ranges::count(font->names, face_of(0))) << face_of(0);
  }
}

TEST_F(FontChooserTest, FontsThatWereCutOffAreNotUsed) {
  // The length is given because the zero bytes would otherwise end the string. The first round
  // takes all 32 bytes, the second one byte less, and that is enough for Find to return null.
  std::string font("\0\1\0\0\0\1______glyf____\0\0\0\x1C\0\0\0\4____", 32);
  for (const bool is_whole : {true, false}) {
    EmbeddedFonts embedded;
    embedded.Add("A", false, false,
                 std::make_shared<const FT::FontData>(std::vector<unsigned char>(font.begin(), font.end())));
    EXPECT_EQ(embedded.Find("A", false, false) != nullptr, is_whole);
    font.pop_back();
  }
}

TEST_F(FontChooserTest, BoldTextStaysBoldInFontsNamedByALighterStyle) {
  const auto face_of = [&](const char* name) { return fonts.Choose(fonts.Keep(Named(name, e_bold)), "a")[0].face; };
  // The style in the name must not outweigh the bold flag, so both names have to lead to one face.
  EXPECT_EQ(face_of("Nobody's Medium"), face_of("Nobody's"));
}

TEST_F(FontChooserTest, WhatNoFontHasIsToldOnce) {
  const ResolvedFormat* format = fonts.Keep(Named("Arial"));
  for (int i = 0; i < 2; ++i) {
    // The character in the middle must not split the text, and asking again must not add a second
    // warning.
    const std::vector<FontPiece> pieces = fonts.Choose(format, "a\U000E0FFFb");
    ASSERT_EQ(pieces.size(), 1u);
  }
  EXPECT_EQ(info.warnings.size(), 1u);
}

TEST_F(FontChooserTest, HeightsFollowTheKindOfDocument) {
  // The height is returned as a copy, since the chooser ends with the call.
  const auto height = [&](DocumentKind made_for, uint32_t flags) {
    FontChooser chooser(info, made_for);
    ResolvedFormat format = Named("Arial", flags);
    format.size = 400;
    return chooser.GetHeight(chooser.Keep(format));
  };
  // Ascent and descent together are 480, which is 1.2 times the size of 400.
  EXPECT_EQ(height(DocumentKind::slides, 0).line_ascent, 374);
  EXPECT_EQ(height(DocumentKind::slides, 0).line_descent, 106);
  // A positive raise goes up: 200 is half the size, and -80 is a fifth of it downwards.
  EXPECT_EQ(height(DocumentKind::sheet, e_superscript).raise, 200);
  EXPECT_EQ(height(DocumentKind::sheet, e_subscript).raise, -80);
  EXPECT_GT(height(DocumentKind::plain, 0).line_ascent, 300);
  EXPECT_LT(height(DocumentKind::plain, e_superscript).line_ascent, height(DocumentKind::plain, 0).line_ascent);
}

// Lines of a document whose font isn't there stand as close as with it.
TEST_F(FontChooserTest, StandInsForEastAsianFontsAreNoHigherThanThese) {
  FontChooser chooser(info, DocumentKind::text);
  ResolvedFormat format = Named("Nobody's");
  format.size = 400;
  const ResolvedFormat* kept = chooser.Keep(format);
  for (const FontPiece& piece : chooser.Choose(kept, "\u4e2d\u6587")) {
    if (piece.face->GetFontFormat() == FT::FontFormat::kCFF) continue;  // which are as high as they say
    const FontHeight& height = chooser.GetHeight(kept, piece.face);
    // The limit is 1.305 times the size of 400.
    EXPECT_LE(height.line_ascent + height.line_descent, 522);
  }
}

// A bullet doesn't make its line higher than the others.
TEST_F(FontChooserTest, SignsAreNoHigherThanThoseOfTheFontTheyStandInFor) {
  ResolvedFormat format = Named("Wingdings");
  format.size = 400;
  const ResolvedFormat* kept = fonts.Keep(format);
  for (const FontPiece& piece : fonts.Choose(kept, "\u2713\u2B9A\u274F")) {
    const FontHeight& height = fonts.GetHeight(kept, piece.face);
    // The limit is 1.125 times the size of 400.
    EXPECT_LE(height.line_ascent + height.line_descent, 450);
  }
}

}  // namespace
}  // namespace qox::Layout
