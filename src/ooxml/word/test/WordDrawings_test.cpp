/*
 * Checks what becomes of pictures, charts and diagrams in a paragraph when they are hidden or
 * can't be shown. MakeDrawing wraps the content in an inline or anchored drawing, and Read puts it
 * into a minimal package, saves that to memory and reads it as a Word document. The tests then
 * look at the elements of the first paragraph and at the warnings gathered in the caller's
 * RunInfo.
 */
#include <gtest/gtest.h>

#include "io/opc/test/SavedPackage.h"
#include "layout/elements/boxes/FloatingBox.h"
#include "layout/elements/insets/Canvas.h"
#include "ooxml/word/WordInput.h"

namespace qox::OOXML {
namespace {

// What has become of drawings in a paragraph
std::shared_ptr<const Layout::FlowDocument> Read(const std::string& drawings, RunInfo& info) {
  // The root declares the prefixes that the drawings use, so the pieces put in below need no
  // declarations of their own.
  const std::string text =
      "<w:document xmlns:w='http://schemas.openxmlformats.org/wordprocessingml/2006/main' "
      "xmlns:wp='http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing' "
      "xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main' "
      "xmlns:pic='http://schemas.openxmlformats.org/drawingml/2006/picture' "
      "xmlns:c='http://schemas.openxmlformats.org/drawingml/2006/chart' "
      "xmlns:dgm='http://schemas.openxmlformats.org/drawingml/2006/diagram'><w:body><w:p>" +
      drawings + "</w:p></w:body></w:document>";
  opc::Package package;
  package
      .AddRelatedPart(package.GetRelationships(), "x/officeDocument", "word/document.xml",
                      "application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml",
                      opc::PartConflict::fail)
      .SetData(ByteSpan({text.begin(), text.end()}));
  return ReadWordDocument(opc::SaveToMemory(package), {}, info);
}

// The place is the name of the element, inline or anchor, and has to be the same in both tags.
std::string MakeDrawing(const std::string& place, const std::string& content) {
  return "<w:r><w:drawing><wp:" + place + "><wp:extent cx='127000' cy='63500'/><wp:docPr descr='d'/><a:graphic>" +
         "<a:graphicData>" + content + "</a:graphicData></a:graphic></wp:" + place + "></w:drawing></w:r>";
}

TEST(WordDrawings, HiddenPicturesDontShow) {
  for (const std::string place : {"inline", "anchor"}) {
    RunInfo info;
    const auto count = [&](const std::string& hidden) {
      const std::string picture = "<pic:pic><pic:nvPicPr><pic:cNvPr id='1' name='p'" + hidden +
                                  "/></pic:nvPicPr><pic:spPr><a:prstGeom prst='rect'/></pic:spPr></pic:pic>";
      // The document lives only until the end of this statement, which is enough because just the
      // comparison with null leaves it.
      return Layout::AsNode(Read(MakeDrawing(place, picture), info)->GetBody().First())->First() != nullptr;
    };
    EXPECT_TRUE(count(""));
    EXPECT_FALSE(count(" hidden='1'")) << place;
  }
}

// The text around a drawing that can't be shown stands where it should.
TEST(WordDrawings, FailedOnesLeaveTheirPlace) {
  RunInfo info;
  const auto document = Read(MakeDrawing("inline", "<c:chart/>") + MakeDrawing("anchor", "<dgm:relIds/>"), info);
  const Layout::ContentNode& paragraph = *Layout::AsNode(document->GetBody().First());
  // The inline drawing comes first in the paragraph and the anchored one last, where a floating
  // box holds its canvas.
  const auto* floating = Layout::As<Layout::FloatingBox>(paragraph.Last());
  ASSERT_NE(floating, nullptr);
  for (const Layout::Element* place : {paragraph.First(), floating->First()}) {
    const auto* canvas = Layout::As<Layout::Canvas>(place);
    ASSERT_NE(canvas, nullptr);
    // 127000 by 63500 EMU are 10 by 5 points, at 40 units to the point. An empty canvas of that
    // size keeps the place, with the description as its text.
    EXPECT_EQ(canvas->size, (Layout::Vec{400, 200}));
    EXPECT_EQ(canvas->text, "d");
  }
  // One warning for each drawing that failed.
  EXPECT_EQ(info.warnings.size(), 2u);
}

}  // namespace
}  // namespace qox::OOXML
