/*
 * Evaluates a function by linear interpolation in a table of samples, along all inputs at once.
 * The constructor reads the grid before the samples, because the sizes of the grid decide how many
 * samples there are. After that nothing but the cache of results changes: Eval goes to Interpolate
 * either directly or, with many inputs, through that cache.
 */
#include "pdf/colour/SampledFunction.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "io/codecs/BitStreamReader.h"
#include "pdf/colour/NumberArrays.h"

namespace qox::PDF {
namespace {

// Counts single output values, not grid points; as floats they take up to 128 MB.
constexpr uint64_t kMostSamples = 1 << 25;
constexpr int kMostVaryingInputs = 16;  // each doubles the work
constexpr int kFewInputs = 5;           // are quicker computed than looked up

// A grid point next to the input: where its first output lies in the table, and its share in the
// result. The weights of all corners add up to 1.
struct Corner {
  size_t offset;
  double weight;
};

}  // namespace

SampledFunction::SampledFunction(SDF::Obj& stream) : FunctionImpl(stream) {
  QOX_REQUIRE(m_has_range, "Sampled function is missing the range");
  ReadInputs(stream);
  const SDF::Obj* decode = stream.FindObj("Decode");
  m_decode = decode ? ReadNumbers(*decode) : std::vector(m_range.begin(), m_range.begin() + 2 * m_outputs);
  QOX_REQUIRE(m_decode.size() == 2 * static_cast<size_t>(m_outputs), "The function has invalid Decode array.");
  ReadSamples(stream);
  if (m_inputs > kFewInputs) m_results.emplace(m_inputs, m_outputs);
}

void SampledFunction::ReadInputs(const SDF::Obj& stream) {
  const std::vector<double> sizes = ReadNumbers(*stream.Get("Size").Value());
  QOX_REQUIRE(sizes.size() == static_cast<size_t>(m_inputs), "The function has invalid sample size.");
  std::vector<double> encode;
  if (const SDF::Obj* array = stream.FindObj("Encode")) {
    encode = ReadNumbers(*array);
    QOX_REQUIRE(encode.size() == 2 * sizes.size(), "The function has invalid Encode array.");
  }
  // Starting with the outputs makes the stride of the first input step over one whole point. With
  // 3 outputs and sizes 4 and 5, the strides are 3 and 12, and the table has 60 values.
  m_num_samples = m_outputs;
  for (size_t i = 0; i < sizes.size(); ++i) {
    const int32_t size = ToInt32(sizes[i]);
    // The product can't overflow 64 bits, since the limit held for the inputs before; it also
    // keeps the strides within 32 bits.
    QOX_REQUIRE(size > 0 && m_num_samples * size <= kMostSamples, "The function has invalid sample size.");
    m_varying_inputs += size > 1;
    const double low = encode.empty() ? 0 : encode[2 * i];
    const double high = encode.empty() ? size - 1 : encode[2 * i + 1];
    m_grid.push_back({m_domain[2 * i], low, (high - low) / (m_domain[2 * i + 1] - m_domain[2 * i]), size - 1.0,
                      static_cast<uint32_t>(m_num_samples)});
    m_num_samples *= size;
  }
  QOX_REQUIRE(m_varying_inputs <= kMostVaryingInputs, "The function has invalid sample size.");
}

void SampledFunction::ReadSamples(const SDF::Obj& stream) {
  const int32_t bits = ToInt32(stream.Get("BitsPerSample").Value()->GetNumber());
  constexpr int kWidths[] = {1, 2, 4, 8, 12, 16, 24, 32};
  QOX_REQUIRE(std::find(std::begin(kWidths), std::end(kWidths), bits) != std::end(kWidths),
              "BitsPerSample per sample is not valid.");
  const auto data = stream.GetDecodedStream();
  Filters::BitStreamReader reader(*data, bits);
  // The vector grows with the data, whatever the sizes promise.
  for (uint64_t i = 0; i < m_num_samples; ++i) m_samples.push_back(static_cast<float>(reader.GetSample()));
  m_samples.shrink_to_fit();
  // The largest sample becomes 1: with 8 bits the scale is 1/255. The shifted one has 64 bits
  // because a width of 32 is allowed.
  m_sample_scale = 1.0 / static_cast<double>((uint64_t{1} << bits) - 1);
}

void SampledFunction::Eval(const double* in, double* out) const {
  if (!m_results) return Interpolate(in, out);
  m_results->Eval(in, out, [this](const double* from, double* to) { Interpolate(from, to); });
}

void SampledFunction::Interpolate(const double* in, double* out) const {
  Corner few[1 << kFewInputs];
  std::vector<Corner> many;
  Corner* corners = few;
  if (m_varying_inputs > kFewInputs) {
    many.resize(size_t{1} << m_varying_inputs);
    corners = many.data();
  }

  // The grid points around the input; those without weight are left out.
  size_t count = 1;
  corners[0] = {0, 1};
  for (const Input& input : m_grid) {
    double place = (*in++ - input.domain_low) * input.scale + input.encode_low;
    place = place > 0 ? std::min(place, input.last) : 0;  // also when it is no number
    const auto index = static_cast<uint32_t>(place);
    const double upper = place - index;
    for (size_t i = 0; i < count; ++i) corners[i].offset += size_t{index} * input.stride;
    // On a grid point the upper neighbour has no weight. At the last sample it would lie outside
    // the table, so it must not be read. Inputs with a single sample always end here, which is why
    // only the varying ones count for the size of the array.
    if (upper == 0) continue;
    for (size_t i = 0; i < count; ++i) {
      // The upper corner takes its share before the lower weight is reduced. A place of 1.2 gives
      // sample 1 the weight 0.8 and sample 2 the weight 0.2.
      corners[count + i] = {corners[i].offset + input.stride, corners[i].weight * upper};
      corners[i].weight *= 1 - upper;
    }
    count *= 2;
  }

  for (int j = 0; j < m_outputs; ++j) {
    double sum = 0;
    for (size_t i = 0; i < count; ++i) sum += m_samples[corners[i].offset + j] * corners[i].weight;
    const double low = m_decode[2 * j];
    // With 8 bits, a sum of 51 and Decode from -1 to 1, this is -1 + 0.2 * 2 = -0.6 before
    // clipping.
    out[j] = ClipToRange(j, low + sum * m_sample_scale * (m_decode[2 * j + 1] - low));
  }
}

}  // namespace qox::PDF
