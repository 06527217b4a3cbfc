/*
 * Builds a one-page PDF in memory from a content stream, has its story recognised and compares the
 * lines that come out, joined into one string with a bar after each. One test parts close texts by
 * drawn rules, the other by where the cells of another row begin.
 */
#include "editor/recognition/Cells.h"

#include <gtest/gtest.h>

#include "editor/recognition/Stories.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF::Editor {
namespace {

std::string ReadLines(const std::string& content) {
  PDFDoc pdf;
  TextObjects objects;
  objects.doc = pdf.GetHandle();
  SDF::Obj* const page = objects.Make(
      "<</Type /Page /MediaBox [0 0 300 200] /Resources <</Font <</F <</Type /Font /Subtype /Type1 /BaseFont "
      "/Helvetica>> >> >> >>");
  page->Put("Contents", objects.MakeStream("", content));
  pdf.PagePushBack(Page(page));
  std::string texts;
  for (const TextLine& line : GetStory(pdf.GetDocument().Part<EditSession>(), 1).lines) {
    for (const Letter& letter : line.letters) texts += static_cast<char>(letter.unit);
    texts += '|';
  }
  return texts;
}

TEST(Cells, RulesDivideWhatStandsClose) {
  // The upright rule at x 49 reaches from y 120 to 170 and parts both rows, at 150 and 138. The
  // last text stands at 98, below it, and stays whole.
  EXPECT_EQ(ReadLines("49 120 .5 50 re f 20 119 60 .5 re f BT /F 10 Tf 12 TL 20 150 Td "
                      "(First) Tj 32 0 Td (Second) Tj -32 -12 Td (cell) Tj 32 0 Td (one) Tj "
                      "-32 -40 Td (No table) Tj ET"),
            "First|cell|Second|one|No table|");
}

TEST(Cells, OtherRowsShowWhereCellsBegin) {
  // Both rows begin their cells at 20, 75 and 119.5.
  EXPECT_EQ(ReadLines("BT /F 10 Tf 20 150 Td (Name) Tj 55 0 Td (Age of all) Tj 44.5 0 Td (City) Tj -99.5 -20 Td "
                      "(Christopher) Tj 55 0 Td (7) Tj 44.5 0 Td (Linz) Tj -99.5 -40 Td (Christopher is seven) Tj ET"),
            "Name|Age of all|City|Christopher|7|Linz|Christopher is seven|");
}

}  // namespace
}  // namespace qox::PDF::Editor
