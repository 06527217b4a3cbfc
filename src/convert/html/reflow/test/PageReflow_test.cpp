#include "convert/html/reflow/PageReflow.h"

#include <gtest/gtest.h>

#include <regex>

#include "base/core/Exception.h"
#include "convert/pages/test/PageSource.h"
#include "pdf/annot/Annot.h"

namespace qox::HTML {
namespace {

std::string GetBody(const PageSource& source, const std::string& zones = {}) {
  const std::string html = PageReflow(source.pdf.GetPage(1), zones).GetHtml();
  const size_t begin = html.find("<body class=\"big\">\n") + 19;
  return html.substr(begin, html.find("</body>") - begin);
}

TEST(PageReflow, JoinsLinesToParagraphs) {
  const struct {
    const char *content, *text;
  } kCases[] = {
      {"BT /F 12 Tf 14 TL 30 200 Td (one two) Tj T* (three) Tj ET", "<p>one two three</p>\n"},
      {"BT /F 12 Tf 14 TL 30 200 Td (a long exam-) Tj T* (ple of it) Tj ET", "<p>a long exam-ple of it</p>\n"},
      {"BT /F 12 Tf 14 TL 30 200 Td (both pre-) Tj T* (and postwar) Tj ET", "<p>both pre- and postwar</p>\n"},
      {"BT /F 12 Tf 30 200 Td (far) Tj 0 -100 Td (away) Tj ET", "<p>far</p>\n<p>away</p>\n"},
  };
  for (const auto& c : kCases) {
    const std::string body = GetBody(PageSource(c.content));
    EXPECT_EQ(std::regex_replace(body, std::regex("<p [^>]*>"), "<p>"), c.text) << c.content;
  }
}

TEST(PageReflow, WritesTablesAndFigures) {
  const char* const zones = R"([{"type":"table","rect":[20,80,200,120],"cells":[
      {"rect":[20,80,100,120],"rowStart":0,"rowEnd":0,"columnStart":0,"columnEnd":0},
      {"rect":[100,80,200,120],"rowStart":0,"rowEnd":0,"columnStart":1,"columnEnd":2}]},
      {"type":"figure","rect":[20,200,60,240]}])";
  const std::string body = GetBody(PageSource("BT /F 12 Tf 30 200 Td (a) Tj 100 0 Td (b) Tj ET"), zones);
  const std::string tags = std::regex_replace(body, std::regex("(<p|<img[^>]*) [^>]*>"), "$1>");
  EXPECT_NE(tags.find("<table border=\"1\">\n<tr><td><p>a</p>\n</td><td colspan=\"2\"><p>b</p>\n</td></tr>"),
            std::string::npos)
      << body;
  EXPECT_NE(body.find("<img data-type=\"figure\""), std::string::npos);
}

TEST(PageReflow, TellsWhenThereIsNoText) {
  PageReflow reflow(PageSource("").pdf.GetPage(1), {});
  reflow.options.empty_message = "<b>nothing</b>";
  EXPECT_NE(reflow.GetHtml().find("<b>nothing</b></div>"), std::string::npos);
  PageReflow damaged(PageSource("BT /F 12 Tf 30 200 Td (a) Tj ET").pdf.GetPage(1), "{");
  EXPECT_NE(damaged.GetHtml().find("Could not reflow this page"), std::string::npos);
  EXPECT_EQ(damaged.SetMark("{\"type\":8,\"ranges\":[0,0]}"), "");
  EXPECT_THROW(PageReflow({}, {}), Common::Exception);
}

TEST(PageReflow, MarksCanBeChanged) {
  const PageSource source("BT /F 12 Tf 30 200 Td (one two) Tj ET",
                          "[<</Subtype /Underline /Rect [28 195 52 215] /C [.498 0 0]>>]");
  const PDF::Page page = source.pdf.GetPage(1);
  PageReflow reflow(page, {});
  EXPECT_NE(reflow.GetHtml().find("<u style=\"color:#7F0000\"><span style=\"color:#000000\">one</span></u> two"),
            std::string::npos)
      << reflow.GetHtml();
  const auto has = [&](const char* id, const std::string& text) {
    const std::string json = std::regex_replace(reflow.GetMarks(id), std::regex("\\s"), "");
    return json.find(text) != std::string::npos;
  };
  EXPECT_TRUE(has("", R"([{"id":"1","type":9,"color":"7F0000","opacity":1.0,"ranges":[0,2]}])"));

  EXPECT_EQ(reflow.SetMark(R"({"type":8,"color":"FFFF00","ranges":[3,6]})"), "2");
  ASSERT_EQ(page.GetNumAnnots(), 2u);
  const PDF::Annot mark(page.GetAnnot(1));
  EXPECT_EQ(mark.GetType(), PDF::Annot::e_highlight);
  EXPECT_NEAR(mark.GetRect().x2 - mark.GetRect().x1, 19, 4);  // "two"
  EXPECT_TRUE(mark.FindAppearance());
  for (const char* const color : {"0000FF", "FFFF00"}) {  // there and back
    EXPECT_EQ(reflow.SetMark(std::string(R"({"id":"2","color":")") + color + "\"}"), "2");
    EXPECT_TRUE(has("2", color));
    EXPECT_EQ(mark.GetColorAsRGB()[2], color[5] == 'F');
  }

  EXPECT_EQ(reflow.SetMark(R"({"id":"1"})"), "1");
  EXPECT_EQ(reflow.SetMark(R"({"id":"1"})"), "");
  EXPECT_EQ(page.GetNumAnnots(), 1u);
  EXPECT_EQ(reflow.SetMark(R"({"id":"2","type":11})"), "2");
  EXPECT_EQ(PDF::Annot(page.GetAnnot(0)).GetType(), PDF::Annot::e_strike_out);
  for (const char* const wrong : {"", "[]", R"({"id":"7"})", R"({"type":12,"ranges":[0,1]})",
                                  R"({"type":8,"ranges":[0,99]})", R"({"type":8,"ranges":[-5,-1]})"})
    EXPECT_EQ(reflow.SetMark(wrong), "") << wrong;
}

}  // namespace
}  // namespace qox::HTML
