/*
 * Turns the lines, areas and texts of a chart into elements of a layout canvas. The drawing
 * methods round their points to layout units, gather them as steps of one Shape and pass it to
 * Show, which adds a figure for it. Both forms of Write put their text into a box made by AddText,
 * turned if it is read from below. Sizes of text are guesses from the count of letters, and the
 * same guesses decide whether lines may break and where Shorten cuts. The canvas, part and host
 * are held by reference and must outlive the ChartCanvas.
 */
#include "ooxml/drawing/charts/ChartCanvas.h"

#include <numbers>

#include "graphics/vector/BezierArc.h"
#include "io/schema/office/Tokens.h"
#include "layout/elements/Paragraph.h"
#include "ooxml/drawing/text/FlowTextBody.h"

namespace qox::OOXML {

namespace {

using Layout::Alignment;
using Layout::Justification;
using Layout::ResolvedFormat;
using Layout::ResolvedParagraph;
using Layout::Shape;
using Layout::Unit;
using Layout::Vec;

// Clamps before rounding, since std::lround has no defined result for numbers that don't fit its
// type.
Vec Round(Point point) {
  const auto round = [](double length) {
    return static_cast<Unit>(std::lround(std::clamp<double>(length, -Layout::kMostUnits, Layout::kMostUnits)));
  };
  return {round(point.x), round(point.y)};
}

Shape MakeShape(uint32_t fill, const ChartLine& line) {
  Shape shape;
  shape.fill = fill, shape.stroke = line.color, shape.width = line.width;
  shape.join = Shape::Join::round;
  return shape;
}

// The first point begins the path only if the shape has no steps yet; otherwise it is joined to
// them by a line.
void AddPath(std::span<const Point> points, Shape& shape) {
  for (const Point point : points) shape.steps.empty() ? shape.MoveTo(Round(point)) : shape.LineTo(Round(point));
}

// As y grows downwards, angle 0 is straight above the middle and pi / 2 is to its right, so
// growing angles go clockwise.
Point OnCircle(Point middle, double radius, double angle) {
  return middle + Point{std::sin(angle), -std::cos(angle)} * radius;
}

// Goes on from the beginning of the arc. Its angles count from above, those of curves from the right.
void AddArc(Point middle, double radius, double from, double to, Shape& shape) {
  // The sweep is negative if `to` is less than `from`, and the arc then runs backwards. FillSlice
  // needs that for the inner edge of a ring.
  const BezierArc arc(middle, radius, radius, from - std::numbers::pi / 2, to - from);
  const std::span<const Point> points = arc.Points();
  // Point 0 is left out because the shape has to stand there already. Three points make a curve:
  // of 7 points, curves begin at 1 and 4.
  for (size_t i = 1; i + 2 < points.size(); i += 3)
    shape.CurveTo(Round(points[i]), Round(points[i + 1]), Round(points[i + 2]));
}

// Most texts are a little narrower than guessed.
bool IsAboutAsShort(StringRef text, const FlowDmlRunProperties& format, double width) {
  return GuessSize(text, format).x < width * 1.1;
}

// Lines broken by hand count at least once, even empty ones; one guessed at 250 in a width of 100
// counts as 3. With INFINITY as width nothing wraps, which leaves the count of the lines broken by
// hand.
double CountLines(const ChartText& text, double width) {
  double lines = 0;
  for (const StringRef line : StringRef(text.plain).Split('\n'))
    lines += std::max(std::ceil(GuessSize(line, text.format).x / width), 1.0);
  return lines;
}

void Show(Shape shape, Layout::Canvas& canvas) {
  auto& figure = canvas.Add<Layout::Figure>();
  // The figure covers the whole canvas, so places in the shape are places on the canvas.
  figure.size = canvas.size;
  figure.shapes.push_back(std::make_shared<const Shape>(std::move(shape)));
}

}  // namespace

ChartCanvas::ChartCanvas(const opc::Part& part, const iDrawingHost& host, Layout::Canvas& canvas)
    : m_part(part), m_host(host), m_canvas(canvas) {}

void ChartCanvas::DrawLine(std::span<const Point> points, const ChartLine& line) {
  // The top byte of a colour is its opacity; a line with 0 there would not be seen.
  if (points.size() < 2 || !(line.color >> 24)) return;
  Shape shape = MakeShape(0, line);
  AddPath(points, shape);
  Show(std::move(shape), m_canvas);
}

// Each piece leaves its points in the direction from the one before to the one behind.
void ChartCanvas::DrawCurve(std::span<const Point> points, const ChartLine& line) {
  if (points.size() < 2 || !(line.color >> 24)) return;
  Shape shape = MakeShape(0, line);
  shape.MoveTo(Round(points[0]));
  for (size_t i = 1; i < points.size(); ++i) {
    // At the ends the missing neighbour is replaced by the end point itself. For x at 0, 6 and 12
    // the first piece has its controls at 1 and 4, and the next begins with one at 8: the same
    // distance on both sides of 6, so there is no corner.
    const Point before = points[i < 2 ? 0 : i - 2], from = points[i - 1], to = points[i],
                behind = points[std::min(i + 1, points.size() - 1)];
    shape.CurveTo(Round(from + (to - before) * (1 / 6.0)), Round(to - (behind - from) * (1 / 6.0)), Round(to));
  }
  Show(std::move(shape), m_canvas);
}

void ChartCanvas::FillArea(std::span<const Point> corners, uint32_t fill, const ChartLine& line) {
  if (corners.size() < 3 || !((fill | line.color) >> 24)) return;
  Shape shape = MakeShape(fill, line);
  AddPath(corners, shape);
  shape.Close();
  Show(std::move(shape), m_canvas);
}

void ChartCanvas::FillRoom(const Room& room, uint32_t fill, const ChartLine& line) {
  const double right = room.x + room.width, bottom = room.y + room.height;
  FillArea(std::array<Point, 4>{{{room.x, room.y}, {right, room.y}, {right, bottom}, {room.x, bottom}}}, fill, line);
}

void ChartCanvas::FillSlice(Point middle, double radius, double hole, double from, double to, uint32_t fill,
                            const ChartLine& line) {
  // Goes along the outer arc, in to the inner edge, back along that and closes. Without a hole the
  // inner radius is 0, so the line ends in the middle and the second arc is left out.
  Shape shape = MakeShape(fill, line);
  shape.MoveTo(Round(OnCircle(middle, radius, from)));
  AddArc(middle, radius, from, to, shape);
  shape.LineTo(Round(OnCircle(middle, radius * hole, to)));
  if (hole > 0) AddArc(middle, radius * hole, to, from, shape);
  shape.Close();
  Show(std::move(shape), m_canvas);
}

void ChartCanvas::FillCircle(Point middle, double radius, uint32_t fill) {
  FillSlice(middle, radius, 0, 0, 2 * std::numbers::pi, fill, {});
}

Layout::Box& ChartCanvas::AddText(const Room& room, Turn turn) {
  auto& figure = m_canvas.Add<Layout::Figure>();
  const bool is_up = turn == Turn::up;
  // Upright text starts at the lower left corner of the room and runs upwards. Width and height
  // change places with it: a room of 20 by 100 gives a figure of 100 by 20.
  figure.matrix = is_up ? Matrix2D(0, -1, 1, 0, room.x, room.y + room.height) : Matrix2D(1, 0, 0, 1, room.x, room.y);
  figure.size = Round(is_up ? Point{room.height, room.width} : Point{room.width, room.height});
  auto& box = figure.Add<Layout::Box>();
  box.width = std::max(figure.size.x, 1), box.height = figure.size.y;
  box.excess = Layout::Excess::is_seen;
  box.down = Alignment::middle;
  return box;
}

void ChartCanvas::Write(StringRef text, const FlowDmlRunProperties& format, const Room& room, Justification side,
                        Turn turn) {
  if (text.empty()) return;
  auto paragraph = std::make_shared<Layout::Style>();
  paragraph->Set<&ResolvedParagraph::justification>(side);
  Layout::Box& box = AddText(room, turn);
  box.fits_lines = !text.Contains(' ') || (turn == Turn::up && IsAboutAsShort(text, format, room.height));
  if (side != Justification::start) box.across = side == Justification::end ? Alignment::end : Alignment::middle;
  auto& into = box.Add<Layout::Paragraph>(std::move(paragraph));
  // Ends because NextScriptSegment takes the part it returns off `text`. Parts get their own run,
  // as the format depends on the script.
  while (!text.empty()) {
    ScriptClass script;
    const StringRef part = NextScriptSegment(text, format, script);
    const ResolvedFormat look = MakeTextFormat(format, script, m_host.GetColors());
    auto style = std::make_shared<Layout::Style>();
    style->Set<&ResolvedFormat::font>(look.font).Set<&ResolvedFormat::size>(look.size);
    style->Set<&ResolvedFormat::color>(look.color).SetFlags(look.flags, true);
    into.Add<Layout::TextRun>(part.ToStdString(), std::move(style));
  }
}

void ChartCanvas::Write(const ChartText& text, const Room& room, Turn turn) {
  if (!text.rich) return Write(text.plain, text.format, room, Justification::center, turn);
  Layout::Box& box = AddText(room, turn);
  BuildTextBody(*text.rich, m_part, {.format = text.format, .alignment = XML::tok::ctr}, m_host, box);
  // Lines stay whole if no line is guessed to wrap. For upright text the height of the room is the
  // length of a line.
  box.fits_lines = CountLines(text, turn == Turn::up ? room.height : room.width) == CountLines(text, INFINITY);
  box.across = Alignment::middle;
}

Point GuessSize(StringRef text, const FlowDmlRunProperties& format) {
  constexpr double kLetter = 0.55;  // of the font's size; letters of three bytes are about twice as wide
  double letters = 0;
  // Counts UTF-8 by first bytes: following bytes give 0, the first of three gives 2, others 1.
  // "aé中" is 4 letters, at the usual 10 points 4 * 0.55 * 10 = 22 points wide.
  for (const char byte : text) letters += (byte & 0xC0) == 0x80 ? 0 : (byte & 0xF0) == 0xE0 ? 2 : 1;
  const double size = format.size.value_or(1000) / 100.0 * Layout::kUnitsPerPoint;
  return {letters * kLetter * size, GetLineHeight(format)};
}

double GetLineHeight(const FlowDmlRunProperties& format) {
  return format.size.value_or(1000) / 100.0 * Layout::kUnitsPerPoint * 1.2;
}

std::string Shorten(StringRef text, const FlowDmlRunProperties& format, double width) {
  constexpr StringRef kDots = "\u2026";
  if (IsAboutAsShort(text, format, width)) return text.ToStdString();
  width -= GuessSize(kDots, format).x;
  StringRef rest = text;
  // `rest` still begins with the letter that didn't fit when the loop breaks, so that letter is
  // dropped. At 10 points, "abcdefg" in 30 points leaves 19 beside the dots: three letters of 5.5
  // fit, which gives "abc…".
  for (StringRef behind = text; !behind.empty(); rest = behind) {
    behind.PopFrontCodePoint();
    width -= GuessSize(StringRef(rest.data(), rest.size() - behind.size()), format).x;
    if (width < 0) break;
  }
  return std::string(text.data(), text.size() - rest.size()) + kDots.ToStdString();
}

double GetHeight(const ChartText& text, double width) { return CountLines(text, width) * GetLineHeight(text.format); }

}  // namespace qox::OOXML
