/*
 * Lays a list of items out as one compound file in memory, and flattens a storage of an existing
 * file into such a list. The writer fills in the directory's names and links first, then chains
 * the streams into sectors and notes where each begins. The directory is chained after that, since
 * it is copied as it stands at that moment. The table of sectors comes last, because it has to
 * cover what was added before it and itself. Item 0 is the root in both directions, and parents
 * are given by their index in the list.
 */
#include "legacy/cfb/CompoundWriter.h"

#include <bit>

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "base/text/Unicode.h"

namespace qox::Legacy {

namespace {

constexpr size_t kSector = 512, kMini = 64, kCutoff = 4096, kEntry = 128;
constexpr size_t kPerSector = kSector / 4, kListedInHeader = 109;
constexpr uint32_t kListSector = 0xFFFFFFFC, kTableSector = 0xFFFFFFFD, kEnd = 0xFFFFFFFE, kNone = 0xFFFFFFFF;

using Buffer = std::vector<unsigned char>;
using Table = std::vector<uint32_t>;

// The type of the number decides how many bytes are written, so callers cast to the width of the
// field: a 32-bit number at 30 would run into the field at 32. Copying also works at places that
// aren't aligned for the type.
template <class Number>
void Put(unsigned char* at, Number number) {
  std::memcpy(at, &number, sizeof number);
}

// A view, good until the table grows or goes away.
Bytes AsBytes(const Table& table) { return {reinterpret_cast<const unsigned char*>(table.data()), table.size() * 4}; }

// The bytes in sectors of their own behind each other; the first of them
uint32_t AddChain(Buffer& sectors, Table& table, size_t size, Bytes bytes) {
  if (bytes.empty()) return kEnd;
  const auto first = static_cast<uint32_t>(table.size());
  // Rounded up: 130 bytes in sectors of 64 take 3. In an empty table that gives the links 1, 2,
  // kEnd, and the resize below fills the last sector with zeros up to 192 bytes. Table and sectors
  // must grow together, as a link's index is also its sector's number.
  const size_t count = (bytes.size() + size - 1) / size;
  for (size_t i = 1; i < count; ++i) table.push_back(first + i);
  table.push_back(kEnd);
  sectors.insert(sectors.end(), bytes.begin(), bytes.end());
  sectors.resize(table.size() * size);
  return first;
}

// Serves comparison alone; the directory keeps the name as it was given.
std::u16string GetOrder(const std::u16string& name) {
  std::u16string capitals;
  for (const char16_t unit : name) capitals += static_cast<char16_t>(Uni::UpperCase(unit));
  return capitals;
}

class Writer {
public:
  explicit Writer(std::span<const CompoundItem> items) : m_items(items) {
    constexpr size_t kPerDirectorySector = kSector / kEntry;
    // Whole sectors of four entries: 5 items make 8 entries, 1024 bytes. The size stays fixed from
    // here on, so pointers from GetEntry remain good.
    m_directory.resize((items.size() + kPerDirectorySector - 1) / kPerDirectorySector * kSector);
    for (size_t i = 0; i < m_directory.size() / kEntry; ++i)  // free ones lead nowhere, too
      for (const int link : {68, 72, 76}) Put(GetEntry(i) + link, kNone);
  }

