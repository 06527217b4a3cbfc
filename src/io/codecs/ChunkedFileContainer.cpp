/*
 * Unpacks named files from an archive held in memory. The constructor peels three checksummed
 * records off the container, restores the names and works out where the chunks lie, but
 * decompresses nothing. GetEntry looks a name up, has LoadChunk decompress its chunk on first use
 * and returns a view into that buffer or, for a stored chunk, straight into the container. A bad
 * checksum or leftover bytes raise in the constructor, while an unknown name gives an empty view.
 */
#include "io/codecs/ChunkedFileContainer.h"

#include <zlib.h>

#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"
#include "io/codecs/Codecs.h"
#include "io/streams/ExtBufInputFilter.h"

namespace qox::Filters {
namespace {

enum Method : unsigned char { kStored, kFlate, kLZMA, kBrotli };

uint32_t Word(StringRef bytes, size_t index) {
  uint32_t word;
  std::memcpy(&word, bytes.data() + index * sizeof word, sizeof word);
  return word;
}

StringRef Cut(StringRef bytes, uint32_t offset, uint32_t length) {
  // The length is clamped by subtraction, as offset + length could wrap: of 10 bytes, offset 8 and
  // length 5 give the last 2.
  return offset < bytes.size() ? StringRef(bytes.data() + offset, std::min(length, bytes.size() - offset))
                               : StringRef();
}

bool IsPacked(StringRef chunk) { return chunk[0] >= kFlate && chunk[0] <= kBrotli; }

// Whatever is neither Flate nor LZMA is taken for Brotli, so IsPacked has to be checked first.
std::unique_ptr<Filter> MakeDecoder(int method, std::unique_ptr<Filter> source) {
  if (method == kFlate) return std::make_unique<FlateDecode>(std::move(source));
  if (method == kLZMA) return std::make_unique<LZMADecode>(std::move(source));
  return std::make_unique<BrotliDecode>(std::move(source));
}

}  // namespace

std::pair<StringRef, StringRef> ChunkedFileContainer::ReadBufferPlusCRC(StringRef bytes) {
  constexpr uint64_t kWord = 4;
  const uint64_t length = bytes.size() >= kWord ? Word(bytes, 0) : 0;
  // A length of 5 puts the CRC at 4 + 8 = 12, behind 3 bytes of filler. In 64 bits a length near
  // 2^32 cannot wrap and pass the test below.
  const uint64_t crc_at = kWord + (length + 3) / kWord * kWord;
  const bool is_whole = crc_at + kWord <= bytes.size();
  const StringRef data = is_whole ? Cut(bytes, kWord, static_cast<uint32_t>(length)) : StringRef();
  QOX_REQUIRE_AS("crc_check == expected_crc",
                 is_whole && crc32(0, data.empty() ? Z_NULL : data.Bytes(), data.size()) == Word(bytes, crc_at / kWord),
                 "CRC check failed, bad chunked data");
  return {data, Cut(bytes, static_cast<uint32_t>(crc_at + kWord), UINT32_MAX)};
}

ChunkedFileContainer::ChunkedFileContainer(StringRef container, std::mutex* lock) : m_lock(lock) {
  const auto [entries, behind_entries] = ReadBufferPlusCRC(container);
  const auto [names, behind_names] = ReadBufferPlusCRC(behind_entries);
  const auto [chunks, behind_chunks] = ReadBufferPlusCRC(behind_names);
  QOX_REQUIRE_AS("pair.second.empty()", behind_chunks.empty(),
                 "unexpected data: compressed chunks not in correct format");

  m_names = names.ToStdString();
  for (size_t i = 0; i < names.size() / 4; ++i) {
    const uint32_t word = Word(names, i) ^ kNameMask;
    std::memcpy(&m_names[i * 4], &word, sizeof word);
  }

  const size_t count = entries.size() / 16;
  std::vector<uint32_t> offsets(count);
  for (size_t i = 0; i < count; ++i) offsets[i] = Word(entries, i * 4 + 1);
  // Files share chunks, so offsets repeat: 0, 500, 0, 200 become 0, 200, 500. A chunk ends where
  // the next begins, the last one with the record.
  std::sort(offsets.begin(), offsets.end());
  offsets.erase(std::unique(offsets.begin(), offsets.end()), offsets.end());
  m_chunks.resize(offsets.size());
  for (size_t i = 0; i < offsets.size(); ++i) {
    const uint32_t end = i + 1 < offsets.size() ? offsets[i + 1] : UINT32_MAX;
    m_chunks[i].packed = Cut(chunks, offsets[i], end - offsets[i]);
  }

  for (size_t i = 0; i < count; ++i) {
    const uint32_t name = Word(entries, i * 4), offset = Word(entries, i * 4 + 2), length = Word(entries, i * 4 + 3);
    if (name >= m_names.size()) continue;
    const auto chunk = std::lower_bound(offsets.begin(), offsets.end(), Word(entries, i * 4 + 1)) - offsets.begin();
    // The key is a view into m_names, which must not change from here on. Of two entries with the
    // same name the later wins.
    m_entries[m_names.c_str() + name] = {static_cast<uint32_t>(chunk), offset, length};
    m_chunks[chunk].needed = std::max(m_chunks[chunk].needed, uint64_t{offset} + length);
  }
}

StringRef ChunkedFileContainer::GetEntry(StringRef name) {
  // Held during unpacking too, since that fills the shared chunk. The returned view outlives the
  // lock because a filled buffer is not changed again.
  const std::unique_lock guard = m_lock ? std::unique_lock(*m_lock) : std::unique_lock<std::mutex>();
  const auto found = m_entries.find(name.View());
  if (found == m_entries.end()) return {};
  const Entry& entry = found->second;
  Chunk& chunk = m_chunks[entry.chunk];
  if (chunk.packed.empty()) return {};
  if (!IsPacked(chunk.packed)) return Cut(Cut(chunk.packed, 1, UINT32_MAX), entry.offset, entry.length);
  if (chunk.unpacked.empty()) LoadChunk(chunk);
  return Cut({chunk.unpacked.data(), chunk.unpacked.size()}, entry.offset, entry.length);
}

// Only as far as entries reach: what a damaged chunk could grow to is not its affair.
void ChunkedFileContainer::LoadChunk(Chunk& chunk) {
  const StringRef data = Cut(chunk.packed, 1, UINT32_MAX);
  const auto decoder = MakeDecoder(chunk.packed[0], std::make_unique<ExtBufInputFilter>(data.Bytes(), data.size()));
  std::vector<unsigned char> unpacked;
  for (size_t n; unpacked.size() < chunk.needed && (n = decoder->Size()); decoder->Consume(n))
    unpacked.insert(unpacked.end(), decoder->Begin(), decoder->Begin() + n);
  // Set only when decoding is through: if the decoder raises, the chunk stays empty and the next
  // call starts afresh.
  chunk.unpacked = std::move(unpacked);
}

}  // namespace qox::Filters
