/*
 * Draws VML elements, with groups and all they hold, as figures on a canvas. CanvasWriter::Draw
 * works out the matrix of an element from the space around it. A group then makes a space of its
 * own and sends its members back to Draw, while a shape is tried as a picture, then as letters,
 * and at last as an outline with text. Lengths stay in points until AddFigure turns them into
 * layout units. The free functions read the frame, look, outline and text of one element.
 */
#include "ooxml/word/vml/VmlCanvas.h"

#include <algorithm>
#include <cmath>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/v.h"
#include "ooxml/drawing/pictures/MissingPicture.h"
#include "ooxml/drawing/vml/VmlLook.h"
#include "ooxml/word/text/WordPictures.h"
#include "ooxml/word/vml/VmlTextLinks.h"

namespace qox::OOXML {

namespace {

namespace tok = XML::tok;
namespace v = XML::v;
namespace w = XML::w;
using Layout::Alignment;
using Layout::Direction;
using Layout::kUnitsPerPoint;
using XML::Node;

constexpr double kUsualSize = 49.7;  // of elements that don't say it, in points
constexpr int kMostGroups = 100;     // in each other

Matrix2D Move(Point by) { return {1, 0, 0, 1, by.x, by.y}; }
Matrix2D Turn(double degrees) { return Matrix2D::RotationMatrixFromDegrees(-degrees); }  // y grows downwards

// Goes from points to layout units. Negative sizes become 0.
Layout::Vec Round(Point size) {
  return {std::max(Layout::ToUnits({size.x}), 0), std::max(Layout::ToUnits({size.y}), 0)};
}

// The page or a group, from whose corner places inside count. The matrix leads from there to the corner of the canvas.
struct Space {
  // It holds only moves, turns and flips. The scale of a group is applied to the frames of its
  // members instead, so lines and letters aren't stretched by it.
  Matrix2D matrix;
  Point origin, scale{1, 1};
  VmlUnits units;

  // With origin 100 and scale 0.2, a member at 500 begins at (500 - 100) * 0.2 = 80 points, and a
  // width of 1000 becomes 200. The default origin and scale leave points as they are.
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
    // This also leaves out all members of a hidden group.
    if (style["visibility"] == "hidden") return;
    const StringRef flip = style["flip"];
    const double rotation = ReadVmlAngle(style["rotation"]);
    const Matrix2D mirror(flip.Contains('x') ? -1 : 1, 0, 0, flip.Contains('y') ? -1 : 1);
    // The rightmost step comes first: the middle goes to the origin, the element is turned, then
    // flipped, then moved to where its middle belongs. An unturned shape of 100 by 40 at (10, 20)
    // has its middle at (60, 40), so its own corner goes to (-50, -20) and ends at (10, 20).
    const Matrix2D matrix =
        space.matrix * Move(frame.corner + frame.size * 0.5) * mirror * Turn(rotation) * Move(frame.size * -0.5);
    if (element.GetName() == v::el::group)
      DrawGroup(element, frame.size, matrix, depth);
    else
      DrawShape(element, frame, matrix);
  }

private:
  void DrawGroup(const Node& group, Point size, const Matrix2D& matrix, int depth) {
    // Draw and DrawGroup call each other, so this bounds the depth of the stack. The outermost
    // group has depth 0, and one at depth 100 is dropped with its members.
    if (depth >= kMostGroups) return;
    Space space{matrix, ReadVmlPair(group.Get(v::Group::coordorigin), {}), {}, VmlUnits::InGroup()};
    const Point extent = ReadVmlPair(group.Get(v::Group::coordsize), {1000, 1000});
    // A group may give 0 as its extent. Its members then shrink to nothing in that direction, and
    // nothing is divided by 0.
    space.scale = {extent.x ? size.x / extent.x : 0, extent.y ? size.y / extent.y : 0};
    for (XML::Walk walk(group); const Node* member = walk.Next();) {
      // Types are stored as they are met, so that DrawShape finds them for the members that
      // follow.
      if (member->GetName() == v::el::shapetype) m_build.Part<VmlTypes>().Add(*member);
      if (IsVmlShape(*member)) Draw(*member, space.ToPoints(ReadVmlFrame(*member, space.units)), space, depth + 1);
    }
  }

