/*
 * Tests how pages are laid out on sheets, from the geometry of the cells to complete target
 * documents. The sources are small and built in memory, and the results are judged by rectangles,
 * page counts, page widths and extracted text. The sheet test takes its settings through
 * ReadPrintSettings, so it covers the reading of the dictionary as well.
 */
#include "convert/print/PrintFormatter.h"

#include <gtest/gtest.h>

#include "convert/pages/test/PageSource.h"
#include "convert/print/PrintSettings.h"
#include "sdf/doc/Document.h"
#include "text/page/TextExtractor.h"

namespace qox::PDF {
namespace {

// Ends each page's text with "|", so that expectations can tell where a page stops.
std::string GetText(const PDFDoc& doc) {
  std::string all;
  for (uint32_t i = 1; i <= doc.GetPageCount(); ++i) {
    Text::TextExtractor text;
    text.Begin(doc.GetPage(i), nullptr, 0);
    all += text.GetAsText(false).ConvertToUtf8() + "|";
  }
  return all;
}

TEST(PrintFormatter, FillsTheCellsInTheirOrder) {
  // Two cells are enough to tell the orders apart: the first shows the side where filling starts,
  // the second whether it goes on across or down.
  const struct {
    PrintFormat::Order order;
    Rect first, second;
  } kCases[] = {
      {PrintFormat::rows, {0, 400, 300, 800}, {300, 400, 600, 800}},
      {PrintFormat::rows_from_right, {300, 400, 600, 800}, {0, 400, 300, 800}},
      {PrintFormat::columns, {0, 400, 300, 800}, {0, 0, 300, 400}},
      {PrintFormat::columns_from_right, {300, 400, 600, 800}, {300, 0, 600, 400}},
  };
  for (const auto& c : kCases) {
    PrintFormat format{.across = 2, .down = 2, .order = c.order, .paper = {0, 0, 600, 800}};
    const std::vector<Rect> cells = format.GetCells();
    // Two rectangles that contain each other are equal.
    EXPECT_TRUE(cells[0].ContainsRect(c.first) && c.first.ContainsRect(cells[0])) << c.order;
    EXPECT_TRUE(cells[1].ContainsRect(c.second) && c.second.ContainsRect(cells[1])) << c.order;
  }
}

TEST(PrintFormatter, TurnsThePrintableAreaWithThePaper) {
  // The upright paper gets turned and the wide one doesn't, but both end as 800 x 600, so the area
  // must be swapped either way. In a grid of 1 x 1 the sole cell is that area.
  for (const Rect& paper : {Rect(0, 0, 600, 800), Rect(0, 0, 800, 600)}) {
    PrintFormat format{.paper = paper, .is_landscape = true, .printable = Rect(10, 20, 590, 780)};
    format.TurnPaper();
    const Rect cell = format.GetCells().front();
    EXPECT_TRUE(cell.x1 == 20 && cell.y1 == 10 && cell.x2 == 780 && cell.y2 == 590) << paper.x2;
  }
}

TEST(PrintFormatter, PutsPagesOnSheets) {
  const PageSource source("BT /F 12 Tf 30 30 Td (One) Tj ET");
  // Three pages on 2 x 1 need two sheets, and so do 17 on 4 x 4, where 16 fit on one. Code 9 is
  // 210 mm wide, and 210 / 25.4 * 72 = 595.28. Without "NupType" the last grid is ignored, so two
  // pages take two sheets.
  const struct {
    const char* settings;
    uint32_t pages, sheets;
    double width;
  } kCases[] = {
      {"<<>>", 3, 3, 612},
      {"<</NupType 1>>", 3, 2, 792},
      {"<</NupType 5 /PaperSize 9>>", 17, 2, 595.28},
      {"<</NupX 2 /NupY 2>>", 2, 2, 612},
  };
  for (const auto& c : kCases) {
    PDFDoc target;
    const PrintSettings settings = ReadPrintSettings(PageSource("").Make(c.settings));
    // Repeats page 1, so this also covers entries that share one copy and one form.
    FormatForPrint(source.pdf, std::vector<uint32_t>(c.pages, 1), target, settings.format);
    EXPECT_EQ(target.GetPageCount(), c.sheets) << c.settings;
    EXPECT_NEAR(target.GetPage(1).GetPageWidth(), c.width, 0.1) << c.settings;
  }
}

TEST(PrintFormatter, LeavesOutHiddenLayersOfTheSameName) {
  PageSource source("BT /F 12 Tf 30 90 Td /OC /A BDC (One) Tj EMC 0 -30 Td /OC /B BDC (Two) Tj EMC ET");
  SDF::Obj* const properties = source.pdf.GetPage(1).GetSDFObj()->FindObj("Resources")->PutDict("Properties");
  SDF::Obj* const groups[] = {source.Make("<</Type /OCG /Name (L)>>"), source.Make("<</Type /OCG /Name (L)>>")};
  properties->Put("A", groups[0]);
  properties->Put("B", groups[1]);
  SDF::Obj* const all = source.pdf.GetRoot()->PutDict("OCProperties");
  SDF::Obj* const list = all->PutArray("OCGs");
  for (SDF::Obj* const group : groups) list->PushBack(group);
  all->PutDict("D");

  OCG::Context layers{OCG::Config(source.pdf.GetOCGConfig())};
  // Just one group is on in each round, so a mix-up of the two would bring out the wrong word.
  for (const bool is_first : {true, false}) {
    layers.SetState(groups[0], is_first);
    layers.SetState(groups[1], !is_first);
    PDFDoc target;
    FormatForPrint(source.pdf, {1}, target, {.layers = &layers});
    EXPECT_EQ(GetText(target), is_first ? "One\n|" : "Two\n|");
  }
}

TEST(PrintFormatter, CopesWithSharedFields) {
  PageSource source("", "[<</Type /Annot /Subtype /Widget /FT /Tx /T (a) /Rect [0 0 9 9]>>]");
  SDF::Obj* const field = source.Make("<</Type /Annot /Subtype /Widget /FT /Tx /T (b) /Rect [0 0 9 9]>>");
  source.pdf.PagePushBack(source.pdf.PageCreate(Rect(0, 0, 30, 30)));
  // Both pages list the same object. It has no print flag, so RemoveUnprinted takes it from each
  // of the copies.
  for (const uint32_t number : {1, 2}) source.pdf.GetPage(number).GetSDFObj()->PutArray("Annots")->PushBack(field);
  PDFDoc target;
  FormatForPrint(source.pdf, {1, 2}, target, {});
  EXPECT_EQ(target.GetPageCount(), 2u);
}

// Replies come below what they answer, also to other replies, and before it in the list of annotations.
TEST(PrintFormatter, ListsAllComments) {
  PageSource source("BT /F 12 Tf 30 30 Td (Page) Tj ET");
  SDF::Obj* const annots = source.pdf.GetPage(1).GetSDFObj()->PutArray("Annots");
  const auto add = [&](const char* text, SDF::Obj* answers) {
    SDF::Obj* const note = source.Make("<</Type /Annot /Subtype /Text /F 4 /Rect [9 9 29 29] /T (Ann)>>");
    note->PutText("Contents", UString(StringRef(text)));
    if (answers) note->Put("IRT", answers);
    return note;
  };
  SDF::Obj* const first = add("Really?", nullptr);
  SDF::Obj* const reply = add("Yes.", first);
  SDF::Obj* const hebrew = add("\xD7\xA9\xD7\x9C\xD7\x95\xD7\x9D", nullptr);
  // The replies stand before the comment they answer, which makes "Really?" the third annotation,
  // in line with the "#3" expected below.
  for (SDF::Obj* const note : {add("No!", reply), reply, first, hebrew}) annots->PushBack(note);

  PDFDoc target;
  PrintFormat format{.content = PrintFormat::with_summary};
  FormatForPrint(source.pdf, {1}, target, format);
  const std::string text = GetText(target);
  size_t at = 0;
  for (const char* const part : {"Page", "|", "Summary of", "Page 1", "#3 Text (Ann)", "Really?", "No!", "Yes.",
                                 "#4 Text (Ann)", "\xD7\xA9\xD7\x9C\xD7\x95\xD7\x9D"}) {
    // Each search starts at the last match, so the order of the parts is checked as well.
    at = text.find(part, at);
    ASSERT_NE(at, text.npos) << part << " in " << text;
  }
  PDFDoc letter;
  format.is_per_page = true;
  // Page 1 twice, each time with its own summary behind it: four pages.
  FormatForPrint(source.pdf, {1, 1}, letter, format);
  EXPECT_EQ(letter.GetPageCount(), 4u);
}

}  // namespace
}  // namespace qox::PDF
