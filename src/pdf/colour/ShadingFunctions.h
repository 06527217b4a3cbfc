// The functions of a shading: one that gives all components of a colour, or one for each of them.
#pragma once

#include <vector>

#include "base/values/ColorPt.h"
#include "pdf/colour/Function.h"

namespace qox::PDF::Shd {

class ShadingFunctions {
public:
  ShadingFunctions() = default;
  explicit ShadingFunctions(SDF::Obj& entry);  // a function or an array of them

  bool IsEmpty() const noexcept { return m_functions.empty(); }
  bool Fit(int inputs) const;
  int GetOutputCardinality() const;  // how many numbers a colour has
  void Eval(const double* in, ColorPt& color) const;
  // The colours of `count` places, whose inputs begin `stride` numbers apart; answers how many numbers each has.
  int EvalMany(const double* in, size_t stride, size_t count, std::vector<double>& colors) const;

private:
  std::vector<Function> m_functions;
};

}  // namespace qox::PDF::Shd
