// Functions of type 0: a table of samples on a grid over the inputs, read between its points.
#pragma once

#include <optional>

#include "pdf/colour/Function.h"
#include "pdf/colour/ResultCache.h"

namespace qox::PDF {

class SampledFunction final : public FunctionImpl {
public:
  explicit SampledFunction(SDF::Obj& stream);
  Type GetType() const override { return e_sampled; }
  void Eval(const double* in, double* out) const override;

private:
  struct Input {
    double domain_low, encode_low, scale;
    double last;      // index of the last sample
    uint32_t stride;  // between neighbours in the table
  };
  void ReadInputs(const SDF::Obj& stream);
  void ReadSamples(const SDF::Obj& stream);
  void Interpolate(const double* in, double* out) const;

  std::vector<Input> m_grid;
  std::vector<double> m_decode;
  std::vector<float> m_samples;  // as stored: the outputs of one point, then the next point along the first input
  double m_sample_scale = 0;
  uint64_t m_num_samples = 0;
  int m_varying_inputs = 0;  // those with more than one sample
  std::optional<ResultCache> m_results;
};

}  // namespace qox::PDF
