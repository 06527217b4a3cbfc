// An archive of named files in memory, compressed in chunks of several files each: the resources of the library.
//
// Three records lie one behind the other: the entry table, the name table and the chunks. A record is a length, that
// many bytes, 0 to 3 bytes of filler up to a multiple of 4, and the CRC-32 of the bytes. All integers have 32 bits,
// the least significant byte first.
//
//   entry   offsets of its name in the name table, of its chunk, of its data in the unpacked chunk; its length
//   names   each ends with a zero byte; every whole 32-bit word is XORed with kNameMask
//   chunk   a byte for the method (0 stored, 1 Flate, 2 LZMA, 3 Brotli), then the data, up to where the next begins
#pragma once

#include <cstdint>
#include <mutex>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/core/StringRef.h"

namespace qox::Filters {

class ChunkedFileContainer {
public:
  static constexpr uint32_t kNameMask = 0x6B3F91D4;

  // The container's bytes must outlive it. Calls from several threads need a lock, which is the caller's.
  explicit ChunkedFileContainer(StringRef container, std::mutex* lock = nullptr);

  // Valid as long as the container; empty when there is no such file. Unpacks the file's chunk the first time.
  StringRef GetEntry(StringRef name);

  // The record at the start, and what follows it.
  static std::pair<StringRef, StringRef> ReadBufferPlusCRC(StringRef bytes);

private:
  struct Entry {
    uint32_t chunk;  // an index
    uint32_t offset;
    uint32_t length;
  };
  struct Chunk {
    StringRef packed;
    uint64_t needed = 0;  // the end of the last entry in it
    std::vector<unsigned char> unpacked;
  };

  static void LoadChunk(Chunk& chunk);

  std::string m_names;
  std::unordered_map<std::string_view, Entry> m_entries;
  std::vector<Chunk> m_chunks;
  std::mutex* m_lock;
};

}  // namespace qox::Filters
