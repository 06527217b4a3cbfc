// Compound files: many streams in one, as the old office formats, messages and encrypted packages keep them.
//
//   header     512 bytes: 30 sector size as a power of two, 32 that of mini sectors, 48 first sector of the directory,
//              56 below this size a stream lies in mini sectors, 60 their first table sector, 68 first sector of the
//              list of table sectors, 76 the first 109 of that list
//   sectors    from the end of the header, which fills a sector of its own size
//   table      32 bits a sector: the one that follows it; from 0xFFFFFFFC up: none
//   directory  128 bytes an entry: 0 name in UTF-16, 64 its size with the zero at its end, 66 kind, 68 and 72 the
//              neighbours on both sides, 76 the first entry inside, 116 first sector, 120 size
//
//   if (const CompoundFile::Entry* text = file.Find("WordDocument")) Read(file.Read(*text));
#pragma once

#include <string>

#include "base/core/ByteSpan.h"
#include "legacy/cfb/ByteReader.h"

namespace qox::Legacy {

class CompoundFile {
public:
  struct Entry {
    std::string name;
    bool is_storage;  // a folder of other entries
    uint32_t first_sector;
    uint64_t size;
    std::array<unsigned char, 16> class_id;  // of what a storage holds
    uint32_t first_child = 0, child_count = 0;
  };

  static bool IsCompoundFile(StringRef start) { return start.StartsWith("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1"); }

  // Raises an error for what is no such file, and for chains of sectors that have no end.
  explicit CompoundFile(ByteSpan file);
  explicit CompoundFile(std::vector<unsigned char> bytes) : CompoundFile(ByteSpan(std::move(bytes))) {}

  size_t GetSize() const noexcept { return m_file.bytes.size(); }
  const Entry& GetRoot() const noexcept { return m_entries.front(); }
  std::span<const Entry> GetEntries(const Entry& storage) const noexcept;
  // By its path from a storage, the root at first: "ObjectPool/_1234/Ole10Native", in whatever case. A control
  // character at the beginning of a name may be left out. Null: there is none.
  const Entry* Find(StringRef path) const { return Find(GetRoot(), path); }
  const Entry* Find(const Entry& storage, StringRef path) const;

  // A view into the file where the sectors follow each other, else a copy. Of a stream that is cut: what there is.
  ByteSpan Read(const Entry& stream) const;
  ByteSpan Read(StringRef path) const;  // empty when there is no such stream

private:
  using Table = std::vector<uint32_t>;

  uint32_t GetNumber(size_t offset) const { return ByteReader(m_file.bytes, offset).Read<uint32_t>(); }
  Bytes GetSector(uint32_t sector) const;
  Table ReadTable(const std::vector<uint32_t>& sectors) const;
  std::vector<uint32_t> ListTableSectors() const;
  ByteSpan Join(const ByteSpan& from, size_t start, size_t sector_size, const Table& table, uint32_t first,
                uint64_t size) const;
  void ReadDirectory();

  ByteSpan m_file;
  size_t m_sector_size = 0, m_mini_size = 0;
  uint64_t m_cutoff = 0;
  Table m_table, m_mini_table;
  ByteSpan m_mini_stream;        // that the mini sectors lie in
  std::vector<Entry> m_entries;  // the root, then the entries of each storage side by side
};

}  // namespace qox::Legacy
