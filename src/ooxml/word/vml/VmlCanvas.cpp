#include "ooxml/word/vml/VmlCanvas.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/v.h"
#include "ooxml/drawing/vml/VmlLook.h"
#include "ooxml/word/text/WordPictures.h"

namespace qox::OOXML {

namespace {

namespace tok = XML::tok;
namespace v = XML::v;
namespace w = XML::w;
using Common::Matrix2D;
using Layout::Alignment;
using Layout::Direction;
using Layout::kUnitsPerPoint;
using XML::Node;

constexpr double kUsualSize = 49.7;  // of elements that don't say it, in points
constexpr int kMostGroups = 100;     // in each other

Matrix2D Move(Point by) { return {1, 0, 0, 1, by.x, by.y}; }
Matrix2D Turn(double degrees) { return Matrix2D::RotationMatrixFromDegrees(degrees); }

Layout::Vec Round(Point size) {
  return {std::max(Layout::ToUnits({size.x}), 0), std::max(Layout::ToUnits({size.y}), 0)};
}

// What places inside are counted from: the page or a group. The matrix leads from its corner to that of the canvas.
struct Space {
  Matrix2D matrix;
  Point origin, scale{1, 1};
  VmlUnits units;

  VmlFrame ToPoints(const VmlFrame& frame) const {
    const Point corner = frame.corner - origin;
    return {{corner.x * scale.x, corner.y * scale.y}, {frame.size.x * scale.x, frame.size.y * scale.y}};
  }
};

class CanvasWriter {
public:
  CanvasWriter(WordBuild& build, const Story& story, Layout::Canvas& canvas)
      : m_build(build), m_story(story), m_canvas(canvas) {}

  void Draw(const Node& element, const VmlFrame& frame, const Space& space, int depth = 0) {
    const VmlStyle style(element.Get(v::Shape::style).value_or(StringRef()));
    if (style["visibility"] == "hidden") return;
    const StringRef flip = style["flip"];
    const double rotation = ReadVmlAngle(style["rotation"]);
    const Matrix2D mirror(flip.Contains('x') ? -1 : 1, 0, 0, flip.Contains('y') ? -1 : 1);
    const Matrix2D matrix =
        space.matrix * Move(frame.corner + frame.size * 0.5) * mirror * Turn(rotation) * Move(frame.size * -0.5);
    if (element.GetName() == v::el::group)
      DrawGroup(element, frame.size, matrix, depth);
    else
      DrawShape(element, frame, matrix);
  }

private:
  void DrawGroup(const Node& group, Point size, const Matrix2D& matrix, int depth) {
    if (depth >= kMostGroups) return;
    Space space{matrix, ReadVmlPair(group.Get(v::Group::coordorigin), {}), {}, VmlUnits::InGroup()};
    const Point extent = ReadVmlPair(group.Get(v::Group::coordsize), {1000, 1000});
    space.scale = {extent.x ? size.x / extent.x : 0, extent.y ? size.y / extent.y : 0};
    for (XML::Walk walk(group); const Node* member = walk.Next();) {
      if (member->GetName() == v::el::shapetype) m_build.vml_types.Add(*member);
      if (IsVmlShape(*member)) Draw(*member, space.ToPoints(ReadVmlFrame(*member, space.units)), space, depth + 1);
    }
  }

  void DrawShape(const Node& shape, const VmlFrame& frame, const Matrix2D& matrix) {
    if (DrawPicture(shape, frame.size, matrix)) return;
    const std::optional<StringRef> type_name = shape.Get(v::Shape::type);
    const VmlType* type = type_name ? m_build.vml_types.Find(*type_name) : nullptr;
    const VmlLook look = ReadVmlLook(shape, type ? type->node : nullptr, frame.size);
    const Outline outline = FindVmlOutline(shape, type, look, frame.size);
    if (look.IsFilled() || look.IsStroked())
      AddFigure(matrix, frame.size).shapes = OOXML::Draw(outline, look.shape, look.begin, look.end);
    DrawText(shape, outline, matrix);
  }

  Layout::Figure& AddFigure(Matrix2D matrix, Point size) {
    auto& figure = m_canvas.Add<Layout::Figure>();
    matrix.m_h *= kUnitsPerPoint;
    matrix.m_v *= kUnitsPerPoint;
    figure.matrix = matrix;
    figure.size = Round(size);
    return figure;
  }

  bool DrawPicture(const Node& shape, Point size, const Matrix2D& matrix) {
    const Node* data = shape.Child(v::el::imagedata);
    const auto source = data ? GetImageSource(m_story, data->Get(v::ImageData::r_id).value_or(StringRef())) : nullptr;
    if (!source) return false;
    Layout::Picture picture{.source = source, .area = {0, 0, Round(size).x, Round(size).y}};
    constexpr std::pair<Direction, XML::Attribute<StringRef>> kCrops[] = {{Direction::left, v::ImageData::cropleft},
                                                                          {Direction::up, v::ImageData::croptop},
                                                                          {Direction::right, v::ImageData::cropright},
                                                                          {Direction::down, v::ImageData::cropbottom}};
    for (const auto& [side, attribute] : kCrops)
      picture.crop[side] = std::min(ReadVmlFraction(data->Get(attribute).value_or(StringRef())).value_or(0), 1.);
    // Pictures behind text are washed out by both.
    if (data->Get(v::ImageData::blacklevel))
      picture.opacity =
          std::clamp(ReadVmlFraction(data->Get(v::ImageData::gain).value_or(StringRef())).value_or(1), 0., 1.);
    auto look = std::make_shared<Layout::Shape>();
    look->picture = std::make_shared<const Layout::Picture>(std::move(picture));
    const Layout::Vec corner = Round(size);
    look->MoveTo({0, 0});
    for (const Layout::Vec next : {Layout::Vec{corner.x, 0}, corner, Layout::Vec{0, corner.y}}) look->LineTo(next);
    look->Close();
    Layout::Figure& figure = AddFigure(matrix, size);
    figure.shapes = {std::move(look)};
    figure.text = shape.Get(v::Shape::alt).value_or(StringRef()).ToStdString();
    return true;
  }

