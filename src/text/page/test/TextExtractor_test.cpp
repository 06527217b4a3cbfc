// Small pages, and how people read them
#include <gtest/gtest.h>

#include "text/page/test/TextPage.h"

namespace qox::PDF::Text {
namespace {

// Each case sets its text by hand on the page of 600 x 800 that TextPage makes, so the numbers in
// the content decide the outcome: what is a blank, a column or a shadow follows from them. "out"
// at a height of 900 is above the page, for instance, and "in" at 700 is on it. Change a font size
// and the gaps around it change their meaning too.
TEST(TextExtractor, ReadsPagesAsPeopleDo) {
  // Some numbers come from the widths of Helvetica. "some words" with its gap is 5.39 ems wide,
  // 53.9 at size 10; it starts at 100 - 56.7 = 43.3 and ends at 97.2, which leaves 2.8, the width
  // of a blank, before "last" at 100. For the shadow of higher glyphs, 14 x 71.4% is about 10, so
  // both words are equally wide though their heights differ.
  const struct {
    const char* name;
    // Numbers in a TJ array are thousandths of the font size and are subtracted: at size 10, -170
    // leaves a gap of 1.7, and 80 pulls the next letters back by 0.8. Td and T* count from the
    // start of the current line, not from the end of what was shown.
    const char* content;
    // Each line ends with a line break, the last one too, as the comparison is exact.
    const char* text;
    // Without flags the defaults are tested. Some contents come a second time with a flag, to show
    // what it alone changes: the shadowed "bold" comes out once by default and twice with
    // e_keep_duplicates.
    uint32_t options = 0;
  } kCases[] = {
      {"a narrow gap beside wide letters", "BT /F 10 Tf 50 700 Td [(MM) -170 (MM)] TJ ET", "MM MM\n"},
      {"digits in Chinese", "BT /F 10 Tf 50 700 Td /Span <</ActualText <FEFF4E00>>> BDC (M) Tj EMC [-250 (12)] TJ ET",
       "\u4E0012\n"},
      {"kerning and gaps in shown text", "BT /F 10 Tf 50 700 Td [(W) 80 (ord) -250 (two) -2000 (far)] TJ ET",
       "Word two far\n"},
      {"letters that stand apart",
       "BT /F 10 Tf 50 700 Td [(w) -300 (i) -300 (d) -300 (e) -300 ( ) -300 (w) -300 (o) -300 (r) -300 (d)] TJ ET",
       "wide word\n"},
      {"letters for themselves", "BT /F 10 Tf 50 700 Td [(a ) -30 (b) -300 (c) -300 (d) -300 (e) -300 (f)] TJ ET",
       "a b c d e f\n"},
      {"columns, drawn row by row",
       "BT /F 10 Tf 50 700 Td (left one) Tj 200 0 Td (right one) Tj -200 -12 Td (left two) Tj 200 0 Td (right two) Tj "
       "ET",
       "left one\nleft two\nright one\nright two\n"},
      {"columns whose paragraphs end at different heights",
       "BT /F 10 Tf 12 TL 50 700 Td (the left column of this page begins here) Tj T* (and has a second line, then "
       "room) "
       "Tj 0 -20 Td (before its next paragraph, which stands) Tj T* (a little lower than the one beside it) Tj 230 52 "
       "Td "
       "(the right column is the longer one here,) Tj T* (so its first paragraph goes on down to) Tj T* (where the "
       "other "
       "one has its room) Tj 0 -20 Td (and its second one is the last of all) Tj ET",
       "the left column of this page begins here\nand has a second line, then room\n"
       "before its next paragraph, which stands\na little lower than the one beside it\n"
       "the right column is the longer one here,\nso its first paragraph goes on down to\n"
       "where the other one has its room\nand its second one is the last of all\n"},
      {"numbers beside their paragraphs",
       "BT /F 10 Tf 12 TL 50 700 Td (1.) Tj 30 0 Td (the first clause is long enough to go on) Tj T* (in a second line "
       "and "
       "also in a) Tj T* (third one) Tj -30 -20 Td (2.) Tj 30 0 Td (the next one follows a little further down) Tj T* "
       "(and "
       "has as many lines) Tj T* (as the first) Tj ET",
       "1.\nthe first clause is long enough to go on\nin a second line and also in a\nthird one\n"
       "2.\nthe next one follows a little further down\nand has as many lines\nas the first\n"},
      {"a table of codes",
       "BT /F 10 Tf 50 700 Td (AL) Tj 60 0 Td (Alabama) Tj -60 -12 Td (AK) Tj 60 0 Td (Alaska) Tj -60 -12 Td (AZ) Tj "
       "60 0 "
       "Td (Arizona) Tj ET",
       "AL\nAlabama\nAK\nAlaska\nAZ\nArizona\n"},
      {"the same in the order of the content",
       "BT /F 10 Tf 50 700 Td (left one) Tj 200 0 Td (right one) Tj -200 -12 Td (left two) Tj 200 0 Td (right two) Tj "
       "ET",
       "left one\nright one\nleft two\nright two\n", e_content_order},
      {"lines in the middle, a little over each other",
       "BT /F 10 Tf 80 700 Td (short) Tj -10 -8 Td (not so short) Tj -10 -8 Td (the longest of all) Tj ET",
       "short\nnot so short\nthe longest of all\n"},
      {"the end of a line before the rest of its paragraph",
       "BT /F 10 Tf 12 TL 100 700 Td (last) Tj -56.7 0 Td [(some) -278 (words)] TJ T* (below these) Tj ET",
       "some words last\nbelow these\n"},
      {"the numbers of footnotes, from the last one up",
       "BT /F 6 Tf 50 653.8 Td (2) Tj /F 10 Tf 6.1 -3.8 Td (next) Tj /F 6 Tf -6.1 18.8 Td (1) Tj /F 10 Tf 6.1 -3.8 Td "
       "(first) Tj ET",
       "1 first\n2 next\n"},
      {"a line that is drawn backwards", "BT /F 10 Tf 80 700 Td (world) Tj -27 0 Td (hello) Tj ET", "hello world\n"},
      {"a shadow", "BT /F 10 Tf 50 700 Td (bold) Tj 0.3 0.2 Td (bold) Tj ET", "bold\n"},
      {"a shadow of higher glyphs", "BT /F 14 Tf 71.4 Tz 50 700 Td (bold) Tj /F 10 Tf 100 Tz 0 0 Td (bold) Tj ET",
       "bold\n"},
      {"the same, a line later", "BT /F 10 Tf 12 TL 50 700 Td (a b) Tj T* (c) Tj 0.3 12.2 Td (a b) Tj T* (c) Tj ET",
       "a b\nc\n"},
      {"text on a cover", "BT /F 10 Tf 50 700 Td (on) Tj ET 40 690 90 30 re f BT /F 10 Tf 50 700 Td (on) Tj ET", "on\n",
       e_drop_hidden},
      {"text in place of glyphs that never ends", "BT /F 10 Tf 50 700 Td /Span <</ActualText (cd)>> BDC (xyz) Tj ET",
       "cd\n"},
      {"the same, wanted twice", "BT /F 10 Tf 50 700 Td (bold) Tj 0.3 0.2 Td (bold) Tj ET", "bold\nbold\n",
       e_keep_duplicates},
      {"turned text", "BT /F 10 Tf 0 1 -1 0 100 300 Tm (up) Tj 0 1 -1 0 112 300 Tm (next) Tj ET", "up\nnext\n"},
      {"text in place of glyphs",
       "BT /F 10 Tf 50 700 Td (a ) Tj /Span <</ActualText (cd)>> BDC /Q BMC (xyz) Tj EMC EMC ( b) Tj ET", "a cd b\n"},
      {"invisible text", "BT /F 10 Tf 50 700 Td (a ) Tj 3 Tr (b) Tj ET", "a b\n"},
      {"the same, not wanted", "BT /F 10 Tf 50 700 Td (a ) Tj 3 Tr (b) Tj ET", "a\n", e_drop_invisible},
      {"what a shape covers later",
       "BT /F 10 Tf 50 700 Td (under) Tj ET 40 690 90 30 re f BT /F 10 Tf 55 700 Td (on) Tj ET", "on\n", e_drop_hidden},
      {"what a shape of four lines covers",
       "BT /F 10 Tf 50 700 Td (under) Tj ET 40 690 m 130 690 l 130 720 l 40 720 l h f BT /F 10 Tf 55 700 Td (on) Tj ET",
       "on\n", e_drop_hidden},
      {"a turned shape beside text",
       "BT /F 10 Tf 50 700 Td (seen) Tj ET q 0.7 0.7 -0.7 0.7 60 600 cm 0 0 200 10 re f Q", "seen\n", e_drop_hidden},
      {"what lies beside the page", "BT /F 10 Tf 50 900 Td (out) Tj 0 -200 Td (in) Tj ET", "in\n"},
      {"a damaged operator", "BT /F 10 Tf 50 700 Td (a) Tj /Missing Do ( b) Tj ET", "a b\n"},
      {"punctuation", "BT /F 10 Tf 50 700 Td (a,b) Tj ET", "a , b\n", e_break_at_punctuation},
      {"Hebrew, which is drawn from left to right", "BT /H 10 Tf 50 700 Td (ABC) Tj ET", "\u05D2\u05D1\u05D0\n"},
  };
  // The name goes into the message, since a failure would otherwise give this same line for any
  // case. EXPECT lets the remaining cases run.
  for (const auto& c : kCases) EXPECT_EQ(TextPage(c.content, c.options).Get(), c.text) << c.name;
}

// The strings of font /H are in the order of drawing, from left to right, so Hebrew words are
// expected with their letters reversed: (BA) is read as alef, bet. Digits and Latin letters keep
// their order.
TEST(TextExtractor, ReadsFromRightToLeft) {
  // From left to right this shows 12, BA, CB. Read from the right, CB comes first as bet, gimel,
  // then BA as alef, bet, then 12, which isn't turned round.
  const char* const content = "BT /F 10 Tf 50 700 Td (12 ) Tj /H 10 Tf (BA CB) Tj ET";
  EXPECT_EQ(TextPage(content, 0, true).Get(), "\u05D1\u05D2 \u05D0\u05D1 12\n");
  // Text in place of glyphs is in reading order already, here alef, bet, a blank and 12 in UTF-16
  // behind its byte order mark. Reversing it like drawn glyphs would spoil it, whichever direction
  // the page has.
  const char* const replaced =
      "BT /F 10 Tf 50 700 Td /Span <</ActualText <FEFF05D005D1002000310032>>> BDC (xyz) Tj EMC ET";
  for (const bool is_right_to_left : {false, true})
    EXPECT_EQ(TextPage(replaced, 0, is_right_to_left).Get(), "\u05D0\u05D1 12\n");
  // Brackets have the characters that they look like, or those that they stand for.
  for (const char* const drawn : {"BT /H 10 Tf 50 700 Td (B) Tj /F 10 Tf <28> Tj /H 10 Tf (A) Tj /F 10 Tf <29> Tj ET",
                                  "BT /H 10 Tf 50 700 Td (B) Tj /F 10 Tf <29> Tj /H 10 Tf (A) Tj /F 10 Tf <28> Tj ET"})
    for (const bool is_right_to_left : {false, true})
      EXPECT_EQ(TextPage(drawn, 0, is_right_to_left).Get(), "(\u05D0)\u05D1\n");
  // Latin words don't change the order of the others.
  EXPECT_EQ(TextPage("BT /H 10 Tf 50 700 Td (CBA ) Tj /F 10 Tf (ab) Tj /H 10 Tf ( CCC) Tj ET").Get(),
            "\u05D2\u05D2\u05D2 ab \u05D0\u05D1\u05D2\n");
  // A comma of another font is drawn last.
  EXPECT_EQ(TextPage("BT /H 10 Tf 50 700 Td [(BA) -600 (CB)] TJ ET BT /F 10 Tf 63.1 700 Td (,) Tj ET").Get(),
            "\u05D1\u05D2, \u05D0\u05D1\n");
  // A vowel is drawn before the letter that it stands below.
  EXPECT_EQ(TextPage("BT /H 10 Tf 50 700 Td [(B) -400 (D) 400 (A)] TJ ET").Get(), "\u05D0\u05B7\u05D1\n");
  // As office programs draw it: the blank between both scripts is a text object of its own.
  const char* const apart =
      "BT /H 10 Tf 50 700 Td (BA) Tj ET BT /F 10 Tf 60 700 Td ( ) Tj ET BT /F 10 Tf 62.78 700 Td (ab) Tj ET";
  // BA takes 50 to 60, the blank 60 to 62.78, and "ab" starts right there. On a page read from the
  // right, "ab" is therefore first.
  EXPECT_EQ(TextPage(apart, 0, true).Get(), "ab \u05D0\u05D1\n");
  // Or word by word, as they are read
  const char* const words =
      "BT /H 10 Tf 62.78 700 Td (BA) Tj ET BT /F 10 Tf 60 700 Td ( ) Tj ET BT /H 10 Tf 50 700 Td (CB) Tj ET";
  // Or the blanks first
  const char* const blanks = "BT /F 10 Tf 60 700 Td ( ) Tj ET BT /H 10 Tf 50 700 Td [(CB) -278 (BA)] TJ ET";
  // The blank at 60 fills the gap that -278 leaves between both words, from 60 to 62.78. It must
  // give one blank between them, though it is drawn before either.
  EXPECT_EQ(TextPage(blanks, 0, true).Get(), "\u05D0\u05D1 \u05D1\u05D2\n");
  for (const bool is_right_to_left : {false, true})
    EXPECT_EQ(TextPage(words, 0, is_right_to_left).Get(), "\u05D0\u05D1 \u05D1\u05D2\n");
}

// The same page is asked twice, so putting words together must not change the extracted text
// itself.
TEST(TextExtractor, PutsBrokenWordsTogether) {
  const TextPage page("BT /F 10 Tf 12 TL 50 700 Td (an inter-) Tj T* (national word) Tj ET");
  EXPECT_EQ(page.Get(), "an inter-\nnational word\n");
  // The second half moves up to the first one and the hyphen goes. The line break then stands
  // behind the whole word, and "word" is left alone on its line.
  EXPECT_EQ(page.Get(true), "an international\nword\n");
}

TEST(TextExtractor, TellsPlacesAndStyles) {
  // The font has size 1 and the matrix scales by 10. The second matrix also turns by 90 degrees,
  // so "d" runs upwards from (100, 300).
  const TextPage page("BT 1 0 0 rg /F 1 Tf 10 0 0 10 50 700 Tm (ab c) Tj 0 10 -10 0 100 300 Tm (d) Tj ET");
  const PageText& text = page.extractor.GetText();
  const LineView line = FirstLine(text);
  EXPECT_FALSE(line.IsTurned());
  const Rect box = line.GetFirstWord().GetBox();
  EXPECT_NEAR(box.x1, 50, 0.01);
  // "a" and "b" are 0.556 ems wide each: 2 x 0.556 x 10 = 11.12.
  EXPECT_NEAR(box.x2, 50 + 11.12, 0.01);
  // The box reaches below the baseline at 700 and above the small letters, so it has room for more
  // than the outlines of "ab".
  EXPECT_LT(box.y1, 700);
  EXPECT_GT(box.y2, 707);
  EXPECT_EQ(FindStyle(line)->red, 255);
  EXPECT_EQ(GetFontName(*FindStyle(line)), "Helvetica");
  // Size 1 from Tf times the 10 of the matrix.
  EXPECT_EQ(FindStyle(line)->size, 10);  // as it is seen
  // One entry for each character of "ab c", a line end, "d" and a line end. Drawn characters have
  // their index; the blank has -1 and the line ends -2. The drawn blank still counts as 2, which
  // is why "c" has 3.
  EXPECT_EQ(text.positions, (std::vector<int32_t>{0, 1, -1, 3, -2, 4, -2}));
  EXPECT_TRUE(line.GetNext().IsTurned());
  // The quad follows the turned baseline: 300 + 0.556 x 10 = 305.56 is where "d" ends, measured
  // upwards.
  EXPECT_NEAR(line.GetNext().GetFirstWord().GetGlyphQuad(0)[1].y, 305.56, 0.01);
}

TEST(TextExtractor, WritesXML) {
  TextPage page("BT /F 10 Tf 50 700 Td (a <b) Tj ET");
  const std::string xml = Uni::FromUTF16Native(WriteXML(page.extractor, e_words).Body());
  // Only this part is compared, so the rest of the output may change. The "<" of the page has to
  // be escaped, or it would open a tag.
  EXPECT_NE(xml.find("<Line>\n<Word>a</Word>\n<Word>&lt;b</Word>\n</Line>\n"), std::string::npos) << xml;
  // In a PDF name, #BA#DA stands for two bytes, which are no valid UTF-8 together.
  const Style style{.font = page.Make("<</Subtype /Type1 /BaseFont /#BA#DA>>")};
  EXPECT_EQ(GetFontName(style), "\\xBA\\xDA");  // a name is any bytes, XML is text
}

}  // namespace
}  // namespace qox::PDF::Text
