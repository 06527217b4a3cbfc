/*
 * Builds the drawings of a Word paragraph, in the line or in floating boxes. BuildDrawing reads
 * each one, makes room for it and lets DrawingBuilder choose among an image, a text box and a
 * canvas, while WordDrawingHost gives the shared drawing code the colours, texts and formulas of
 * the Word document. The size in DrawingPlace steers both the room and the builder, so a picture
 * from the document's data has to change it before the room is made. A drawing that fails leaves
 * an empty canvas, unless it has a twin.
 */
#include "ooxml/word/text/WordDrawings.h"

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/c.h"
#include "io/schema/office/cx.h"
#include "io/schema/office/m.h"
#include "io/schema/office/wp.h"
#include "io/schema/office/wps.h"
#include "layout/elements/insets/Insets.h"
#include "ooxml/drawing/charts/build/ChartHost.h"
#include "ooxml/drawing/objects/CanvasBuilder.h"
#include "ooxml/drawing/objects/ShapeForm.h"
#include "ooxml/drawing/objects/ShapeLook.h"
#include "ooxml/drawing/pictures/PictureFill.h"
#include "ooxml/drawing/text/TextRoom.h"
#include "ooxml/values/Attempt.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/controls/BoundControls.h"
#include "ooxml/word/math/OfficeMath.h"
#include "ooxml/word/text/WordDrawingPlace.h"
#include "ooxml/word/text/WordFloats.h"
#include "ooxml/word/text/WordPictures.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
namespace wp = XML::wp;
using Kind = DrawingObject::Kind;
using Layout::Direction;
using Layout::Vec;
using XML::Node;

constexpr StringRef kStampName = "qox_d_stamp";  // of drawings that other parts of the library have left

// Texts that several boxes share: their serials by the numbers that they have in a part
struct LinkedTexts {
  std::map<const opc::Part*, std::map<uint32_t, uint64_t>> serials;
};

// Keeps references to the build, the story and the drawing, which must outlive it.
class WordDrawingHost final : public ChartHost {
public:
  WordDrawingHost(WordBuild& build, const Story& story, const Node& drawing)
      : ChartHost(build.info), m_build(build), m_story(story), m_drawing(drawing) {}

  ColorContext GetColors() const override {
    return {m_build.document.theme, m_build.document.context.colors.names, {}};
  }
  Layout::FlowDocument& GetDocument() const override { return m_build.flow; }
  void BuildWordText(const DrawingObject& object, const WordTextLook& look, Layout::Box& into) const override {
    // Set apart from the text, as an object may have a link and no text of its own.
    if (object.text_link) into.link = FindLink(*object.text_link);
    if (object.word_text) BuildBoxText(m_build, m_story, *object.word_text, look, into);
  }

  void AddFormula(const Node& formula, const Layout::ResolvedFormat& text, Layout::Paragraph& into) const override {
    AddShapeFormula(GetMathHome(m_build), formula, text, into);
  }

private:
  // Programs number boxes that are alone, too. Those must not lose what they have no room for.
  Layout::TextLink FindLink(const FlowTextLink& link) const {
    // The first linked box of a part gathers the ids of the whole part, so the search runs once.
    // An id that no linkedTxbx names belongs to a box that is alone; its empty link keeps
    // BuildTextFrame from fixing the height and hiding what is too much.
    const auto [texts, is_new] = m_build.Part<LinkedTexts>().serials.try_emplace(m_story.part);
    const Node* root = &m_drawing;
    while (root->Parent()) root = root->Parent();
    if (is_new) CollectLinks(*root, texts->second);
    const auto text = texts->second.find(link.id);
    return text == texts->second.end() ? Layout::TextLink() : Layout::TextLink{text->second, link.part};
  }

