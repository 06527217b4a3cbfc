/*
 * Draws the borders, highlights and list markers of annotations straight onto the pixels. A shape
 * starts as codes and numbers in the space of the page, becomes lines in pixels, and ends in Fill,
 * which rasterizes it within the clip in one color. Borders are also hinted, dashed and stroked on
 * the way. Highlights and markers multiply with what is below them, so that it stays readable,
 * while borders cover it.
 */
#include "render/draw/AnnotMarks.h"

#include <cmath>
#include <numeric>

#include "graphics/vector/DashGenerator.h"
#include "graphics/vector/PathLines.h"
#include "graphics/vector/PathStorage.h"
#include "graphics/vector/StrokeGenerator.h"
#include "render/pixel/ShapeFill.h"

namespace qox::PDF {

namespace {

// A move or a line takes two numbers, a cubic curve six and a closing code none; the two vectors
// must match in this.
struct MarkPath {
  std::vector<uint8_t> codes;
  std::vector<double> numbers;
  operator PathView() const { return {codes, numbers}; }
};

// The path must already be in pixels, as only the clip is transformed here.
void Fill(const MarkCanvas& canvas, VertexSource& path, const ColorPt& rgb, BlendMode mode) {
  PixFmt pixels(canvas.target);
  pixels.Paint().blend_mode = mode;
  const SpanColor color = pixels.UseColor(ColorSpace::CreateDeviceRGB(), rgb, 1, {});
  // On a turned page this is the upright box around the clip, which may be larger than the clip
  // itself.
  const PixelBox clip = canvas.target.Picture().Intersected(PixelsOf(BoxOf(ToQuad(canvas.clip, canvas.device))));
  if (clip.IsEmpty()) return;
  ScanlineRasterizer shape;
  shape.Reset(clip.ToRect());
  shape.AddPath(path);
  FillShape(pixels, shape, color, {});
}

// Takes x and y in turn, for at least one corner. Four corners are eight numbers and give a move,
// three lines and a closing code.
void FillCorners(const MarkCanvas& canvas, std::vector<double> corners, const ColorPt& rgb) {
  // The codes come first in the struct, so the size is read before the numbers are moved away.
  MarkPath path{std::vector<uint8_t>(corners.size() / 2, e_lineto), std::move(corners)};
  path.codes.front() = e_moveto;
  path.codes.push_back(e_closepath);
  PathStorage device;
  AddLines(path, canvas.device, device);
  Fill(canvas, device, rgb, BlendMode::multiply);
}

MarkPath MakeCircle(const Rect& rect) {
  const double x = (rect.x1 + rect.x2) / 2, y = (rect.y1 + rect.y2) / 2;
  // The shorter side decides: a rectangle of 20 by 10 gets a circle of radius 5 in its middle. `k`
  // is how far the control points lie from the ends of each quarter for a curve close to a circle.
  const double r = std::min(std::abs(rect.x2 - rect.x1), std::abs(rect.y2 - rect.y1)) / 2, k = 0.551915024494 * r;
  return {{e_moveto, e_cubicto, e_cubicto, e_cubicto, e_cubicto, e_closepath},
          {x,     y + r,                              // top
           x + k, y + r, x + r, y + k, x + r, y,      // right
           x + r, y - k, x + k, y - r, x,     y - r,  // bottom
           x - k, y - r, x - r, y - k, x - r, y,      // left
           x - r, y + k, x - k, y + r, x,     y + r}};
}

// Along the edge that lies below on the turned page
MarkPath MakeUnderline(const Rect& r, const Matrix2D& device) {
  // The direction of the page's x axis in pixels, in whole degrees. Near 0 the edge at y1 is
  // taken, near 90 the one at x2, near -90 the one at x1, and upside down the one at y2.
  const int angle = static_cast<int>(std::atan2(device.m_b, device.m_a) * 57.295779513097);
  const MarkPath line{{e_moveto, e_lineto}, {}};
  if (std::abs(angle) < 45) return {line.codes, {r.x1, r.y1, r.x2, r.y1}};
  if (angle > 45 && angle < 135) return {line.codes, {r.x2, r.y2, r.x2, r.y1}};
  if (angle < -45 && angle > -135) return {line.codes, {r.x1, r.y1, r.x1, r.y2}};
  return {line.codes, {r.x2, r.y2, r.x1, r.y2}};
}

// The width and the dashes are in pixels, of which a point has as many as `scale` says. False when there are none but
// gaps.
bool SetDashes(const std::vector<double>& lengths, double scale, double width, DashGenerator& dashes) {
  // A pattern of odd length is run through twice, so that dashes and gaps change places: 1 2 3
  // becomes 1 2, 3 1, 2 3.
  const size_t count = lengths.size() % 2 ? lengths.size() * 2 : lengths.size();
  double sum = 0;
  for (size_t i = 0; i < count; i += 2) {
    const double gap = std::max(lengths[(i + 1) % lengths.size()], 0.);
    const double length = std::max(lengths[i % lengths.size()], 0.);
    // A dash without length gets a tenth of the line width, so that it leaves a dot between the
    // gaps.
    const double dash = length == 0 && gap > 0 ? width / 10 : scale * length;
    dashes.AddDash(dash, scale * gap);
    sum += dash + gap;
  }
  return sum > 0;
}

}  // namespace

void DrawBorder(const MarkCanvas& canvas, const Rect& rect, const ColorPt& rgb, const BorderStyle& style,
                bool is_round) {
  const double scale = canvas.device.GetDiagonalScale();
  double width = scale * style.width;
  // Written this way round, the test also stops a width that is not a number. It comes before the
  // adjustment, which would otherwise turn a border of width 0 into a line of one pixel.
  if (!(width >= 1e-10)) return;
  const RenderOptions& options = canvas.page.Options();
  if (options.stroke_adjust) width = std::max(width, 1.);

  const MarkPath path = is_round ? MakeCircle(rect)
                        : style.style == BorderStyle::e_underline
                            ? MakeUnderline(rect, canvas.device)
                            : MarkPath{{e_moveto, e_lineto, e_lineto, e_lineto, e_closepath},
                                       {rect.x1, rect.y1, rect.x2, rect.y1, rect.x2, rect.y2, rect.x1, rect.y2}};
  PathHinter& hinter = canvas.page.Hinter();
  const bool is_hinted = options.path_hinting && hinter.HintStroke(path, canvas.device, width);
  PathStorage lines;
  // The hinted path is already in pixels, so it must not go through the device matrix again.
  AddLines(is_hinted ? hinter.Hinted() : PathView(path), is_hinted ? Matrix2D() : canvas.device, lines);

  StrokeGenerator outline;
  outline.Geometry().SetWidth(width);
  DashGenerator dashes;
  GeneratorAdaptor dashed(lines, dashes);
  // A great many dashes look like a plain line.
  const double period = scale * std::accumulate(style.dash.begin(), style.dash.end(), 0.);
  const Rect box = BoxOf(ToQuad(rect, canvas.device));
  // Compares half the circumference in pixels with the length of the pattern. With dashes of zero
  // length the period is 0, and the line is drawn plain.
  const bool has_dashes = !style.dash.empty() && (box.x2 - box.x1) + (box.y2 - box.y1) < 1e5 * period;
  if (has_dashes && !SetDashes(style.dash, scale, width, dashes)) return;
  // The cast gives both choices one type, as the stroke takes either source.
  GeneratorAdaptor stroked(has_dashes ? static_cast<VertexSource&>(dashed) : lines, outline);
  Fill(canvas, stroked, rgb, BlendMode::normal);
}

void DrawHighlight(const MarkCanvas& canvas, const Rect& rect, const ColorPt& rgb) {
  FillCorners(canvas, {rect.x1, rect.y1, rect.x2, rect.y1, rect.x2, rect.y2, rect.x1, rect.y2}, rgb);
}

void DrawListMarker(const MarkCanvas& canvas, const Rect& rect, double pixels_per_point) {
  const double height = std::abs(rect.y2 - rect.y1);
  // From 17 points of room on, the inset is 6: room for 20 leaves a marker 8 wide. Below 7 it is
  // three sixteenths on either side, so 6 leaves 3.75.
  const double room = std::min({height, std::abs(rect.x2 - rect.x1), 28.});
  double inset = (room - std::max(5., room - 12)) / 2;
  if (inset < 1) inset = room >= 7 ? 1 : room * 0.375 / 2;

  // From `full` times the unit on a length in pixels grows slower, and ends at `most` times.
  const double scale = canvas.device.GetDiagonalScale();
  // The result is again a length on the page. With 8 and 12 as limits and one pixel per point, 8
  // pixels stay 8, 12 become 10, and from 16 on it is 12.
  const auto limit = [&](double length, double full, double most) {
    const double unit = pixels_per_point > 0 ? pixels_per_point : 1, size = scale * length;
    if (size <= full * unit) return length;
    const double share = std::min(1., (size - full * unit) / (2 * (most - full) * unit));
    return length * ((1 - share) * full * unit / size + share * std::min(1., most * unit / size));
  };
  const double width = limit(room - 2 * inset, 8, 12);
  if (!(width > 0)) return;
  // The distance from the right edge is limited as well, so the marker moves toward that edge on
  // large scales.
  const double right = rect.x2 - limit((room - width) / 2, 4, 10);
  const double top = rect.y2 - (height - width) / 2;
  // The tip points to lower y, and the height is 0.7 of the width: 10 wide is 7 high.
  FillCorners(canvas,
              {right - width, top - 0.15 * width, right, top - 0.15 * width, right - width / 2, top - 0.85 * width},
              ColorPt(0, 0, 0));
}

}  // namespace qox::PDF