  Buffer Write() {
    WriteEntries();
    Buffer mini_sectors;
    Table mini_table;
    // Starts behind the root, whose own stream can't be placed until the mini sectors are
    // complete.
    for (size_t i = 1; i < m_items.size(); ++i) {
      const Bytes data = m_items[i].data.bytes;
      if (m_items[i].is_storage) continue;
      // 4095 bytes go into 64 mini sectors, 4096 into 8 full ones. The size alone tells a reader
      // which table the first sector belongs to, so this limit has to be the one in the header.
      PutStream(i, data.size(),
                data.size() < kCutoff ? AddChain(mini_sectors, mini_table, kMini, data)
                                      : AddChain(m_sectors, m_table, kSector, data));
    }
    // The root's stream is the container of the mini sectors. It lies in full sectors however
    // short it is.
    PutStream(0, mini_sectors.size(), AddChain(m_sectors, m_table, kSector, mini_sectors));
    const uint32_t directory = AddChain(m_sectors, m_table, kSector, m_directory);
    // Filled up with free places to whole sectors of 128 numbers. Without small streams it stays
    // empty, and AddChain then gives kEnd as its beginning.
    mini_table.resize((mini_table.size() + kPerSector - 1) / kPerSector * kPerSector, kNone);
    const uint32_t mini = AddChain(m_sectors, m_table, kSector, AsBytes(mini_table));
    Buffer file = MakeHeader(directory, mini, static_cast<uint32_t>(mini_table.size() / kPerSector));
    AddTable(file);
    file.insert(file.end(), m_sectors.begin(), m_sectors.end());
    return file;
  }

private:
  unsigned char* GetEntry(size_t index) { return m_directory.data() + index * kEntry; }

  void PutStream(size_t index, size_t size, uint32_t first) {
    Put(GetEntry(index) + 116, first);
    Put(GetEntry(index) + 120, static_cast<uint32_t>(size));
  }

  void WriteEntries() {
    constexpr size_t kLongest = 31;  // units
    std::vector<std::vector<uint32_t>> inside(m_items.size());
    std::vector<std::u16string> names(m_items.size());
    for (uint32_t i = 0; i < m_items.size(); ++i) {
      const std::string name = i == 0 ? "Root Entry" : m_items[i].name;
      // 31 units and the zero behind them take 64 bytes, which is where the next field begins. The
      // zero needs no writing, as the directory starts out filled with zeros.
      const std::u16string units = std::u16string(UString(name).View().View()).substr(0, kLongest);
      unsigned char* entry = GetEntry(i);
      std::memcpy(entry, units.data(), units.size() * 2);
      Put(entry + 64, static_cast<uint16_t>(units.size() * 2 + 2));
      entry[66] = i == 0 ? 5 : m_items[i].is_storage ? 1 : 2;
      entry[67] = 1;
      std::ranges::copy(m_items[i].class_id, entry + 80);
      names[i] = GetOrder(units);
      if (i > 0) inside[m_items[i].parent].push_back(i);
    }
    const auto is_before = [&](uint32_t a, uint32_t b) {
      return names[a].size() != names[b].size() ? names[a].size() < names[b].size() : names[a] < names[b];
    };
    // A second pass, since the entries inside a storage are known only when the whole list has
    // been seen. The height counts levels from 0 at the bottom: 5 entries have a bit width of 3,
    // so their top is at height 2.
    for (uint32_t i = 0; i < m_items.size(); ++i) {
      std::ranges::sort(inside[i], is_before);
      if (!inside[i].empty()) Put(GetEntry(i) + 76, LinkTree(inside[i], std::bit_width(inside[i].size()) - 1));
    }
  }

  // The one in the middle has the others on both sides. The lowest ones are red.
  uint32_t LinkTree(std::span<const uint32_t> entries, int height) {
    if (entries.empty()) return kNone;
    // Of 5 sorted entries the third is on top, the first and fourth are below it, and the second
    // and fifth are at height 0 and red. Halving keeps the order that a search by name follows.
    const size_t middle = (entries.size() - 1) / 2;
    unsigned char* entry = GetEntry(entries[middle]);
    if (height == 0) entry[67] = 0;
    Put(entry + 68, LinkTree(entries.first(middle), height - 1));
    Put(entry + 72, LinkTree(entries.subspan(middle + 1), height - 1));
    return entries[middle];
  }

