#include "legacy/cfb/CompoundFile.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "legacy/cfb/test/MadeCompoundFile.h"

namespace qox::Legacy {

// The header lists the table's sectors for 7 MB, the first list of its own those for 8 MB more.
TEST(CompoundFile, OfAnySizeIsReadWhole) {
  std::vector<unsigned char> large(24 << 20);
  for (size_t i = 0; i < large.size(); i += 512) large[i] = static_cast<unsigned char>(i >> 9 ^ i >> 17);
  const CompoundFile file(MakeCompoundFile({{u"Large", large}, {u"Last", {1, 2, 3}}}));
  ASSERT_TRUE(file.Find("Large") && file.Find("Last"));
  EXPECT_TRUE(std::ranges::equal(file.Read(*file.Find("Large")).bytes, large));
  EXPECT_TRUE(std::ranges::equal(file.Read(*file.Find("Last")).bytes, std::vector<unsigned char>{1, 2, 3}));
}

}  // namespace qox::Legacy
