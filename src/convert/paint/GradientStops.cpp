/*
 * Turns the colours of a shading into a few stops, and the two circles of a radial one into a
 * circle with a focus. ChooseStops samples the colours evenly and Chooser thins them out;
 * GetGradientStops then adds the ends and moves all to their final places. For a radial shading it
 * needs `first` and `is_reversed` as GetGradientCircle found them.
 */
#include "convert/paint/GradientStops.h"

#include <algorithm>
#include <cmath>

namespace qox::PDF {
namespace {

// Takes the colour that is furthest from the line between two that are taken, and so on.
class Chooser {
public:
  Chooser(const std::vector<GradientStop>& colors, double tolerance) : m_colors(colors), m_tolerance(tolerance) {
    m_chosen.push_back(colors.front());
    Split(0, colors.size() - 1);
    m_chosen.push_back(colors.back());
  }
  std::vector<GradientStop> Take() { return std::move(m_chosen); }

private:
  // The Douglas-Peucker method, with the three channels measured apart. It adds only colours
  // strictly between the two, which the caller takes itself.
  void Split(size_t first, size_t last) {
    size_t furthest = first;
    // Starting from the tolerance, `furthest` stays at `first` unless a colour is off by more.
    double distance = m_tolerance;
    for (size_t i = first + 1; i < last; ++i) {
      const double share = static_cast<double>(i - first) / static_cast<double>(last - first);
      for (int c = 0; c < 3; ++c) {
        const double start = m_colors[first].rgb[c], end = m_colors[last].rgb[c];
        const double off = std::abs(start + share * (end - start) - m_colors[i].rgb[c]);
        if (off > distance) distance = off, furthest = i;
      }
    }
    if (furthest == first) return;
    // Left part, colour, right part: this order keeps the stops sorted by place.
    Split(first, furthest);
    m_chosen.push_back(m_colors[furthest]);
    Split(furthest, last);
  }

  const std::vector<GradientStop>& m_colors;
  double m_tolerance;
  std::vector<GradientStop> m_chosen;
};

// The first is at 0, the start of the shading, and the last at 1.
std::vector<GradientStop> ChooseStops(const Shading& shading) {
  constexpr int kColors = 1024;
  constexpr size_t kMostStops = 100;
  const ColorSpace space = shading.GetColorSpace();
  const double start = shading->GetParamStart(), end = shading->GetParamEnd();
  std::vector<GradientStop> colors;
  for (int i = 0; i <= kColors; ++i) {
    const double place = static_cast<double>(i) / kColors;
    ColorPt color, rgb(0, 0, 0);
    shading->GetColor(start + place * (end - start), color);
    space.Convert2RGB(color, rgb);
    colors.push_back({place, rgb});
  }
  // Starts at one step of an 8-bit channel and doubles while there are too many stops. It ends at
  // 256/255 at the latest, after eight doublings.
  for (double tolerance = 1. / 255;; tolerance *= 2) {
    std::vector<GradientStop> stops = Chooser(colors, tolerance).Take();
    if (stops.size() <= kMostStops || tolerance > 1) return stops;
  }
}

}  // namespace

// All circles between the two grow from one point.
std::optional<GradientCircle> GetGradientCircle(const Shading& shading) {
  Shd::RadialCoords c = shading->GetRadialCoords();
  const bool is_reversed = c.r0 > c.r1;
  if (is_reversed) c = {c.x1, c.y1, c.r1, c.x0, c.y0, c.r0};
  // Circles that touch are refused, too, so r0 is less than r1 and the division below never meets
  // 0. Written as a negation, it also refuses NaN.
  if (!(c.r0 >= 0 && std::hypot(c.x1 - c.x0, c.y1 - c.y0) + c.r0 < c.r1)) return std::nullopt;
  // With radii 1 and 4 and centres at x 2 and 0, `first` is 0.25 and `grown` 1/3, which puts the
  // focus at x 2.67.
  const double first = c.r0 / c.r1, grown = first / (1 - first);
  return GradientCircle{c.x1,  c.y1,       c.r1, c.x0 + (c.x0 - c.x1) * grown, c.y0 + (c.y0 - c.y1) * grown,
                        first, is_reversed};
}

std::vector<GradientStop> GetGradientStops(const Shading& shading, double first, bool is_reversed) {
  std::vector<GradientStop> stops = ChooseStops(shading);
  // A second stop at the same place, with the same colour but not showing, makes a hard edge.
  if (!shading->IsExtendStart()) stops.insert(stops.begin(), {0, stops.front().rgb, false});
  if (!shading->IsExtendEnd()) stops.push_back({1, stops.back().rgb, false});
  // Order and places are both turned round, so the places still rise. With `first` 0.25, place 0.2
  // becomes 0.4, or 0.85 when reversed.
  if (is_reversed) std::ranges::reverse(stops);
  for (GradientStop& stop : stops) stop.place = first + (is_reversed ? 1 - stop.place : stop.place) * (1 - first);
  return stops;
}

}  // namespace qox::PDF
