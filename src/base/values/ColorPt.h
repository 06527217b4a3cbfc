// The components of one colour value: four in place, or any larger number on the heap.
#pragma once

#include <vector>

namespace qox::PDF {

class ColorPt {
public:
  ColorPt() noexcept = default;
  explicit ColorPt(double x, double y = 0, double z = 0, double w = 0) noexcept : m_inline{x, y, z, w} {}
  // A point on the heap stays there when it takes a smaller one.
  ColorPt& operator=(const ColorPt& other);
  ColorPt(const ColorPt&) = default;
  ColorPt(ColorPt&&) noexcept = default;

  // More than four components move to the heap, with new values; fewer never come back from there.
  void SetColorantNum(int count);
  int GetColorantNum() const noexcept { return IsInline() ? 4 : m_count; }

  const double* Components() const noexcept { return Data(); }  // at least four
  double* Components() noexcept { return Data(); }

  // The index must be below the number of components.
  double Get(int index) const noexcept { return Data()[index]; }
  void Set(int index, double value) noexcept { Data()[index] = value; }
  void Set(double x, double y, double z, double w) noexcept;
  double operator[](int index) const noexcept { return Data()[index]; }
  double& operator[](int index) noexcept { return Data()[index]; }

  // A point in place never equals one on the heap.
  using Predicate = bool (*)(double, double) noexcept;
  bool Compare(const ColorPt& other, Predicate equal) const noexcept;
  static bool ExactlyEqual(double x, double y) noexcept { return x == y; }
  static bool NearlyEqual(double x, double y) noexcept;

private:
  bool IsInline() const noexcept { return m_heap.empty(); }
  double* Data() noexcept { return IsInline() ? m_inline : m_heap.data(); }
  const double* Data() const noexcept { return IsInline() ? m_inline : m_heap.data(); }

  double m_inline[4] = {};
  std::vector<double> m_heap;  // empty, or at least four and m_count long
  int m_count = 0;             // of the components on the heap
};

}  // namespace qox::PDF
