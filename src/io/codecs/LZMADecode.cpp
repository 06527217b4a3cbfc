// LZMADecode of Codecs.h, by liblzma.
#include <lzma.h>

#include <algorithm>
#include <cstdlib>

#include "base/core/Exception.h"
#include "base/memory/Allocator.h"
#include "io/codecs/Codecs.h"

namespace qox::Filters {

struct LZMADecode::Decoder {
  explicit Decoder(const unsigned char (&properties)[5]) {
    stream.allocator = &allocator;
    lzma_filter filters[2] = {{LZMA_FILTER_LZMA1, nullptr}, {LZMA_VLI_UNKNOWN, nullptr}};
    bool good = lzma_properties_decode(&filters[0], &allocator, properties, sizeof properties) == LZMA_OK;
    if (auto* options = static_cast<lzma_options_lzma*>(filters[0].options)) {
      // The size is only claimed; data that really refers back farther fails.
      options->dict_size = std::min(options->dict_size, kMaxDictionary);
      good = good && lzma_raw_decoder(&stream, filters) == LZMA_OK;
      GetMallocator().Free(options);
    }
    if (!good) Fail();
  }
  ~Decoder() { lzma_end(&stream); }

  [[noreturn]] static void Fail() { QOX_REQUIRE_AS("res == SZ_OK", false, "error in lzma decoding process"); }

  static constexpr uint32_t kMaxDictionary = 256 << 20;

  lzma_allocator allocator = {[](void*, size_t count, size_t size) { return GetMallocator().Allocate(count * size); },
                              [](void*, void* block) { GetMallocator().Free(block); }, nullptr};
  lzma_stream stream = LZMA_STREAM_INIT;
};

LZMADecode::LZMADecode(std::unique_ptr<Filter> source) : BufFilter(std::move(source), 16384, true) {}

LZMADecode::~LZMADecode() = default;

size_t LZMADecode::Process() {
  if (m_ended) return 0;
  if (!m_decoder) {
    unsigned char properties[5];
    FilterReader reader(Attached());
    const size_t avail = reader.Read(properties, sizeof properties);
    reader.ReturnWindow();
    QOX_REQUIRE_AS("avail >= 5", avail >= 5, "Not enough data to get lzma properties");
    m_decoder = std::make_unique<Decoder>(properties);
  }
  lzma_stream& stream = m_decoder->stream;
  stream.next_out = mp_buf_begin;
  stream.avail_out = m_buf_size;
  while (stream.avail_out && !m_ended) {
    const size_t available = Attached().Size();
    stream.next_in = available ? Attached().Begin() : nullptr;
    stream.avail_in = available;
    const lzma_ret result = lzma_code(&stream, LZMA_RUN);
    Attached().Consume(available - stream.avail_in);
    if (result != LZMA_OK && result != LZMA_STREAM_END && result != LZMA_BUF_ERROR) Decoder::Fail();
    m_ended = result == LZMA_STREAM_END || !available;
  }
  return m_buf_size - stream.avail_out;
}

}  // namespace qox::Filters
