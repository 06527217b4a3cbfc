/*
 * Builds small workbooks and turns them into pages in two ways: by a conversion that goes sheet by
 * sheet, and by a template whose tags are filled from JSON. The tests take their workbooks from
 * the fixture's file, which keeps its sheets after a Save, so one added later joins those from
 * before.
 */
#include "convert/office/OfficeConversion.h"
#include "convert/office/TemplateDocument.h"
#include "ooxml/sheet/test/SheetFile.h"
#include "sdf/doc/ObjSet.h"

namespace qox::PDF {
namespace {

class WorkbookConversionTest : public testing::Test {
protected:
  void SetUp() override {
    if (FontSupport::GetInstalledFonts().empty()) GTEST_SKIP() << "no fonts are installed";
  }
  Sheets::SheetFile file;
};

TEST_F(WorkbookConversionTest, SheetsCanBeSkipped) {
  const std::string row = "<row><c><v>1</v></c><c><v>2</v></c></row>";
  // One, two and one rows of two cells: the counts 2 and 4 below tell which sheet is next.
  file.AddSheet(row).AddSheet(row + row).AddSheet(row);
  const auto conversion = CreateOfficeConversion(PDFDoc(), file.Save(), nullptr);
  EXPECT_EQ(conversion->CountNextCells(), 2u);
  conversion->ConvertNextPage();
  EXPECT_EQ(conversion->GetSheetName(), "S1");
  EXPECT_EQ(conversion->CountNextCells(), 4u);
  conversion->SkipNextSheet();
  conversion->ConvertNextPage();
  EXPECT_EQ(conversion->GetSheetName(), "S3");
  EXPECT_EQ(conversion->GetStatus(), ConversionStatus::finished);

  // With all three sheets skipped there is no page, and that ends as failed, not as finished.
  const auto skipped = CreateOfficeConversion(PDFDoc(), file.Save(), nullptr);
  for (int i = 0; i < 3; ++i) skipped->SkipNextSheet();
  EXPECT_EQ(skipped->GetStatus(), ConversionStatus::failed);
  EXPECT_EQ(skipped->GetDoc().GetPageCount(), 0u);
}

TEST_F(WorkbookConversionTest, TagsAreFilled) {
  const auto cell = [](const std::string& text) { return "<c t='str'><v>" + text + "</v></c>"; };
  file.AddSheet("<row>" + cell("For {{name}}") + "</row><row>" + cell("{{loop items}}{{what}}") +
                cell("{{price}}{{endloop}}") + "</row><row>" + cell("end") + "</row>")
      .AddSheet("<row>" + cell("{{name}} again") + "</row>");
  TemplateDocument document(file.Save(), nullptr);
  EXPECT_NE(document.DescribeKeys().find("price"), std::string::npos);
  const auto get_height = [&](const std::string& items) {
    const PDFDoc filled = document.Fill(R"({"name":"Ann","items":[)" + items + "]}");
    EXPECT_EQ(filled.GetPageCount(), 2u);
    return filled.GetPage(1).GetPageHeight();
  };
  const std::string item = R"({"what":"a","price":"1"})";
  // Both workbooks differ by one item of the loop, so the difference in height is that of a single
  // row.
  const double row = get_height(item + "," + item) - get_height(item);
  EXPECT_GT(row, 10) << "pages are as large as their filled tables";
  EXPECT_LT(row, 20);

  // A tag without a value and a loop without items still leave a page for each of the three
  // sheets.
  file.AddSheet("<row>" + cell("{{nothing}}") + "</row>");
  const auto options = SDF::ObjSet::ParseJson(UString(R"({"TemplateParamsJson":"{\"name\":\"Ann\",\"items\":[]}"})"));
  const auto conversion = CreateOfficeConversion(PDFDoc(), file.Save(), options.get());
  conversion->Convert();
  EXPECT_EQ(conversion->GetDoc().GetPageCount(), 3u);
}

}  // namespace
}  // namespace qox::PDF
