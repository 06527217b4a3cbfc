/*
 * Runs FindWebLinks over small pages and checks which addresses it gives, where they end and where
 * their boxes lie. The links of a page are joined into one string, in the order of the text. An
 * address divided by a hyphen at the end of a line stands there twice, once for each of its lines.
 */
#include "text/search/WebLinks.h"

#include <gtest/gtest.h>

#include "text/search/test/TextPages.h"

namespace qox::PDF::Text {
namespace {

TEST(WebLinks, EndWhereReadersSeeTheirEnd) {
  const struct {
    const char* content;
    const char* addresses;  // each with a blank behind it
  } kCases[] = {
      {"(See http://a.org/b_\\(c\\).) Tj", "http://a.org/b_(c) "},
      {"(\\(www.example.com/?a=1,2\\), or ftp.a.org) Tj", "www.example.com/?a=1,2 ftp.a.org "},
      {"(Mail ann.b+c@mail.example.com. example.com) Tj", "ann.b+c@mail.example.com "},
      {"(http://a.org/one) Tj T* (two) Tj", "http://a.org/one "},
      {"(http://a.org/one-) Tj T* (two) Tj", "http://a.org/one-two http://a.org/one-two "},
  };
  const std::atomic<bool> is_cancelled = false;
  for (const auto& [content, addresses] : kCases) {
    std::string found;
    for (const WebLink& link : FindWebLinks(Pages{content}.pdf, 1, is_cancelled)) found += link.address + " ";
    EXPECT_EQ(found, addresses) << content;
  }
}

TEST(WebLinks, TellTheirPlace) {
  const Pages pages{"", "(at www.a.org) Tj"};
  std::atomic<bool> is_cancelled = false;
  const std::vector<WebLink> links = FindWebLinks(pages.pdf, 2, is_cancelled);
  ASSERT_EQ(links.size(), 1u);
  // "at " begins at 50 and the baseline is 700, so the box starts further right and reaches to
  // both sides of 700.
  EXPECT_GT(links[0].area.x1, 55);
  EXPECT_LT(links[0].area.y1, 700);
  EXPECT_GT(links[0].area.y2, 700);
  is_cancelled = true;
  EXPECT_TRUE(FindWebLinks(pages.pdf, 2, is_cancelled).empty());
}

}  // namespace
}  // namespace qox::PDF::Text
