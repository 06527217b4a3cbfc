// How the ends of an axis are found:
//   1. Values that are all negative are mirrored, so that the end nearer to zero is the lower one.
//   2. The lower end is zero, if the least value is below 5/6 of the greatest one, else half their distance lower.
//   3. Both ends move outwards to whole steps, and one step more when less than 1/21 of the axis would lie beyond.
//   4. If that makes too many steps, the next longer one is tried.
#include <algorithm>

#include "layout/paginate/charts/data/NiceScale.h"

namespace qox::Layout {

namespace {

constexpr double kFarFromZero = 5.0 / 6, kMostFilled = 20.0 / 21;
constexpr double kOneValue = 1e-9;  // a range below that part of its values
constexpr double kRounding = 1e-5;  // of a step
constexpr double kLargest = 1e300;
constexpr int kLeastExponent = -300, kMostSteps = 500;

class Step {
public:
  explicit Step(double least) {
    least = std::max(least, std::pow(10, kLeastExponent));
    m_exponent = static_cast<int>(std::floor(std::log10(least))) - 1;
    while (Get() < least * (1 - 1e-9)) Grow();
  }
  double Get() const {  // a division gives the number that is nearest to 0.1 or 0.002
    return m_exponent < 0 ? m_factor / std::pow(10, -m_exponent) : m_factor * std::pow(10, m_exponent);
  }
  void Grow() {
    m_factor = m_factor == 1 ? 2 : m_factor == 2 ? 5 : 1;
    if (m_factor == 1) ++m_exponent;
  }

private:
  int m_factor = 1, m_exponent = 0;
};

struct Ends {
  double least, most;
  bool finds_least, finds_most;  // else they are fixed
};

struct Data {
  double least, most;
};

double RoundDown(double value, double origin, double step) {
  return std::floor((value - origin) / step + kRounding) * step + origin;
}
double RoundUp(double value, double origin, double step) {
  return std::ceil((value - origin) / step - kRounding) * step + origin;
}

Ends MoveToSteps(const Ends& ends, const Data& data, double origin, double step, bool has_air) {
  Ends moved = ends;
  if (ends.finds_least) {
    moved.least = RoundDown(ends.least, origin, step);
    if (has_air && moved.least != 0 && (ends.most - data.least) / (ends.most - moved.least) > kMostFilled)
      moved.least -= step;
  }
  if (ends.finds_most) {
    moved.most = RoundUp(ends.most, origin, step);
    if (has_air && moved.most != 0 && (data.most - moved.least) / (moved.most - moved.least) > kMostFilled)
      moved.most += step;
  }
  return moved;
}

// Makes room for an axis, though all values are one, or a fixed end lies beyond them.
void PartEnds(Ends& ends) {
  if (ends.most - ends.least > kOneValue * std::max(std::abs(ends.least), std::abs(ends.most))) return;
  if (ends.finds_least && !ends.finds_most)
    ends.least = ends.most == 0 ? -1 : ends.most - std::abs(ends.most) / 2;
  else
    ends.most = ends.least == 0 ? 1 : ends.least + std::abs(ends.least);
}

void LowerLeast(Ends& ends, bool may_begin_lower) {
  if (!ends.finds_least || ends.least <= 0) return;
  const bool is_one = ends.most - ends.least <= kOneValue * ends.most;
  if (is_one || ends.least / ends.most < kFarFromZero)
    ends.least = 0;
  else if (may_begin_lower)
    ends.least -= (ends.most - ends.least) / 2;
}

// Two ends may be mixed up, or a fixed one lies beyond all values.
void MendOrder(Ends& ends) {
  if (ends.finds_least)
    ends.least = ends.most;
  else if (ends.finds_most)
    ends.most = ends.least;
  else
    std::swap(ends.least, ends.most);
}

NiceScale FitSteps(const Ends& ends, const Data& data, const ScaleRequest& request) {
  if (request.step > 0) {
    const Ends moved = MoveToSteps(ends, data, 0, request.step, request.has_air);
    if ((moved.most - moved.least) / request.step < kMostSteps) return {moved.least, moved.most, request.step};
  }
  const double origin = !ends.finds_least ? ends.least : !ends.finds_most ? ends.most : 0;
  const int most_steps = std::max(request.most_steps, 2);
  for (Step step((ends.most - ends.least) / most_steps);; step.Grow()) {
    const Ends moved = MoveToSteps(ends, data, origin, step.Get(), request.has_air);
    if (std::floor((moved.most - moved.least) / step.Get() + kRounding) <= most_steps)
      return {moved.least, moved.most, step.Get()};
  }
}

double Limit(double value) { return std::clamp(value, -kLargest, kLargest); }

}  // namespace

NiceScale ScaleAxis(const ScaleRequest& request) {
  Data data{request.data_least, request.data_most};
  if (!(data.least <= data.most)) data = {0, 0};
  Ends ends{Limit(request.least.value_or(data.least)), Limit(request.most.value_or(data.most)), !request.least,
            !request.most};
  if (ends.least > ends.most) MendOrder(ends);
  const bool is_mirrored = ends.least < 0 && ends.most <= 0;
  if (is_mirrored) {
    ends = {-ends.most, -ends.least, ends.finds_most, ends.finds_least};
    data = {-data.most, -data.least};
  }
  LowerLeast(ends, request.may_begin_lower);
  PartEnds(ends);
  if (!std::isfinite(ends.most - ends.least)) return {0, 1, 0.1};
  NiceScale scale = FitSteps(ends, data, request);
  if (is_mirrored) scale = {-scale.most, -scale.least, scale.step};
  return scale;
}

}  // namespace qox::Layout
