#include "ooxml/word/text/WordDrawings.h"

#include <cmath>
#include <numbers>

#include "base/core/Exception.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/wp.h"
#include "io/schema/office/wp14.h"
#include "layout/elements/insets/Insets.h"
#include "ooxml/drawing/objects/CanvasBuilder.h"
#include "ooxml/drawing/objects/ShapePaint.h"
#include "ooxml/drawing/pictures/PictureFill.h"
#include "ooxml/drawing/text/TextRoom.h"
#include "ooxml/values/Attempt.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/text/WordFloats.h"
#include "ooxml/word/text/WordPictures.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
namespace wp = XML::wp;
namespace wp14 = XML::wp14;
using Kind = DrawingObject::Kind;
using Layout::Direction;
using Layout::Vec;
using XML::Node;

constexpr StringRef kStampName = "qox_d_stamp";  // of drawings that other parts of the library have left

class WordDrawingHost final : public iDrawingHost {
public:
  WordDrawingHost(WordBuild& build, const Story& story) : m_build(build), m_story(story) {}

  ColorContext GetColors() const override {
    return {m_build.document.theme, m_build.document.context.colors.names, {}};
  }
  Layout::FlowDocument& GetDocument() const override { return m_build.flow; }
  void BuildWordText(const Node& content, const WordTextLook& look, Layout::Box& into) const override {
    BuildBoxText(m_build, m_story, content, look, into);
  }

private:
  WordBuild& m_build;
  const Story& m_story;
};

bool IsTurned(const FlowShapeProperties& look) {
  const FlowTransformation& place = look.transformation;
  return place.rotation != 0 || place.flips_across || place.flips_down || !look.camera.GetMatrix().IsIdentity();
}

bool IsRectangle(const DrawingObject& object) {
  const Node* geometry = object.look.geometry;
  return !geometry || (geometry->GetName() == a::el::prstGeom &&
                       geometry->Get(a::PresetGeometry2D::prst).value_or(tok::rect) == tok::rect);
}

class DrawingBuilder {
public:
  DrawingBuilder(const Node& place, const iDrawingHost& host, const Layout::PageFormat& page)
      : m_place(place), m_host(host), m_size(ReadSize(place, page)), m_effects(ReadEffects(place)) {
    if (const Node* properties = place.Child(wp::el::docPr)) m_about = ReadNonVisualProperties(*properties);
  }

  // In a line, or in a box that floats
  void Build(DrawingObject object, Layout::ContentNode& into) const {
    const bool is_inline = m_place.GetName() == wp::el::inline_;
    if (object.about.link.empty()) object.about.link = m_about.link;
    if (object.kind == Kind::picture && BuildPicture(object, into)) return;
    if (!is_inline && BuildTextFrame(object, into)) return;
    Vec size = m_size;
    if (is_inline && object.kind == Kind::picture && object.look.transformation.IsOnItsSide())
      std::swap(size.x, size.y);
    Layout::Area area{(size.x - m_size.x) / 2, (size.y - m_size.y) / 2, m_size.x, m_size.y};
    if (is_inline) {
      area.x += m_effects[Direction::left], area.y += m_effects[Direction::up];
      size.x += m_effects[Direction::left] + m_effects[Direction::right];
      size.y += m_effects[Direction::up] + m_effects[Direction::down];
    }
    auto& canvas = into.Add<Layout::Canvas>(size);
    canvas.text = m_about.text;
    canvas.is_decorative = m_about.is_decorative;
    DrawObject(std::move(object), area, m_host, canvas);
  }

