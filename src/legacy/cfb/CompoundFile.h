// Compound files: many streams in one, as the old office formats and encrypted packages keep them.
//
//   header     512 bytes: 30 sector size as a power of two, 32 that of mini sectors, 48 first sector of the directory,
//              56 below this size a stream lies in mini sectors, 60 their first table sector, 68 first sector of the
//              list of table sectors, 76 the first 109 of that list
//   sectors    from the end of the header, which fills a sector of its own size
//   table      32 bits a sector: the one that follows it; from 0xFFFFFFFC up: none
//   directory  128 bytes an entry: 0 name in UTF-16, 64 its size with the zero at its end, 66 kind, 68 and 72 the
//              neighbours on both sides, 76 the first entry inside, 116 first sector, 120 size
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "base/core/StringRef.h"

namespace qox::Legacy {

class CompoundFile {
public:
  struct Entry {
    std::string name;
    bool is_storage;  // a folder of other entries
    uint32_t first_sector;
    uint64_t size;
  };

  static bool IsCompoundFile(StringRef start) { return start.StartsWith("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1"); }

  // Raises an error for what is no such file, and for chains of sectors that have no end.
  explicit CompoundFile(std::vector<unsigned char> bytes);

  const std::vector<Entry>& GetEntries() const noexcept { return m_entries; }  // those outside of all folders
  const Entry* Find(StringRef name) const;                                     // in whatever case; null: there is none
  std::vector<unsigned char> Read(const Entry& stream) const;

private:
  using Table = std::vector<uint32_t>;

  uint32_t GetNumber(size_t offset) const;
  std::span<const unsigned char> GetSector(uint32_t sector) const;
  Table ReadTable(const std::vector<uint32_t>& sectors) const;
  std::vector<uint32_t> ListTableSectors() const;
  std::vector<uint32_t> Follow(uint32_t first, const Table& table) const;
  std::vector<unsigned char> Join(uint32_t first) const;
  void ReadDirectory();

  std::vector<unsigned char> m_bytes;
  size_t m_sector_size = 0, m_mini_size = 0;
  uint64_t m_cutoff = 0;
  Table m_table, m_mini_table;
  std::vector<unsigned char> m_mini_stream;  // that the mini sectors lie in
  std::vector<Entry> m_entries;
};

}  // namespace qox::Legacy
