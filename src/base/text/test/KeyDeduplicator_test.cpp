/*
 * Checks that a key reported as taken by the caller's predicate gets the first free numeric
 * suffix, counted from _1, while a free key comes back unchanged.
 */
#include "base/text/KeyDeduplicator.h"

#include <gtest/gtest.h>

#include <set>

namespace qox {

TEST(KeyDeduplicator, CountsUpToAFreeKey) {
  const std::set<std::string> taken{"Sect", "Sect_1"};
  const SimpleStringDeduplicator keys([&](const std::string& key) { return taken.contains(key); });
  EXPECT_EQ(keys.Deduplicate("Sect"), "Sect_2");
  EXPECT_EQ(keys.Deduplicate("P"), "P");
  const StrMapKeyDeduplicator pairs([](const KeyAndValue& pair) { return pair.first == "H1"; });
  EXPECT_EQ(pairs.Deduplicate({"H1", "P"}), KeyAndValue("H1_1", "P"));
}

}  // namespace qox