  // Text keeps away from effects, too, and from what a drawing covers that lies on its side.
  void SetOutline(const FlowTransformation& transformation, Layout::FloatingBox& box) const {
    box.width = m_size.x;
    if (box.wrap == Layout::Wrap::none) return;
    const double degrees = transformation.GetDegrees();
    const Layout::Unit more = transformation.IsOnItsSide() ? (m_size.y - m_size.x) / 2 : 0;
    for (size_t side = 0; side < 4; ++side) box.distance.of[side] += m_effects.of[side] + (side % 2 ? -more : more);
    for (const XML::Name wrap : {wp::el::wrapTight, wp::el::wrapThrough})
      if (const Node* tight = m_place.Child(wrap))
        if (const Node* polygon = tight->Child(wp::el::wrapPolygon)) box.outline = ReadOutline(*polygon, degrees);
  }
  // So that the text around it stands where it should.
  void LeaveEmpty(Layout::ContentNode& into) const { into.Add<Layout::Canvas>(m_size).text = m_about.text; }

private:
  static Vec ReadSize(const Node& place, const Layout::PageFormat& page) {
    Vec size;
    if (const Node* extent = place.Child(wp::el::extent))
      size = {ToUnits(extent->Get(a::PositiveSize2D::cx).value_or(0)),
              ToUnits(extent->Get(a::PositiveSize2D::cy).value_or(0))};
    if (const Node* width = place.Child(wp14::el::sizeRelH))
      size.x = ReadShare(*width, wp14::el::pctWidth, page.width, page.margins[Direction::left],
                         page.margins[Direction::right], size.x);
    if (const Node* height = place.Child(wp14::el::sizeRelV))
      size.y = ReadShare(*height, wp14::el::pctHeight, page.height, page.margins[Direction::up],
                         page.margins[Direction::down], size.y);
    return {std::max(size.x, 0), std::max(size.y, 0)};
  }

  // Of the page or of one of its margins
  static Layout::Unit ReadShare(const Node& size, XML::Name percent, Layout::Unit page, Layout::Unit first_margin,
                                Layout::Unit last_margin, Layout::Unit otherwise) {
    const Node* share = size.Child(percent);
    uint32_t thousandths = 0;
    if (!share || !share->Text().ParseUInt32(&thousandths) || thousandths == 0) return otherwise;
    const TokenRow<Layout::Unit> frames[] = {{tok::page, page},
                                             {tok::leftMargin, first_margin},
                                             {tok::topMargin, first_margin},
                                             {tok::insideMargin, first_margin},
                                             {tok::rightMargin, last_margin},
                                             {tok::bottomMargin, last_margin},
                                             {tok::outsideMargin, last_margin}};
    const Layout::Unit frame = Map(frames, size.Get(wp14::SizeRelH::relativeFrom), page - first_margin - last_margin);
    return Layout::ToUnits({Layout::ToPoints(frame) * thousandths / 1e5});
  }

  // Points count 21,600 across the drawing and down it. They turn with it.
  std::vector<Vec> ReadOutline(const Node& polygon, double degrees) const {
    constexpr double kWhole = 21600;
    const double angle = degrees * std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
    std::vector<Vec> points;
    for (XML::Walk walk(polygon); const Node* point = walk.Next();) {
      const double x = (double(point->Get(a::Point2D::x).value_or(0)) / kWhole - 0.5) * m_size.x,
                   y = (double(point->Get(a::Point2D::y).value_or(0)) / kWhole - 0.5) * m_size.y;
      const auto round = [](double length) {
        return static_cast<Layout::Unit>(
            std::lround(std::clamp<double>(length, -Layout::kMostUnits, Layout::kMostUnits)));
      };
      points.push_back({round(m_size.x / 2 + x * c - y * s), round(m_size.y / 2 + x * s + y * c)});
    }
    return points;
  }

  static Layout::Sides<Layout::Unit> ReadEffects(const Node& place) {
    const Node* extent = place.Child(wp::el::effectExtent);
    if (!extent) return {};
    const auto get = [extent](auto side) { return std::max(ToUnits(extent->Get(side).value_or(0)), 0); };
    using Extent = wp::EffectExtent;
    return {{get(Extent::l), get(Extent::t), get(Extent::r), get(Extent::b)}};
  }

