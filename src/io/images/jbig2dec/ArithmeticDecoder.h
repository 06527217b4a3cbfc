// The counterpart of ArithmeticEncoder.h (ITU-T T.88, annexes A and E). Behind the end of the data it reads ones, which
// is what encoders leave out there.
#pragma once

#include <bit>
#include <optional>

#include "io/images/NumberReader.h"
#include "io/images/jbig2enc/ArithmeticEncoder.h"

namespace qox::Filters::JBIG2 {

class ArithmeticDecoder {
public:
  explicit ArithmeticDecoder(Bytes data) noexcept;

  uint32_t Decode(Context& context) noexcept {
    const Estimate& estimate = kEstimates[context];
    const uint32_t frequent = context & 1, rare_size = estimate.rare_size;
    m_interval -= rare_size;
    bool is_frequent = m_interval >= rare_size;  // the larger part of the interval is that of the more probable bit
    if (m_code >> 16 < rare_size) {
      is_frequent = !is_frequent;
      m_interval = rare_size;
    } else {
      m_code -= rare_size << 16;
      if (m_interval & 0x8000) return frequent;
    }
    context = is_frequent ? estimate.after_frequent : estimate.after_rare;
    Renormalize();
    return is_frequent ? frequent : frequent ^ 1;
  }

  std::optional<int64_t> DecodeNumber(NumberContexts& contexts) noexcept;  // nothing: the end of a list
  uint32_t DecodeId(std::vector<Context>& contexts, int num_bits) noexcept;
  bool HasEnded() const noexcept { return m_has_ended; }

private:
  void Renormalize() noexcept {
    do {
      if (m_bits_left == 0) ReadByte();
      m_interval <<= 1;
      m_code <<= 1;
      --m_bits_left;
    } while (!(m_interval & 0x8000));
  }
  void ReadByte() noexcept;
  uint32_t At(size_t i) const noexcept { return i < m_data.size() ? m_data[i] : 0xFF; }

  Bytes m_data;
  size_t m_at = 0;
  uint32_t m_interval = 0x8000;
  uint32_t m_code;
  int m_bits_left = 0;
  bool m_has_ended = false;
};

}  // namespace qox::Filters::JBIG2
