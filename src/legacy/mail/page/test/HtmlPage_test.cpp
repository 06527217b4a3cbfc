/*
 * Checks on one small message that its HTML body comes out as a whole page, with header, style and
 * pictures in place.
 */
#include "legacy/mail/page/HtmlPage.h"

#include <gtest/gtest.h>

namespace qox::Legacy {
namespace {

TEST(HtmlPage, MessagesAreWhole) {
  Message message;
  message.subject = "a < b & c";
  message.kind = MailBody::html;
  message.body =
      "\n<!doctype html><html><style>@page WordSection1 {size:8in 11in;} div.WordSection1 {page:WordSection1;a:b}"
      "</style><BODY class=x><img src=\"cid:1@x\"><IMG SRC='cid:1@x'><td background=p.png><a href=\"cid:1@x\">";
  // One byte 'A' is "QQ==" in base64, which is what the pictures below must hold.
  const ByteSpan data({'A'});
  // The first file is found by its content id, the second by its name, and nothing refers to the
  // third.
  message.files = {{"a.png", data, "1@x", "", "image/png"}, {"p.png", data}, {"other", data, "2@x"}};
  const std::string page = MakeHtmlPage(message, "de-DE");
  EXPECT_TRUE(page.starts_with("\xEF\xBB\xBF<!doctype html><meta http-equiv=\"Content-Security-Policy\"")) << page;
  EXPECT_EQ(page.find("8in"), std::string::npos);
  EXPECT_EQ(page.find("page:"), std::string::npos);
  // "page:WordSection1;" has 18 characters, and as many spaces stand in its place.
  EXPECT_NE(page.find("{" + std::string(18, ' ') + "a:b}"), std::string::npos) << page;
  const size_t table = page.find("<BODY class=x><table"), text = page.find("Betreff:"),
               subject = page.find("a &lt; b &amp; c");
  EXPECT_TRUE(table < text && text < subject) << page;
  // The picture without a stated type gets plain "data:image", quotes stay as they were, and the
  // link keeps its cid: address, since it shows no picture.
  EXPECT_TRUE(
      page.ends_with("<img src=\"data:image/png;base64,QQ==\"><IMG SRC='data:image/png;base64,QQ=='>"
                     "<td background=data:image;base64,QQ==><a href=\"cid:1@x\">"))
      << page;
  // Files that became part of the page are gone from the message; the one that was not shown
  // remains.
  ASSERT_EQ(message.files.size(), 1u);
  EXPECT_EQ(message.files[0].name, "other");
}

}  // namespace
}  // namespace qox::Legacy
