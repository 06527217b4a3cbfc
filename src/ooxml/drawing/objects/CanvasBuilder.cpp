/*
 * Builds the figures of a canvas from a tree of drawing objects. DrawObject sets the place of the
 * outermost object, and Add then finds the frame of each object, leaves charts and tables to the
 * host, and lays down the look of the others before their text. Groups and canvases hand a new
 * GroupSpace to their members, so matrix, scale and fill pass down the tree. Stretching goes into
 * the sizes of frames and not into their matrices, so that text is not distorted.
 */
#include "ooxml/drawing/objects/CanvasBuilder.h"

#include <algorithm>
#include <numbers>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "ooxml/drawing/objects/ShapeForm.h"
#include "ooxml/drawing/objects/ShapeLook.h"
#include "ooxml/drawing/pictures/MissingPicture.h"
#include "ooxml/drawing/pictures/PictureFill.h"
#include "ooxml/drawing/text/FlowTextBody.h"
#include "ooxml/drawing/text/StretchedText.h"
#include "ooxml/drawing/text/TextColumns.h"
#include "ooxml/drawing/text/TextRoom.h"
#include "ooxml/values/Lengths.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using Kind = DrawingObject::Kind;
using Layout::Unit;

// Rotations are counted in 1/60000 of a degree.
constexpr int32_t kWholeTurn = 360 * 60000;
constexpr double kUnitsPerEmu = Layout::kUnitsPerPoint / kEmuPerPoint;

// What the members of a group count from. All lengths are units of the layout.
struct GroupSpace {
  Matrix2D matrix;  // from the corner of the group to that of the canvas
  Point origin;     // of its members' places, in EMU
  Point scale{kUnitsPerEmu, kUnitsPerEmu};
  PaintedFill fill;
};

// Where an object lies: its size, and the matrix from its corner to that of the canvas, which never stretches.
struct Frame {
  Matrix2D matrix;
  Point size;
};

Matrix2D Move(Point by) { return {1, 0, 0, 1, by.x, by.y}; }
Matrix2D Turn(double degrees) {
  const double angle = degrees * std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
  return {c, s, -s, c};
}
Point Middle(Point size) { return size * 0.5; }

// Turned objects are stretched as they are seen, so that width and height may change places. Their middle stays.
Frame FindFrame(const FlowTransformation& transformation, const FlowCamera& camera, const GroupSpace& space) {
  const EmuPair offset = transformation.offset.value_or(EmuPair()), size = transformation.size.value_or(EmuPair());
  const Point length{double(size.x), double(size.y)},
      middle = Point{double(offset.x), double(offset.y)} + Middle(length) - space.origin;
  const bool is_on_side = transformation.IsOnItsSide();
  Frame frame;
  // An object on its side swaps the scales. With scales of 2 across and 1 down, a length of 200 by
  // 100 becomes 200 by 200, where an upright one becomes 400 by 100.
  frame.size = {length.x * (is_on_side ? space.scale.y : space.scale.x),
                length.y * (is_on_side ? space.scale.x : space.scale.y)};
  const Matrix2D flip(transformation.flips_across ? -1 : 1, 0, 0, transformation.flips_down ? -1 : 1);
  // Read from the right: the middle goes to the origin, there the object is flipped, seen by the
  // camera and turned, and then it moves to its place in the group. Another order would turn it
  // about a corner or mirror its turn.
  frame.matrix = space.matrix * Move({middle.x * space.scale.x, middle.y * space.scale.y}) *
                 Turn(transformation.GetDegrees()) * camera.GetMatrix() * flip * Move(Middle(frame.size) * -1);
  return frame;
}

// The size of a text of which one line fits into the height, in 1/100 point
int32_t FindTextSize(Unit height, const TextRoom& room) {
  constexpr double kLine = 1.4;  // in sizes of the text, whatever the font
  const Unit free = height - room.padding[Layout::Direction::up] - room.padding[Layout::Direction::down];
  // With 28 points free, 28 / 1.4 = 20 is held to 18 and gives 1800. Even a height smaller than
  // the padding gives 400.
  return static_cast<int32_t>(std::clamp(Layout::ToPoints(free) / kLine, 4.0, 18.0) * 100);
}

Layout::Vec Round(Point size) {
  const auto round = [](double length) {
    return static_cast<Unit>(std::lround(std::clamp<double>(length, 0, Layout::kMostUnits)));
  };
  return {round(size.x), round(size.y)};
}

