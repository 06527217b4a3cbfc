#include "io/codecs/ChunkedFileContainer.h"

#include <gtest/gtest.h>
#include <zlib.h>

#include "base/core/Exception.h"
#include "io/codecs/test/Run.h"

namespace qox::Filters {
namespace {

std::string Word(uint32_t value) { return {reinterpret_cast<const char*>(&value), sizeof value}; }

std::string Record(std::string data) {
  const auto crc = static_cast<uint32_t>(crc32(0, reinterpret_cast<const Bytef*>(data.data()), data.size()));
  const std::string length = Word(data.size());
  data.resize((data.size() + 3) / 4 * 4);
  return length + data + Word(crc);
}

std::string Entry(uint32_t name, uint32_t chunk, uint32_t offset, uint32_t length) {
  return Word(name) + Word(chunk) + Word(offset) + Word(length);
}

// Two files in a packed chunk at 0, one in a stored chunk behind it, and some with offsets out of bounds.
std::string MakeContainer() {
  const std::string packed = '\1' + Encode<FlateEncode>("first, second", 100);
  std::string names("a\0b\0c\0d\0e\0", 10);
  for (size_t i = 0; i < 8; ++i) names[i] ^= ChunkedFileContainer::kNameMask >> i % 4 * 8;
  const uint32_t stored = packed.size();
  return Record(Entry(0, 0, 0, 5) + Entry(2, 0, 7, 100) + Entry(4, stored, 2, 4) + Entry(6, 0, 1000, 5) +
                Entry(8, 99999, 0, 5) + Entry(77, 0, 0, 5)) +
         Record(names) + Record(packed + '\0' + "a third");
}

}  // namespace

TEST(ChunkedFileContainer, FindsFiles) {
  const std::string bytes = MakeContainer();
  std::mutex lock;
  ChunkedFileContainer container(bytes, &lock);
  const StringRef first = container.GetEntry("a");
  EXPECT_EQ(first, "first");
  EXPECT_EQ(container.GetEntry("b"), "second");
  EXPECT_EQ(container.GetEntry("a").data(), first.data());  // unpacked once
  EXPECT_EQ(container.GetEntry("c"), "thir");
  EXPECT_GT(container.GetEntry("c").data(), bytes.data());  // served in place
  EXPECT_LT(container.GetEntry("c").data(), bytes.data() + bytes.size());
  for (const char* name : {"d", "e", "x", ""}) EXPECT_TRUE(container.GetEntry(name).empty()) << name;
}

TEST(ChunkedFileContainer, RefusesDamage) {
  const std::string good = MakeContainer();
  std::string changed = good;
  changed[20] ^= 1;
  for (const std::string& bad : {changed, good + "x", good.substr(0, good.size() - 1), good.substr(0, 3)})
    EXPECT_THROW(ChunkedFileContainer container(bad), Common::Exception);
}

}  // namespace qox::Filters
