/*
 * Mixes two neighbouring samples for each column of the page, with integer weights. Add is called
 * for each column, then Finish once, which fills the lists up to whole vectors. After that Stretch
 * can run for any number of rows and changes nothing in the object. Its loops read and write past
 * the last column, which is what kSpare is for.
 */
#include "render/image/StretchRow.h"

#include <cstring>

namespace qox::PDF {

namespace {

// Eight numbers are mixed at once: of eight columns, or of two that have three or four each.
using Halves = uint16_t __attribute__((vector_size(16)));
using Words = uint32_t __attribute__((vector_size(16)));
using Bytes = uint8_t __attribute__((vector_size(16)));
using EightBytes = uint8_t __attribute__((vector_size(8)));
constexpr size_t kLanes = 8, kColorLanes = 4;

template <class Word>
Word Load(const uint8_t* bytes) {
  Word word;
  std::memcpy(&word, bytes, sizeof word);
  return word;
}

Halves LoadColors(const uint8_t* a, const uint8_t* b) {
  const Bytes bytes = reinterpret_cast<Bytes>(Words{Load<uint32_t>(a), Load<uint32_t>(b)});
  return reinterpret_cast<Halves>(
      __builtin_shufflevector(bytes, Bytes{}, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23));
}

// With weights up to 256 the sum is at most 255 * 256 = 65280, which fits a lane of 16 bits. 100
// and 200 at weight 64 give (19200 + 12800) >> 8 = 125.
EightBytes Mix(Halves a, Halves b, const uint16_t* weights) {
  Halves of_b;
  std::memcpy(&of_b, weights, sizeof of_b);
  return __builtin_convertvector((a * (256 - of_b) + b * of_b) >> 8, EightBytes);
}

}  // namespace

void StretchedColumns::Add(uint32_t sample, uint32_t weight) {
  const uint32_t begin = sample * static_cast<uint32_t>(m_sample_size);
  // A copy needs columns on successive samples, all without weight; one gap or repeated sample
  // rules it out.
  if (weight || (!m_begins.empty() && begin != m_begins.back() + static_cast<uint32_t>(m_sample_size)))
    m_is_copy = false;
  m_begins.push_back(begin);
  // Colours need their weight in four lanes, even with three bytes a sample, so eight weights are
  // two columns of colour but eight of grey.
  m_weights.insert(m_weights.end(), m_sample_size == 3 || m_sample_size == 4 ? kColorLanes : 1,
                   static_cast<uint16_t>(weight));
}

// Columns that fill up the last vector
void StretchedColumns::Finish() {
  // The columns that fill up begin at byte 0 and would make a true copy look broken.
  const bool is_copy = m_is_copy;
  while (m_weights.size() % kLanes) Add(0, 0);
  m_is_copy = is_copy;
}

template <int N>
void StretchedColumns::StretchEach(const uint8_t* in, uint8_t* out) const {
  for (size_t i = 0; i < m_begins.size(); ++i) {
    const uint8_t* const a = in + m_begins[i];
    const uint32_t weight = m_weights[i];
    for (int c = 0; c < N; ++c) *out++ = static_cast<uint8_t>((a[c] * (256 - weight) + a[N + c] * weight) >> 8);
  }
}

void StretchedColumns::StretchGrays(const uint8_t* in, uint8_t* out) const {
  const uint16_t* weights = m_weights.data();
  const auto pair = [in](uint32_t begin) { return Load<uint16_t>(in + begin); };
  for (const uint32_t *b = m_begins.data(), *const end = b + m_begins.size(); b != end;
       b += 8, weights += 8, out += 8) {
    const Halves pairs{pair(b[0]), pair(b[1]), pair(b[2]), pair(b[3]), pair(b[4]), pair(b[5]), pair(b[6]), pair(b[7])};
    const EightBytes mixed = Mix(pairs & 255, pairs >> 8, weights);
    std::memcpy(out, &mixed, sizeof mixed);
  }
}

template <int N>
void StretchedColumns::StretchColors(const uint8_t* in, uint8_t* out) const {
  const uint16_t* weights = m_weights.data();
  for (const uint32_t *b = m_begins.data(), *const end = b + m_begins.size(); b != end; b += 2, weights += 8) {
    const uint8_t *const first = in + b[0], *const second = in + b[1];
    const EightBytes mixed = Mix(LoadColors(first, second), LoadColors(first + N, second + N), weights);
    const auto both = reinterpret_cast<uint64_t>(mixed);
    // With three bytes a sample, the fourth byte written is one too many. The next column
    // overwrites it, so the first has to be stored before the second.
    std::memcpy(out, &both, 4);
    std::memcpy(out + N, reinterpret_cast<const uint8_t*>(&both) + 4, 4);
    out += 2 * N;
  }
}

void StretchedColumns::Stretch(const uint8_t* in, uint8_t* out) const {
  switch (m_sample_size) {
    case 1:
      return StretchGrays(in, out);
    case 2:
      return StretchEach<2>(in, out);
    case 3:
      return StretchColors<3>(in, out);
    case 4:
      return StretchColors<4>(in, out);
    default:
      return StretchEach<5>(in, out);
  }
}

}  // namespace qox::PDF
