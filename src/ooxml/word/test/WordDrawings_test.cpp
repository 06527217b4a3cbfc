#include <gtest/gtest.h>

#include "io/opc/test/SavedPackage.h"
#include "layout/elements/boxes/FloatingBox.h"
#include "layout/elements/insets/Canvas.h"
#include "ooxml/word/WordInput.h"

namespace qox::OOXML {
namespace {

// The text around a drawing that can't be shown stands where it should.
TEST(WordDrawings, FailedOnesLeaveTheirPlace) {
  const auto drawing = [](const std::string& place, const std::string& content) {
    return "<w:r><w:drawing><wp:" + place + "><wp:extent cx='127000' cy='63500'/><wp:docPr descr='d'/><a:graphic>" +
           "<a:graphicData>" + content + "</a:graphicData></a:graphic></wp:" + place + "></w:drawing></w:r>";
  };
  const std::string text =
      "<w:document xmlns:w='http://schemas.openxmlformats.org/wordprocessingml/2006/main' "
      "xmlns:wp='http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing' "
      "xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main' "
      "xmlns:c='http://schemas.openxmlformats.org/drawingml/2006/chart' "
      "xmlns:dgm='http://schemas.openxmlformats.org/drawingml/2006/diagram'><w:body><w:p>" +
      drawing("inline", "<c:chart/>") + drawing("anchor", "<dgm:relIds/>") + "</w:p></w:body></w:document>";
  opc::Package package;
  package
      .AddRelatedPart(package.GetRelationships(), "x/officeDocument", "word/document.xml",
                      "application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml",
                      opc::PartConflict::fail)
      .SetData(ByteSpan({text.begin(), text.end()}));

  RunInfo info;
  const auto document = ReadWordDocument(opc::SaveToMemory(package), {}, info);
  const Layout::ContentNode& paragraph = *Layout::AsNode(document->GetBody().First());
  const auto* floating = Layout::As<Layout::FloatingBox>(paragraph.Last());
  ASSERT_NE(floating, nullptr);
  for (const Layout::Element* place : {paragraph.First(), floating->First()}) {
    const auto* canvas = Layout::As<Layout::Canvas>(place);
    ASSERT_NE(canvas, nullptr);
    EXPECT_EQ(canvas->size, (Layout::Vec{400, 200}));
    EXPECT_EQ(canvas->text, "d");
  }
  EXPECT_EQ(info.warnings.size(), 2u);
}

}  // namespace
}  // namespace qox::OOXML
