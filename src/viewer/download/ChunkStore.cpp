/*
 * Keeps the chunks of a download in memory or in a file, and knows which are there. A cache file
 * that is kept gets a map behind the data, with one bit per chunk, from which a later download can
 * go on. What an incomplete map claims is believed only after the first and the last chunk have
 * arrived with the same bytes. Write stores whole chunks and returns those that became available.
 */
#include "viewer/download/ChunkStore.h"

#include <algorithm>
#include <cstring>
#include <numeric>

#include "base/core/Exception.h"
#include "base/sys/Settings.h"
#include "io/streams/TempFile.h"

namespace qox::View {

ChunkStore::ChunkStore(uint64_t file_size, uint64_t chunk_size, const UString& cache_path)
    : m_file_size(file_size), m_chunk_size(chunk_size) {
  QOX_REQUIRE_AS("m_options.m_chunk_size != 0", chunk_size, "Chunk size must be non-zero base 2 value");
  QOX_REQUIRE(file_size, "The file to download is empty");
  // One entry per chunk and one for the end: 10 bytes in chunks of 4 give 3 + 1. A missing chunk
  // points to itself, and so does the end, where each search stops.
  m_next.resize(file_size / chunk_size + (file_size % chunk_size != 0) + 1);
  std::iota(m_next.begin(), m_next.end(), 0);
  if (!Lumosa::GetSwitches().m_disk_caching) {
    m_memory = os::Mapping(file_size);
    return;
  }
  // Without a cache file that can be had for this download alone, a nameless one serves, and
  // memory if that doesn't open either.
  m_is_kept = !cache_path.Empty() && OpenCache(cache_path.ConvertToUtf8());
  if (!m_is_kept) m_file = SDF::CreateNamelessFile();
  if (!m_file.IsOpen()) {
    m_memory = os::Mapping(file_size);
    return;
  }
  // Any other size means another document or a file without its map.
  const bool is_known = m_is_kept && m_file.Size() == file_size + MapSize();
  if (is_known) ReadMap();
  if (IsComplete()) return;
  if (!is_known) m_file.Truncate(0);
  // Cuts off the old map. Until the destructor writes a new one, the size doesn't match, so a
  // program that ends early leaves no outdated map behind.
  m_file.Truncate(file_size);
  m_file.Reserve(file_size);
}

ChunkStore::~ChunkStore() {
  if (!m_is_kept) return;
  try {
    WriteMap();
  } catch (const std::system_error&) {  // the next download begins anew
  }
}

bool ChunkStore::OpenCache(const std::string& path) {
  std::error_code error;
  m_file = os::File(path, os::OpenMode::kAppend, error);
  if (error == std::errc::is_a_directory) return false;
  if (error) throw std::system_error(error, path);
  // False when the lock can't be had; the constructor then takes a nameless file.
  return m_file.TryLock();
}

void ChunkStore::ReadMap() {
  std::vector<unsigned char> map(MapSize());
  m_file.ReadAt(m_file_size, map.data(), map.size());
  // The highest bit comes first: chunk 10 is in byte 1, shifted by 7 - 2 = 5.
  for (uint64_t chunk = 0; chunk < GetChunkCount(); ++chunk) m_left.push_back(map[chunk / 8] >> (7 - chunk % 8) & 1);
  // With gaps, the map stays a mere claim in m_left until Write has compared the ends. A full one
  // is taken over at once.
  if (std::ranges::count(m_left, false)) return;
  m_left.clear();
  std::vector<uint64_t> added;
  for (uint64_t chunk = 0; chunk < GetChunkCount(); ++chunk) Add(chunk, added);
}

void ChunkStore::WriteMap() {
  std::vector<unsigned char> map(MapSize());
  // Claims that were not checked yet are written again, so a download that ends early doesn't lose
  // them.
  for (uint64_t chunk = 0; chunk < GetChunkCount(); ++chunk)
    if (Has(chunk) || (!m_left.empty() && m_left[chunk])) map[chunk / 8] |= 128 >> chunk % 8;
  if (m_file.Size() >= m_file_size) m_file.WriteAt(m_file_size, map.data(), map.size());
}

ByteRange ChunkStore::GetRange(uint64_t chunk) const noexcept {
  const uint64_t start = chunk * m_chunk_size;
  // The last chunk may be shorter: of 10 bytes in chunks of 4, chunk 2 is {8, 2}. A chunk past the
  // end would make the subtraction wrap.
  return {start, std::min(m_chunk_size, m_file_size - start)};
}

// Each step makes the way shorter for the next who asks.
uint64_t ChunkStore::FindMissing(uint64_t from) const {
  // Needed although this is a question, because the search rewrites m_next.
  const std::lock_guard lock(m_lock);
  // With {1, 2, 3, 3} and a start at 0, entry 0 becomes 2, the search jumps there and then to 3,
  // which is the end.
  for (from = std::min(from, GetChunkCount()); m_next[from] != from; from = m_next[from])
    m_next[from] = m_next[m_next[from]];
  return from;
}

uint64_t ChunkStore::CountBytes() const {
  const std::lock_guard lock(m_lock);
  return m_num_bytes;
}

void ChunkStore::Add(uint64_t chunk, std::vector<uint64_t>& added) {
  const std::lock_guard lock(m_lock);
  // A chunk that is there already is neither counted nor reported again.
  if (m_next[chunk] != chunk) return;
  m_next[chunk] = chunk + 1;
  m_num_bytes += GetRange(chunk).size;
  added.push_back(chunk);
}

std::vector<uint64_t> ChunkStore::Write(uint64_t offset, std::span<const unsigned char> data) {
  std::vector<uint64_t> added;
  if (offset >= m_file_size) return added;
  const uint64_t last = GetChunkCount() - 1;
  const uint64_t end = offset + std::min(data.size(), m_file_size - offset);
  // Writers take turns here. m_lock is held just for moments, so questions about chunks don't wait
  // for the disk.
  const std::lock_guard turn(m_writing);
  // Begins with the first chunk that starts within the data. In a file of 20 bytes with chunks of
  // 4, 9 bytes at 5 fill chunk 2 alone: chunk 1 starts before them and chunk 3 ends after them.
  for (uint64_t chunk = offset / m_chunk_size + (offset % m_chunk_size != 0); chunk <= last; ++chunk) {
    const ByteRange range = GetRange(chunk);
    if (range.GetEndOffset() > end) break;
    if (Has(chunk)) continue;
    const std::span bytes = data.subspan(range.offset - offset, range.size);
    // Compared before the new bytes overwrite the old ones. One difference discards all claims.
    if (!m_left.empty() && (chunk == 0 || chunk == last) && !HasSameBytes(range.offset, bytes)) m_left.clear();
    if (m_file.IsOpen())
      m_file.WriteAt(range.offset, bytes.data(), bytes.size());
    else
      std::memcpy(m_memory.data() + range.offset, bytes.data(), bytes.size());
    // After the bytes are stored, so that nobody finds a chunk here that can't be read yet.
    Add(chunk, added);
  }
  // Claims that are still there when both ends have arrived have passed the comparison, so their
  // chunks count as newly added.
  if (!m_left.empty() && Has(0) && Has(last)) {
    for (uint64_t chunk = 0; chunk <= last; ++chunk)
      if (m_left[chunk]) Add(chunk, added);
    m_left.clear();
  }
  return added;
}

bool ChunkStore::HasSameBytes(uint64_t offset, std::span<const unsigned char> data) const {
  std::vector<unsigned char> known(data.size());
  return m_file.ReadAt(offset, known.data(), known.size()) == data.size() && std::ranges::equal(known, data);
}

// The range must lie within the file and in chunks that have arrived; neither is checked here.
void ChunkStore::Read(uint64_t offset, unsigned char* to, size_t size) const {
  if (!m_file.IsOpen()) {
    std::memcpy(to, m_memory.data() + offset, size);
    return;
  }
  // Stays 0 when reading throws, so an error and a short read end in the same failure below.
  size_t read = 0;
  try {
    read = m_file.ReadAt(offset, to, size);
  } catch (const std::system_error&) {
  }
  if (read == size) return;
  throw Common::ReadFailure({"read == size", __LINE__, __FILE__, __PRETTY_FUNCTION__,
                             "The downloaded data can't be read: somebody has changed the cache file", 0});
}

}  // namespace qox::View
