// Lists of texts and other records in old Word files.
//
//   from Word 97   0xFFFF, if texts are UTF-16; 16 bits number of entries, 16 bits size of what stands behind each;
//                  then for each its length (16 bits if
//                  texts are UTF-16, else 8) and its bytes
//   before         16 bits size of the whole; entries as above, behind texts 2 more bytes, where the table has them
#pragma once

#include <string>
#include <vector>

#include "legacy/cfb/ByteReader.h"

namespace qox::Legacy {

struct StringTable {
  enum class Kind : uint8_t { word_97, older, older_without_rest };

  StringTable() = default;
  StringTable(Bytes table, Kind kind);

  std::string GetText(size_t index) const;  // UTF-8; empty beyond the end
  std::vector<Bytes> entries;
  bool is_wide = false;
  size_t size = 0;  // of the table in bytes
};

}  // namespace qox::Legacy
