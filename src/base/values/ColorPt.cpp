#include "base/values/ColorPt.h"

#include <algorithm>
#include <cmath>
#include <new>

namespace qox::PDF {

ColorPt& ColorPt::operator=(const ColorPt& other) {
  const int count = other.GetColorantNum();
  SetColorantNum(count);
  std::copy_n(other.Data(), count, Data());
  return *this;
}

void ColorPt::SetColorantNum(int count) {
  if (count < 0) throw std::bad_array_new_length();
  if (IsInline() && count <= 4) return;
  if (m_heap.size() < static_cast<size_t>(count)) m_heap.assign(count, 0);
  m_count = count;
}

void ColorPt::Set(double x, double y, double z, double w) noexcept {
  const double values[] = {x, y, z, w};
  std::copy_n(values, 4, Data());
}

bool ColorPt::Compare(const ColorPt& other, Predicate equal) const noexcept {
  return IsInline() == other.IsInline() &&
         std::equal(Data(), Data() + GetColorantNum(), other.Data(), other.Data() + other.GetColorantNum(), equal);
}

bool ColorPt::NearlyEqual(double x, double y) noexcept { return std::fabs(x - y) < 0.005; }

}  // namespace qox::PDF
