// KavelloCustomDecryptFilter of Codecs.h: a repeated word over all bytes.
#include <algorithm>
#include <bit>
#include <cstring>

#include "io/codecs/Codecs.h"

namespace qox::Filters {
namespace {

constexpr uint32_t kMixed = 0x5A17C3E9;  // documents in use depend on it

}  // namespace

KavelloCustomDecryptFilter::KavelloCustomDecryptFilter(std::unique_ptr<Filter> source, uint32_t key)
    : BufFilter(std::move(source), 4096, true), m_word(key ^ kMixed) {}

// Only the last fill is not a multiple of the word's size, so that each one starts with its first byte.
size_t KavelloCustomDecryptFilter::Process() {
  size_t n = 0;
  while (n < m_buf_size) {
    const size_t part = std::min(Attached().Size(), m_buf_size - n);
    if (part == 0) break;
    std::memcpy(mp_buf_begin + n, Attached().Begin(), part);
    Attached().Consume(part);
    n += part;
  }
  static_assert(std::endian::native == std::endian::little);
  const uint64_t twice = uint64_t{m_word} << 32 | m_word;
  for (size_t i = 0; i < n; i += sizeof twice) {
    uint64_t bytes;
    std::memcpy(&bytes, mp_buf_begin + i, sizeof bytes);
    bytes ^= twice;
    std::memcpy(mp_buf_begin + i, &bytes, sizeof bytes);
  }
  return n;
}

}  // namespace qox::Filters
