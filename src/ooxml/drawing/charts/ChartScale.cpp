/*
 * Turns the range of values along an axis into round ends and steps, then places values and marks
 * between them. The constructor leaves logarithmic axes to SetPowers, which stores exponents of
 * m_base as ends and step; for others these are plain values. GetPlace and GetMarks tell the two
 * apart by whether m_base is above 0.
 */
#include "ooxml/drawing/charts/ChartScale.h"

namespace qox::OOXML {

namespace {

constexpr double kMostMarks = 100;

// 1, 2 or 5 times a power of ten, so that not too many are needed.
double FindStep(double length, double most_steps) {
  // A length of 110 in at most 10 steps needs steps of 11 or more: the power is 10, 1 * 10 falls
  // short, so the step is 20.
  const double least = length / most_steps, power = std::pow(10, std::floor(std::log10(least)));
  for (const double factor : {1, 2, 5})
    if (factor * power >= least) return factor * power;
  return 10 * power;
}

}  // namespace

ChartScale::ChartScale(const ChartAxis& axis, double least, double most, bool has_zero, double most_steps)
    : m_is_reversed(axis.is_reversed) {
  if (axis.log_base && *axis.log_base > 1 && *axis.log_base <= 1000 && most > 0) {
    SetPowers(axis, least, most, most_steps);
    return;
  }
  constexpr double kNearZero = 5.0 / 6;  // values that differ less than that from each other don't need it
  has_zero |= least == most;             // else a single value would lie on the end of the axis
  if (has_zero || (least > 0 && least < most * kNearZero)) least = std::min(least, 0.0);
  if (has_zero || (most < 0 && most > least * kNearZero)) most = std::max(most, 0.0);
  const double air = (most - least) / 20;
  // An end at zero gets no air, so bars stand right on the edge: 0 to 100 becomes 0 to 105, and
  // with room for 10 steps the axis ends at 120.
  if (least < 0 || (least > 0 && !has_zero)) least -= air;
  if (most > 0 || (most < 0 && !has_zero)) most += air;
  least = axis.least.value_or(least), most = axis.most.value_or(most);
  if (!(most > least) || !std::isfinite(most - least)) most = least + 1;
  m_step = axis.step && *axis.step > 0 ? *axis.step : FindStep(most - least, most_steps);
  if ((most - least) / m_step > kMostMarks) m_step = FindStep(most - least, most_steps);
  m_least = axis.least.value_or(std::floor(least / m_step + 1e-9) * m_step);
  m_most = axis.most.value_or(std::ceil(most / m_step - 1e-9) * m_step);
  if (!(m_most > m_least)) m_most = m_least + m_step;
}

void ChartScale::SetPowers(const ChartAxis& axis, double least, double most, double most_steps) {
  m_base = *axis.log_base;
  const auto count = [this](double value) { return std::log(value) / std::log(m_base); };
  const auto is_positive = [](const std::optional<double>& value) { return value && *value > 0; };
  // Unless it is fixed, the beginning is 1 or lower: for base 10, a least value of 20 gives
  // exponent 0, and 0.05 gives -2.
  m_least = is_positive(axis.least) ? count(*axis.least)
            : least > 0             ? std::min(std::floor(count(least) + 1e-9), 0.0)
                                    : 0;
  m_most = is_positive(axis.most) ? count(*axis.most) : std::ceil(count(most) - 1e-9);
  if (!(m_most > m_least)) m_most = m_least + 1;
  m_step = std::max(std::ceil((m_most - m_least) / most_steps), 1.0);
}

double ChartScale::GetPlace(double value) const {
  if (m_base > 0) value = value > 0 ? std::log(value) / std::log(m_base) : m_least;
  const double place = std::clamp((value - m_least) / (m_most - m_least), 0.0, 1.0);
  return m_is_reversed ? 1 - place : place;
}

std::vector<double> ChartScale::GetMarks() const {
  std::vector<double> marks;
  // Marks are multiplied out, not summed, so that errors don't pile up; the tolerance keeps the
  // last one.
  for (int i = 0; i <= kMostMarks && m_least + i * m_step <= m_most + m_step * 1e-6; ++i) {
    const double mark = m_least + i * m_step;
    const double exact = std::abs(mark) < m_step * 1e-6 ? 0 : mark;
    marks.push_back(m_base > 0 ? std::pow(m_base, exact) : exact);
  }
  return marks;
}

}  // namespace qox::OOXML