  // Text stays upright in turned shapes. In those on their side its room is turned instead.
  void DrawText(const Node& shape, const Outline& outline, const Matrix2D& matrix) {
    const Node* frame = shape.Child(v::el::textbox);
    const Node* text = frame ? frame->Child(w::el::txbxContent) : nullptr;
    if (!text) return;
    Point middle = (outline.text_begin + outline.text_end) * 0.5, size = outline.text_end - outline.text_begin;
    matrix.Mult(&middle.x, &middle.y);
    if (std::abs(matrix.m_b) > std::abs(matrix.m_a)) std::swap(size.x, size.y);
    const VmlStyle inside(frame->Get(v::Textbox::style).value_or(StringRef()));
    double angle = 0;
    if (inside["layout-flow"].StartsWith("vertical")) {
      angle = inside["mso-layout-flow-alt"] == "bottom-to-top" ? 270 : 90;
      std::swap(size.x, size.y);
    }
    Layout::Figure& figure = AddFigure(Move(middle) * Turn(angle) * Move(size * -0.5), size);
    auto& box = figure.Add<Layout::Box>();
    box.width = figure.size.x;
    box.height = figure.size.y;
    BuildVmlText(m_build, m_story, shape, *frame, *text, box);
  }

  WordBuild& m_build;
  const Story& m_story;
  Layout::Canvas& m_canvas;
};

}  // namespace

bool IsVmlShape(const Node& element) {
  constexpr XML::Name kNames[] = {v::el::shape, v::el::group, v::el::rect,     v::el::roundrect, v::el::oval,
                                  v::el::line,  v::el::curve, v::el::polyline, v::el::arc};
  return std::ranges::find(kNames, element.GetName()) != std::end(kNames);
}

Outline FindVmlOutline(const Node& shape, const VmlType* type, const VmlLook& look, Point size) {
  const XML::Name name = shape.GetName();
  if (name == v::el::oval) return Evaluate(*PresetGeometry(tok::ellipse), size);
  if (name == v::el::arc) return Evaluate(*ReadVmlArc(shape, size), size);
  if (name == v::el::roundrect) {
    constexpr double kWhole = 100000;
    const double share = ReadVmlFraction(shape.Get(v::RoundRect::arcsize).value_or(StringRef())).value_or(0.2);
    const double adjustment = share * kWhole;
    return Evaluate(*PresetGeometry(tok::roundRect), size, std::span(&adjustment, 1));
  }
  VmlFrame unused;
  std::shared_ptr<const Geometry> geometry = ReadVmlPoints(shape, {}, unused);
  if (!geometry && name == v::el::line) geometry = PresetGeometry(tok::line);
  if (!geometry && name == v::el::shape && shape.Get(v::Shape::path))
    geometry = ReadVmlGeometry(shape, type ? type->node : nullptr);
  if (!geometry && type) geometry = type->geometry;
  if (!geometry) return Evaluate(*PresetGeometry(tok::rect), size);
  const VmlFacts facts{look.IsStroked(), look.IsFilled(), Layout::ToPoints(look.shape.width), size};
  return Evaluate(*geometry, size, ReadVmlAdjustments(shape, type ? type->node : nullptr, facts));
}

VmlFrame ReadVmlFrame(const Node& element, VmlUnits units) {
  const VmlStyle style(element.Get(v::Shape::style).value_or(StringRef()));
  const auto get_size = [&](StringRef name) {
    return std::max(ReadVmlLength(style[name], units).value_or(kUsualSize * units.point), 0.);
  };
  VmlFrame frame{{}, {get_size("width"), get_size("height")}};
  ReadVmlPoints(element, units, frame);
  frame.corner = frame.corner + Point{style.GetLength("left", units) + style.GetLength("margin-left", units),
                                      style.GetLength("top", units) + style.GetLength("margin-top", units)};
  return frame;
}

void BuildVmlText(WordBuild& build, const Story& story, const Node& shape, const Node& frame, const Node& text,
                  Layout::Box& into) {
  into.padding = {{288, 144, 288, 144}};
  const StringRef insets = frame.Get(v::Textbox::inset).value_or(StringRef());
  size_t side = 0;
  for (const StringRef inset : insets.Split(',')) {
    const std::optional<double> length = ReadVmlLength(inset);
    if (length && side < 4) into.padding.of[side] = std::max(Layout::ToUnits({*length}), 0);
    ++side;
  }
  const VmlStyle style(shape.Get(v::Shape::style).value_or(StringRef()));
  const StringRef anchor = style["v-text-anchor"];
  if (anchor.StartsWith("middle")) into.down = Alignment::middle;
  if (anchor.StartsWith("bottom")) into.down = Alignment::end;
  BuildBoxText(build, story, text, {.color = {}, .paper = into.background}, into);
}

void DrawVml(WordBuild& build, const Story& story, const Node& element, const VmlFrame& frame, Layout::Canvas& into) {
  CanvasWriter(build, story, into).Draw(element, frame, {});
}

}  // namespace qox::OOXML
