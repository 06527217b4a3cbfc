#include "legacy/cfb/CompoundFile.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "base/text/Unicode.h"

namespace qox::Legacy {

namespace {

constexpr size_t kHeader = 512, kEntry = 128, kListedInHeader = 109;
constexpr uint32_t kFirstSpecial = 0xFFFFFFFC;  // free, the end of a chain, a sector of the table itself
constexpr uint32_t kNoEntry = 0xFFFFFFFF;
enum EntryKind : uint8_t { storage = 1, stream = 2, root = 5 };

uint32_t ReadNumber(std::span<const unsigned char> bytes, size_t offset) {
  return bytes[offset] | bytes[offset + 1] << 8 | bytes[offset + 2] << 16 |
         static_cast<uint32_t>(bytes[offset + 3]) << 24;
}

std::string ReadName(std::span<const unsigned char> entry) {
  const size_t units = std::min<size_t>(entry[64] | entry[65] << 8, 64) / 2;
  std::u16string name;
  for (size_t i = 0; i + 1 < units; ++i) name += static_cast<char16_t>(entry[2 * i] | entry[2 * i + 1] << 8);
  return Uni::FromUTF16Native(name);
}

}  // namespace

CompoundFile::CompoundFile(std::vector<unsigned char> bytes) : m_bytes(std::move(bytes)) {
  QOX_REQUIRE(m_bytes.size() >= kHeader && IsCompoundFile({m_bytes.data(), 8}), "The file is no compound file");
  const unsigned shift = m_bytes[30], mini_shift = m_bytes[32];
  QOX_REQUIRE((shift == 9 || shift == 12) && mini_shift >= 3 && mini_shift <= shift, "The compound file is damaged");
  m_sector_size = size_t{1} << shift;
  m_mini_size = size_t{1} << mini_shift;
  m_cutoff = GetNumber(56);
  m_table = ReadTable(ListTableSectors());
  m_mini_table = ReadTable(Follow(GetNumber(60), m_table));
  ReadDirectory();
}

uint32_t CompoundFile::GetNumber(size_t offset) const { return ReadNumber(m_bytes, offset); }

// The last one may be cut.
std::span<const unsigned char> CompoundFile::GetSector(uint32_t sector) const {
  const uint64_t begin = (uint64_t{sector} + 1) * m_sector_size;
  if (begin >= m_bytes.size()) return {};
  return std::span(m_bytes).subspan(begin, std::min<size_t>(m_sector_size, m_bytes.size() - begin));
}

CompoundFile::Table CompoundFile::ReadTable(const std::vector<uint32_t>& sectors) const {
  Table table;
  for (const uint32_t sector : sectors) {
    const auto bytes = GetSector(sector);
    for (size_t i = 0; i + 4 <= m_sector_size; i += 4)
      table.push_back(i + 4 <= bytes.size() ? ReadNumber(bytes, i) : kFirstSpecial);
  }
  return table;
}

std::vector<uint32_t> CompoundFile::ListTableSectors() const {
  std::vector<uint32_t> sectors;
  const auto add = [&sectors](uint32_t sector) {
    if (sector < kFirstSpecial) sectors.push_back(sector);
  };
  for (size_t i = 0; i < kListedInHeader; ++i) add(GetNumber(76 + 4 * i));
  const size_t most = kListedInHeader + m_bytes.size() / m_sector_size;
  size_t left = most;
  for (uint32_t next = GetNumber(68); next < kFirstSpecial;) {
    const auto bytes = GetSector(next);
    QOX_REQUIRE(bytes.size() == m_sector_size && left-- > 0, "The compound file is damaged");
    for (size_t i = 0; i + 4 < m_sector_size; i += 4) add(ReadNumber(bytes, i));
    QOX_REQUIRE(sectors.size() <= most, "The compound file is damaged");  // one sector may be listed again and again
    next = ReadNumber(bytes, m_sector_size - 4);
  }
  return sectors;
}

std::vector<uint32_t> CompoundFile::Follow(uint32_t first, const Table& table) const {
  std::vector<uint32_t> chain;
  for (uint32_t sector = first; sector < table.size(); sector = table[sector]) {
    QOX_REQUIRE(chain.size() < table.size(), "The compound file is damaged");
    chain.push_back(sector);
  }
  return chain;
}

std::vector<unsigned char> CompoundFile::Join(uint32_t first) const {
  std::vector<unsigned char> bytes;
  for (const uint32_t sector : Follow(first, m_table)) {
    const auto part = GetSector(sector);
    bytes.insert(bytes.end(), part.begin(), part.end());
  }
  return bytes;
}

// The entries of a folder are a tree. Each is visited once at most, whatever their links say.
void CompoundFile::ReadDirectory() {
  const std::vector<unsigned char> directory = Join(GetNumber(48));
  const size_t count = directory.size() / kEntry;
  QOX_REQUIRE(count > 0 && directory[66] == root, "The compound file is damaged");
  const auto get = [&](uint32_t number) { return std::span(directory).subspan(number * kEntry, kEntry); };
  m_mini_stream = Join(ReadNumber(get(0), 116));
  std::vector<bool> seen(count);
  for (std::vector<uint32_t> pending{ReadNumber(get(0), 76)}; !pending.empty();) {
    const uint32_t number = pending.back();
    pending.pop_back();
    if (number == kNoEntry || number >= count || seen[number]) continue;
    seen[number] = true;
    const auto entry = get(number);
    pending.push_back(ReadNumber(entry, 68));
    pending.push_back(ReadNumber(entry, 72));
    if (entry[66] != storage && entry[66] != stream) continue;
    // Small files may have anything in the upper half of the size.
    const uint64_t high = m_sector_size > 512 ? ReadNumber(entry, 124) : 0;
    m_entries.push_back(
        {ReadName(entry), entry[66] == storage, ReadNumber(entry, 116), high << 32 | ReadNumber(entry, 120)});
  }
}

const CompoundFile::Entry* CompoundFile::Find(StringRef name) const {
  for (const Entry& entry : m_entries)
    if (name.EqualsIgnoreCase(entry.name)) return &entry;
  return nullptr;
}

std::vector<unsigned char> CompoundFile::Read(const Entry& entry) const {
  std::vector<unsigned char> bytes;
  if (entry.size >= m_cutoff) {
    bytes = Join(entry.first_sector);
  } else {
    for (const uint32_t sector : Follow(entry.first_sector, m_mini_table)) {
      const size_t begin = std::min(sector * m_mini_size, m_mini_stream.size());
      const size_t end = std::min(begin + m_mini_size, m_mini_stream.size());
      bytes.insert(bytes.end(), m_mini_stream.begin() + begin, m_mini_stream.begin() + end);
    }
  }
  QOX_REQUIRE(bytes.size() >= entry.size, "The compound file is cut");
  bytes.resize(entry.size);
  return bytes;
}

}  // namespace qox::Legacy
