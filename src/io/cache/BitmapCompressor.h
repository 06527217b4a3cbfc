// Pictures as the thumbnail cache keeps them: a record that describes the pixels, and the pixels as one LZ4 block.
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "base/core/RefCountedBuffer.h"

namespace qox::Common {

struct BitmapRecord {
  const unsigned char* data = nullptr;  // pixels or a compressed block, in `buffer` or in memory of somebody else
  uint32_t width = 0;
  uint32_t height = 0;
  uint32_t stride = 0;
  uint32_t bytes_per_pixel = 0;
  uint64_t size = 0;  // of the data in bytes
  bool compressed = false;
  RefPtr<RefCountedLargeBuffer> buffer;
  uint64_t uncompressed_size = 0;
};

// The stored record, little-endian: 8: zeros, 4: width, 4: height, 4: stride, 4: bytes per pixel, 8: size,
// 1: compressed, 7 and 16: zeros, 8: size of the pixels. The places of the zeros once held addresses.
using StoredBitmapRecord = std::array<unsigned char, 64>;
StoredBitmapRecord StoreBitmapRecord(const BitmapRecord& record) noexcept;
// A record without data; false when these are no stored record.
bool ReadBitmapRecord(std::span<const unsigned char> stored, BitmapRecord& record) noexcept;

class BitmapCompressor {
public:
  virtual ~BitmapCompressor() = default;
  virtual void Compress(BitmapRecord& record) = 0;
  // False, and nothing changes, when the data don't give the pixels that the record promises.
  virtual bool Decompress(BitmapRecord& record) = 0;
};

// The block is 4 bytes, 02 21 4C 18, and the compressed pixels. Their rows are packed.
class LZ4Compressor final : public BitmapCompressor {
public:
  void Compress(BitmapRecord& record) override;
  bool Decompress(BitmapRecord& record) override;
};

}  // namespace qox::Common
