// The arithmetic coder of JBIG2 (ITU-T T.88, annexes A and E). Each decision is coded in a context, which learns how
// probable its two outcomes are.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace qox::Filters::JBIG2 {

using Data = std::vector<unsigned char>;

// The index of an estimate of the probability, times two, plus the bit that is the more probable one.
using Context = uint8_t;

// What the numbers of one kind are coded in.
using NumberContexts = std::array<Context, 512>;

struct Estimate {
  uint16_t rare_size;  // the part of the interval that the less probable bit gets
  Context after_frequent;
  Context after_rare;
};
extern const std::array<Estimate, 94> kEstimates;  // for each context

class ArithmeticEncoder {
public:
  void Encode(Context& context, uint32_t bit) {
    const Estimate& estimate = kEstimates[context];
    m_interval -= estimate.rare_size;
    if (bit == (context & 1u)) {
      if (m_interval & 0x8000) {
        m_code += estimate.rare_size;
        return;
      }
      Narrow(m_interval < estimate.rare_size, estimate.rare_size);
      context = estimate.after_frequent;
    } else {
      Narrow(m_interval >= estimate.rare_size, estimate.rare_size);
      context = estimate.after_rare;
    }
    Renormalize();
  }
  // The same bit `count` times over.
  void EncodeRun(Context& context, uint32_t bit, uint32_t count);

  void EncodeNumber(NumberContexts& contexts, int64_t value);
  void EncodeOutOfBand(NumberContexts& contexts);                            // what ends a list of numbers
  void EncodeId(std::vector<Context>& contexts, uint32_t id, int num_bits);  // of 1 << num_bits contexts

  Data Finish();

private:
  // The less probable bit has the lower part of the interval, unless that is the larger one.
  void Narrow(bool to_lower, uint32_t rare_size) {
    if (to_lower)
      m_interval = rare_size;
    else
      m_code += rare_size;
  }
  void Renormalize();
  void PutByte();

  uint32_t m_interval = 0x8000;
  uint32_t m_code = 0;
  int m_free_bits = 12;  // until the next byte is complete
  Data m_out{0};         // led by a byte that takes no carry and is dropped in the end
};

}  // namespace qox::Filters::JBIG2
