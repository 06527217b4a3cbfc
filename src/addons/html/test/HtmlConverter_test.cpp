/*
 * Checks the parsing of lengths, then whole conversions of HTML to PDF with an installed browser.
 * The fixture gives each test a fresh converter and an empty document, and skips it where the
 * browser module isn't the one found. Tests queue pages with Insert calls, run Convert, and look
 * at the text, bookmarks and page sizes of the result.
 */
#include "addons/html/HtmlConverter.h"

#include <gtest/gtest.h>

#include "addons/html/HtmlModule.h"
#include "addons/run/WorkFolder.h"
#include "base/core/Exception.h"
#include "pdf/doc/Bookmark.h"
#include "pdf/doc/PDFDocInfo.h"
#include "sdf/doc/Document.h"
#include "text/page/TextExtractor.h"

namespace qox::PDF {
namespace {

TEST(HtmlLayout, ReadsLengths) {
  // The second argument counts for pixels: 10px at 72 to the inch is 10/72. Note that 72pt is
  // expected as 4/3 inch, not 1.
  const std::pair<const char*, double> lengths[] = {{"8.5in", 8.5},    {"1 cm", 1 / 2.54},  {"2m", 200 / 2.54},
                                                    {"72pt", 4 / 3.0}, {"10px", 10 / 72.0}, {"254mm", 10}};
  for (const auto& [text, inches] : lengths) EXPECT_NEAR(ParseLength(text, 72), inches, 1e-9) << text;
  // Refused are an empty text, a number without a unit, an unknown unit, a unit in capitals and a
  // unit without a number.
  for (const char* text : {"", "1", "10ft", "10PX", "cm"})
    EXPECT_THROW(ParseLength(text, 72), Common::Exception) << text;
}

class HtmlConverterTest : public testing::Test {
protected:
  void SetUp() override {
    // GTEST_SKIP returns from SetUp, and the body of the test isn't run.
    if (FindHtmlModule() != HtmlModule::chromium) GTEST_SKIP() << "no browser is installed";
    converter.SetSandboxForUser();
  }

  HtmlConverter converter;
  PDFDoc doc;
};

std::string GetText(const PDFDoc& doc, uint32_t page) {
  Text::TextExtractor text;
  text.Begin(doc.GetPage(page), nullptr, 0);
  return text.GetAsText(false).ConvertToUtf8();
}

TEST_F(HtmlConverterTest, EachPageHasItsOwnSettings) {
  const std::string html = "<title>T</title><h1>Ähre</h1><h2>Two</h2><script>document.write('script')</script>";
  // Just the second copy gets these settings; paper size and header belong to the converter and
  // hold for both.
  WebPageSettings settings;
  settings.SetAllowJavaScript(false);
  converter.SetPaperSize("10cm", "20cm");
  converter.SetHeader("<span style='font-size:10px'>Head</span>");
  converter.InsertFromHtmlString(html);
  converter.InsertFromHtmlString(html, settings);
  converter.Convert(doc);

  ASSERT_EQ(doc.GetPageCount(), 2u);
  EXPECT_NEAR(doc.GetPage(1).GetPageWidth(), 100 / 25.4 * 72, 1);
  // The word is on the page only if the script ran, as its source isn't shown.
  EXPECT_NE(GetText(doc, 1).find("script"), std::string::npos);
  EXPECT_EQ(GetText(doc, 2).find("script"), std::string::npos);
  EXPECT_NE(GetText(doc, 2).find("Head"), std::string::npos);
  const Bookmark first(doc.GetFirstBookmark());
  ASSERT_TRUE(first.IsValid());
  EXPECT_EQ(first.GetTitleObj()->GetAsPDFText(), UString(u"Ähre"));
  EXPECT_EQ(first.GetFirstChild().GetTitleObj()->GetAsPDFText(), UString(u"Two"));
  EXPECT_TRUE(first.GetNext().IsValid());
  EXPECT_EQ(PDFDocInfo(doc.GetDocument().GetObj(0)).GetText(SDF::N::Title), UString(u"T"));
}

TEST_F(HtmlConverterTest, PagesShowNoOtherFiles) {
  WorkFolder folder;
  // Has to be the first file in the folder: the links below spell its name as "1%20%231.txt",
  // which is "1 #1.txt".
  const std::string secret = folder.Write(" #1.txt", "secret");
  std::string html = "<p>Hello</p>";
  for (const char* frame : {"<iframe src='", "<object data='", "<embed src='", "<meta http-equiv=refresh content='0;"})
    html += frame + ("file://" + folder.GetPath() + "/1%20%231.txt'></iframe>");
  converter.InsertFromUrl(folder.Write(" #2.html", html));
  converter.InsertFromUrl(secret);  // the page itself may be any
  converter.Convert(doc);
  EXPECT_NE(GetText(doc, 1).find("Hello"), std::string::npos);
  EXPECT_EQ(GetText(doc, 1).find("secret"), std::string::npos);
  EXPECT_NE(GetText(doc, 2).find("secret"), std::string::npos);
}

TEST_F(HtmlConverterTest, FailuresLeaveTheDocument) {
  converter.InsertFromHtmlString("<p>Hello");
  converter.InsertFromUrl("http://localhost:1/");
  EXPECT_THROW(converter.Convert(doc), Common::Exception);
  // The first page has nothing wrong with it, yet it isn't added when the other fails.
  EXPECT_EQ(doc.GetPageCount(), 0u);
  converter.SetMargins("6in", "6in", "0in", "0in");
  converter.SetPaperSize(1);
  EXPECT_THROW(converter.Convert(doc), Common::Exception);
}

}  // namespace
}  // namespace qox::PDF
