// The polynomial that is nearest to some points.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "base/values/Point.h"

namespace qox::Layout {

// It is a sum of polynomials that are orthogonal over the points:
//   p[0] = 1,  p[k+1] = (x - shift[k]) p[k] - back[k] p[k-1]
// So numbers of days, which are large and close to each other, cost no digits.
class PolynomialFit {
public:
  // A `fixed` value at 0 leaves the rest as x times another polynomial. Points with fewer places than the order needs
  // lower it.
  PolynomialFit(std::span<const Point> points, uint32_t order, std::optional<double> fixed = {});

  bool IsEmpty() const { return m_terms.empty(); }  // when all points have the same x
  double Evaluate(double x) const;
  std::vector<double> GetCoefficients() const;  // of 1, x, x² and so on; what no point would notice is 0

private:
  struct Term {
    double shift, back, factor;
  };
  std::vector<Term> m_terms;
  double m_widest = 0, m_highest = 0;  // of the points
  std::optional<double> m_fixed;
};

}  // namespace qox::Layout
