// Makes compound files of any size, for tests.
#pragma once

#include <algorithm>

#include "base/text/UString.h"
#include "legacy/cfb/CompoundFile.h"

namespace qox::Legacy {

// Keep names to 31 units, as an entry has 64 bytes for the name with its closing zero and the
// length stands right behind them. The units must lie below U+0100, since add() writes their low
// bytes and leaves the high ones zero.
struct MadeStream {
  std::u16string name;
  std::vector<unsigned char> data;
};

// Sectors of 512 bytes: the table, what the header has no room for of its list, the directory, and the streams.
inline std::vector<unsigned char> MakeCompoundFile(const std::vector<MadeStream>& streams) {
  constexpr size_t kSector = 512, kEntry = 128, kPerSector = kSector / 4, kListedInHeader = 109;
  constexpr uint32_t kNone = ~0u, kEnd = ~1u, kOfTable = ~2u;
  const auto sectors_for = [](size_t count, size_t room) { return (count + room - 1) / room; };
  const size_t directory = sectors_for(streams.size() + 1, kSector / kEntry);
  size_t rest = directory;
  for (const MadeStream& stream : streams) rest += sectors_for(stream.data.size(), kSector);
  size_t table = 1, lists = 0;
  // The table also has to list its own sectors and those of the lists, so its size is found by
  // growing it until it covers itself. With rest = 200, one sector is too few for 201 entries, and
  // two hold the 202 that there are then.
  while (table < sectors_for(table + lists + rest, kPerSector)) {
    ++table;
    // std::min keeps the subtraction from wrapping below 109 sectors. A list sector holds 127
    // numbers, not 128, because its last one links to the next list.
    lists = sectors_for(table - std::min(table, kListedInHeader), kPerSector - 1);
  }

  std::vector<unsigned char> file(kSector * (1 + table + lists + rest));
  const auto put = [&file](size_t place, uint32_t value) {
    for (size_t i = 0; i < 4; ++i) file[place + i] = static_cast<unsigned char>(value >> 8 * i);
  };
  const auto place_of = [](size_t sector) { return kSector * (1 + sector); };
  for (size_t i = 0; i < 8; ++i) file[i] = "\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1"[i];
  put(30, 9 | 6 << 16);  // 512 bytes a sector, 64 a mini sector
  put(44, static_cast<uint32_t>(table));
  put(48, static_cast<uint32_t>(table + lists));
  put(60, kEnd);
  put(68, lists ? static_cast<uint32_t>(table) : kEnd);
  // Must come before the numbers are put: it makes every unused place of the header's list, the
  // table and the lists read as kNone.
  std::fill(file.begin() + 76, file.begin() + static_cast<ptrdiff_t>(place_of(table + lists)), 0xFF);
  for (size_t i = 0; i < table; ++i) {
    // Wraps around for i below 109, where it isn't used. For i = 236 it is 127, which is the first
    // place of the second list.
    const size_t listed = i - kListedInHeader;
    put(i < kListedInHeader ? 76 + 4 * i
                            : place_of(table + listed / (kPerSector - 1)) + 4 * (listed % (kPerSector - 1)),
        static_cast<uint32_t>(i));
  }
  for (size_t i = 0; i < lists; ++i)
    put(place_of(table + i + 1) - 4, i + 1 < lists ? static_cast<uint32_t>(table + i + 1) : kEnd);

  for (size_t i = 0; i < table + lists; ++i) put(place_of(0) + 4 * i, kOfTable);
  size_t next = table + lists;
  // Reserves count sectors in a row and links them: three from sector 5 on become 5 to 6, 6 to 7,
  // 7 to kEnd. A count of 0 reserves nothing.
  const auto chain = [&](size_t count) {
    const size_t first = next;
    for (size_t i = 0; i < count; ++i, ++next)
      put(place_of(0) + 4 * next, i + 1 < count ? static_cast<uint32_t>(next + 1) : kEnd);
    return static_cast<uint32_t>(first);
  };
  // The directory has to be the first chain, because byte 48 of the header already names sector
  // table + lists as its start.
  size_t entry = place_of(chain(directory));
  const auto add = [&](const std::u16string& name, uint32_t kind, uint32_t neighbour, uint32_t inner) {
    for (size_t i = 0; i < name.size(); ++i) file[entry + 2 * i] = static_cast<unsigned char>(name[i]);
    put(entry + 64, static_cast<uint32_t>(2 * name.size() + 2) | kind << 16);
    put(entry + 68, kNone);
    put(entry + 72, neighbour);
    put(entry + 76, inner);
    entry += kEntry;
  };
  add(u"Root Entry", 5, kNone, 1);
  for (size_t i = 0; i < streams.size(); ++i) {
    const std::vector<unsigned char>& data = streams[i].data;
    const uint32_t first = chain(sectors_for(data.size(), kSector));
    // Start and size go in before add(), which moves entry on to the next one.
    put(entry + 116, first);
    put(entry + 120, static_cast<uint32_t>(data.size()));
    // Stream i is entry i + 1, as the root is entry 0, so its neighbour is i + 2. The entries thus
    // form a plain list that hangs from the root.
    add(streams[i].name, 2, i + 1 < streams.size() ? static_cast<uint32_t>(i + 2) : kNone, kNone);
    std::ranges::copy(data, file.begin() + static_cast<ptrdiff_t>(place_of(first)));
  }
  return file;
}

}  // namespace qox::Legacy
