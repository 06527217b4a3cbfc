/*
 * Exercises four small helpers: the search for a free key, the tables between names and numbers,
 * the object cache with its byte budget, and the mutual registration of event sources and
 * handlers. Each test builds its own objects, so none depends on another having run.
 */
#include <gtest/gtest.h>

#include <set>

#include "base/locks/EnumNames.h"
#include "base/locks/EventSource.h"
#include "base/locks/KeyDeduplicator.h"
#include "base/locks/LRUObjectCache.h"

namespace qox {
namespace {

struct Item final : iSizedObject {
  explicit Item(uint32_t size) : size(size) {}
  uint32_t GetSizeInBytes() const override { return size; }
  uint32_t size;
};

// GetHandlers is protected, so a derived type is needed to count the registrations.
struct Source final : iEventSource {
  size_t CountHandlers() { return GetHandlers().size(); }
};
struct Handler final : iEventHandler {
  void OnEvent(StringRef) override {}
};

}  // namespace

// "Sect" and "Sect_1" are both taken, so the count goes on to "Sect_2", while the free "P" comes
// back unchanged. For a pair only the key gets the suffix.
TEST(KeyDeduplicator, CountsUpToAFreeKey) {
  const std::set<std::string> taken{"Sect", "Sect_1"};
  const SimpleStringDeduplicator keys([&](const std::string& key) { return taken.contains(key); });
  EXPECT_EQ(keys.Deduplicate("Sect"), "Sect_2");
  EXPECT_EQ(keys.Deduplicate("P"), "P");
  const StrMapKeyDeduplicator pairs([](const KeyAndValue& pair) { return pair.first == "H1"; });
  EXPECT_EQ(pairs.Deduplicate({"H1", "P"}), KeyAndValue("H1_1", "P"));
}

TEST(EnumNames, UnknownOnesSurvive) {
  EXPECT_EQ(kAnnotationTypes.GetType("Caret"), 13);
  EXPECT_EQ(kAnnotationTypes.GetType("Whatever"), 28);
  EXPECT_EQ(kActionTypes.GetType("GoToDp"), 19);
  EXPECT_STREQ(kLineEndingStyles.GetName(9), "None");
  EXPECT_STREQ(kLineEndingStyles.GetName(-1), "Unknown");
  EXPECT_STREQ(kRubberStampIcons.GetName(12), "ForPublicRelease");
}

TEST(LRUObjectCache, DropsTheLeastRecentlyUsed) {
  LRUObjectCache cache(100);
  const auto a = std::make_shared<Item>(40), b = std::make_shared<Item>(40), c = std::make_shared<Item>(40);
  cache.Put("a", a);
  cache.Put("b", b);
  cache.Put("also b", b);
  EXPECT_EQ(cache.GetUsed(), 80u);
  EXPECT_EQ(cache.Get("a"), a);
  cache.Put("c", c);
  EXPECT_EQ(cache.Get("b"), nullptr);
  EXPECT_EQ(cache.Get("also b"), nullptr);
  EXPECT_EQ(cache.Get("a"), a);
  cache.Put("a", b);
  EXPECT_EQ(cache.Get("a"), b);
  EXPECT_EQ(cache.GetUsed(), 80u);
  cache.Put("huge", std::make_shared<Item>(1000));
  EXPECT_NE(cache.Get("huge"), nullptr);
  EXPECT_EQ(cache.GetUsed(), 1000u);
}

TEST(EventSource, WhoGoesFirstUnregisters) {
  Source source;
  {
    Handler handler;
    source.AddHandler(handler);
    // The pair is already registered from the other side, so this must not add a second entry.
    handler.AddSource(source);
    EXPECT_EQ(source.CountHandlers(), 1u);
  }
  EXPECT_EQ(source.CountHandlers(), 0u);
  Handler handler;
  {
    // The source goes first here. The handler must forget it, or its own destructor would later
    // call a dead object.
    Source other;
    handler.AddSource(other);
  }
  handler.AddSource(source);
  EXPECT_EQ(source.CountHandlers(), 1u);
}

}  // namespace qox