  // Boxes that go on with the same text repeat its id. The first serial stays, so they share one.
  static void CollectLinks(const Node& node, std::map<uint32_t, uint64_t>& into) {
    for (const Node* child = node.First(); child; child = child->Next()) {
      if (child->GetName() == XML::wps::el::linkedTxbx)
        into.try_emplace(child->Get(XML::wps::LinkedTextboxInformation::id).value_or(0), Layout::Element::MakeSerial());
      CollectLinks(*child, into);
    }
  }

  WordBuild& m_build;
  const Story& m_story;
  const Node& m_drawing;
};

bool IsTurned(const FlowShapeProperties& look) {
  const FlowTransformation& place = look.transformation;
  return place.rotation != 0 || place.flips_across || place.flips_down || !look.camera.GetMatrix().IsIdentity();
}

bool HasForm(const DrawingObject& object, XML::Token form) {
  // No geometry counts as a rectangle, and so does a preset without a name. A custom geometry
  // never matches, whatever it draws.
  const Node* geometry = object.look.geometry;
  if (!geometry) return form == tok::rect;
  return geometry->GetName() == a::el::prstGeom && geometry->Get(a::PresetGeometry2D::prst).value_or(tok::rect) == form;
}

// A shape that has grown is filled to its end.
Layout::Shape Stretch(Layout::Shape shape, double down) {
  if (!shape.fill_gradient || shape.fill_gradient->type != Layout::Gradient::Type::linear) return shape;
  // The gradient is shared and const, hence the copy. Only y changes, as the shape grows
  // downwards: with `down` at 2.5, 100 becomes 250.
  Layout::Gradient gradient = *shape.fill_gradient;
  for (Layout::Unit* y : {&gradient.start.y, &gradient.direction.y})
    *y = static_cast<Layout::Unit>(std::clamp<double>(*y * down, -Layout::kMostUnits, Layout::kMostUnits));
  shape.fill_gradient = std::make_shared<const Layout::Gradient>(std::move(gradient));
  return shape;
}

class DrawingBuilder {
public:
  DrawingBuilder(const DrawingPlace& place, const opc::Part& part, const WordDrawingHost& host)
      : m_place(place), m_part(part), m_host(host) {}

  // Puts the object into a line, or into a box that floats.
  void Build(DrawingObject object, Layout::ContentNode& into) const {
    // The plainest form is tried first. Both attempts give up before they add anything, so after a
    // false `into` is untouched. In a line only a box that grows becomes a text frame; one of
    // fixed size goes to the canvas.
    const bool is_inline = m_place.IsInline();
    if (object.kind == Kind::picture && BuildPicture(object, into)) return;
    if ((!is_inline || FindTextRoom(object.body_properties).grows) && BuildTextFrame(object, into)) return;
    Vec size = m_place.size;
    if (is_inline && object.kind == Kind::picture && object.look.transformation.IsOnItsSide())
      std::swap(size.x, size.y);
    // The area keeps the unturned size and shares its middle with the canvas. A picture of 200 by
    // 100 on its side gets a canvas of 100 by 200 and an area that starts at -50 and 50, so once
    // turned it fills the canvas.
    Layout::Area area{(size.x - m_place.size.x) / 2, (size.y - m_place.size.y) / 2, m_place.size.x, m_place.size.y};
    if (is_inline) {
      // In a line the effects need room in the canvas itself; for a float they are left to
      // SetOutline.
      area.x += m_place.effects[Direction::left], area.y += m_place.effects[Direction::up];
      size.x += m_place.effects[Direction::left] + m_place.effects[Direction::right];
      size.y += m_place.effects[Direction::up] + m_place.effects[Direction::down];
    }
    auto& canvas = into.Add<Layout::Canvas>(size);
    canvas.text = m_place.about.text;
    canvas.is_decorative = m_place.about.is_decorative;
    if (!m_place.about.link.empty()) canvas.link = m_part.Link(m_place.about.link).ToStdString();
    DrawObject(std::move(object), area, m_host, canvas);
  }

