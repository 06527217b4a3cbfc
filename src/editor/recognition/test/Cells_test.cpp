#include "editor/recognition/Cells.h"

#include <gtest/gtest.h>

#include "editor/recognition/Stories.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF::Editor {
namespace {

TEST(Cells, RulesDivideWhatStandsClose) {
  PDFDoc pdf;
  TextObjects objects;
  objects.doc = pdf.GetHandle();
  SDF::Obj* const page = objects.Make(
      "<</Type /Page /MediaBox [0 0 300 200] /Resources <</Font <</F <</Type /Font /Subtype /Type1 /BaseFont "
      "/Helvetica>> >> >> >>");
  page->Put("Contents", objects.MakeStream("",
                                           "49 120 .5 50 re f 20 119 60 .5 re f BT /F 10 Tf 12 TL 20 150 Td "
                                           "(First) Tj 32 0 Td (Second) Tj -32 -12 Td (cell) Tj 32 0 Td (one) Tj "
                                           "-32 -40 Td (No table) Tj ET"));
  pdf.PagePushBack(Page(page));
  std::string texts;
  for (const TextLine& line : GetStory(pdf.GetDocument().Part<EditSession>(), 1).lines) {
    for (const Letter& letter : line.letters) texts += static_cast<char>(letter.unit);
    texts += '|';
  }
  EXPECT_EQ(texts, "First|cell|Second|one|No table|");
}

}  // namespace
}  // namespace qox::PDF::Editor
