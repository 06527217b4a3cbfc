// Reads ZIP archives, Zip64 included: one disk, entries stored or deflated.
//
//   local header  "PK\3\4"  30 bytes, name, extra field; then the entry's data
//   directory     "PK\1\2"  46 bytes, name, extra field, comment, an entry each
//   end record    "PK\5\6"  22 bytes, comment; with Zip64 a record "PK\6\6" and its locator "PK\6\7" lie before it
//
// Sizes come from the directory alone. Checksums are left to callers, see ChecksumFilter.
#pragma once

#include <map>

#include "io/packages/Package.h"
#include "io/streams/FilterRW.h"

namespace qox::Filters::zip {

class ZipFile final : public AbstractPackage {
public:
  explicit ZipFile(const std::string& path);
  explicit ZipFile(std::unique_ptr<Filter> source);  // one that can seek

  std::unique_ptr<Filter> GetEntryStream(const FileEntry& entry) override;
  // Without regard to the case of A to Z; "\" is "/", and one leading "/" is dropped.
  const FileEntry* FindEntry(const char* name) const override;
  // Without folders.
  const std::vector<FileEntry>& GetEntries() const override { return m_entries; }

private:
  struct Directory {
    uint64_t offset;
    uint64_t count;
  };
  Directory FindDirectory();
  Directory ReadZip64End(uint64_t end_record);
  void ReadDirectory(const Directory& directory);

  std::unique_ptr<Filter> m_source;
  FilterReader m_reader;
  std::vector<FileEntry> m_entries;
  std::map<std::string, size_t, std::less<>> m_index;  // the first entry of each name
};

}  // namespace qox::Filters::zip
