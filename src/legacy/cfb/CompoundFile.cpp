/*
 * Opens a compound file, a small file system within one file, whose streams lie in chains of
 * sectors. The constructor builds what the later calls use, and each step needs the one before:
 * the sector table, the table of mini sectors, the directory, and last the stream that holds the
 * mini sectors. After that a path is followed through the entries, and the chain of the one found
 * becomes bytes, as a view where possible and else as a copy.
 */
#include "legacy/cfb/CompoundFile.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "base/text/UString.h"

namespace qox::Legacy {

namespace {

// The 109 numbers of 4 bytes start at byte 76 and fill the header: 76 + 436 = 512.
constexpr size_t kHeader = 512, kEntry = 128, kListedInHeader = 109;
constexpr uint32_t kFirstSpecial = 0xFFFFFFFC;  // free, the end of a chain, a sector of the table itself
enum EntryKind : uint8_t { storage = 1, stream = 2, root = 5 };

std::string ReadName(Bytes entry) {
  // The stated length is in bytes and counts the closing zero: 10 gives 5 units, of which 4 are
  // read.
  const size_t units = std::min<size_t>(ByteReader(entry, 64).Read<uint16_t>(), 64) / 2;
  std::u16string name;
  for (ByteReader reader(entry); name.size() + 1 < units;) name += reader.Read<char16_t>();
  return UString(UStringRef(name)).ConvertToUtf8();
}

// The sectors of a chain. One that comes back to where it was ends the file.
std::vector<uint32_t> Follow(uint32_t first, const std::vector<uint32_t>& table, size_t most = SIZE_MAX) {
  std::vector<uint32_t> chain;
  // The special numbers end a chain as well, since they lie beyond the table.
  for (uint32_t sector = first; sector < table.size() && chain.size() < most; sector = table[sector]) {
    QOX_REQUIRE(chain.size() < table.size(), "The compound file is damaged");
    chain.push_back(sector);
  }
  return chain;
}

bool HasName(const std::string& name, StringRef wanted) {
  StringRef own = name;
  if (wanted.EqualsIgnoreCase(own)) return true;
  // Some names, such as that of the summary information, start with a control character, which
  // callers may leave out.
  const bool has_mark = !own.empty() && static_cast<unsigned char>(own[0]) < 0x20;
  return has_mark && wanted.EqualsIgnoreCase(own.SubView(1));
}

}  // namespace

CompoundFile::CompoundFile(ByteSpan file) : m_file(std::move(file)) {
  const Bytes bytes = m_file.bytes;
  QOX_REQUIRE(bytes.size() >= kHeader && IsCompoundFile(AsText(bytes.first(8))), "The file is no compound file");
  const unsigned shift = bytes[30], mini_shift = bytes[32];
  // Sectors have 512 or 4096 bytes, mini sectors from 8 bytes up to a whole sector. Later code
  // divides by these sizes.
  QOX_REQUIRE((shift == 9 || shift == 12) && mini_shift >= 3 && mini_shift <= shift, "The compound file is damaged");
  m_sector_size = size_t{1} << shift;
  m_mini_size = size_t{1} << mini_shift;
  m_cutoff = GetNumber(56);
  m_table = ReadTable(ListTableSectors());
  m_mini_table = ReadTable(Follow(GetNumber(60), m_table));
  ReadDirectory();
}

// The last one may be cut.
Bytes CompoundFile::GetSector(uint32_t sector) const {
  // Sector 0 comes after the header, which takes the room of one sector: it starts at 512 or 4096.
  const uint64_t begin = (uint64_t{sector} + 1) * m_sector_size;
  if (begin >= m_file.bytes.size()) return {};
  return m_file.bytes.subspan(begin, std::min<size_t>(m_sector_size, m_file.bytes.size() - begin));
}

CompoundFile::Table CompoundFile::ReadTable(const std::vector<uint32_t>& sectors) const {
  const size_t width = m_sector_size / 4;
  // Numbers that a cut sector lacks stay special and so end their chain.
  Table table(sectors.size() * width, kFirstSpecial);
  for (size_t i = 0; i < sectors.size(); ++i) {
    const Bytes bytes = GetSector(sectors[i]);
    if (!bytes.empty()) std::memcpy(table.data() + i * width, bytes.data(), bytes.size() / 4 * 4);
  }
  return table;
}

std::vector<uint32_t> CompoundFile::ListTableSectors() const {
  std::vector<uint32_t> sectors;
  const auto add = [&sectors](uint32_t sector) {
    if (sector < kFirstSpecial) sectors.push_back(sector);
  };
  for (size_t i = 0; i < kListedInHeader; ++i) add(GetNumber(76 + 4 * i));
  // A file has no more table sectors than sectors, so a list that runs in a circle is stopped.
  const size_t most = kListedInHeader + m_file.bytes.size() / m_sector_size;
  size_t left = most;
  for (uint32_t next = GetNumber(68); next < kFirstSpecial;) {
    const Bytes bytes = GetSector(next);
    QOX_REQUIRE(bytes.size() == m_sector_size && left-- > 0, "The compound file is damaged");
    // The last 4 bytes lead to the next list sector: 512 bytes hold 127 numbers and this link.
    ByteReader reader(bytes);
    while (reader.GetLeft() > 4) add(reader.Read<uint32_t>());
    QOX_REQUIRE(sectors.size() <= most, "The compound file is damaged");  // one sector may be listed again and again
    next = reader.Read<uint32_t>();
  }
  return sectors;
}

// `from` holds the sectors from `start` on. At most `size` bytes.
ByteSpan CompoundFile::Join(const ByteSpan& from, size_t start, size_t sector_size, const Table& table, uint32_t first,
                            uint64_t size) const {
  // Keeps UINT64_MAX, which asks for the whole chain, from overflowing in the rounding below.
  // There, 100 bytes in sectors of 64 need 2.
  size = std::min<uint64_t>(size, uint64_t{table.size()} * sector_size);
  const std::vector<uint32_t> chain = Follow(first, table, (size + sector_size - 1) / sector_size);
  if (chain.empty()) return {};
  const auto get = [&](uint32_t sector, uint64_t length) -> Bytes {
    const uint64_t begin = start + uint64_t{sector} * sector_size;
    if (begin >= from.bytes.size()) return {};
    return from.bytes.subspan(begin, std::min<uint64_t>(length, from.bytes.size() - begin));
  };
  const bool is_straight =
      std::ranges::adjacent_find(chain, [](uint32_t a, uint32_t b) { return b != a + 1; }) == chain.end();
  // Sectors in a row, such as 5, 6, 7, need no copy: the view shares the owner of the bytes.
  if (is_straight) return {from.owner, get(chain[0], std::min<uint64_t>(size, chain.size() * sector_size))};
  std::vector<unsigned char> joined;
  joined.reserve(chain.size() * sector_size);
  for (const uint32_t sector : chain) {
    const Bytes part = get(sector, sector_size);
    joined.insert(joined.end(), part.begin(), part.end());
  }
  joined.resize(std::min<uint64_t>(joined.size(), size));
  return ByteSpan(std::move(joined));
}

// The entries of a storage are a tree. Each is visited once at most, whatever their links say.
void CompoundFile::ReadDirectory() {
  const ByteSpan directory = Join(m_file, m_sector_size, m_sector_size, m_table, GetNumber(48), UINT64_MAX);
  const size_t count = directory.bytes.size() / kEntry;
  QOX_REQUIRE(count > 0 && directory.bytes[66] == root, "The compound file is damaged");
  std::vector<uint32_t> first_inside;  // of each entry, by its number in the directory
  const auto add = [&](uint32_t number) {
    const Bytes bytes = directory.bytes.subspan(number * kEntry, kEntry);
    ByteReader reader(bytes);
    // Small files may have anything in the upper half of the size.
    const uint64_t high = m_sector_size > 512 ? reader.Peek<uint32_t>(124) : 0;
    Entry entry{
        ReadName(bytes), bytes[66] != stream, reader.Peek<uint32_t>(116), high << 32 | reader.Peek<uint32_t>(120), {}};
    std::ranges::copy(bytes.subspan(80, 16), entry.class_id.begin());
    m_entries.push_back(std::move(entry));
    first_inside.push_back(reader.Peek<uint32_t>(76));
  };
  std::vector<bool> seen(count);
  add(0);
  seen[0] = true;
  // m_entries grows during this walk, so it is used by index: a reference would dangle once the
  // vector moves. The children of one storage are appended in a row, which is why first_child and
  // child_count are enough to find them.
  for (size_t i = 0; i < m_entries.size(); ++i) {
    if (!m_entries[i].is_storage) continue;
    const auto first = static_cast<uint32_t>(m_entries.size());
    for (std::vector<uint32_t> pending{first_inside[i]}; !pending.empty();) {
      const uint32_t number = pending.back();
      pending.pop_back();
      // A link that leads nowhere has a number beyond count. The root is marked from the start, so
      // no link can put it inside a storage.
      if (number >= count || seen[number]) continue;
      seen[number] = true;
      const Bytes entry = directory.bytes.subspan(number * kEntry, kEntry);
      pending.push_back(ByteReader(entry, 68).Read<uint32_t>());
      pending.push_back(ByteReader(entry, 72).Read<uint32_t>());
      // An entry of another kind is left out, but its siblings are still reached.
      if (entry[66] == storage || entry[66] == stream) add(number);
    }
    m_entries[i].first_child = first;
    m_entries[i].child_count = static_cast<uint32_t>(m_entries.size()) - first;
  }
  // The chain of the root holds the mini sectors, so this has to wait for the entries.
  m_mini_stream = Join(m_file, m_sector_size, m_sector_size, m_table, GetRoot().first_sector, UINT64_MAX);
}

std::span<const CompoundFile::Entry> CompoundFile::GetEntries(const Entry& storage) const noexcept {
  return std::span(m_entries).subspan(storage.first_child, storage.child_count);
}

// An empty path gives the storage itself, and a missing name null. The result points into
// m_entries.
const CompoundFile::Entry* CompoundFile::Find(const Entry& storage, StringRef path) const {
  const Entry* found = &storage;
  while (found && !path.empty()) {
    const auto [name, rest] = path.SplitAtChar('/');
    path = rest;
    const auto entries = GetEntries(*found);
    const auto entry =
        std::ranges::find_if(entries, [wanted = name](const Entry& e) { return HasName(e.name, wanted); });
    found = entry == entries.end() ? nullptr : &*entry;
  }
  return found;
}

ByteSpan CompoundFile::Read(const Entry& entry) const {
  if (entry.is_storage) return {};
  // Mini sectors are counted from the start of their stream, with no header before them, hence the
  // 0.
  if (entry.size < m_cutoff) return Join(m_mini_stream, 0, m_mini_size, m_mini_table, entry.first_sector, entry.size);
  return Join(m_file, m_sector_size, m_sector_size, m_table, entry.first_sector, entry.size);
}

ByteSpan CompoundFile::Read(StringRef path) const {
  const Entry* entry = Find(path);
  // A missing path and a storage both give empty bytes, as an empty stream does; Find tells them
  // apart.
  return entry ? Read(*entry) : ByteSpan();
}

}  // namespace qox::Legacy
