// Nothing of what was redacted may be in the new file, wherever the page or others had it.
#include "tools/redact/Redactor.h"

#include <gtest/gtest.h>

#include <fstream>

#include "base/text/Unicode.h"
#include "graphics/font/CFFFontBuilder.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/FilterRW.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/content/ElementReaderImpl.h"
#include "pdf/font/FontEmbedding.h"
#include "pdf/image/ImageCreation.h"
#include "sdf/doc/Document.h"
#include "sdf/test/TextObjects.h"
#include "sdf/write/SaveState.h"
#include "text/page/TextExtractor.h"
#include "tools/content/test/SavedContent.h"

namespace qox::PDF::Redactor {
namespace {

// Pages of 200 x 200 with the font /F. The word "Secret" stands at 50, 100 in letters of 10.
struct Redacting : testing::Test, TextObjects {
  // Tests that begin again with another document have to set this handle again, too.
  Redacting() { doc = pdf.GetHandle(); }

  // `resources` goes into the resource dictionary beside the font, `entries` into the page itself.
  // The page is fetched from the document after it was added, as the last one.
  Page AddPage(const std::string& content, const std::string& resources = "", const std::string& entries = "") {
    SDF::Obj* const page = Make("<</Type /Page /MediaBox [0 0 200 200] /Resources <</Font <</F " + kFont + ">> " +
                                resources + ">> " + entries + ">>");
    page->Put("Contents", MakeStream("", content));
    pdf.PagePushBack(Page(page));
    return pdf.GetPage(pdf.GetPageCount());
  }
  // References can't be written in the syntax of a test: "/XObject /A" names the place of one.
  static void Put(SDF::Obj* container, const std::string& path, SDF::Obj* object) {
    // Goes down one name at a time and makes the dictionaries that are missing:
    // "ExtGState/G/SMask/G" ends in the mask's dictionary and sets its G there.
    const size_t slash = path.find('/');
    if (slash == std::string::npos) return void(container->Put(path.c_str(), object));
    const std::string key = path.substr(0, slash);
    SDF::Obj* next = container->FindObj(key.c_str());
    Put(next ? next : container->PutDict(key.c_str()), path.substr(slash + 1), object);
  }

  // Works on page 1. The overlay is off unless a test asks for it, so that the word "gone" doesn't
  // turn up in the text that is compared.
  void Redact(const Rect& rect, bool negative = false, Appearance look = {.redaction_overlay = false}) {
    const Redaction redaction{1, rect, negative, UString("gone")};
    Redactor::Redact(pdf, {&redaction, 1}, look);
  }

  // Has to come before GetText and before anything that reads `saved`, as these see the document
  // as it was last written. The string returned is for searching the file for what should have
  // left it.
  std::string Save() {
    saved = SaveAndOpen(pdf);
    return WriteDecoded(saved);
  }
  std::string GetText(uint32_t page = 1) {
    Text::TextExtractor text;
    text.Begin(saved.GetPage(page), nullptr, 0);
    return Uni::FromUTF16Native(text.GetAsText(false).Body());
  }

