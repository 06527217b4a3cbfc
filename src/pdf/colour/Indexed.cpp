/*
 * Turns indices into colours of a base space by means of a lookup table of bytes. The constructor
 * checks the highest index and reads the table, from a stream or a string. Convert looks up one
 * entry and lets the base space convert it, while DoConvertRow copies from a table of entries that
 * FillTable has converted beforehand.
 */
#include "pdf/colour/Indexed.h"

#include <cstring>

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "pdf/colour/NumberArrays.h"

namespace qox::PDF::Color {

Indexed::Indexed(SDF::Obj& array) : ColorSpaceImpl(array), m_base(array.GetAt(1)) {
  m_highval = ToInt32(array.GetAt(2)->GetNumber());
  QOX_REQUIRE_AS("m_highval < 256", m_highval < 256, "Indexed hival can be no greater than 255");
  QOX_REQUIRE(m_highval >= 0, "Indexed hival can't be negative");
  m_base_components = m_base.GetComponentNum();
  QOX_REQUIRE(m_base_components > 0, "Invalid base color space for the Indexed ColorSpace");
  // One entry for each index from 0 to m_highval: 255 with three base components takes 768 bytes.
  // The size must be set before ReadLookup, which fills just this much.
  m_lookup.resize((m_highval + 1) * m_base_components);
  ReadLookup(*array.GetAt(3));
  m_base.InitComponentRanges(m_low, m_range);
}

void Indexed::ReadLookup(const SDF::Obj& lookup) {
  if (lookup.IsStream()) {
    const auto data = lookup.GetDecodedStream();
    // A stream that ends early raises no error here, unlike a short string; the entries it doesn't
    // reach keep the zeros from resize.
    Filters::FilterReader(*data).Read(m_lookup.data(), m_lookup.size());
  } else {
    QOX_REQUIRE(lookup.Size() >= m_lookup.size(), "Lookup table string too short for Indexed ColorSpace");
    std::copy_n(lookup.GetBuffer(), m_lookup.size(), m_lookup.data());
  }
}

void Indexed::InitComponentRanges(std::vector<double>& low, std::vector<double>& range) const {
  low = {0};
  range = {static_cast<double>(m_highval)};
}

void Indexed::SetBaseColorSpace(const ColorSpace& space) {
  QOX_REQUIRE(!space || space.GetComponentNum() == m_base_components, "The lookup table is made for other colors");
  m_base = space;
  // The converted entries depend on the base space, so they must be made anew.
  DropTables();
}

void Indexed::GetBaseColor(uint8_t index, ColorPt& color) const {
  if (index > m_highval) return;
  color.SetColorantNum(m_base_components);
  const uint8_t* entry = &m_lookup[index * m_base_components];
  // Stretches a byte over the range of its component: 128 with low -128 and range 255 gives 0.
  for (int k = 0; k < m_base_components; ++k) color[k] = entry[k] / 255.0 * m_range[k] + m_low[k];
}

void Indexed::Convert(Target to, const double* in, double* out) const {
  ColorPt color;
  color.SetColorantNum(m_base_components);
  GetBaseColor(static_cast<uint8_t>(ToInt32(*in + 0.5)), color);
  m_base.GetImpl().Convert(to, color.Components(), out);
}

// Where the table has no colour, the pixel before repeats.
void Indexed::DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const {
  const Table& table = GetTable(to);
  // Black or whatever zeros mean in the target, for pixels ahead of the first valid index in this
  // row.
  uint8_t color[e_cmyk] = {};
  for (size_t i = 0; i < pixels; ++i, out += to) {
    if (in[i] <= m_highval) std::memcpy(color, table.data() + in[i] * to, to);
    std::memcpy(out, color, to);
  }
}

void Indexed::FillTable(Target to, uint8_t* table) const {
  // The whole lookup table is converted as if it were one row of pixels in the base space.
  m_base.GetImpl().ConvertRow(to, m_lookup.data(), m_lookup.size(), table);
}

}  // namespace qox::PDF::Color
