#include "base/values/ColorPt.h"

#include <algorithm>
#include <cmath>
#include <new>

namespace qox::PDF {

// The copy of a point on the heap lies there too, whatever its number of components is now.
ColorPt::ColorPt(const ColorPt& other) {
  if (!other.IsInline()) SetColorantNum(static_cast<int>(other.m_place[1]));
  *this = other;
}

ColorPt& ColorPt::operator=(const ColorPt& other) {
  if (this == &other) return *this;
  const int count = other.GetColorantNum();
  SetColorantNum(count);
  std::copy_n(other.m_components, count, m_components);
  return *this;
}

void ColorPt::Release() noexcept {
  if (!IsInline()) delete[] m_components;
  m_components = m_place;
}

void ColorPt::SetColorantNum(int count) {
  if (count < 0) throw std::bad_array_new_length();
  if (IsInline() && count <= 4) return;
  if (IsInline() || count > m_place[1]) {
    double* components = new double[count]();
    Release();
    m_components = components;
    m_place[1] = count;
  }
  m_place[0] = count;
}

void ColorPt::Set(double x, double y, double z, double w) noexcept {
  const double values[] = {x, y, z, w};
  std::copy_n(values, 4, m_components);
}

bool ColorPt::Compare(const ColorPt& other, Predicate equal) const noexcept {
  return IsInline() == other.IsInline() && std::equal(m_components, m_components + GetColorantNum(), other.m_components,
                                                      other.m_components + other.GetColorantNum(), equal);
}

bool ColorPt::NearlyEqual(double x, double y) noexcept { return std::fabs(x - y) < 0.005; }

}  // namespace qox::PDF
