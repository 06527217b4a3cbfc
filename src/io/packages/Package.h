// Packages: files that hold named entries, each readable on its own.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "io/packages/DataProvider.h"

namespace qox::Filters {

struct FileEntry {
  std::string name;
  std::string comment;
  uint16_t method = 0;    // 0 stored, 8 deflated
  uint16_t dos_time = 0;  // hours << 11 | minutes << 5 | seconds / 2
  uint16_t dos_date = 0;  // years since 1980 << 9 | month << 5 | day
  uint32_t crc = 0;
  uint64_t compressed_size = 0;
  uint64_t uncompressed_size = 0;
  uint64_t local_header_offset = 0;
};

class AbstractPackage : public iDataProvider {
public:
  std::unique_ptr<Filter> GetDataForPath(const char* path) override { return OpenEntry(path); }
  // A filter of its own over the entry's data, which must not outlive the package.
  virtual std::unique_ptr<Filter> GetEntryStream(const FileEntry& entry) = 0;
  std::unique_ptr<Filter> OpenEntry(const char* name) {  // null when there is none
    const FileEntry* entry = FindEntry(name);
    return entry ? GetEntryStream(*entry) : nullptr;
  }
  virtual const FileEntry* FindEntry(const char* name) const = 0;
  virtual const std::vector<FileEntry>& GetEntries() const = 0;
  bool HasEntry(const char* name) const { return FindEntry(name) != nullptr; }
};

}  // namespace qox::Filters
