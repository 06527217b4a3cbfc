/*
 * Applies transfer functions to what another colour space gives. The constructor samples each
 * function at 256 points into byte curves, one set for gray and RGB and a mirrored set for CMYK.
 * Convert and DoConvertRow then let the wrapped space convert first and look the results up in the
 * curve that GetCurve picks.
 */
#include "pdf/colour/ColorSpaceWithTransfer.h"

#include <cmath>

#include "base/core/Exception.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF::Color {
namespace {

// Rounds where ToByte cuts off, since i / 255.0 * 255 may land just below i and would then pick
// the neighbouring entry.
uint8_t RoundToByte(double x) { return static_cast<uint8_t>(std::nearbyint(Clamp(x) * 255)); }

std::vector<Function> ReadFunctions(SDF::Obj* transfer_func) {
  QOX_REQUIRE(transfer_func != nullptr, "Invalid transfer function object");
  std::vector<Function> functions;
  if (transfer_func->IsArray()) {
    const size_t array_size = transfer_func->Size();
    QOX_REQUIRE_AS("array_size == 1 || array_size == 4", array_size == 1 || array_size == 4,
                   "Transfer function array must have 4 members");
    for (size_t i = 0; i < array_size; ++i) functions.emplace_back(transfer_func->GetAt(i));
  } else {
    functions.emplace_back(transfer_func);
  }
  for (const Function& function : functions)
    QOX_REQUIRE(function.GetInputCardinality() == 1 && function.GetOutputCardinality() == 1,
                "Transfer function must have cardinality of 1");
  return functions;
}

}  // namespace

ColorSpaceWithTransfer::ColorSpaceWithTransfer(SDF::Obj& key, std::unique_ptr<ColorSpaceImpl> space, SDF::Obj* transfer)
    : ColorSpaceImpl(key), m_space(std::move(space)) {
  for (const Function& function : ReadFunctions(transfer)) {
    Curve& curve = m_curves.emplace_back();
    Curve& ink_curve = m_ink_curves.emplace_back();
    for (int i = 0; i < 256; ++i) {
      const double x = i / 255.0;
      double y;
      function.Eval(&x, &y);
      curve[i] = RoundToByte(y);
      // An ink byte b reads 255 - curve[255 - b]: if curve[200] is 100, ink_curve[55] is 155.
      ink_curve[255 - i] = static_cast<uint8_t>(255 - curve[i]);
    }
  }
}

const ColorSpaceWithTransfer::Curve& ColorSpaceWithTransfer::GetCurve(Target to, int component) const {
  const std::vector<Curve>& curves = to == e_cmyk ? m_ink_curves : m_curves;
  // Gray has the fourth curve, while the four inks pair with red, green, blue and gray in that
  // order.
  return curves.size() == 1 ? curves[0] : curves[to == e_gray ? 3 : component];
}

void ColorSpaceWithTransfer::Convert(Target to, const double* in, double* out) const {
  m_space->Convert(to, in, out);
  // A colour in doubles goes through the byte curves too, so results are multiples of 1/255.
  for (int k = 0; k < to; ++k) out[k] = GetCurve(to, k)[RoundToByte(out[k])] / 255.0;
}

void ColorSpaceWithTransfer::DoConvertRow(Target to, const uint8_t* in, size_t pixels, uint8_t* out) const {
  m_space->DoConvertRow(to, in, pixels, out);
  for (int k = 0; k < to; ++k) {
    const Curve& curve = GetCurve(to, k);
    for (size_t i = k; i < pixels * to; i += to) out[i] = curve[out[i]];
  }
}

}  // namespace qox::PDF::Color
