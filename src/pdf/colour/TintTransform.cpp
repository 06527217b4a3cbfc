/*
 * Runs the function on the tints and lets the alternate space convert the result to the target.
 * Convert does this in doubles. ConvertRow collects byte colours in chunks and hands them to the
 * alternate's own row conversion, so it needs components from 0 to 1. SetAlternate, which the
 * constructor uses too, sets the flag that tells this.
 */
#include "pdf/colour/TintTransform.h"

#include <cstring>

#include "base/core/Exception.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF::Color {

TintTransform::TintTransform(const SDF::Obj& array, int tints) : m_function(array.GetAt(3)), m_tints(tints) {
  // Outputs go to arrays of kMostComponents on the stack, which more of them would overrun.
  QOX_REQUIRE(m_function.GetInputCardinality() <= tints && m_function.GetOutputCardinality() <= kMostComponents,
              "The tint transform does not fit its color space");
  SetAlternate(ColorSpace(array.GetAt(2)));
}

void TintTransform::SetAlternate(const ColorSpace& space) {
  QOX_REQUIRE(!space || space.GetComponentNum() > 0, "Invalid alternate color space");
  m_alternate = space;
  std::vector<double> low, range;
  if (space) space.InitComponentRanges(low, range);
  m_is_unit_range = low == std::vector(low.size(), 0.0) && range == std::vector(range.size(), 1.0);
}

void TintTransform::Convert(Target to, const double* tints, double* out) const {
  // Components that the function does not give stay zero.
  double color[kMostComponents] = {};
  m_function.Eval(tints, color);
  m_alternate.GetImpl().Convert(to, color, out);
}

void TintTransform::ConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const {
  constexpr size_t kChunk = 256;
  const ColorSpaceImpl& alternate = m_alternate.GetImpl();
  const int components = alternate.GetComponentNum();
  uint8_t last[kMostComponents], colors[kChunk * kMostComponents];
  for (bool is_first = true; pixels > 0;) {
    const size_t count = std::min(pixels, kChunk);
    uint8_t* color = colors;
    for (size_t i = 0; i < count; ++i, in += m_tints, color += components) {
      // A pixel with the same tints as the one before takes its colour without running the
      // function. The flag keeps `last` from being read before it is filled.
      if (!is_first && std::memcmp(last, in, m_tints) == 0) {
        // The first pixel of a chunk finds its colour at the end of the one before.
        std::memcpy(color, i ? color - components : colors + (kChunk - 1) * components, components);
        continue;
      }
      is_first = false;
      std::memcpy(last, in, m_tints);
      double tints[kMostComponents], result[kMostComponents] = {};
      for (int k = 0; k < m_tints; ++k) tints[k] = in[k] / 255.0;
      m_function.Eval(tints, result);
      for (int k = 0; k < components; ++k) color[k] = ToByte(result[k]);
    }
    // The input of this chunk has been read by now, so it may be overwritten. From 4 tints to 3
    // components, the first chunk reads 1024 bytes and writes 768.
    alternate.ConvertRow(to, colors, count * components, out);
    out += count * to;
    pixels -= count;
  }
}

int GetProcessChannel(const SDF::Obj& name) {
  constexpr const char* kProcess[] = {"Cyan", "Magenta", "Yellow", "Black"};
  if (!name.IsName()) return -1;
  const StringRef text = name.GetName();
  const auto found = std::find(std::begin(kProcess), std::end(kProcess), text);
  return found == std::end(kProcess) ? -1 : static_cast<int>(found - std::begin(kProcess));
}

}  // namespace qox::PDF::Color