  void BuildChart(const Node& reference, Layout::ContentNode& into) const {
    auto& canvas = into.Add<Layout::Canvas>(m_place.size);
    canvas.text = m_place.about.text;
    canvas.is_decorative = m_place.about.is_decorative;
    m_host.DrawChartPart(m_part.Related(reference.Get(XML::c::RelId::r_id).value_or(StringRef())), canvas);
  }

  // Keeps the place of a drawing that failed, so that the text around it stands where it should.
  void LeaveEmpty(Layout::ContentNode& into) const { into.Add<Layout::Canvas>(m_place.size).text = m_place.about.text; }

private:
  // Builds a picture that only lies there. False for others, which become shapes that are filled with them.
  bool BuildPicture(const DrawingObject& object, Layout::ContentNode& into) const {
    const auto* fill = object.look.fill ? std::get_if<FlowBlipFillProperties>(&*object.look.fill) : nullptr;
    const bool has_line = object.look.outline && object.look.outline->fill;
    // An outline, opacity, tiles, a turn, another form or a link need more than the plain image
    // built below. Effects matter only in a line, where the canvas has to grow by them.
    if (!fill || has_line || object.look.solid.opacity != 1 || fill->tile || IsTurned(object.look) ||
        !HasForm(object, tok::rect) || fill->target != Layout::Sides<double>() ||
        !(object.about.link.empty() && m_place.about.link.empty()) ||
        (m_place.IsInline() && m_place.effects != Layout::Sides<Layout::Unit>()))
      return false;
    Layout::Picture picture = MakePicture(*fill, m_host.GetColors(), {0, 0, m_place.size.x, m_place.size.y});
    if (!picture.source || m_place.size.x == 0 || m_place.size.y == 0) return false;
    auto& image = into.Add<Layout::Image>(picture.source, m_place.size);
    image.picture = std::move(picture);
    image.text = m_place.about.text;
    image.is_decorative = m_place.about.is_decorative;
    return true;
  }

  // Boxes with text may grow with it. Other shapes with text are as high as they are.
  bool BuildTextFrame(const DrawingObject& object, Layout::ContentNode& into) const {
    const TextRoom room = FindTextRoom(object.body_properties);
    const bool is_rectangle = HasForm(object, tok::rect);
    if (!object.HasWordText() || IsTurned(object.look) || room.quarters || !(room.wraps || room.grows)) return false;
    if (!is_rectangle && !(room.grows && HasForm(object, tok::roundRect))) return false;
    Layout::Shape shape = MakeLook(object, FindFillOf(object, {nullptr, m_host.GetColors()}), m_place.size).shape;
    // Must be read before the fill moves into the background below, which sets it to 0: the text
    // is told the colour under it.
    const uint32_t paper = shape.fill;

    auto& box = into.Add<Layout::Box>();
    room.ApplyTo(box, m_place.size);
    // A growing box starts without height, and its text makes it higher. A stated height of 0 is
    // treated alike, or all of the text would be hidden.
    if (room.grows) box.height = 0;
    box.excess = room.grows || m_place.size.y == 0 ? Layout::Excess::makes_higher : Layout::Excess::is_hidden;
    if (is_rectangle && !shape.fill_gradient) box.background = std::exchange(shape.fill, 0);
    // The top byte is the opacity. A rectangle with a plain fill and no line has given its fill to
    // the background by now, so it needs no drawing.
    if (shape.fill >> 24 || shape.fill_gradient || shape.picture || shape.stroke >> 24)
      box.draw_shapes = [form = FindForm(object), shape, height = m_place.size.y](Vec size) {
        // Called with the size that the box really gets: the outline is made for that, and the
        // gradient is stretched from the stated height, so 250 against 100 gives 2.5. A stated
        // height of 0 is taken as 1, to divide by.
        return Draw(form.GetOutline({Layout::ToPoints(size.x), Layout::ToPoints(size.y)}),
                    Stretch(shape, double(size.y) / std::max(height, 1)));
      };
    const auto& font = object.style.text;
    const auto color = font ? std::optional(Resolve(*font, m_host.GetColors())) : std::nullopt;
    m_host.BuildWordText(object, {color, paper}, box);
    PlaceUnwrapped(box);
    // BuildWordText sets the link, so this can only follow it. A linked box goes back to its
    // stated height, even if it could grow.
    if (box.link.text) {  // the next one goes on with what is too much
      box.height = m_place.size.y;
      box.excess = Layout::Excess::is_hidden;
    }
    return true;
  }

