/*
 * Reads the pen of a path and offers two ways to stroke with it. GetOperators sets it in the
 * content, for pens whose ends all have one form; GetOutline computes the covered area as a path
 * to fill, for pens where NeedsOutline holds. ReadPen brings dashes into the form that both rely
 * on: pairs, and an offset within one period. Lengths stay multiples of the thickness until they
 * are used.
 */
#include "convert/xps/paths/XpsPen.h"

#include <numeric>

#include "convert/paint/PathMarkup.h"
#include "convert/xps/package/XpsValues.h"
#include "graphics/vector/DashGenerator.h"
#include "graphics/vector/StrokeGenerator.h"
#include "io/schema/office/xps.h"

namespace qox::XPS {
namespace {

namespace xps = XML::xps;

constexpr double kMostDashes = 1e5;

// A missing or unknown name gives a flat end.
LineCap ReadCap(std::optional<StringRef> text) {
  if (text == StringRef("Round")) return LineCap::round;
  if (text == StringRef("Square")) return LineCap::square;
  return text == StringRef("Triangle") ? LineCap::triangle : LineCap::butt;
}

LineJoin ReadJoin(std::optional<StringRef> text) {
  if (text == StringRef("Round")) return LineJoin::round;
  return text == StringRef("Bevel") ? LineJoin::bevel : LineJoin::miter_or_bevel;
}

// Never shorter than the path
double GetLongestLength(const PathStorage& path) {
  // Control points count as corners, since a curve is at most as long as the lines through them:
  // 0,0 0,10 10,10 10,0 counts as 30.
  double length = 0;
  Point last{};
  for (const PathStorage::Item& item : path.Items()) {
    if (!IsVertex(item.command)) continue;
    const Point p{item.x, item.y};
    if (item.command != VertexCommand::move_to) length += Length(p - last);
    last = p;
  }
  return length;
}

std::vector<double> ReadDashes(StringRef text) {
  std::vector<double> dashes;
  for (NumberReader numbers(text); const auto dash = numbers.Next();) dashes.push_back(std::max(*dash, 0.));
  const size_t count = dashes.size();  // an odd one: dashes and gaps change places each time
  // 3 1 2 becomes 3 1 2 3 1 2, with dashes of 3, 2 and 1 and gaps of 1, 3 and 2. The count is
  // taken before, as the list grows in the loop.
  if (count % 2)
    for (size_t i = 0; i < count; ++i) dashes.push_back(dashes[i]);
  return dashes;
}

// A figure alone, whose ends the generator must know
void AddOutline(PathStorage& figure, const XpsPen& pen, double scale, PathStorage& outline) {
  const auto items = figure.Items();
  // The last item can be a close, which is no vertex, so the end is searched from behind. The caps
  // of start and end are tied to these two points; the dash cap is for the ends that dashes make.
  const auto last = std::find_if(items.rbegin(), items.rend(), [](const auto& item) { return IsVertex(item.command); });
  StrokeGenerator stroke;
  stroke.SetCaps(pen.start, {items.front().x, items.front().y}, pen.end, {last->x, last->y},
                 pen.dashes.empty() ? pen.end : pen.dash);
  StrokeGeometry& geometry = stroke.Geometry();
  geometry.SetWidth(pen.thickness);
  geometry.line_join = pen.join;
  geometry.miter_limit = pen.miter_limit;
  geometry.scale = scale;

  CurveConverter lines(figure);
  lines.Flattener().SetScale(scale);
  lines.Flattener().SetAngleTolerance(0.2);
  DashGenerator dashes;
  // A pair 2 1 at thickness 3 draws 6 and skips 3.
  for (size_t i = 0; i + 1 < pen.dashes.size(); i += 2)
    dashes.AddDash(pen.dashes[i] * pen.thickness, pen.dashes[i + 1] * pen.thickness);
  dashes.SetPhase(pen.offset * pen.thickness);
  GeneratorAdaptor dashed(lines, dashes);
  GeneratorAdaptor stroked(pen.dashes.empty() ? static_cast<VertexSource&>(lines) : dashed, stroke);
  outline.ConcatPath(stroked);
}

}  // namespace

bool XpsPen::NeedsOutline() const noexcept {
  // End and dash need no test for triangles: one would differ from a start that is none. Without
  // dashes their cap has no effect.
  return start == LineCap::triangle || start != end || (!dashes.empty() && dash != start);
}

XpsPen ReadPen(const XML::Node& path, const PathStorage& outline) {
  XpsPen pen{.thickness = std::abs(ReadNumber(path.Get(xps::Path::StrokeThickness), 1)),
             .start = ReadCap(path.Get(xps::Path::StrokeStartLineCap)),
             .end = ReadCap(path.Get(xps::Path::StrokeEndLineCap)),
             .dash = ReadCap(path.Get(xps::Path::StrokeDashCap)),
             .join = ReadJoin(path.Get(xps::Path::StrokeLineJoin)),
             .miter_limit = std::max(ReadNumber(path.Get(xps::Path::StrokeMiterLimit), 10), 1.),
             .offset = ReadNumber(path.Get(xps::Path::StrokeDashOffset), 0)};
  const StringRef dashes = path.Get(xps::Path::StrokeDashArray).value_or(StringRef());
  if (dashes.empty() || !pen.IsVisible()) return pen;
  pen.dashes = ReadDashes(dashes);
  const double period = std::accumulate(pen.dashes.begin(), pen.dashes.end(), 0.) * pen.thickness;
  // Lines of 1e5 periods or more become solid: for 1 1 at thickness 0.5, those from 100000 on.
  // Written as a negation, the test also catches NaN and a period of 0, which fmod below couldn't
  // use.
  if (!(GetLongestLength(outline) < period * kMostDashes)) {
    pen.dashes.clear();
    return pen;
  }
  const double cycle = period / pen.thickness;
  // fmod keeps the sign: with a cycle of 4, -9 becomes -1 and then 3.
  pen.offset = std::fmod(pen.offset, cycle);
  if (pen.offset < 0) pen.offset += cycle;  // readers differ in what comes before the first dash
  return pen;
}

std::string GetOperators(const XpsPen& pen, double scale) {
  const auto number = [](double value) {
    std::string text;
    PDF::AppendNumber(text, value, 4);
    return text + ' ';
  };
  // Thickness 2 at scale 0.75 gives a width of 1.5, and dashes 2 1 become 3 and 1.5.
  const double unit = pen.thickness * scale;
  const int cap = pen.start == LineCap::round ? 1 : pen.start == LineCap::square ? 2 : 0;
  const int join = pen.join == LineJoin::round ? 1 : pen.join == LineJoin::bevel ? 2 : 0;
  std::string operators = number(unit) + "w " + std::to_string(cap) + " J " + std::to_string(join) + " j " +
                          number(pen.miter_limit) + "M [";
  for (const double dash : pen.dashes) operators += number(dash * unit);
  return operators + "] " + number(pen.dashes.empty() ? 0 : pen.offset * unit) + "d\n";
}

PathStorage GetOutline(const PathStorage& path, const XpsPen& pen, double scale) {
  PathStorage outline, figure;
  for (const PathStorage::Item& item : path.Items()) {
    // A move ends the figure before it, as each needs caps at its own ends. The last figure has no
    // move behind it and is added after the loop.
    if (item.command == VertexCommand::move_to && !figure.IsEmpty()) {
      AddOutline(figure, pen, scale, outline);
      figure.Clear();
    }
    figure.AddVertex(item.x, item.y, item.command);
  }
  if (!figure.IsEmpty()) AddOutline(figure, pen, scale, outline);
  return outline;
}

}  // namespace qox::XPS
