#include "convert/pages/LinkAddress.h"

#include <gtest/gtest.h>

namespace qox::PDF {
namespace {

TEST(LinkAddress, OnlyLeadsToPlacesThatRunNothing) {
  for (const char* const safe : {"https://example.org/a:b", "HTTP://example.org", "mailto:a@example.org", "tel:+4930",
                                 "ftp://example.org", "chapter.html#a:b", "/a:b", "?a=b:c", ""})
    EXPECT_TRUE(IsSafeLink(safe)) << safe;
  for (const char* const unsafe : {"javascript:alert(1)", " JavaScript:alert(1)", "java\nscript:alert(1)",
                                   "\x01javascript:alert(1)", "data:text/html,a", "file:///etc/passwd", "vbscript:a"})
    EXPECT_FALSE(IsSafeLink(unsafe)) << unsafe;
}

}  // namespace
}  // namespace qox::PDF
