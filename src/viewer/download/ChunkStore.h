// The bytes of a file that still arrives, in chunks of one size. They lie in a cache file, from which the next download
// goes on, or in memory.
//
//   the bytes of the file, each in its place | a bit for each chunk: the first one is the top bit of the first byte
//
// The bits are only there while nobody writes, so a file that a crash has left counts as empty.
#pragma once

#include <mutex>
#include <span>
#include <vector>

#include "base/core/ByteRange.h"
#include "base/text/UString.h"
#include "os/Files.h"

namespace qox::View {

class ChunkStore {
public:
  // Without a path, for a folder, and for a file that another download uses, it is a nameless file.
  ChunkStore(uint64_t file_size, uint64_t chunk_size, const UString& cache_path);
  ChunkStore(const ChunkStore&) = delete;
  ~ChunkStore();

  uint64_t GetFileSize() const noexcept { return m_file_size; }
  uint64_t GetChunkSize() const noexcept { return m_chunk_size; }
  uint64_t GetChunkCount() const noexcept { return m_next.size() - 1; }
  ByteRange GetRange(uint64_t chunk) const noexcept;

  bool Has(uint64_t chunk) const { return FindMissing(chunk) != chunk; }
  uint64_t FindMissing(uint64_t from) const;  // the first one from there on; the number of chunks when there is none
  bool IsComplete() const { return FindMissing(0) == GetChunkCount(); }
  uint64_t CountBytes() const;

  // Keeps the chunks that lie whole in the data and are not there yet. The result names what there is now.
  std::vector<uint64_t> Write(uint64_t offset, std::span<const unsigned char> data);
  // Of chunks that are there.
  void Read(uint64_t offset, unsigned char* to, size_t size) const;

private:
  bool OpenCache(const std::string& path);
  void ReadMap();
  void WriteMap();
  uint64_t MapSize() const noexcept { return (GetChunkCount() + 7) / 8; }
  bool HasSameBytes(uint64_t offset, std::span<const unsigned char> data) const;
  void Add(uint64_t chunk, std::vector<uint64_t>& added);

  const uint64_t m_file_size, m_chunk_size;
  os::File m_file;  // not open: the bytes are in memory
  os::Mapping m_memory;
  bool m_is_kept = false;  // the file has a name, and stays

  std::mutex m_writing;
  // What an earlier download has left. It may be of another version of the file, so it only counts when the first and
  // the last chunk arrive again and are the same.
  std::vector<bool> m_left;

  mutable std::mutex m_lock;             // guards the rest
  mutable std::vector<uint64_t> m_next;  // of each chunk itself when it is missing, or else one behind it
  uint64_t m_num_bytes = 0;
};

}  // namespace qox::View