  void DrawShape(const Node& shape, const VmlFrame& frame, const Matrix2D& matrix) {
    // A picture or letters end the work here: such a shape gets neither outline nor text box.
    if (DrawPicture(shape, frame.size, matrix)) return;
    const std::optional<StringRef> type_name = shape.Get(v::Shape::type);
    const VmlType* type = type_name ? m_build.Part<VmlTypes>().Find(*type_name) : nullptr;
    const VmlLook look = ReadVmlLook(m_build, m_story, shape, type, frame.size);
    if (DrawLetters(shape, look, frame.size, matrix)) return;
    const Outline outline = FindVmlOutline(shape, type, look, frame.size);
    // A shape without fill and line adds no figure, but its text is still drawn below.
    if (look.IsFilled() || look.IsStroked()) {
      Layout::Figure& figure = AddFigure(matrix, frame.size);
      // The namespace is needed, since the name alone would find the member function Draw.
      figure.shapes = OOXML::Draw(outline, look.shape, look.begin, look.end);
      figure.text = shape.Get(v::Shape::alt).value_or(StringRef()).ToStdString();
    }
    DrawText(shape, outline, look.shape.fill, matrix);
  }

  Layout::Figure& AddFigure(Matrix2D matrix, Point size) {
    auto& figure = m_canvas.Add<Layout::Figure>();
    // Figures are measured in layout units. Turns and flips are the same in any unit, so only the
    // move is scaled. The matrix is a copy, and that of the caller stays in points.
    matrix.m_h *= kUnitsPerPoint;
    matrix.m_v *= kUnitsPerPoint;
    figure.matrix = matrix;
    figure.size = Round(size);
    return figure;
  }

  bool DrawPicture(const Node& shape, Point size, const Matrix2D& matrix) {
    const Node* data = shape.Child(v::el::imagedata);
    const StringRef id = data ? data->Get(v::ImageData::r_id).value_or(StringRef()) : StringRef();
    if (id.empty()) return false;
    const auto source = GetImageSource(m_story, id);
    if (!source) {
      AddFigure(matrix, size).shapes = MakeMissingPictureContent(Round(size));
      return true;
    }
    Layout::Picture picture{.source = source, .area = {0, 0, Round(size).x, Round(size).y}};
    constexpr std::pair<Direction, XML::Attribute<StringRef>> kCrops[] = {{Direction::left, v::ImageData::cropleft},
                                                                          {Direction::up, v::ImageData::croptop},
                                                                          {Direction::right, v::ImageData::cropright},
                                                                          {Direction::down, v::ImageData::cropbottom}};
    // A missing crop is 0, and none takes away more than the whole picture.
    for (const auto& [side, attribute] : kCrops)
      picture.crop[side] = std::min(ReadVmlFraction(data->Get(attribute)).value_or(0), 1.);
    // Pictures behind text are washed out by both.
    if (data->Get(v::ImageData::blacklevel))
      picture.opacity = std::clamp(ReadVmlFraction(data->Get(v::ImageData::gain)).value_or(1), 0., 1.);
    auto look = std::make_shared<Layout::Shape>();
    // The area has to be read before the picture is moved away in the next line.
    look->AddRect(picture.area);
    look->picture = std::make_shared<const Layout::Picture>(std::move(picture));
    Layout::Figure& figure = AddFigure(matrix, size);
    figure.shapes = {std::move(look)};
    figure.is_picture = true;
    figure.text = shape.Get(v::Shape::alt).value_or(StringRef()).ToStdString();
    return true;
  }

