// Pages that are filled say what they were told to, and all else stays where it belongs.
#include "tools/template/ContentReplacer.h"

#include <gtest/gtest.h>

#include "base/text/Unicode.h"
#include "pdf/content/ElementReaderImpl.h"
#include "sdf/doc/Document.h"
#include "sdf/test/TextObjects.h"
#include "text/page/TextExtractor.h"

namespace qox::PDF {
namespace {

// The constructor points doc at the document in pdf, so that it is set before a test makes its
// first object.
struct Replacing : testing::Test, TextObjects {
  Replacing() { doc = pdf.GetHandle(); }

  // The font is neither embedded nor a subset, so ValueFonts can write values in the page's own
  // font if that has their letters. The empty XObject dictionary is there for tests that add
  // images. The answer is the last page, which is the one just added.
  Page AddPage(const std::string& content) {
    SDF::Obj* const page = Make(
        "<</Type /Page /MediaBox [0 0 400 200] /Resources <</XObject <<>> /Font <</F <</Type /Font /Subtype /Type1 "
        "/BaseFont /Helvetica>> >> >> >>");
    page->Put("Contents", MakeStream("", content));
    pdf.PagePushBack(Page(page));
    return pdf.GetPage(pdf.GetPageCount());
  }
  // Each line with the place where its last word begins
  static std::vector<std::pair<std::string, double>> Read(const Page& page) {
    Text::TextExtractor text;
    text.Begin(page, nullptr, 0);
    std::vector<std::pair<std::string, double>> lines;
    for (Text::LineView line = Text::FirstLine(text.GetText()); line.IsValid(); line = line.GetNext()) {
      std::string words;
      double last = 0;
      for (Text::WordView word = line.GetFirstWord(); word.IsValid(); word = word.GetNext()) {
        words += (words.empty() ? "" : " ") + Uni::FromUTF16Native({word.GetText().data(), word.GetText().size()});
        last = word.GetBox().x1;
      }
      lines.emplace_back(words, last);
    }
    return lines;
  }

  PDFDoc pdf;
};

TEST_F(Replacing, PutsValuesInThePlacesOfKeys) {
  // Each case guards a rule of the search. "[name]" stays because case counts between delimiters,
  // while without them NAME also finds "Name" but not "Names", as only whole words match. With "d"
  // on both sides, Escape must leave the letter alone, or the pattern would look for digits. In
  // "many texts" the key is spread over three strings, so the value goes to the first and the
  // others only lose glyphs.
  const struct {
    const char *about, *content, *expected, *start, *end;
  } kCases[] = {
      {"in one text", "(Dear [NAME], hello) Tj", "Dear Ann, hello", "[", "]"},
      {"in many texts", "[(Dear [NA) 10 (ME) -20 (], hel) (lo)] TJ", "Dear Ann, hello", "[", "]"},
      {"two in a line", "([NAME] and [TOWN]!) Tj", "Ann and Llanfair!", "[", "]"},
      {"without a value", "([name] [NAMES] [NAME]) Tj", "[name] [NAMES] Ann", "[", "]"},
      {"letters as delimiters", "(dNAMEd [NAME]) Tj", "Ann [NAME]", "d", "d"},
      {"two braces", "({{NAME}} {NAME}) Tj", "Ann {NAME}", "{{", "}}"},
      {"words", "(Name, Names) Tj", "Ann, Names", "", ""},
      {"what its mark says", "/Span <</ActualText (Dear [NAME]) /Lang (en)>> BDC (Dear [NAME]) Tj EMC", "Dear Ann", "[",
       "]"},
  };
  for (const auto& test : kCases) {
    SCOPED_TRACE(test.about);
    const Page page = AddPage(std::string("BT /F 10 Tf 20 100 Td ") + test.content + " ET");
    ContentReplacer replacer;
    // The second value for the same key has to win, so "nobody" must not show up anywhere.
    replacer.AddString(u"NAME", u"nobody");
    replacer.AddString(u"NAME", u"Ann");
    replacer.AddString(u"TOWN", u"Llanfair");
    replacer.SetMatchStrings(UString(test.start), UString(test.end));
    replacer.Process(page);
    const auto lines = Read(page);
    ASSERT_EQ(lines.size(), 1);
    EXPECT_EQ(lines[0].first, test.expected);
  }
}

// Four lines check that a shift ends with its line: "Other" stays although the line above has
// moved, and a key broken between the last two lines leaves its value in the first of them only.
TEST_F(Replacing, MovesWhatFollowsInTheLine) {
  const Page page =
      AddPage("BT /F 10 Tf 20 100 Td ([NAME] next) Tj 0 -12 Td (Other) Tj 0 -12 Td (a [TO) Tj 0 -12 Td (WN] b) Tj ET");
  // The same line written directly, to compare where "next" begins. This tests the measured width
  // of the value against what the extractor sees.
  const Page filled = AddPage("BT /F 10 Tf 20 100 Td (Ann next) Tj ET");
  ContentReplacer replacer;
  replacer.AddString(u"NAME", u"Ann");
  replacer.AddString(u"TOWN", u"Bath");
  // The key is given with and without a blank, so the test doesn't depend on how the search reads
  // the line break within it.
  replacer.AddString(u"TO WN", u"Bath");
  replacer.Process(page);
  const auto lines = Read(page);
  ASSERT_EQ(lines.size(), 4);
  EXPECT_NEAR(lines[0].second, Read(filled)[0].second, 0.1);
  EXPECT_EQ(lines[1].first, "Other");
  EXPECT_EQ(lines[2].first, "a Bath");
  EXPECT_EQ(lines[3].first, "b");
}

// "Keep" begins at 20, left of the text area, while the old text begins at 120, inside it. The
// image area holds all of A, for a score of 2500 / 7700 or about 0.32, but only 10 of the 50 units
// of B's height, for 0.2 * 500 / 7700 or about 0.01. So A has to be replaced and B has to stay.
TEST_F(Replacing, FillsAreas) {
  const Page page = AddPage(
      "BT /F 10 Tf 1 0 0 rg 20 100 Td (Keep) Tj 100 0 Td (the old text) Tj ET q 50 0 0 50 300 10 cm /A Do Q q 50 0 0 "
      "50 310 100 cm /B Do Q");
  const auto make_image = [&] {
    return MakeStream("/Subtype /Image /Width 1 /Height 1 /ColorSpace /DeviceGray /BitsPerComponent 8", "x");
  };
  SDF::Obj* const images = page.GetSDFObj()->FindObjWithPath("Resources/XObject");
  SDF::Obj *const other = make_image(), *const added = make_image();
  images->Put("A", make_image());
  images->Put("B", other);
  ContentReplacer replacer;
  replacer.AddText({115, 90, 200, 110}, u"a new one");
  replacer.AddImage({290, 0, 360, 110}, *added);
  replacer.Process(page);
  ASSERT_EQ(Read(page).size(), 2);
  EXPECT_EQ(Read(page)[0].first + Read(page)[1].first, "Keepa new one");
  ElementReaderImpl reader;
  reader.Begin(page);
  std::vector<const SDF::Obj*> shown;
  while (const Element* const element = reader.Next()) {
    if (element->GetType() == Element::e_image) shown.push_back(element->GetXObject()->GetDirect());
  }
  // The order counts as well: the new picture is drawn where A was, before B.
  EXPECT_EQ(shown, (std::vector<const SDF::Obj*>{added->GetDirect(), other->GetDirect()}));
}

}  // namespace
}  // namespace qox::PDF