  const DrawingPlace& m_place;
  const opc::Part& m_part;
  const WordDrawingHost& m_host;
};

// Shows what the data of the document have for the picture, as large as there is room.
void ReplacePicture(const Layout::PictureFile& file, FlowBlipFillProperties& fill, Vec& size) {
  // The smaller scale keeps the proportions and stays within the room: 200 by 100 pixels in 300 by
  // 300 become 300 by 150.
  const double scale = std::min(double(size.x) / file.pixels.x, double(size.y) / file.pixels.y);
  size = {RoundEven(file.pixels.x * scale), RoundEven(file.pixels.y * scale)};
  fill.replacement = file.source;
}

bool IsHidden(const Node& place) {
  const Node* properties = place.Child(wp::el::docPr);
  using Properties = a::NonVisualDrawingProps;
  return properties &&
         (properties->Get(Properties::hidden).value_or(false) || properties->Get(Properties::name) == kStampName);
}

}  // namespace

void BuildDrawing(WordBuild& build, const Story& story, const Node& drawing, bool has_twin, Layout::Paragraph& into) {
  const WordDrawingHost host(build, story, drawing);
  // Shares of the page refer to the body's page, whatever story the drawing stands in.
  const Layout::PageFormat& page = build.flow.GetBody().page;
  for (XML::Walk walk(drawing); const Node* node = walk.Next();) {
    const Node* graphic = node->Child(a::el::graphic);
    const Node* data = Descend(graphic, a::el::graphicData);
    const Node* content = data ? XML::Walk(*data).Next() : nullptr;
    if (!content || IsHidden(*node)) continue;
    DrawingPlace place(*node, page);
    // Refers to `place`, so it sees the size that ReplacePicture sets later.
    const DrawingBuilder builder(place, *story.part, host);
    // Adds the float at the call and reads the size for its outline, so call it only when the size
    // is final.
    const auto find_room = [&](const FlowTransformation& transformation) -> Layout::ContentNode& {
      if (place.IsInline()) return into;
      Layout::FloatingBox& box = AddFloat(*node, page, into);
      place.SetOutline(transformation, box);
      return box;
    };
    RunInfo unheard;  // nothing is left out where a twin is shown
    const bool is_built = Attempt(has_twin ? unheard : build.info, into, "A drawing is left out", [&] {
      if (content->GetName() == XML::c::el::chart || content->GetName() == XML::cx::el::chart)
        return builder.BuildChart(*content, find_room({}));
      std::optional<DrawingObject> object = ReadDrawingObject(*content, *story.part);
      // Fails the attempt instead of returning, so that the place is kept below.
      QOX_REQUIRE(object, "it holds nothing that can be shown");
      // A plain return is no failure: a hidden object leaves no empty canvas.
      if (object->about.is_hidden) return;
      auto* picture = object->look.fill ? std::get_if<FlowBlipFillProperties>(&*object->look.fill) : nullptr;
      if (const Layout::PictureFile file = picture ? TakeBoundPicture(build, drawing) : Layout::PictureFile();
          file.source)
        ReplacePicture(file, *picture, place.size);
      Layout::ContentNode& room = find_room(object->look.transformation);
      builder.Build(std::move(*object), room);
    });
    if (!is_built && !has_twin) builder.LeaveEmpty(find_room({}));
  }
}

}  // namespace qox::OOXML
