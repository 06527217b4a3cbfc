// Colours of another space by their number in a table.
#pragma once

#include "pdf/colour/ColorSpaceImpl.h"

namespace qox::PDF::Color {

// A colour has a single component, its index, so ranges and initial values concern that index and
// not the base space.
class Indexed final : public ColorSpaceImpl {
public:
  explicit Indexed(SDF::Obj& array);
  ColorSpace::Type GetType() const override { return ColorSpace::e_indexed; }
  int GetComponentNum() const override { return 1; }
  void InitColor(ColorPt& color) const override { color[0] = 0; }
  void InitComponentRanges(std::vector<double>& low, std::vector<double>& range) const override;
  void Convert(Target to, const double* in, double* out) const override;

  ColorSpace GetBaseColorSpace() const override { return m_base; }
  // Accepts only a space with as many components as the present one, because the bytes of the
  // table are grouped by that count.
  void SetBaseColorSpace(const ColorSpace& space) override;
  int GetHighVal() const override { return m_highval; }
  const uint8_t* GetLookupTable() const override { return m_lookup.data(); }
  // Leaves the colour untouched when the index is above m_highval.
  void GetBaseColor(uint8_t index, ColorPt& color) const override;
  int GetBaseCompNum() const override { return m_base_components; }

protected:
  void DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const override;
  void FillTable(Target to, uint8_t* table) const override;

private:
  void ReadLookup(const SDF::Obj& lookup);

  // From 0 to 255, checked by the constructor; the last valid index, not the number of entries.
  int m_highval;
  ColorSpace m_base;
  int m_base_components;
  std::vector<double> m_low, m_range;  // of the base space
  // Entry after entry, m_base_components bytes each
  std::vector<uint8_t> m_lookup;
};

}  // namespace qox::PDF::Color