  // Letters take the place of the outline.
  bool DrawLetters(const Node& shape, const VmlLook& look, Point size, const Matrix2D& matrix) {
    const Node* path = shape.Child(v::el::textpath);
    const StringRef text = path ? path->Get(v::TextPath::string).value_or(StringRef()) : StringRef();
    if (text.empty()) return false;
    const VmlStyle style(path->Get(v::TextPath::style).value_or(StringRef()));
    auto letters = std::make_shared<Layout::Lettering>();
    letters->text = text.ToStdString();
    letters->format.color = look.shape.fill;
    // Plain letters need no more than the fill as their colour. The whole look is copied only for
    // a line or a gradient.
    if (look.IsStroked() || look.shape.fill_gradient) letters->look = std::make_shared<const Layout::Shape>(look.shape);
    const StringRef font = style["font-family"].Trim("\"' ");
    if (!font.empty()) letters->format.font = font.ToStdString();
    if (style["font-weight"] == "bold") letters->format.flags |= Layout::e_bold;
    if (style["font-style"] == "italic") letters->format.flags |= Layout::e_italic;
    AddFigure(matrix, size).letters = std::move(letters);
    return true;
  }

  // Text stays upright in turned shapes. In those on their side its room is turned instead.
  void DrawText(const Node& shape, const Outline& outline, uint32_t paper, const Matrix2D& matrix) {
    const Node* frame = shape.Child(v::el::textbox);
    const Node* text = Descend(frame, w::el::txbxContent);
    if (!text) return;
    // Only the middle of the text's room goes through the matrix. The figure below gets a new
    // matrix around that point, which leaves out the turns and flips of the shape and its groups.
    Point middle = (outline.text_begin + outline.text_end) * 0.5, size = outline.text_end - outline.text_begin;
    matrix.Mult(&middle.x, &middle.y);
    // These are the sine and cosine of all turns together, so the sides change places when the
    // shape is nearer to lying on its side. A room of 100 by 40, turned by 90 degrees, is seen as
    // 40 by 100.
    if (std::abs(matrix.m_b) > std::abs(matrix.m_a)) std::swap(size.x, size.y);
    const VmlStyle inside(frame->Get(v::Textbox::style).value_or(StringRef()));
    ptrdiff_t quarters = 0;  // by which the lines are turned, clockwise
    if (inside["layout-flow"].StartsWith("vertical")) {
      quarters = inside["mso-layout-flow-alt"] == "bottom-to-top" ? 3 : 1;
      std::swap(size.x, size.y);
    }
    Layout::Figure& figure = AddFigure(Move(middle) * Turn(90. * quarters) * Move(size * -0.5), size);
    auto& box = figure.Add<Layout::Box>();
    box.width = figure.size.x;
    box.height = figure.size.y;
    box.excess = Layout::Excess::is_seen;
    BuildVmlText(m_build, m_story, shape, *frame, *text, paper, box);
    // The sides run left, top, right, bottom. After one quarter clockwise the left side of the box
    // is seen on top, so it takes the second value. This must follow BuildVmlText, which sets the
    // padding.
    std::ranges::rotate(box.padding.of, std::begin(box.padding.of) + quarters);  // it is told as the shape is seen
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

// Ovals, arcs and round rectangles are known by name. For the others the first geometry found
// wins: points, the preset line, the type, the shape's own path, and at last a rectangle.
Outline FindVmlOutline(const Node& shape, const VmlType* type, const VmlLook& look, Point size) {
  const XML::Name name = shape.GetName();
  if (name == v::el::oval) return Evaluate(*PresetGeometry(tok::ellipse), size);
  if (name == v::el::arc) return Evaluate(*ReadVmlArc(shape, size), size);
  if (name == v::el::roundrect) {
    constexpr double kWhole = 100000;
    const double share = ReadVmlFraction(shape.Get(v::RoundRect::arcsize)).value_or(0.2);
    // The preset counts in parts of 100000, so the usual share of 0.2 becomes 20000.
    const double adjustment = share * kWhole;
    return Evaluate(*PresetGeometry(tok::roundRect), size, std::span(&adjustment, 1));
  }
  VmlFrame unused;
  std::shared_ptr<const Geometry> geometry = ReadVmlPoints(shape, {}, unused);
  if (!geometry && name == v::el::line) geometry = PresetGeometry(tok::line);
  if (!geometry && type) geometry = type->geometry;  // some programs write nonsense as the shape's own path
  if (!geometry && name == v::el::shape) geometry = ReadVmlGeometry(shape);
  // A shape with a text box is excepted, because its text needs the room that the rectangle gives.
  const bool is_unknown = name == v::el::shape && shape.Get(v::Shape::type) && !type && !shape.Child(v::el::textbox);
  if (!geometry && is_unknown) return {};  // a rectangle would only hide what lies below it
  if (!geometry) return Evaluate(*PresetGeometry(tok::rect), size);
  const VmlFacts facts{look.IsStroked(), look.IsFilled(), Layout::ToPoints(look.shape.width), size};
  return Evaluate(*geometry, size, ReadVmlAdjustments(shape, type ? type->node : nullptr, facts));
}

VmlLook ReadVmlLook(const WordBuild& build, const Story& story, const Node& shape, const VmlType* type, Point size) {
  return ReadVmlLook(shape, type ? type->node : nullptr, size, story.part,
                     {build.document.theme, build.document.context.colors.names, {}});
}

VmlFrame ReadVmlFrame(const Node& element, VmlUnits units) {
  const VmlStyle style(element.Get(v::Shape::style).value_or(StringRef()));
  // A missing size is 49.7 points, converted to the unit in use. Negative sizes become 0.
  const auto get_size = [&](StringRef name) {
    return std::max(ReadVmlLength(style[name], units).value_or(kUsualSize * units.point), 0.);
  };
  VmlFrame frame{{}, {get_size("width"), get_size("height")}};
  ReadVmlPoints(element, units, frame);
  // The offsets are added to the corner, so what ReadVmlPoints has put there is kept.
  // "left:10pt;margin-left:5pt" adds 15 points.
  frame.corner = frame.corner + Point{style.GetLength("left", units) + style.GetLength("margin-left", units),
                                      style.GetLength("top", units) + style.GetLength("margin-top", units)};
  return frame;
}

void BuildVmlText(WordBuild& build, const Story& story, const Node& shape, const Node& frame, const Node& text,
                  uint32_t paper, Layout::Box& into) {
  into.padding = {{288, 144, 288, 144}};
  const StringRef insets = frame.Get(v::Textbox::inset).value_or(StringRef());
  size_t side = 0;
  for (const StringRef inset : insets.Split(',')) {
    const std::optional<double> length = ReadVmlLength(inset);
    // A part that can't be read keeps the usual inset but still counts as a side. Parts after the
    // fourth are ignored, which keeps the index within the padding.
    if (length && side < 4) into.padding.of[side] = std::max(Layout::ToUnits({*length}), 0);
    ++side;
  }
  const VmlStyle style(shape.Get(v::Shape::style).value_or(StringRef()));
  const StringRef anchor = style["v-text-anchor"];
  // Only the beginning is compared, so "middle-center" counts as well.
  if (anchor.StartsWith("middle")) into.down = Alignment::middle;
  if (anchor.StartsWith("bottom")) into.down = Alignment::end;
  into.link = build.Part<VmlTextLinks>().Find(shape);
  BuildBoxText(build, story, text, {.color = {}, .paper = paper}, into);
}

void DrawVml(WordBuild& build, const Story& story, const Node& element, const VmlFrame& frame, Layout::Canvas& into) {
  // The empty space has origin 0 and scale 1, so the frame counts from the corner of the canvas.
  CanvasWriter(build, story, into).Draw(element, frame, {});
}

}  // namespace qox::OOXML
