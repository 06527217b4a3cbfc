// How wide a stroke is on the page, and its outline.
#include <cmath>
#include <numeric>

#include "graphics/vector/DashGenerator.h"
#include "graphics/vector/StrokeGenerator.h"
#include "render/page/RenderPage.h"

namespace qox::PDF {
namespace {

LineCap CapOf(uint32_t cap) { return cap == 1 ? LineCap::round : cap == 2 ? LineCap::square : LineCap::butt; }
LineJoin JoinOf(uint32_t join) {
  return join == 1 ? LineJoin::round : join == 2 ? LineJoin::bevel : LineJoin::miter_or_bevel;
}

// Pixels in a unit, along the diagonal
double ScaleOf(const Matrix2D& m) { return std::hypot(m.m_a + m.m_c, m.m_b + m.m_d) * 0.707106781; }

// True if both axes are stretched alike, within one percent and whatever their signs, so that
// turned and mirrored pages pass too. Only then can a hinted stroke have a single width in pixels
// for every direction.
bool KeepsShapes(const Matrix2D& m) {
  const auto is_equal = [](double a, double b) {
    return a == 0 ? b == 0 : std::abs(b / a) >= 0.99 && std::abs(b / a) <= 1.01;
  };
  return is_equal(m.m_a, m.m_d) && is_equal(m.m_c, m.m_b);
}

// The width on the page, in pixels
double DeviceWidth(const PathStroke& stroke, const RenderOptions& options, double scale, double device_scale) {
  const double shrink = device_scale < 1 ? std::sqrt(device_scale) : 1;
  if (stroke.width != 0) {
    const double width = stroke.width * scale;
    // With stroke_adjust a line thinner than a pixel gets shrink as its width: 0.3 becomes 1 at
    // full size, but 0.5 at a device scale of 0.25.
    return width < 1 && options.stroke_adjust && !stroke.is_glyph ? shrink : width;
  }
  double width = 0.35 * options.thin_line_scale;
  const std::span<const double> n = stroke.path.numbers;
  if (stroke.hints && options.pixel_grid_fit) {
    width = std::ceil(width) + 0.4;
  } else if (n.size() == 4 && n[0] == n[2] && n[1] == n[3]) {
    // The factor is 4 at a thin_line_scale of 1, which makes 1.4 pixels, and has fallen to 1 at a
    // scale of 6.
    width *= std::max(std::min(4.6 - 0.6 * options.thin_line_scale, 4.), 1.);  // a dot
  }
  return width * shrink;
}

// A line with very many dashes would take for ever, and looks like a plain one.
bool IsPathGoodForDash(PathView path, std::span<const double> dashes) {
  constexpr double kMostPerLine = 1e5, kMostPerPath = 1e6;
  const double period = std::accumulate(dashes.begin(), dashes.end(), 0.);
  double total = 0;
  size_t next = 0;
  Point at;
  for (const uint8_t code : path.codes) {
    const size_t count = static_cast<size_t>(GetPointNumbers(code));
    if (count == 0) continue;
    const double* const end = path.numbers.data() + next + count - 2;
    // The last two numbers of a box are its width and height. Added to the current point, they
    // make the differences below equal to its sides.
    const Point to = code == e_rect ? Point{end[0] + at.x, end[1] + at.y} : Point{end[0], end[1]};
    // The longer extent stands for the length, and a curve counts by its end point alone. A line
    // of 300000 units with a period of 2 has 150000 periods, which is above kMostPerLine.
    const double periods = std::max(std::abs(to.x - at.x), std::abs(to.y - at.y)) / (period ? period : 1);
    if (code != e_moveto) total += periods;
    if (code != e_moveto && (periods > kMostPerLine || total > kMostPerPath)) return false;
    at = code == e_rect ? Point{path.numbers[next], path.numbers[next + 1]} : to;
    next += count;
  }
  return true;
}

// False when there is nothing but gaps, or nothing at all.
bool SetDashes(const GState& state, double width, double scale, DashGenerator& generator) {
  const std::span<const double> dashes = state.GetDashes();
  // An odd list is gone through twice, as dashes and gaps change places in the second round: [1 2
  // 3] gives the pairs 1 2, 3 1 and 2 3.
  const size_t count = dashes.size() % 2 ? dashes.size() * 2 : dashes.size();
  double sum = 0;
  for (size_t i = 0; i < count; i += 2) {
    double dash = dashes[i % dashes.size()] * scale;
    const double gap = dashes[(i + 1) % dashes.size()] * scale;
    if (dash == 0 && gap > 0 && state.GetLineCap() != 1) dash = width / 100;
    generator.AddDash(dash, gap);
    sum += dash + gap;
  }
  generator.SetPhase(state.GetPhase() * scale);
  return sum > 0;
}

}  // namespace

void RenderPage::SetupStroke(const PathStroke& stroke, ScanlineRasterizer& shape) {
  const GState& state = stroke.element.GetGState();
  double scale = ScaleOf(stroke.to_device);
  // The negation also stops NaN here, before the width is divided by scale.
  if (!(scale > 0) || !std::isfinite(scale)) return;
  const double device_width = DeviceWidth(stroke, m_options, scale, m_device.GetDiagonalScale());
  double width = device_width / scale;

  PathView path = stroke.path;
  Matrix2D to_device = stroke.to_device;
  double dash_scale = 1;
  if (stroke.hints && m_options.pixel_grid_fit && device_width <= 10 && !stroke.element.IsClippingPath() &&
      !stroke.element.IsFilled() && KeepsShapes(to_device)) {
    double hinted_width = device_width;
    if (m_hinter->HintStroke(path, to_device, hinted_width)) {
      path = m_hinter->Hinted();
      width = hinted_width;
      // The hinted path is in pixels already, so the matrix must not be applied a second time. The
      // dashes are still in the units of the content and therefore take over the old scale.
      to_device = {};
      dash_scale = scale;
      scale = 1;
    }
  }

  CurveFlattener flattener;
  flattener.SetScale(scale);
  if (stroke.width != 0 && device_width > 1) flattener.SetAngleTolerance(0.2);
  PathStorage lines;
  AddLines(path, {}, lines, flattener);

  StrokeGenerator outline;
  StrokeGeometry& geometry = outline.Geometry();
  geometry.SetWidth(width);
  geometry.scale = scale;
  geometry.miter_limit = state.GetMiterLimit();
  geometry.line_join = JoinOf(state.GetLineJoin());
  outline.SetCap(CapOf(state.GetLineCap()));

  DashGenerator dashes;
  GeneratorAdaptor dashed(lines, dashes);
  // The path from before hinting is asked about, because its units are those of the dashes.
  const bool has_dashes = !state.GetDashes().empty() && IsPathGoodForDash(stroke.path, state.GetDashes());
  if (has_dashes && !SetDashes(state, width, dash_scale, dashes)) return;
  // Dashes are cut before the outline is made, so that each one gets caps of its own.
  GeneratorAdaptor stroked(has_dashes ? static_cast<VertexSource&>(dashed) : lines, outline);
  TransformedPathSource device(stroked, to_device);
  // An outline can overlap itself at joins and crossings, and those places must stay filled.
  shape.SetRule(ScanlineRasterizer::FillRule::non_zero);
  shape.AddPath(device);
}

}  // namespace qox::PDF
