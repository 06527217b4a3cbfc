// What is done to whole rows of samples
#pragma once

#include <cstddef>
#include <cstdint>

namespace qox::PDF {

// `weight` is the share of a, from 0 to 256. The result may be one of the two rows.
inline void MixRows(const uint8_t* a, const uint8_t* b, uint32_t weight, uint8_t* out, size_t size) {
  const auto of_a = static_cast<uint16_t>(weight), of_b = static_cast<uint16_t>(256 - weight);
  for (size_t i = 0; i < size; ++i)
    out[i] = static_cast<uint8_t>(static_cast<uint16_t>(a[i] * of_a + b[i] * of_b) >> 8);
}

// How many of so many samples are left when they were halved so often
constexpr uint32_t Halved(uint32_t size, uint32_t times) noexcept {
  return static_cast<uint32_t>((uint64_t{size} + (uint64_t{1} << times) - 1) >> times);
}

// Halves a row: it has `count` pairs of samples. The result may be the same row.
void MeanOfNeighbours(int sample_size, const uint8_t* in, uint8_t* out, uint32_t count);

}  // namespace qox::PDF
