// How a context covers areas, draws lines and shows pictures.
#include <numeric>

#include "base/core/Exception.h"
#include "graphics/metafile/DeviceContext.h"
#include "graphics/metafile/DibPicture.h"
#include "graphics/vector/PolygonBooleanOp.h"

namespace qox::Meta {

namespace {

constexpr double kThinnest = 0.4;  // points
constexpr double kMostPixels = 1.5e8;
constexpr double kMostDashes = 5e4, kMostDashesOfAll = 2e6;  // of a path, of the drawing
constexpr double kLeastPixel = 0.5;                          // of patterns, in points: finer ones would only look grey

}  // namespace

// Windows combines the bits of a colour with those below it. Where a page can't, the plain colour shows.
bool DeviceContext::Mingle(uint32_t& color, Mix& mix) const {
  enum Operation : uint32_t {
    black = 1,
    and_inverted = 3,
    inverted = 4,
    and_color = 9,
    nothing = 11,
    or_inverted = 12,
    or_color = 15,
    white = 16
  };
  const uint32_t operation = color_operation;
  if (operation == nothing) return false;
  if (operation == black) color = kBlack;
  if (operation == white) color = kWhite;
  // The mask removes the bits above the colour, which the inversion sets as well.
  if (operation == inverted || operation == and_inverted || operation == or_inverted) color = ~color & kWhite;
  // Darken takes the lesser value of a channel and lighten the greater. For channels of 0 or 255
  // that equals the combined bits, for others it is only near: 0xF0 and 0x0F combine to 0, but
  // darken gives 0x0F.
  if (operation == and_inverted || operation == and_color) mix = Mix::darken;
  if (operation == or_inverted || operation == or_color) mix = Mix::lighten;
  return true;
}

std::optional<Paint> DeviceContext::MakePaint(const Brush& with) const {
  // An empty result means that nothing is to be painted, here and where Mingle returns false.
  if (!with.is_seen || (with.has_text_color && !with.cell && !shows_paper)) return {};
  Paint paint{with.has_text_color ? text_color : with.color};
  if (!Mingle(paint.color, paint.mix)) return {};
  if (!with.cell) return paint;
  paint.cell = with.cell;
  // An axis is as long as one device pixel in points. At 0.1 the cell is enlarged 5 times to reach
  // the least size, and the lower bound keeps an axis of length 0 from dividing by zero.
  const auto enlarge = [](Point axis) { return std::max(1.0, kLeastPixel / std::max(Length(axis), 1e-9)); };
  // Both directions take the larger factor, so the cell keeps its proportions.
  const double scale = std::max(enlarge({m_device.m_a, m_device.m_b}), enlarge({m_device.m_c, m_device.m_d}));
  const Point& size = with.cell->size;
  // A shift by whole cells changes nothing, so just the rest is used: an origin of 19 with cells
  // of 8 gives 3. The cells are enlarged before they are shifted, hence the factor in the divisor.
  paint.cell_place = m_device * Matrix2D(scale, 0, 0, scale, std::fmod(brush_origin.x, size.x * scale),
                                         std::fmod(brush_origin.y, size.y * scale));
  return paint;
}

void DeviceContext::Uncover(const PathStorage& path, const Brush& with) {
  // This fill is remembered instead of painted. The flag is cleared at once, so that the next one
  // uncovers it.
  if (std::exchange(m_keeps_next, false)) {
    m_kept->color = with.color;
    return;
  }
  uint32_t color = with.color;
  Mix mix = Mix::copy;
  // A plain brush uncovers only where its colour ends up black. One with a cell goes on whatever
  // its colour.
  if (!with.is_seen || !Mingle(color, mix) || (!with.cell && color != kBlack)) return;
  // The clip, the paper and the colour operation are changed below, so the whole state is put back
  // at the end.
  const DeviceState state = *this;
  // While something is kept, Fill comes back here, so it has to be taken away before Fill is
  // called. It is restored afterwards, and further fills can uncover it too.
  const Kept kept = *std::exchange(m_kept, {});
  if (kept.picture) {
    // The path becomes a clip, through which the kept picture is seen at its own place.
    NarrowClip(path, fills_all);
    m_page.SetClip(clip);
    if (!clip->hides_all) m_page.DrawPicture(kept.picture, kept.place, Mix::copy, 1);
  } else {
    Brush shown{true, kept.color, with.cell};
    if (shown.cell && shown.cell->picture)
      shown.cell = std::make_shared<Cell>(Cell{shown.cell->size, MakeStencil(shown.cell->picture, kept.color, false)});
    // The kept colour has to show as it is, without paper between the marks and without being
    // combined once more.
    shows_paper = false, color_operation = kPlain;
    Fill(path, shown, Mix::copy);
  }
  m_kept = kept;
  static_cast<DeviceState&>(*this) = state;
}

// Between the marks of a pattern, the paper shows.
void DeviceContext::Fill(const PathStorage& path, const Brush& with, Mix mix) {
  if (m_kept) return Uncover(path, with);
  // The inner brush has no cell, so this goes one level deep. The paper has to come first, or it
  // would cover the marks.
  if (with.is_seen && with.cell && !with.cell->picture && shows_paper) Fill(path, Brush{true, paper_color}, mix);
  std::optional<Paint> paint = MakePaint(with);
  if (!paint || (paint->cell && !paint->cell->picture && paint->cell->path.IsEmpty())) return;
  // A mix given by the caller goes before the one that comes from the colour operation.
  if (mix != Mix::copy) paint->mix = mix;
  const PathFill fill{std::move(*paint), fills_all};
  m_page.SetClip(clip);
  m_page.DrawPath(path, &fill, nullptr);
}

void DeviceContext::Draw(const PathStorage& path, bool fills, bool draws) {
  if (path.IsEmpty() || (clip && clip->hides_all)) return;
  std::optional<PathFill> fill;
  // Lines uncover nothing, so while something is kept they are left out.
  if (m_kept) return fills ? Fill(path, brush, Mix::copy) : void();
  // A brush with a cell may need its paper below, so it is painted by itself and the line follows
  // on top. A plain one shares a single call with the line.
  if (fills && brush.cell)
    Fill(path, brush, Mix::copy);
  else if (const std::optional<Paint> paint = fills ? MakePaint(brush) : std::nullopt)
    fill = PathFill{*paint, fills_all};
  const std::optional<PathLine> line = draws ? MakeLine(path) : std::nullopt;
  if (!fill && !line) return;
  m_page.SetClip(clip);
  m_page.DrawPath(path, fill ? &*fill : nullptr, line ? &*line : nullptr);
}

// Readers make an outline of each dash, also far beyond the page.
bool DeviceContext::CanDash(const PathStorage& path, double cycle) {
  double length = 0;
  Point last;
  for (const PathStorage::Item& item : path.Items()) {
    if (!IsVertex(item.command)) continue;
    if (item.command != VertexCommand::move_to) length += Length(Point{item.x, item.y} - last);
    last = {item.x, item.y};
  }
  // Written so that a length that is not a number is refused as well. 1000 points with a cycle of
  // 4 count 250. The total is checked before it grows, so one path can take it past the limit, by
  // 5e4 at most.
  if (!(length <= kMostDashes * cycle) || m_dash_count > kMostDashesOfAll) return false;
  m_dash_count += length / cycle;
  return true;
}

// Those of a pen's own count logical units, or dots where the pen is as thin as possible whatever the scale.
std::vector<double> DeviceContext::GetDashes(double width) const {
  constexpr uint32_t kOwn = 7, kAlternate = 8, kGeometric = 0x10000;
  constexpr double kDash = 3, kDot = 1;  // in widths of the line
  const std::vector<double> patterns[] = {
      {}, {kDash, kDot}, {kDot, kDot}, {kDash, kDot, kDot, kDot}, {kDash, kDot, kDot, kDot, kDot, kDot}};
  const uint32_t style = pen.style & 0xF;
  // The root of the determinant is the mean scale of both axes: factors of 2 and 8 give 4.
  const auto scale_of = [](const Matrix2D& m) { return std::sqrt(std::abs(m.m_a * m.m_d - m.m_b * m.m_c)); };
  std::vector<double> dashes;
  // Patterns are multiplied by the width, but by no less than 1 point, so that those of thin lines
  // stay apart. With a width of 2, a dash is 6 long and a gap 2. Styles without a pattern leave
  // the list empty, which is a solid line.
  double unit = std::max(width, 1.0);
  if (style < std::size(patterns)) dashes = patterns[style];
  if (style == kOwn) dashes = pen.dashes, unit = scale_of(pen.style & kGeometric ? GetMatrix() : m_device);
  if (style == kAlternate) dashes = {1, 1}, unit = std::max(scale_of(m_device), kThinnest);
  for (double& dash : dashes) dash *= unit;
  return dashes;
}

std::optional<PathLine> DeviceContext::MakeLine(const PathStorage& path) {
  PathLine line{pen.color};
  if (!pen.is_seen || !Mingle(line.color, line.mix)) return {};
  const Matrix2D matrix = GetMatrix();
  const double scale = std::sqrt(std::abs(matrix.m_a * matrix.m_d - matrix.m_b * matrix.m_c));
  // A pen of width 0 still gives a line of 0.4 points.
  line.width = std::clamp(pen.width * scale, kThinnest, 1e4);
  line.dashes = GetDashes(line.width);
  const double cycle = std::accumulate(line.dashes.begin(), line.dashes.end(), 0.0);
  // A cycle that is 0 or not a number can't be repeated along the path, so the line becomes solid.
  // CanDash adds to the total, so it comes last and is asked only when the dashes could be used.
  if (!line.dashes.empty() && (!(cycle > 0) || !CanDash(path, cycle))) line.dashes.clear();
  using Cap = PathLine::Cap;
  using Join = PathLine::Join;
  constexpr Cap kCaps[] = {Cap::round, Cap::square, Cap::flat};
  constexpr Join kJoins[] = {Join::round, Join::bevel, Join::miter};
  // Numbers above 2 count as 2. A style of 0x2100 has cap 1 and join 2, so it is square and
  // mitred.
  line.cap = kCaps[std::min(pen.style >> 8 & 0xF, 2u)];
  line.join = kJoins[std::min(pen.style >> 12 & 0xF, 2u)];
  line.miter_limit = miter_limit;
  return line;
}

// Corners are ordered, so that rectangles that overlap are one area.
PathStorage DeviceContext::MakeRegion(std::span<const Rectangle> rectangles) const {
  PathStorage path;
  for (const auto& [corner, other] : rectangles) {
    // If two overlapping outlines ran in opposite directions, their windings would cancel and
    // leave a hole even by the non-zero rule.
    const Point least{std::min(corner.x, other.x), std::min(corner.y, other.y)},
        most{std::max(corner.x, other.x), std::max(corner.y, other.y)};
    // Each corner goes through the matrix by itself, as a rectangle may be turned or slanted on
    // the page.
    const Point places[] = {ToPage(least), ToPage({most.x, least.y}), ToPage(most), ToPage({least.x, most.y})};
    path.MoveTo(places[0].x, places[0].y);
    for (size_t i = 1; i < std::size(places); ++i) path.LineTo(places[i].x, places[i].y);
    path.Close();
  }
  return path;
}

void DeviceContext::FillRectangle(Point corner, Point size, const Brush& with, Mix mix) {
  // The size may be negative, since MakeRegion orders the corners.
  const Rectangle rectangle{corner, corner + size};
  if (clip && clip->hides_all) return;
  Fill(MakeRegion({&rectangle, 1}), with, mix);
}

void DeviceContext::FillRegion(std::span<const Rectangle> rectangles, const Brush& with) {
  if (rectangles.empty() || (clip && clip->hides_all)) return;
  // The current fill rule may be even-odd, which would leave holes where rectangles overlap. It is
  // put back after the fill.
  const bool kept = std::exchange(fills_all, true);
  Fill(MakeRegion(rectangles), with, Mix::copy);
  fills_all = kept;
}

// A line along the edge, of which only the inner half is seen. Between rectangles that touch there is no edge.
void DeviceContext::FrameRegion(std::span<const Rectangle> rectangles, Point thickness, const Brush& with) {
  CountCrossings(rectangles.size());
  PathStorage region = MakeRegion(rectangles), nothing, edge;
  // Uniting with nothing drops the edges inside the region, so two rectangles that touch get one
  // common outline. This has to be done before the region is moved into the clip.
  PolygonBooleanOp whole(region, nothing, PolygonBooleanOp::Operation::unite, PolygonBooleanOp::Fill::non_zero);
  edge.ConcatPath(whole);
  const std::optional<Paint> paint = MakePaint(with);
  const ClipChain kept = clip;
  NarrowClip(std::move(region), true);
  if (paint && !edge.IsEmpty() && !clip->hides_all) {
    const Matrix2D m = GetMatrix();
    const double width = std::max(std::abs(thickness.x) * Length({m.m_a, m.m_b}), kThinnest);
    // The clip hides the outer half, so the line is twice as wide: 6 for a frame of 3.
    const PathLine line{paint->color, paint->mix, 2 * width};
    m_page.SetClip(clip);
    m_page.DrawPath(edge, nullptr, &line);
  }
  clip = kept;
}

void DeviceContext::DrawPicture(Picture picture, Point from, Point from_size, const Matrix2D& area, Mix mix,
                                double opacity) {
  // The sizes are divisors in the matrix below.
  if (!picture || from_size.x == 0 || from_size.y == 0 || (clip && clip->hides_all)) return;
  const auto cut = [](double begin, double size, uint32_t all) {
    const auto within = [all](double at) { return static_cast<uint32_t>(std::clamp(at, 0.0, double(all))); };
    // A negative size means a mirrored picture: from 10 with -4 are the pixels 6 to 10. Anything
    // beyond the picture is cut off, and if nothing remains both ends are equal.
    const uint32_t one = within(begin), other = within(begin + size);
    return std::pair(std::min(one, other), std::max(one, other));
  };
  const auto [left, right] = cut(from.x, from_size.x, picture->m_width);
  const auto [top, bottom] = cut(from.y, from_size.y, picture->m_height);
  if (left == right || top == bottom) return;
  const double width = right - left, height = bottom - top;
  // Read from the right: the unit square goes to the pixels that were cut out, upside down because
  // rows count downwards, then to their share of the area asked for, then to the page. If 200
  // columns are wanted of a picture with 100, it fills the left half.
  const Matrix2D m = GetMatrix() * area *
                     Matrix2D(1 / from_size.x, 0, 0, 1 / from_size.y, -from.x / from_size.x, -from.y / from_size.y) *
                     Matrix2D(width, 0, 0, -height, left, bottom);
  const double size = std::abs(m.m_a * m.m_d - m.m_b * m.m_c);
  // Refuses areas of almost no size, and numbers that are infinite or none at all.
  if (!(size >= 1e-12 && std::isfinite(size + m.m_h + m.m_v))) return;
  // Packed pictures can be far larger than the file.
  m_pixel_count += double(picture->m_width) * picture->m_height;
  // The whole picture counts each time, however little of it is shown. One of 10000 x 10000 can be
  // drawn once, but not twice.
  QOX_REQUIRE(m_pixel_count <= kMostPixels, "The pictures of the metafile are too large");
  picture = CutOut(picture, left, top, right - left, bottom - top);
  // The picture is kept with its place, for a later fill or picture to uncover.
  if (std::exchange(m_keeps_next, false)) {
    m_kept->picture = picture, m_kept->place = m;
    return;
  }
  if (m_kept && mix == Mix::darken) {
    mix = Mix::copy;
    // What was kept is worked into this picture beforehand, so the result is laid on as a plain
    // copy.
    picture = m_kept->picture ? CutAlong(m_kept->picture, picture, false) : MakeStencil(picture, m_kept->color, false);
  }
  if (mix == Mix::lighten) picture = LetThroughBlack(picture), mix = Mix::copy;
  m_page.SetClip(clip);
  m_page.DrawPicture(picture, m, mix, opacity);
}

}  // namespace qox::Meta