class CanvasBuilder {
public:
  CanvasBuilder(const iDrawingHost& host, Layout::Canvas& canvas) : m_host(host), m_canvas(canvas) {}

  void Add(const DrawingObject& object, const GroupSpace& space) const {
    // Leaving here also hides all members of a hidden group.
    if (object.about.is_hidden) return;
    const Frame frame = FindFrame(object.look.transformation, object.look.camera, space);
    if (object.kind == Kind::chart) return AddContent(object, frame, &iDrawingHost::DrawChart);
    if (object.kind == Kind::table) return AddContent(object, frame, &iDrawingHost::DrawTable);
    const PaintedFill fill = FindFillOf(object, space.fill);
    // A plain group draws nothing itself and hands its own fill to its members. A canvas, below,
    // draws its look and hands on the fill from outside.
    if (object.kind == Kind::group) return AddGroup(object, frame, fill);
    // Outlines are made in points, hence the division; AddText turns the corners of the text room
    // back into units.
    const Outline outline = FindForm(object).GetOutline(frame.size * (1 / Layout::kUnitsPerPoint));
    AddLook(object, frame, fill, outline);
    if (object.kind == Kind::canvas) return AddGroup(object, frame, space.fill);
    if (object.HasWordText() || object.text_body) AddText(object, frame, space, fill, outline);
  }

private:
  void AddGroup(const DrawingObject& group, const Frame& frame, const PaintedFill& fill) const {
    const FlowTransformation& place = group.look.transformation;
    GroupSpace space{.matrix = frame.matrix, .origin = {}, .fill = fill};
    const EmuPair origin = place.child_offset.value_or(EmuPair());
    space.origin = {double(origin.x), double(origin.y)};
    // A frame 300 units wide over a child width of 600 gives a scale of 0.5. With a missing or
    // zero child size the usual scale stays, which also avoids a division by zero.
    if (place.child_size && place.child_size->x > 0) space.scale.x = frame.size.x / double(place.child_size->x);
    if (place.child_size && place.child_size->y > 0) space.scale.y = frame.size.y / double(place.child_size->y);
    for (const DrawingObject& member : group.members) Add(member, space);
  }

  // What the host draws stands in the place of the frame.
  void AddContent(const DrawingObject& object, const Frame& frame,
                  void (iDrawingHost::*draw)(const DrawingObject&, Layout::Canvas&) const) const {
    // The host draws on a canvas of its own that begins at 0, so that only the new figures get the
    // matrix of the frame below, and not those already on m_canvas.
    Layout::Canvas content(Round(frame.size));
    (m_host.*draw)(object, content);
    // Taking an element removes it, which ends the loop. The cast needs everything the host adds
    // at the top level to be a Figure.
    while (content.First()) {
      std::unique_ptr<Layout::Element> taken = content.Take(*content.First());
      auto& figure = static_cast<Layout::Figure&>(m_canvas.Insert(std::move(taken)));
      figure.matrix = frame.matrix * figure.matrix;
    }
  }

  Layout::Figure& AddFigure(const Matrix2D& matrix, Point size) const {
    auto& figure = m_canvas.Add<Layout::Figure>();
    figure.matrix = matrix;
    figure.size = Round(size);
    return figure;
  }

  void AddLook(const DrawingObject& object, const Frame& frame, const PaintedFill& fill, const Outline& outline) const {
    const ShapeLook look = MakeLook(object, fill, Round(frame.size));
    const auto* picture = fill.fill ? std::get_if<FlowBlipFillProperties>(fill.fill) : nullptr;
    // A picture that can't be found still gets a figure with a substitute, even if nothing else of
    // its look is seen.
    const bool is_missing = object.kind == Kind::picture && !(picture && FindPicture(*picture));
    if (!is_missing && !look.IsSeen()) return;
    Layout::Figure& figure = AddFigure(frame.matrix, frame.size);
    figure.shapes =
        is_missing ? MakeMissingPictureContent(figure.size) : Draw(outline, look.shape, look.begin, look.end);
    if (!object.about.is_decorative) figure.text = object.about.text;
    figure.is_picture = object.kind == Kind::picture && !object.about.is_decorative;
    if (!object.about.link.empty()) figure.link = m_host.GetLink(*object.part, object.about.link);
  }

