/*
 * Turns the limits of a rule into numbers, measured against the values of its range. The
 * constructor sorts these once, so that Get finds the least and the greatest at the ends and
 * GetPercentile can go by position.
 */
#include "ooxml/sheet/rules/ValueLimits.h"

#include "io/schema/office/Tokens.h"

namespace qox::Sheets {

namespace tok = XML::tok;

ValueLimits::ValueLimits(std::vector<double> values, Evaluate evaluate)
    : m_values(std::move(values)), m_evaluate(std::move(evaluate)) {
  std::ranges::sort(m_values);
}

double ValueLimits::GetPercentile(double share) const {
  // For 10, 20, 30, 40 and a share of 0.5 the place is 1.5, which gives 25. Without values, size()
  // - 1 would wrap around.
  const double place = static_cast<double>(m_values.size() - 1) * std::clamp(share, 0.0, 1.0);
  const auto below = static_cast<size_t>(place);
  const double low = m_values[below], high = m_values[std::min(below + 1, m_values.size() - 1)];
  return low + (high - low) * (place - static_cast<double>(below));
}

double ValueLimits::Get(const RuleLimit& limit) const {
  const double least = m_values.front(), most = m_values.back();
  if (limit.type == tok::min) return least;
  if (limit.type == tok::max) return most;
  if (limit.type == tok::autoMin) return std::min(least, 0.0);
  if (limit.type == tok::autoMax) return std::max(most, 0.0);
  const double value = limit.value ? *limit.value : limit.formula.empty() ? 0 : m_evaluate(limit.formula);
  // From 10 to 50, 25 percent is 20.
  if (limit.type == tok::percent) return least + (most - least) * value / 100;
  if (limit.type == tok::percentile) return GetPercentile(value / 100);
  return value;
}

}  // namespace qox::Sheets