  static Buffer MakeHeader(uint32_t directory, uint32_t mini, uint32_t mini_count) {
    Buffer header(kSector);
    std::memcpy(header.data(), "\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1", 8);
    // The sizes of sectors are powers of two, 9 for 512 and 6 for 64, and must agree with kSector
    // and kMini.
    const std::pair<size_t, uint16_t> kShort[] = {{24, 0x3E}, {26, 3}, {28, 0xFFFE}, {30, 9}, {32, 6}};
    for (const auto& [place, number] : kShort) Put(header.data() + place, number);
    const std::pair<size_t, uint32_t> kLong[] = {{48, directory}, {56, kCutoff}, {60, mini}, {64, mini_count}};
    for (const auto& [place, number] : kLong) Put(header.data() + place, number);
    return header;
  }

  // The table has sectors for itself, and for the list of those that the header has no room for.
  void AddTable(Buffer& header) {
    const size_t used = m_table.size();
    size_t count = 0, listing = 0;
    // Each sector added to the table needs a place in it, too, so the count grows until it covers
    // itself. 1000 used sectors need 8: 7 hold 896 numbers, 8 hold 1024, enough for 1008. A list
    // sector names 127 others, as its last number leads on; the 110th table sector calls for the
    // first of them.
    while (count * kPerSector < used + count + listing) {
      ++count;
      listing = count <= kListedInHeader ? 0 : (count - kListedInHeader + kPerSector - 2) / (kPerSector - 1);
    }
    Table list(kListedInHeader + listing * kPerSector, kNone);
    const auto first = static_cast<uint32_t>(used);
    for (size_t i = 0, at = 0; i < count; ++i, ++at) {
      // The first such place is 236, the last number of the first list sector. The comparison with
      // 109 comes first because the unsigned difference would wrap around below it, and place 108
      // in the header would be skipped.
      const bool ends_sector = at > kListedInHeader && (at - kListedInHeader) % kPerSector == kPerSector - 1;
      if (ends_sector) ++at;  // where the next one of the list is told
      list[at] = first + i;
    }
    // The list sectors lie behind the table's, from first + count on, so the one after the i-th is
    // first + count + i.
    for (size_t i = 1; i <= listing; ++i)
      list[kListedInHeader + i * kPerSector - 1] = i == listing ? kEnd : first + count + i;
    m_table.insert(m_table.end(), count, kTableSector);
    m_table.insert(m_table.end(), listing, kListSector);
    m_table.resize(count * kPerSector, kNone);
    Put(header.data() + 44, static_cast<uint32_t>(count));
    Put(header.data() + 68, listing ? static_cast<uint32_t>(first + count) : kEnd);
    Put(header.data() + 72, static_cast<uint32_t>(listing));
    std::memcpy(header.data() + 76, list.data(), kListedInHeader * 4);
    // The same order as the marks just put into the table: its own sectors, then those of the
    // list.
    for (const Bytes bytes : {AsBytes(m_table), AsBytes(list).subspan(kListedInHeader * 4)})
      m_sectors.insert(m_sectors.end(), bytes.begin(), bytes.end());
  }

  const std::span<const CompoundItem> m_items;
  Buffer m_directory, m_sectors;
  Table m_table;
};

}  // namespace

std::vector<unsigned char> WriteCompoundFile(std::span<const CompoundItem> items) { return Writer(items).Write(); }

std::vector<CompoundItem> CopyItems(const CompoundFile& file, const CompoundFile::Entry& storage) {
  std::vector<CompoundItem> items{{.is_storage = true, .class_id = storage.class_id}};
  std::vector<const CompoundFile::Entry*> entries{&storage};
  uint64_t size = 0;
  // The list grows while it is walked, level by level, hence the index instead of iterators.
  // Parents so come before what they hold, and entries[i] stays the source of items[i].
  for (size_t i = 0; i < items.size(); ++i) {
    if (!items[i].is_storage) continue;
    for (const CompoundFile::Entry& entry : file.GetEntries(*entries[i])) {
      size += entry.is_storage ? 0 : entry.size;
      QOX_REQUIRE(size <= file.GetSize(), "The compound file is damaged");  // its streams share their sectors
      items.push_back({i, entry.name, entry.is_storage, entry.class_id, file.Read(entry)});
      entries.push_back(&entry);
    }
  }
  return items;
}

}  // namespace qox::Legacy
