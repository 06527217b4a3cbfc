// The components of one colour value: four in place, or any larger number on the heap.
//
// Clients of the C interface keep points in memory of their own, so the layout is fixed: a pointer to the components,
// then room for four. When the components lie on the heap, the first two of these hold their number and the room there.
#pragma once

namespace qox::PDF {

class ColorPt {
public:
  ColorPt() noexcept = default;
  explicit ColorPt(double x, double y = 0, double z = 0, double w = 0) noexcept : m_place{x, y, z, w} {}
  ColorPt(const ColorPt& other);
  // A point on the heap stays there when it takes a smaller one.
  ColorPt& operator=(const ColorPt& other);
  ~ColorPt() { Release(); }
  void Release() noexcept;  // back to four components in place, whose values are unknown

  // More than four components move to the heap, with new values; fewer never come back from there.
  void SetColorantNum(int count);
  int GetColorantNum() const noexcept { return IsInline() ? 4 : static_cast<int>(m_place[0]); }

  const double* Components() const noexcept { return m_components; }  // at least four
  double* Components() noexcept { return m_components; }

  // The index must be below the number of components.
  double Get(int index) const noexcept { return m_components[index]; }
  void Set(int index, double value) noexcept { m_components[index] = value; }
  void Set(double x, double y, double z, double w) noexcept;
  double operator[](int index) const noexcept { return m_components[index]; }
  double& operator[](int index) noexcept { return m_components[index]; }

  // A point in place never equals one on the heap.
  using Predicate = bool (*)(double, double) noexcept;
  bool Compare(const ColorPt& other, Predicate equal) const noexcept;
  static bool ExactlyEqual(double x, double y) noexcept { return x == y; }
  static bool NearlyEqual(double x, double y) noexcept;

private:
  bool IsInline() const noexcept { return m_components == m_place; }

  double* m_components = m_place;
  double m_place[4] = {};
};

}  // namespace qox::PDF
