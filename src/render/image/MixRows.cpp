/*
 * Halves a row in width by averaging neighbouring samples component by component, with loops of
 * fixed length for samples of one to five bytes.
 */
#include "render/image/MixRows.h"

namespace qox::PDF {

namespace {

// The mean rounds up: 10 and 13 give 12. Writing never overtakes reading, which is why the row can
// be halved in place.
template <int N>
void MeanOfNeighbours(const uint8_t* in, uint8_t* out, uint32_t count) {
  for (uint32_t i = 0; i < count; ++i, in += 2 * N, out += N)
    for (int c = 0; c < N; ++c) out[c] = static_cast<uint8_t>((in[c] + in[N + c] + 1) >> 1);
}

}  // namespace

void MeanOfNeighbours(int sample_size, const uint8_t* in, uint8_t* out, uint32_t count) {
  switch (sample_size) {
    case 1:
      return MeanOfNeighbours<1>(in, out, count);
    case 2:
      return MeanOfNeighbours<2>(in, out, count);
    case 3:
      return MeanOfNeighbours<3>(in, out, count);
    case 4:
      return MeanOfNeighbours<4>(in, out, count);
    case 5:
      return MeanOfNeighbours<5>(in, out, count);
  }
  for (; count--; in += 2 * sample_size, out += sample_size)
    for (int c = 0; c < sample_size; ++c) out[c] = static_cast<uint8_t>((in[c] + in[sample_size + c] + 1) >> 1);
}

}  // namespace qox::PDF
