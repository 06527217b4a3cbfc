/*
 * Turns a bitmap record into its 64 stored bytes and back, and swaps the pixels of a record for an
 * LZ4 block or the block for pixels. The stored bytes only describe the picture: ReadBitmapRecord
 * leaves the data pointer null, and the caller must attach the block before Decompress. Compress
 * and Decompress build a new buffer first and change the record only once nothing can fail any
 * more.
 */
#include "io/cache/BitmapCompressor.h"

#include <lz4.h>

#include <bit>
#include <cstring>

#include "base/core/Exception.h"

namespace qox::Common {
namespace {

static_assert(std::endian::native == std::endian::little);

constexpr unsigned char kMagic[] = {0x02, 0x21, 0x4C, 0x18};
constexpr uint64_t kMaxExpansion = 255;  // of LZ4: more pixels than that can't come out of a block

// `gap` fills the place where the compiler would otherwise pad, so that bit_cast copies zeros
// there and not bytes without a defined value.
struct Stored {
  uint64_t data;
  uint32_t width, height, stride, bytes_per_pixel;
  uint64_t size;
  uint8_t compressed;
  uint8_t gap[7];
  uint64_t buffer[2];
  uint64_t uncompressed_size;
};
static_assert(sizeof(Stored) == sizeof(StoredBitmapRecord));

}  // namespace

StoredBitmapRecord StoreBitmapRecord(const BitmapRecord& r) noexcept {
  return std::bit_cast<StoredBitmapRecord>(
      Stored{0, r.width, r.height, r.stride, r.bytes_per_pixel, r.size, r.compressed, {}, {}, r.uncompressed_size});
}

bool ReadBitmapRecord(std::span<const unsigned char> bytes, BitmapRecord& record) noexcept {
  Stored stored;
  if (bytes.size() != sizeof stored) return false;
  std::memcpy(&stored, bytes.data(), sizeof stored);
  record = {nullptr,     stored.width,           stored.height, stored.stride,           stored.bytes_per_pixel,
            stored.size, stored.compressed != 0, nullptr,       stored.uncompressed_size};
  return true;
}

void LZ4Compressor::Compress(BitmapRecord& record) {
  QOX_REQUIRE(record.size <= LZ4_MAX_INPUT_SIZE, "The bitmap is too large");
  const int size = static_cast<int>(record.size);
  const int bound = LZ4_compressBound(size);
  auto block = RefCountedLargeBuffer::Create(sizeof kMagic + bound);
  std::memcpy(block->data(), kMagic, sizeof kMagic);
  const int compressed = LZ4_compress_default(reinterpret_cast<const char*>(record.data),
                                              reinterpret_cast<char*>(block->data() + sizeof kMagic), size, bound);
  record.compressed = true;
  record.uncompressed_size = record.size;
  record.size = sizeof kMagic + compressed;
  record.data = block->data();
  // The old buffer may go only now: record.data could point into it while the pixels were being
  // compressed.
  record.buffer = std::move(block);
}

bool LZ4Compressor::Decompress(BitmapRecord& record) {
  if (record.size < sizeof kMagic || std::memcmp(record.data, kMagic, sizeof kMagic) != 0) return false;
  const uint64_t block_size = record.size - sizeof kMagic;
  const uint64_t num_pixels = uint64_t{record.width} * record.height;
  // Bounds the allocation by what the block can yield: 78 bytes after the magic give at most
  // 19890, so 100 by 50 pixels of 4 bytes, 20000, are refused. Testing num_pixels by itself first
  // keeps its product with bytes_per_pixel within 64 bits.
  const uint64_t limit = std::min<uint64_t>(block_size * kMaxExpansion, LZ4_MAX_INPUT_SIZE);
  if (block_size > INT32_MAX || num_pixels > limit || num_pixels * record.bytes_per_pixel > limit) return false;
  const uint64_t size = num_pixels * record.bytes_per_pixel;
  auto pixels = RefCountedLargeBuffer::Create(size);
  const int decompressed = LZ4_decompress_safe(reinterpret_cast<const char*>(record.data + sizeof kMagic),
                                               reinterpret_cast<char*>(pixels->data()), static_cast<int>(block_size),
                                               static_cast<int>(size));
  if (decompressed < 0 || static_cast<uint64_t>(decompressed) != size) return false;
  record.compressed = false;
  record.size = record.uncompressed_size = size;
  record.data = pixels->data();
  record.buffer = std::move(pixels);
  return true;
}

}  // namespace qox::Common
