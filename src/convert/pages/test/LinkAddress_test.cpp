/*
 * Checks which addresses may become links and how typed ones are completed, each with a table
 * whose entry is printed when it fails.
 */
#include "convert/pages/LinkAddress.h"

#include <gtest/gtest.h>

namespace qox::PDF {
namespace {

TEST(LinkAddress, OnlyLeadsToPlacesThatRunNothing) {
  // In "chapter.html#a:b", "/a:b" and "?a=b:c" the colon comes too late to end a scheme, and the
  // empty address has none.
  for (const char* const safe : {"https://example.org/a:b", "HTTP://example.org", "mailto:a@example.org", "tel:+4930",
                                 "ftp://example.org", "chapter.html#a:b", "/a:b", "?a=b:c", ""})
    EXPECT_TRUE(IsSafeLink(safe)) << safe;
  // Blanks in front, a line break within and capitals all lead to the same scheme, "javascript".
  for (const char* const unsafe : {"javascript:alert(1)", " JavaScript:alert(1)", "java\nscript:alert(1)",
                                   "\x01javascript:alert(1)", "data:text/html,a", "file:///etc/passwd", "vbscript:a"})
    EXPECT_FALSE(IsSafeLink(unsafe)) << unsafe;
}

TEST(LinkAddress, CompletesWhatPeopleWrite) {
  const struct {
    const char *text, *address;
  } kCases[] = {{"www.example.org/a b", "https://www.example.org/a%20b"},
                {"ann@example.org", "mailto:ann@example.org"},
                {"mailto:ann@example.org", "mailto:ann@example.org"},
                {"tel:+4930", "tel:+4930"},
                {"#ann@example.org", "mailto:%23ann@example.org"},
                {"example.org#a#b", "https://example.org#a%23b"},
                {" HTTP://example.org/100%/%41?a=[1]\xC3\xA9", "HTTP://example.org/100%25/%41?a=%5B1%5D%C3%A9"},
                {"java\nscript:alert(1)", ""},
                {" \n", ""}};
  for (const auto& c : kCases) EXPECT_EQ(GetWebAddress(c.text), c.address) << c.text;
}

}  // namespace
}  // namespace qox::PDF
