#include "legacy/cfb/CompoundWriter.h"

#include <gtest/gtest.h>

namespace qox::Legacy {
namespace {

// Streams on both sides of each limit; the last one needs more sectors of the table than the header lists.
TEST(CompoundWriter, WhatIsWrittenIsRead) {
  constexpr size_t kSizes[] = {0, 1, 64, 4095, 4096, 4097, 9'000'000};
  std::vector<CompoundItem> items{{.is_storage = true, .class_id = {7}}, {.name = "folder", .is_storage = true}};
  for (const size_t size : kSizes) {
    std::vector<unsigned char> data(size);
    for (size_t i = 0; i < size; ++i) data[i] = static_cast<unsigned char>(i * 31 + i / 251 + size);
    items.push_back({.parent = size % 2, .name = "Ä" + std::to_string(size), .data = ByteSpan(std::move(data))});
  }
  const CompoundFile file(WriteCompoundFile(items));
  EXPECT_EQ(file.GetRoot().class_id[0], 7);
  for (size_t i = 2; i < items.size(); ++i) {
    const std::string path = (items[i].parent ? "folder/" : "") + items[i].name;
    ASSERT_TRUE(file.Find(path)) << path;
    EXPECT_TRUE(std::ranges::equal(file.Read(path).bytes, items[i].data.bytes)) << path;
  }
  EXPECT_EQ(CopyItems(file, file.GetRoot()).size(), items.size());
}

}  // namespace
}  // namespace qox::Legacy
