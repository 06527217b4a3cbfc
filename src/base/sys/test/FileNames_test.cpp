/*
 * Checks that a PDF is known by its ending in either case, and that cache names differ even where
 * their readable part is the same.
 */
#include "base/sys/FileNames.h"

#include <gtest/gtest.h>

namespace qox {
namespace {

TEST(FileNames, Pdf) {
  for (const auto& [name, is_pdf] : {std::pair{"x.PDF", true},
                                     {"a/x.Pdf", true},
                                     {".pdf", true},
                                     {"x.pdfa", false},
                                     {"x.pd", false},
                                     {"pdf", false}})
    EXPECT_EQ(IsPdfFileName(name), is_pdf) << name;
}

TEST(FileNames, CacheNamesTellPathsApart) {
  EXPECT_EQ(MakePathKey(u"/none/My  File.pdf"), UString(u"_none_my_file_pdf"));
  EXPECT_EQ(MakePathKey(u"/usr/../usr/share"), UString(u"_usr_share"));
  const UString name = MakeCacheName(u"/none/a b.pdf");
  EXPECT_TRUE(name.ConvertToUtf8().starts_with("_none_a_b_pdf_"));
  // By the rules above both paths have the key _none_a_b_pdf, so what follows the key must tell
  // them apart.
  EXPECT_FALSE(name == MakeCacheName(u"/none/a.b.pdf"));
  EXPECT_FALSE(name == MakeCacheName(u"/none/A b.pdf"));
  // A path of 102 units still gives a short name.
  EXPECT_EQ(MakeCacheName(UString(u"/") + UString(std::u16string(101, u'\u4e00'))).GetLength(), 16);
}

}  // namespace
}  // namespace qox
