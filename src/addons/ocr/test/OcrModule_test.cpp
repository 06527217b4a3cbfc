/*
 * Checks the text layer and the reading of pages from the outside, through what TextExtractor
 * finds and what ReadOcrText returns. The first test needs no other program; the second runs a
 * real engine and is skipped where that or its language data is missing.
 */
#include "addons/ocr/OcrModule.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementWriter.h"
#include "sdf/doc/Document.h"
#include "text/page/TextExtractor.h"

namespace qox::PDF {
namespace {

UString GetText(const PDFDoc& doc) {
  Text::TextExtractor text;
  text.Begin(doc.GetPage(1), nullptr, 0);
  return text.GetAsText(false);
}

// The crop box is 200 by 300 and turned by 90 degrees, so the page is seen as 300 by 200. The
// word's y of 50 from the top is 150 from the bottom.
TEST(TextLayer, LiesWhereTheWordsAre) {
  PDFDoc doc;
  const Page page = doc.PageCreate({0, 0, 300, 400});
  page.GetSDFObj()->PutRect("CropBox", {100, 100, 300, 400});
  page.GetSDFObj()->PutNumber("Rotate", 90);
  doc.PagePushBack(page);
  // A Hebrew letter, given as UTF-8, stands before Latin ones and must come back in the same
  // order.
  ApplyOcrText(doc,
               "{\"Page\":[{\"num\":1,\"Word\":["
               "{\"x\":10,\"y\":50,\"length\":40,\"font-size\":10,\"text\":\"\xD7\x90word\"}]}]}",
               OcrForm::json);
  EXPECT_EQ(GetText(doc), UString(u"\u05D0word\n"));
  Text::TextExtractor text;
  // The word as seen: 40 long from x = 10, 10 high from y = 150. The inverse matrix takes this
  // back to the page's own coordinates.
  const Rect place = Rect(10, 150, 50, 160).Transform(page.GetDefaultMatrix().Inverse());
  text.Begin(doc.GetPage(1), &place, 0);
  EXPECT_FALSE(text.GetAsText(false).Empty());
}

TEST(OcrModule, ReadsWhatIsNoTextYet) {
  if (!IsOcrModuleAvailable(OcrEngine::any)) GTEST_SKIP() << "the program is missing";
  if (!std::filesystem::exists("/usr/share/tesseract-ocr/5/tessdata/eng.traineddata")) GTEST_SKIP() << "no language";
  PDFDoc doc;
  ElementBuilder builder;
  ElementWriter writer;
  const Page page = doc.PageCreate({0, 0, 300, 100});
  doc.PagePushBack(page);
  doc.PagePushBack(doc.PageCreate({0, 0, 1, 1}));  // no room for a picture
  writer.Begin(page);
  writer.WriteElement(builder.CreateTextBegin(Font::Create(doc.GetDocument(), Font::e_helvetica), 20));
  Element& run = builder.CreateTextRun("Hello scanned world");
  run.SetTextMatrix({1, 0, 0, 1, 40, 40});
  writer.WriteElement(run);
  writer.WriteElement(builder.CreateTextEnd());
  writer.End();
  // The page holds only real text, which by default isn't recognized again.
  EXPECT_EQ(ReadOcrText(doc, nullptr, OcrForm::json).find("\"text\""), std::string::npos);
  SDF::Obj& options = *doc.GetDocument().CreateIndirectDict();
  options.PutBool("IncludeExistingText", true);
  EXPECT_NE(ReadOcrText(doc, &options, OcrForm::xml).find(">scanned</Word>"), std::string::npos);
}

}  // namespace
}  // namespace qox::PDF
