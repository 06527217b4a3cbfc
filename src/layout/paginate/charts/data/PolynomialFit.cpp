/*
 * Fits a polynomial by weighted least squares. The constructor builds one orthogonal polynomial
 * after the other and keeps only three numbers of each. Evaluate repeats the same recurrence for
 * one x, and GetCoefficients repeats it on whole rows of powers, so a change of the recurrence has
 * to be made in all three.
 */
#include "layout/paginate/charts/data/PolynomialFit.h"

#include <algorithm>
#include <cmath>

namespace qox::Layout {

PolynomialFit::PolynomialFit(std::span<const Point> points, uint32_t order, std::optional<double> fixed)
    : m_fixed(fixed) {
  // With a fixed value f, the sum of (y - f - x q(x))² is that of x² ((y - f) / x - q(x))².
  struct Sample {
    // The last two are p[k] and p[k-1] at this x.
    double x, y, weight, current = 1, previous = 0;
  };
  std::vector<Sample> samples;
  for (const Point point : points) {
    m_widest = std::max(m_widest, std::abs(point.x)), m_highest = std::max(m_highest, std::abs(point.y));
    if (!fixed)
      samples.push_back({point.x, point.y, 1});
    else if (point.x != 0)
      samples.push_back({point.x, (point.y - *fixed) / point.x, point.x * point.x});
  }
  const auto [least, most] = std::ranges::minmax_element(samples, {}, &Sample::x);
  // With a fixed value, a single place beside 0 is enough, since the line through both is known.
  if (samples.empty() || (!fixed && least->x == most->x)) return;
  const double width = most->x - least->x;
  double last_norm = 0, expected = 0;
  for (uint32_t k = 0; k <= order - (fixed ? 1 : 0); ++k) {
    double norm = 0, moment = 0, product = 0;
    for (const Sample& s : samples) {
      const double square = s.weight * s.current * s.current;
      norm += square, moment += square * s.x, product += s.weight * s.current * s.y;
    }
    if (k == 0) expected = norm;
    // At n different places p[n] is zero everywhere, and its norm is only rounding. `expected` is
    // the norm as it would be if each degree multiplied by the full width, which makes the test
    // independent of the unit of x.
    if (!(norm > expected * 1e-20) || !std::isfinite(moment)) break;  // as many terms as there are places
    const Term term{moment / norm, k > 0 ? norm / last_norm : 0, product / norm};
    m_terms.push_back(term);
    for (Sample& s : samples) {
      const double next = (s.x - term.shift) * s.current - term.back * s.previous;
      s.previous = s.current, s.current = next;
    }
    last_norm = norm, expected *= width * width;
  }
}

double PolynomialFit::Evaluate(double x) const {
  double sum = 0, current = 1, previous = 0;
  for (const Term& term : m_terms) {
    sum += term.factor * current;
    const double next = (x - term.shift) * current - term.back * previous;
    previous = current, current = next;
  }
  return m_fixed ? *m_fixed + x * sum : sum;
}

std::vector<double> PolynomialFit::GetCoefficients() const {
  using Row = std::vector<long double>;
  const size_t count = m_terms.size();
  // The extra place takes the highest power of the last `next`. It stays 0 in `sum` and is cut off
  // below.
  Row sum(count + 1), current(count + 1), previous(count + 1);
  current[0] = 1;
  for (const Term& term : m_terms) {
    Row next(count + 1);
    for (size_t i = 0; i <= count; ++i) {
      sum[i] += term.factor * current[i];
      next[i] = (i > 0 ? current[i - 1] : 0) - term.shift * current[i] - term.back * previous[i];
    }
    previous = std::move(current), current = std::move(next);
  }
  std::vector<double> coefficients(sum.begin(), sum.end() - 1);
  // With a fixed value the first factor belongs to x, not to 1. Each factor is judged by what it
  // adds at the widest x, compared with the highest y.
  double power = m_fixed ? m_widest : 1;
  for (double& factor : coefficients) {
    if (std::abs(factor) * power < m_highest * 1e-12) factor = 0;
    power *= m_widest;
  }
  if (m_fixed) coefficients.insert(coefficients.begin(), *m_fixed);
  return coefficients;
}

}  // namespace qox::Layout
