// Writes compound files, whose bytes CompoundFile.h draws: with sectors of 512 bytes, mini sectors of 64, and the
// entries of each storage as a balanced tree, ordered by the lengths of their names, then by their capitals.
//
//   std::vector<CompoundItem> items{{.is_storage = true}};               // the root
//   items.push_back({.parent = 0, .name = "Contents", .data = bytes});
//   Save(WriteCompoundFile(items));
#pragma once

#include "legacy/cfb/CompoundFile.h"

namespace qox::Legacy {

struct CompoundItem {
  size_t parent = 0;  // a storage before this one
  std::string name{};
  bool is_storage = false;
  std::array<unsigned char, 16> class_id{};
  ByteSpan data{};
};

std::vector<unsigned char> WriteCompoundFile(std::span<const CompoundItem> items);

// What a storage of another file holds, itself as the root
std::vector<CompoundItem> CopyItems(const CompoundFile& file, const CompoundFile::Entry& storage);

}  // namespace qox::Legacy