  inline static const std::string kFont = "<</Type /Font /Subtype /Type1 /BaseFont /Helvetica>>";
  PDFDoc pdf, saved;
};

// Puts the word, or others at its place, wherever a page can lead to it: its content, forms, a
// pattern, a soft mask, an annotation, private data, the structure and an outline title. One
// redaction has to clear them all.
TEST_F(Redacting, LeavesNoCopyOfTheWord) {
  const std::string word = "BT /F 10 Tf 50 100 Td (Secret) Tj ET ";
  const std::string fonts = "/Resources <</Font <</F " + kFont + ">> >> ";
  SDF::Obj* const form = MakeStream("/Type /XObject /Subtype /Form /BBox [0 0 200 200] " + fonts, word);
  SDF::Obj* const unbound = MakeStream("/Type /XObject /Subtype /Form /BBox [0 0 200 200]", word);  // the page's fonts
  SDF::Obj* const pattern = MakeStream(
      "/PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 200 200] /XStep 200 /YStep "
      "200 " +
          fonts,
      word);
  SDF::Obj* const group = MakeStream(
      "/Type /XObject /Subtype /Form /BBox [0 0 200 200] /Group <</S /Transparency /CS "
      "/DeviceGray>> " +
          fonts,
      word);
  SDF::Obj* const resources = Make("<</Font <</F " + kFont + ">> >>");
  Put(resources, "XObject/A", form);
  Put(resources, "XObject/B", unbound);
  Put(resources, "Pattern/P", pattern);
  Put(resources, "ExtGState/G", Make("<</SMask <</S /Luminosity>> >>"));
  Put(resources, "ExtGState/G/SMask/G", group);
  // "Hidden" stands at the same place as "Secret", and its replacement text "Covert" is in no
  // glyph, so it has to go along with the letters it stands for. "Public" lies at 20, well below
  // the area.
  const Page page = AddPage("/Span <</ActualText (Covert)>> BDC BT /F 10 Tf 50 100 Td (Hidden) Tj ET EMC " + word +
                                "/A Do /B Do /Pattern cs /P scn 0 0 200 200 re f "
                                "/G gs BT /F 10 Tf 50 20 Td (Public) Tj ET",
                            "",
                            "/PieceInfo <</X <</Private (Secret)>> >> /Annots [<</Type /Annot /Subtype /Text /Rect "
                            "[60 100 70 110] /Contents (Secret)>>]");
  const Page other = AddPage("BT /F 10 Tf 50 20 Td (Other) Tj ET");
  // Both pages share one dictionary of resources. The second page isn't redacted and shows none of
  // the forms, yet it mustn't keep the old ones in the file.
  for (const Page& p : {page, other}) p.GetSDFObj()->Put("Resources", resources);
  pdf.GetRoot()->Put("StructTreeRoot", Make("<</Type /StructTreeRoot /K <</S /P /Alt (Secret)>> >>"));
  SDF::Obj* const title = Make("<</Title (About Secret, Hidden and Covert things) /Dest [/Fit]>>");
  // The title leads to the redacted page. The page goes in front of /Fit to make a complete
  // destination.
  title->FindObj("Dest")->Insert(0, page.GetSDFObj());
  Put(pdf.GetRoot(), "Outlines/First", title);
  Put(pdf.GetRoot(), "Outlines/Last", title);
  // Shows that the search finds the word while it is there; without this, the checks below could
  // pass for nothing.
  EXPECT_NE(Save().find("Secret"), std::string::npos);

  // The word is 28.9 wide and so reaches from 50 to 78.9, within the area.
  Redact({49, 95, 85, 112});
  const std::string file = Save();
  for (const char* const gone : {"Secret", "Hidden", "Covert"}) {
    // On failure, shows up to 300 bytes before the find. Taking the maximum first keeps the
    // subtraction from going below 0 for a find near the start.
    EXPECT_EQ(file.find(gone), std::string::npos) << file.substr(std::max<size_t>(file.find(gone), 300) - 300, 600);
  }
  EXPECT_EQ(GetText(1), "Public\n");
  EXPECT_EQ(GetText(2), "Other\n");
}

// Letters that go leave a gap of their width, so those after them mustn't move. The second line
// does the same within an array of strings and adjustments.
TEST_F(Redacting, TakesLettersAndLeavesOthersInTheirPlaces) {
  AddPage("BT /F 10 Tf 20 100 Td (a Secret b) Tj 0 -12 Td [(next) -500 (li) 10 (ne) -250 (Secret)] TJ ET");
  // "Secret" runs from 28.34 to 57.24. The area also covers "b", which starts at 60.02, by 0.98 of
  // its 5.56, or 18 %, which is below the 30 % from which a glyph goes.
  Redact({28, 95, 61, 112});
  // The word starts at 61.86 here. Its "S" is 6.67 wide and covered from 65 on, by about 53 %, so
  // it goes with the rest.
  Redact({65, 84, 100, 94});
  EXPECT_EQ(Save().find("Secret"), std::string::npos);
  EXPECT_EQ(GetText(), "a\nb\nnext line\n");  // far apart now
  Text::TextExtractor text;
  text.Begin(saved.GetPage(1), nullptr, 0);
  const Text::LineView b = Text::FirstLine(text.GetText()).GetNext();
  ASSERT_TRUE(b.IsValid());
  // The start, "a", a space, the removed word and another space: 60.02, where "b" stood before.
  EXPECT_NEAR(b.GetBox().x1, 20 + 5.56 + 2.78 + 28.9 + 2.78, 0.01);
}

// Three cases where looking at the ink, or at too few areas, would leave text behind.
TEST_F(Redacting, TakesAllTextThatAnAreaIsMeantFor) {
  struct Case {
    std::string content;
    std::vector<Rect> areas;
  };
  // Invisible text, with an area that ends just half a unit above the baseline, then a tall area
  // beside a small one, then a glyph drawn far out of its box. In the second case the tall area
  // starts at 10, far below the text, and is 110 high. The search among sorted areas has to go
  // back that far; by the small one's height of 5 it would pass over it.
  const Case cases[] = {{"BT /F 10 Tf 3 Tr 50 100 Td (Secret) Tj ET", {{40, 90, 100, 100.5}}},  // below a scan
                        {"BT /F 10 Tf 50 100 Td (Secret) Tj ET", {{40, 10, 100, 120}, {0, 0, 5, 5}}},
                        {"BT /T 10 Tf 50 100 Td (a) Tj ET", {{49, 99, 61, 111}}}};  // the word's box, which ink leaves
  for (const auto& [content, areas] : cases) {
    pdf = PDFDoc();
    doc = pdf.GetHandle();
    SDF::Obj* const font = Make(
        "<</Type /Font /Subtype /Type3 /FontMatrix [0.001 0 0 0.001 0 0] /FontBBox [0 0 1000 1000] /FirstChar 97 "
        "/Widths [1000] /Encoding <</Differences [97 /a]>> /CharProcs <<>> >>");
    // Draws from 4000 below the baseline to 800 above it, which at size 10 is 40 below and 8
    // above. The area covers the box from 50 to 60 and 100 to 110, but not the ink down to 60.
    Put(font, "CharProcs/a", MakeStream("", "1000 0 d0 0 -4000 1000 4800 re f"));
    Put(AddPage(content).GetSDFObj(), "Resources/Font/T", font);
    std::vector<Redaction> redactions;
    for (const Rect& area : areas) redactions.push_back({1, area, false, {}});
    // Called directly, since the helper takes a single area, and both areas of a case have to be
    // there at once.
    Redactor::Redact(pdf, redactions, {.redaction_overlay = false});
    Save();
    EXPECT_EQ(GetText(), "") << content;
  }
}

// A glyph's drawing tells what was written, so its procedure has to leave the font once no text
// shows it.
TEST_F(Redacting, TakesGlyphsOutOfFontsThatNobodyShowsAnyMore) {
  SDF::Obj* const font = Make(
      "<</Type /Font /Subtype /Type3 /FontMatrix [0.001 0 0 0.001 0 0] /FontBBox [0 0 1000 1000] /FirstChar 97 /Widths "
      "[1000 1000] /Encoding <</Differences [97 /one /two]>> /CharProcs <<>> >>");
  // The two procedures differ in their numbers, which the test later looks for in the file.
  Put(font, "CharProcs/one", MakeStream("", "1000 0 d0 0 0 999 999 re f"));
  Put(font, "CharProcs/two", MakeStream("", "1000 0 d0 0 0 888 888 re f"));
  Put(AddPage("BT /T 10 Tf 50 100 Td (ab) Tj ET").GetSDFObj(), "Resources/Font/T", font);
  // "a" lies from 50 to 60 and stays; "b" lies from 60 to 70 and is covered from 61 on.
  Redact({61, 95, 75, 112});
  const std::string file = Save();
  EXPECT_NE(file.find("999 999"), std::string::npos);
  EXPECT_EQ(file.find("888 888"), std::string::npos);
}

// A filled square and a thick line each lose a part, and a rectangle under a clip goes altogether.
// The area reaches beyond the page on purpose.
TEST_F(Redacting, CutsDrawings) {
  AddPage("q 1 0 0 rg 0 0 100 100 re f Q 10 w 0 150 m 200 150 l S q 0 0 200 200 re W n 150 20 20 20 re f Q");
  Redact({50, -10, 300, 300});
  Save();
  ElementReaderImpl reader;
  reader.Begin(saved.GetPage(1));
  std::vector<Rect> boxes;
  while (const Element* element = reader.Next()) {
    Rect box;
    // Clipping paths paint nothing, so they don't count among the two drawings that are left.
    if (element->GetType() == Element::e_path && !element->IsClippingPath() && element->GetBBox(box))
      boxes.push_back(box);
  }
  ASSERT_EQ(boxes.size(), 2u);
  // The square from 0 to 100 ends at the left edge of the area.
  EXPECT_TRUE(boxes[0].Equals({0, 0, 50, 100}));
  EXPECT_NEAR(boxes[1].x2, 55, 0.01);  // with half of its width
}

// What a path was filled with leaves with it, though the state that it set holds for what comes next.
TEST_F(Redacting, TakesDrawingsInPatternsThatNothingShowsAnyMore) {
  // The rectangle lies wholly in the area from 40 to 80 that is redacted below. It goes, and what
  // is left of it is the pattern as the current fill.
  const std::string fill = "/Pattern cs /P scn 50 50 20 20 re f ";
  // Here the color space is written out in the content. The line that follows is stroked, so it
  // doesn't need the pattern that is set for filling.
  const std::string direct = "[/Pattern /DeviceRGB] cs /P scn 50 50 20 20 re f 0 0 m 9 9 l S ";
  struct Case {
    std::string content;
    // Whether something that is left still fills with the pattern, so that its drawing has to stay
    // in the file.
    bool stays = false;
  };
  // The pattern stays where a later fill takes over the color that was set: form Z and glyph "b"
  // do so, while X, Y and glyph "a" set grey before they paint anything that is left. Strokes
  // don't count for a fill pattern, nor fills for a stroke pattern. In "ab" at 24, "b" lies from
  // 34 to 44, is covered by 40 % of its width and goes; in "ba" it lies from 24 to 34 and stays.
  const Case cases[] = {{fill},
                        {"q " + fill + "Q 0 0 9 9 re f"},
                        {fill + "0 g 0 0 9 9 re f"},
                        {fill + "0 0 m 9 9 l S"},
                        {"/Pattern CS /P SCN 50 50 20 20 re S BT /F 9 Tf (x) Tj ET"},
                        {"/Pattern cs /P scn 50 50 20 20 re 99 99 m 150 150 l B"},
                        {fill + "/X Do"},
                        {fill + "/Y Do"},
                        {fill + "/Z Do", true},
                        {fill + "BT /T 10 Tf (a) Tj ET"},
                        {fill + "BT /T 10 Tf (b) Tj ET", true},
                        {fill + "BT /T 10 Tf 24 45 Td (ab) Tj ET"},
                        {fill + "BT /T 10 Tf 24 45 Td (ba) Tj ET", true},
                        {direct},
                        {direct + "0 0 9 9 re f", true}};
  for (const auto& [content, stays] : cases) {
    pdf = PDFDoc();
    doc = pdf.GetHandle();
    // Its numbers occur nowhere else in the document, so finding "77 77 m" means that the
    // pattern's stream was written.
    SDF::Obj* const pattern =
        MakeStream("/PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 99 99] /XStep 99 /YStep 99 /Resources <<>>",
                   "77 77 m 88 88 l S");
    SDF::Obj* const font = Make(
        "<</Type /Font /Subtype /Type3 /FontMatrix [0.001 0 0 0.001 0 0] /FontBBox [0 0 999 999] /FirstChar 97 /Widths "
        "[1000 1000] /Encoding <</Differences [97 /a /b]>> /CharProcs <<>> >>");
    Put(font, "CharProcs/a", MakeStream("", "1000 0 d0 0 g 0 0 999 999 re f"));
    Put(font, "CharProcs/b", MakeStream("", "1000 0 d0 0 0 999 999 re f"));
    SDF::Obj* const page = AddPage(content).GetSDFObj();
    const std::string form = "/Type /XObject /Subtype /Form /BBox [0 0 99 99] /Resources <<>>";
    Put(page, "Resources/XObject/X", MakeStream(form, "0 g 0 0 9 9 re f"));
    // Its first rectangle would use the pattern, but lies in the redacted area; the second one
    // comes after grey was set.
    Put(page, "Resources/XObject/Y", MakeStream(form, "50 50 20 20 re f 0 g 0 0 9 9 re f"));
    Put(page, "Resources/XObject/Z", MakeStream(form, "0 0 9 9 re f"));
    Put(page, "Resources/Font/T", font);
    Put(page, "Resources/Pattern/P", pattern);
    Redact({40, 40, 80, 80});
    // Checks both ways: a pattern still in use mustn't be lost, and one out of use mustn't be
    // left.
    EXPECT_EQ(Save().find("77 77 m") != std::string::npos, stays) << content;
  }
}

// A form may paint with what it finds set, so its copy is only for that.
TEST_F(Redacting, KeepsPatternsOfFormsApart) {
  SDF::Obj* const page =
      AddPage("/Pattern cs /P scn /X Do /Q scn /X Do BT /F 10 Tf 50 100 Td (Secret) Tj ET").GetSDFObj();
  // The word forces the form to be copied. The line before the last rectangle is only stroked; the
  // rectangle is filled with whatever pattern the page has set.
  Put(page, "Resources/XObject/X",
      MakeStream("/Type /XObject /Subtype /Form /BBox [0 0 200 200]",
                 "BT /F 10 Tf 50 100 Td (Secret) Tj ET 0 0 m 9 9 l S 10 10 9 9 re f"));
  // The two patterns have the same content but are different objects, so they can be told apart by
  // their address below.
  for (const char* const name : {"P", "Q"}) {
    Put(page, std::string("Resources/Pattern/") + name,
        MakeStream("/PatternType 1 /PaintType 1 /TilingType 1 /BBox [0 0 9 9] /XStep 9 /YStep 9 /Resources <<>>",
                   "0 0 1 1 re f"));
  }
  Redact({49, 95, 85, 112});
  EXPECT_EQ(Save().find("Secret"), std::string::npos);
  ElementReaderImpl reader;
  reader.Begin(saved.GetPage(1));
  std::set<const SDF::Obj*> patterns;
  while (const Element* const element = reader.Next()) {
    if (element->GetType() != Element::e_form) continue;
    const IPDFElementReader::Scope form = reader.ScopedFormBegin();
    while (const Element* const inner = reader.Next()) {
      // The stroked line is passed over. What is left to fill is the rectangle, once for each time
      // that the page draws the form.
      if (inner->IsFilled()) patterns.insert(inner->GetGState().GetFillPattern().GetSDFObj());
    }
  }
  // One pattern alone would mean that both drawings of the form ended up with the same one.
  EXPECT_EQ(patterns.size(), 2);
}

// Its letters are numbered by their first use, as some programs do it: S, e, c, r, t, a.
TEST_F(Redacting, SortsLettersThatTellHowTheTextBegan) {
  constexpr const char* kPath = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
  // The font isn't installed everywhere, and without it there is nothing to test.
  if (!std::ifstream(kPath)) GTEST_SKIP();
  SDF::Obj* const dictionary =
      Font::CreateCIDTrueTypeFont(pdf.GetDocument(), UString(StringRef(kPath)), true, false).GetSDFObj();
  std::map<uint32_t, uint32_t> old_codes;
  Fnt::UsedCodes used;
  for (const char16_t letter : std::u16string(u"Secrta")) {
    // The size is read before the entry is added, so codes start at 1: S is 1, e 2, c 3, r 4, t 5
    // and a 6.
    const auto code = static_cast<uint32_t>(used.size() + 1);
    old_codes[code] = letter;
    used[code] = 2;
  }
  Fnt::CFFFontBuilder builder;
  // Kept because the font is fetched by its number once its program has been made.
  const uint32_t number = dictionary->GetObjNum();
  Fnt::CreateCIDFontProgram(pdf.GetDocument(), *dictionary, used, builder, {.old_codes = &old_codes});
  // By these codes, the first string is "Secret" and the second is "cat", which shares its c and t
  // with the first.
  const Page page = AddPage("BT /G 10 Tf 50 100 Td <000100020003000400020005> Tj 0 -50 Td <000300060005> Tj ET");
  Put(page.GetSDFObj(), "Resources/Font/G", pdf.GetDocument().GetObj(number));
  Save();
  // The codes must read correctly before the redaction, or the later result would prove nothing.
  EXPECT_EQ(GetText(), "Secret\ncat\n");

  // Covers the line at 100; "cat" is at 50 and stays.
  Redact({49, 95, 120, 112});
  Save();
  EXPECT_EQ(GetText(), "cat\n");
  ElementReaderImpl reader;
  reader.Begin(saved.GetPage(1));
  const Element* element = reader.Next();
  while (element && element->GetType() != Element::e_text) element = reader.Next();
  ASSERT_TRUE(element);
  // The letters left are numbered by the alphabet: a is 1, c is 2, t is 3, so "cat" is 2, 1, 3.
  // The old codes 3, 6, 5 would show that others came first, and in which order. The length is
  // given because the string contains zero bytes.
  EXPECT_EQ(element->GetTextData().ToStdString(), std::string("\0\2\0\1\0\3", 6));
}

// Pixels that an area touches get the fill color in the picture itself, so that the old values are
// in the file no more.
TEST_F(Redacting, PaintsPictures) {
  SDF::Obj* const image = MakeStream("/Subtype /Image /Width 4 /Height 2 /BitsPerComponent 8 /ColorSpace /DeviceGray",
                                     "\x01\x02\x03\x04\x05\x06\x07\x08");
  image->Put("SMask", image->Clone());  // it may have the shape of what goes
  Put(AddPage("100 0 0 100 0 0 cm /I Do").GetSDFObj(), "Resources/XObject/I", image);
  // Each pixel is 25 wide and 50 high on the page. From 60 on, the area meets the third and fourth
  // column and, as rows start at the top, the first row.
  Redact({60, 60, 300, 300});  // touches the two pixels on the upper right
  Save();
  const SDF::Obj* const images = saved.GetPage(1).GetSDFObj()->FindObjWithPath("Resources/XObject");
  // The picture may have another name by now, so the first entry is taken.
  const SDF::Obj* const made = (*images->Entries().begin()).value;
  // The default color for redacted content is 0.3, and 0.3 * 255 = 76.5 is rounded to 77.
  EXPECT_EQ(Filters::ReadAll(*made->GetDecodedStream()), (std::vector<unsigned char>{1, 2, 77, 77, 5, 6, 7, 8}));
  // The mask becomes opaque where the picture was painted; otherwise its old values there would
  // still outline what was removed.
  EXPECT_EQ(Filters::ReadAll(*made->FindObj("SMask")->GetDecodedStream()),
            (std::vector<unsigned char>{1, 2, 255, 255, 5, 6, 7, 8}));
}

// The row has 10 pixels but just 6 bytes of data. Those bytes are content as well and have to be
// painted over, even though the row is incomplete.
TEST_F(Redacting, PaintsRowsThatEndEarly) {
  SDF::Obj* const image =
      MakeStream("/Subtype /Image /Width 10 /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceGray", "Secret");
  Put(AddPage("100 0 0 100 0 0 cm /I Do").GetSDFObj(), "Resources/XObject/I", image);
  // Each pixel is 10 wide, so from 5 on the area touches every one, the first by half.
  Redact({5, -10, 300, 300});
  EXPECT_EQ(Save().find("Secret"), std::string::npos);
}

// A JPEG 2000 picture may go without a color space entry, since its data state one. It has to be
// decoded and painted all the same, and not be dropped.
TEST_F(Redacting, KeepsPicturesWhoseSamplesStateTheirColors) {
  // 16 x 16 pixels with three components of one byte each.
  const std::vector<uint8_t> grey(size_t{3} * 16 * 16, 100);
  Filters::ExtBufInputFilter source(grey.data(), grey.size());
  Filters::FilterReader samples(source);
  SDF::Obj* const image =
      CreateImage(pdf.GetDocument(), samples, {16, 16, 8, ColorSpace::CreateDeviceRGB()}, Make("[/JP2]"));
  // Taken out after the picture was made, since making it needs the color space.
  image->Erase("ColorSpace");
  Put(AddPage("100 0 0 100 0 0 cm /I Do").GetSDFObj(), "Resources/XObject/I", image);
  Redact({60, 60, 300, 300});
  Save();
  ElementReaderImpl reader;
  reader.Begin(saved.GetPage(1));
  const Element* const element = reader.Next();
  EXPECT_TRUE(element && element->GetType() == Element::e_image);
}

// The word is put into comments, names, keys and entries that no viewer shows as page content, and
// all of them have to be gone from the file.
TEST_F(Redacting, LeavesNothingThatReadersPassOver) {
  SDF::Obj* const look = MakeStream("/Type /XObject /Subtype /Form /BBox [0 0 9 9]", "% Secret look");
  // The corners of its box are in reverse order, so a box that isn't put in order first would seem
  // to be empty, and the text in it would be missed.
  SDF::Obj* const turned =
      MakeStream("/Type /XObject /Subtype /Form /BBox [0 200 200 0] /Resources <</Font <</F " + kFont + ">> >>",
                 "BT /F 10 Tf 50 100 Td (Secret) Tj ET");
  // The line has a negative width and lies in the area, so it has to go as well. The key of the
  // page and the name of the annotation's icon hold the word, too.
  const Page page =
      AddPage("% Secret remark\nBT /F 10 Tf 50 20 Td (Public) Tj ET -2 w 50 100 m 77 100 l S /X Do", "",
              "/SecretKey 1 /Annots [<</Type /Annot /Subtype /Stamp /Rect [60 100 70 110] /Name /SecretIcon>>]");
  // The annotation's appearance is the same stream that the form resources get below, so removing
  // the annotation alone would leave it in the file.
  page.GetAnnot(0)->PutDict("AP")->Put("N", look);
  Put(page.GetSDFObj(), "Resources/XObject/X", turned);
  Put(pdf.GetRoot(), "AcroForm/DR/XObject/FRM", look);
  // A field whose widget is on no page any more, while its value still has the word. It is in two
  // lists, and either would keep it.
  SDF::Obj* const flattened = Make("<</FT /Tx /T (a) /V (A Secret) /Subtype /Widget>>");
  for (const char* const list : {"Fields", "CO"})
    pdf.GetRoot()->FindObj("AcroForm")->PutArray(list)->PushBack(flattened);
  // Names of appearances repeat the name of the icon, even where they lead to nothing.
  Put(pdf.GetRoot(), "Names/AP", Make("<</Names [(SecretIcon-ENU-0) null (~icon+SecretIcon+1:2:3-ENU-0) null]>>"));
  Put(pdf.GetRoot(), "AcroForm/XFA", MakeStream("", "<a>A Secret</a>"));
  Put(pdf.GetRoot(), "Private", Make("[(Secret)]"));
  Put(pdf.GetRoot(), "Names/URLS", Make("<</Names [(file:a) <</Type /SpiderContentSet /T (Secret title)>>]>>"));
  Put(pdf.GetRoot(), "Perms/DocMDP", Make("<</Type /Sig /Reason (Secret)>>"));
  (*pdf.GetDocument().xref.GetEntry(0))->Put("AdditionalStreams", MakeStream("", "Secret source"));
  // Covers the annotation, the line and the text in the form, but not "Public" at 20.
  Redact({40, 90, 100, 120});
  const std::string file = Save();
  EXPECT_EQ(file.find("Secret"), std::string::npos);
  // The line's points mustn't be in the file either, not even without being painted.
  EXPECT_EQ(file.find("77 100 l"), std::string::npos);
  EXPECT_EQ(GetText(), "Public\n");
}

// "inside" runs from 20 to about 46, within the area up to 60; "outside" starts at 120 and has to
// go.
TEST_F(Redacting, KeepsOnlyNegativeAreas) {
  AddPage("BT /F 10 Tf 20 100 Td (inside) Tj 100 0 Td (outside) Tj ET");
  AddPage("BT /F 10 Tf 20 100 Td (elsewhere) Tj ET");
  const Redaction redaction{1, {15, 95, 60, 112}, true, {}};
  // The last argument extends the negative mode, so the second page, which has no redaction of its
  // own, is blanked.
  Redactor::Redact(pdf, {&redaction, 1}, {}, true);
  const std::string file = Save();
  EXPECT_EQ(GetText(1), "inside\n");
  EXPECT_EQ(GetText(2), "");
  EXPECT_EQ(file.find("outside"), std::string::npos);
}

// A form drawn under a soft mask has another form in it. Cutting both mustn't set the mask a
// second time inside: a mask of 0.5 applied twice would let through a quarter, not a half.
TEST_F(Redacting, SetsMasksOnce) {
  const std::string group = "/Type /XObject /Subtype /Form /BBox [0 0 200 200] /Group <</S /Transparency>> ";
  // The matrix turns the y axis over and has odd fractions, so that going back and forth between
  // the spaces rounds.
  SDF::Obj* const page = AddPage("0.75 0 0 -0.75 14.173228 164.17322 cm /G gs /X Do").GetSDFObj();
  SDF::Obj* const form = MakeStream(group, "q /Y Do Q");
  Put(form, "Resources/XObject/Y", MakeStream(group, "0 0 200 200 re f"));
  Put(page, "Resources/XObject/X", form);
  Put(page, "Resources/ExtGState/G", Make("<</SMask <</S /Luminosity>> >>"));
  Put(page, "Resources/ExtGState/G/SMask/G", MakeStream(group, "0.5 g 0 0 200 200 re f"));
  Redact({52.387, 106.865, 139.067, 167.76}, true);  // cut again, its corners move by a hair
  Save();
  ElementReaderImpl reader;
  reader.Begin(saved.GetPage(1));
  const Element* element = reader.Next();
  while (element && element->GetType() != Element::e_form) element = reader.Next();
  // The mask has to be in force where the outer form is drawn.
  ASSERT_TRUE(element && element->GetGState().GetSoftMask());
  // No graphics state in the form's own resources means that nothing in it sets the mask again.
  EXPECT_FALSE(element->GetXObject()->FindObjWithPath("Resources/ExtGState"));
}

// Callers count on it that whatever went through here has no structure and takes a full save.
TEST_F(Redacting, TakesTheStructureEvenWhenNoPageIsMeant) {
  // The document has no pages, so the redaction of page 1 meets nothing.
  pdf.GetRoot()->PutDict("StructTreeRoot");
  pdf.GetRoot()->PutDict("PieceInfo");
  Redact({0, 0, 9, 9});
  EXPECT_FALSE(pdf.GetRoot()->FindObj("StructTreeRoot"));
  // Other private data is left alone when nothing was redacted.
  EXPECT_TRUE(pdf.GetRoot()->FindObj("PieceInfo"));
  EXPECT_TRUE(SDF::IsFullSaveRequired(pdf.GetDocument()));
}

// The area is given as the turned page is displayed, and the text written there has to be upright
// in that view, whether it is wrapped or fitted into one line.
TEST_F(Redacting, WritesTextOverTurnedPages) {
  for (const bool wraps : {false, true}) {
    pdf = PDFDoc();
    doc = pdf.GetHandle();
    AddPage("BT /F 10 Tf 20 100 Td (text) Tj ET", "", "/Rotate 90");
    const Redaction redaction{1, {10, 20, 110, 70}, false, UString("gone")};
    // The last argument says that the rectangle is in the coordinates of the displayed page.
    Redactor::Redact(pdf, {&redaction, 1}, {.wrap_overlay_text = wraps}, false, true);
    Save();
    Text::TextExtractor text;
    text.Begin(saved.GetPage(1), nullptr, 0);
    Text::LineView line = Text::FirstLine(text.GetText());
    while (line.IsValid() && !line.IsTurned()) line = line.GetNext();
    // The page's own text isn't turned and is passed over by the loop, so the line found here is
    // the one that was written over the area.
    ASSERT_TRUE(line.IsValid());
    // A page turned by 90 degrees needs its text at 90 degrees in its own space to be read level.
    EXPECT_NEAR(line.GetDirection(), 90, 1);
    // Brings the line's box from the page's own space to the displayed one, where the area was
    // given.
    const Rect box = line.GetBox().Transform(saved.GetPage(1).GetDefaultMatrix());
    // Allows one unit around the area, and takes 5 off the box at the top and at the bottom before
    // comparing.
    EXPECT_TRUE(Rect(9, 19, 111, 71).ContainsRect({box.x1, box.y1 + 5, box.x2, box.y2 - 5}));
  }
}

}  // namespace
}  // namespace qox::PDF::Redactor
