/*
 * Measures one tile of a tiling pattern and builds the key under which equal cells can be shared.
 * The scale is taken out of the matrix and put into the boxes, so both together still lead to the
 * same place on the page.
 */
#include "convert/paint/TileCell.h"

#include <algorithm>
#include <cmath>

#include "convert/paint/ContentKey.h"

namespace qox::PDF {

std::optional<TileCell> GetTileCell(const GState& state, bool fill, const Matrix2D& to_page) {
  const PatternColor& pattern = fill ? state.GetFillPattern() : state.GetStrokePattern();
  // The root of the area scale: (2, 0, 0, -3) gives about 2.449, whatever the rotation.
  const double unit = std::sqrt(std::abs(to_page.m_a * to_page.m_d - to_page.m_b * to_page.m_c));
  const double width = std::abs(pattern.GetXStep()), height = std::abs(pattern.GetYStep());
  Rect box = pattern.GetBBox();
  box.Normalize();
  // Also keeps the divisions below from dividing by zero; NaN fails too.
  if (!(unit > 0 && width > 0 && height > 0)) return std::nullopt;
  ContentKey key = ContentKey("tiles").Add(pattern.GetSDFObj()).Add(to_page);
  // Such a cell is painted in the colour of the state, so cells in different colours need
  // different keys.
  if (pattern.GetType() == PatternColor::e_uncolored_tiling_pattern) {
    const ColorPt& color = fill ? state.GetFillColor() : state.GetStrokeColor();
    for (int i = 0; i < 4; ++i) key.Add(color[i]);
  }
  const auto scale = [&](const Rect& r) { return Rect(r.x1 * unit, r.y1 * unit, r.x2 * unit, r.y2 * unit); };
  constexpr double kOverlap = 0.001;  // that nobody sees
  // A box of 25 with steps of 10 takes 3 tiles. One of 10.005 takes 1, as the excess is below a
  // thousandth of a step.
  const auto count = [](double size, double step) { return std::max(1., std::ceil(size / step - kOverlap)); };
  return TileCell{to_page * Matrix2D(1 / unit, 0, 0, 1 / unit),
                  scale(box),
                  scale({box.x1, box.y1, box.x1 + width, box.y1 + height}),
                  count(box.x2 - box.x1, width),
                  count(box.y2 - box.y1, height),
                  key.Get()};
}

}  // namespace qox::PDF