  // One that only lies there. Others become shapes that are filled with it.
  bool BuildPicture(const DrawingObject& object, Layout::ContentNode& into) const {
    const auto* fill = object.look.fill ? std::get_if<FlowBlipFillProperties>(&*object.look.fill) : nullptr;
    const bool has_line = object.look.outline && object.look.outline->fill;
    if (!fill || has_line || object.look.solid.opacity != 1 || fill->tile || IsTurned(object.look) ||
        !IsRectangle(object) || fill->target != Layout::Sides<double>() || !object.about.link.empty() ||
        m_effects != Layout::Sides<int>())
      return false;
    Layout::Picture picture = MakePicture(*fill, m_host.GetColors(), {0, 0, m_size.x, m_size.y});
    if (!picture.source || m_size.x == 0 || m_size.y == 0) return false;
    auto& image = into.Add<Layout::Image>(picture.source, m_size);
    image.picture = std::move(picture);
    image.text = m_about.text;
    image.is_decorative = m_about.is_decorative;
    return true;
  }

  // Plain boxes with text grow with it.
  bool BuildTextFrame(const DrawingObject& object, Layout::ContentNode& into) const {
    const TextRoom room = FindTextRoom(object.body_properties);
    if (!object.word_text || !IsRectangle(object) || IsTurned(object.look) || room.quarters) return false;
    const ShapeLook look = MakeLook(object, FindFillOf(object, {nullptr, m_host.GetColors()}), m_size);
    const Layout::Shape& shape = look.shape;
    if (shape.fill_gradient || shape.picture || shape.stroke_gradient || !shape.dashes.empty()) return false;
    auto& box = into.Add<Layout::Box>();
    room.ApplyTo(box, m_size);
    if (room.grows) box.height = 0;
    box.excess = room.grows || m_size.y == 0 ? Layout::Excess::makes_higher : Layout::Excess::is_hidden;
    box.background = shape.fill;
    if (shape.stroke >> 24)
      for (Layout::Border& side : box.border.of) side = {shape.width, 0, shape.stroke};
    const auto& font = object.style.text;
    const auto color = font ? std::optional(Resolve(*font, m_host.GetColors())) : std::nullopt;
    m_host.BuildWordText(*object.word_text, {color, box.background}, box);
    PlaceUnwrapped(box);
    return true;
  }

  const Node& m_place;
  const iDrawingHost& m_host;
  const Vec m_size;
  const Layout::Sides<Layout::Unit> m_effects;
  FlowNonVisualProperties m_about;
};

bool IsHidden(const Node& place) {
  const Node* properties = place.Child(wp::el::docPr);
  using Properties = a::NonVisualDrawingProps;
  return properties &&
         (properties->Get(Properties::hidden).value_or(false) || properties->Get(Properties::name) == kStampName);
}

}  // namespace

void BuildDrawing(WordBuild& build, const Story& story, const Node& drawing, bool has_twin, Layout::Paragraph& into) {
  const WordDrawingHost host(build, story);
  const Layout::PageFormat& page = build.flow.GetBody().page;
  for (XML::Walk walk(drawing); const Node* place = walk.Next();) {
    const Node* graphic = place->Child(a::el::graphic);
    const Node* data = graphic ? graphic->Child(a::el::graphicData) : nullptr;
    const Node* content = data ? XML::Walk(*data).Next() : nullptr;
    if (!content || IsHidden(*place)) continue;
    DrawingBuilder builder(*place, host, page);
    const auto find_room = [&](const FlowTransformation& transformation) -> Layout::ContentNode& {
      if (place->GetName() != wp::el::anchor) return into;
      Layout::FloatingBox& box = AddFloat(*place, page, into);
      builder.SetOutline(transformation, box);
      return box;
    };
    const bool is_built = Attempt(build.info, into, "A drawing is left out", [&] {
      std::optional<DrawingObject> object = ReadDrawingObject(*content, *story.part);
      QOX_REQUIRE(object, "its content is of an unknown kind");
      Layout::ContentNode& room = find_room(object->look.transformation);
      builder.Build(std::move(*object), room);
    });
    if (!is_built && !has_twin) builder.LeaveEmpty(find_room({}));
  }
}

}  // namespace qox::OOXML