  // Text is never seen from behind: in mirrored shapes only its room is.
  void AddText(const DrawingObject& object, Frame frame, const GroupSpace& space, const PaintedFill& fill,
               const Outline& outline) const {
    Point begin = outline.text_begin * Layout::kUnitsPerPoint, end = outline.text_end * Layout::kUnitsPerPoint;
    if (object.text_place) {
      FlowTransformation place = *object.text_place;  // it turns the text as seen in the shape
      // Each rotation is cut to less than a whole turn before the sum, which could otherwise
      // overflow.
      place.rotation = place.rotation % kWholeTurn + object.look.transformation.rotation % kWholeTurn;
      frame = FindFrame(place, object.look.camera, space);
      begin = {}, end = frame.size;
    }
    // A negative determinant means that the frame is mirrored. A second flip across its width
    // undoes that, and the room changes sides with it: in a width of 100, 10 to 60 becomes 40 to
    // 90.
    if (frame.matrix.m_a * frame.matrix.m_d < frame.matrix.m_b * frame.matrix.m_c) {
      frame.matrix = frame.matrix * Matrix2D(-1, 0, 0, 1, frame.size.x, 0);
      std::tie(begin.x, end.x) = std::pair(frame.size.x - end.x, frame.size.x - begin.x);
    }
    const TextRoom room = FindTextRoom(object.body_properties, object.text_bases);
    Point size = end - begin, middle = (begin + end) * 0.5;
    // Upright text drops the turn of its shape but keeps its middle, which must be brought to the
    // canvas before the matrix is cleared.
    if (room.is_upright) {
      frame.matrix.Mult(&middle.x, &middle.y);
      frame.matrix = {};
      if (object.look.transformation.IsOnItsSide()) std::swap(size.x, size.y);
    }
    // After an odd number of quarter turns the lines run along the other side, so the box is laid
    // out with width and height swapped.
    if (room.quarters % 2) std::swap(size.x, size.y);
    const Matrix2D matrix =
        frame.matrix * Move(middle) * Turn(room.rotation + 90 * room.quarters) * Move(Middle(size) * -1);
    Layout::Figure& figure = AddFigure(matrix, size);
    auto& box = figure.Add<Layout::Box>();
    room.ApplyTo(box, figure.size);
    if (object.HasWordText() && !room.grows && room.wraps) box.excess = Layout::Excess::is_hidden;  // as Word has it
    const auto& font = object.style.text;
    const auto color = font ? std::optional(Resolve(*font, space.fill.colors)) : std::nullopt;
    if (object.HasWordText())
      m_host.BuildWordText(object, {color, fill.fill ? GetPlainColor(*fill.fill, fill.colors) : 0}, box);
    else
      BuildTextBody(*object.text_body, *object.part,
                    {.color = color,
                     .size = object.text_size ? object.text_size : FindTextSize(figure.size.y, room),
                     .is_heading = object.style.has_heading_font,
                     .bases = object.text_bases,
                     .unseen = object.unseen_text},
                    m_host, box);
    // Must follow the building of the text, which fills the box. Word text is then complete and
    // gets neither lettering nor columns here.
    PlaceUnwrapped(box);
    if (object.HasWordText()) return;
    if (IsStretched(object.body_properties)) figure.letters = MakeLettering(box);
    // Lettering is made from the box and replaces it, so the box must not be used after it is
    // taken out.
    if (figure.letters)
      figure.Take(box);
    else if (room.wraps)
      SplitIntoColumns(FindTextColumns(object.body_properties, object.text_bases), box, figure);
  }

  const iDrawingHost& m_host;
  Layout::Canvas& m_canvas;
};

}  // namespace

// The object is a copy because its offset and size are overwritten with the given place; its turn
// and flips still hold. The place is turned into EMU since FindFrame reads all frames in them.
void DrawObject(DrawingObject object, Layout::Area place, const iDrawingHost& host, Layout::Canvas& into) {
  const auto to_emu = [](Unit length) { return static_cast<XML::Emu>(std::llround(length / kUnitsPerEmu)); };
  FlowTransformation& transformation = object.look.transformation;
  transformation.offset = EmuPair{to_emu(place.x), to_emu(place.y)};
  transformation.size = EmuPair{to_emu(place.width), to_emu(place.height)};
  CanvasBuilder(host, into).Add(object, {.matrix = {}, .origin = {}, .fill = {nullptr, host.GetColors()}});
}

}  // namespace qox::OOXML
