#include "ooxml/word/text/WordDrawings.h"

#include <cmath>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/pic.h"
#include "io/schema/office/wp.h"
#include "io/schema/office/wpg.h"
#include "io/schema/office/wps.h"
#include "layout/elements/insets/Insets.h"
#include "ooxml/drawing/paint/FlowTheme.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/text/WordFloats.h"
#include "ooxml/word/text/WordPictures.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace pic = XML::pic;
namespace tok = XML::tok;
namespace w = XML::w;
namespace wp = XML::wp;
namespace wpg = XML::wpg;
namespace wps = XML::wps;
using Layout::Direction;
using Layout::FloatPlace;
using Layout::Vec;
using XML::Node;

constexpr double kDegree = 60000;
constexpr double kWhole = 100000;  // thousandths of a percent
constexpr XML::Emu kUsualLine = 9525;
constexpr int kMostGroups = 10;  // in each other

const Node* Find(const Node* node, std::initializer_list<XML::Name> path) {
  for (const XML::Name name : path) node = node ? node->Child(name) : nullptr;
  return node;
}

Vec ReadSize(const Node* size) {
  if (!size) return {};
  return {ToUnits(size->Get(a::PositiveSize2D::cx).value_or(0)), ToUnits(size->Get(a::PositiveSize2D::cy).value_or(0))};
}
Vec ReadPoint(const Node* point) {
  return point ? Vec{ToUnits(point->Get(a::Point2D::x).value_or(0)), ToUnits(point->Get(a::Point2D::y).value_or(0))}
               : Vec{};
}

class DrawingBuilder {
public:
  DrawingBuilder(WordBuild& build, const Story& story)
      : m_build(build), m_story(story), m_theme(build.document.theme) {}

  // pic:pic, wps:wsp or wpg:wgp
  void Build(const Node& shape, Vec size, Layout::ContentNode& into, int depth = 0) const {
    const XML::Name name = shape.GetName();
    if (name == pic::el::pic) BuildPicture(shape, size, into);
    if (name == wps::el::wsp) BuildBox(shape, size, into);
    if ((name == wpg::el::wgp || name == wpg::el::grpSp) && depth < kMostGroups) BuildGroup(shape, size, into, depth);
  }

private:
  void BuildPicture(const Node& picture, Vec size, Layout::ContentNode& into) const {
    const Node* fill = picture.Child(pic::el::blipFill);
    const Node* blip = Find(fill, {a::el::blip});
    const auto source = blip ? GetImageSource(m_story, blip->Get(a::Blip::r_embed).value_or(StringRef())) : nullptr;
    if (!source || size.x <= 0 || size.y <= 0) return;
    Layout::Picture& image = into.Add<Layout::Image>(source, size).picture;
    if (const Node* crop = fill->Child(a::el::srcRect)) {
      image.crop[Direction::left] = crop->Get(a::RelativeRect::l).value_or(0) / kWhole;
      image.crop[Direction::up] = crop->Get(a::RelativeRect::t).value_or(0) / kWhole;
      image.crop[Direction::right] = crop->Get(a::RelativeRect::r).value_or(0) / kWhole;
      image.crop[Direction::down] = crop->Get(a::RelativeRect::b).value_or(0) / kWhole;
    }
    if (const Node* transform = Find(&picture, {pic::el::spPr, a::el::xfrm})) {
      image.rotation = transform->Get(a::Transform2D::rot).value_or(0) / kDegree;
      image.flips_across = transform->Get(a::Transform2D::flipH).value_or(false);
      image.flips_down = transform->Get(a::Transform2D::flipV).value_or(false);
    }
  }

  std::optional<uint32_t> Read(const Node& parent) const {
    const auto color = FindColor(parent);
    return color ? std::optional(Resolve(*color, {m_theme, m_build.document.context.colors.names})) : std::nullopt;
  }

  // What the shape says itself comes before what its style says. A gradient counts as its first colour.
  std::optional<uint32_t> ReadFill(const Node* look, const Node* style) const {
    if (look && look->Child(a::el::noFill)) return {};
    if (const Node* solid = Find(look, {a::el::solidFill})) return Read(*solid);
    if (const Node* stop = Find(look, {a::el::gradFill, a::el::gsLst, a::el::gs})) return Read(*stop);
    if (!style || style->Get(a::StyleMatrixReference::idx).value_or(0) == 0) return {};
    return Read(*style);
  }

  // A shape with text is a box, whatever its form. Without text only rectangles are seen.
  void BuildBox(const Node& shape, Vec size, Layout::ContentNode& into) const {
    const Node *look = shape.Child(wps::el::spPr), *style = shape.Child(wps::el::style);
    const Node* text = Find(&shape, {wps::el::txbx, w::el::txbxContent});
    const Node* form = Find(look, {a::el::prstGeom});
    const bool is_rectangle = form && form->Get(a::PresetGeometry2D::prst) == tok::rect;
    const auto fill = ReadFill(look, Find(style, {a::el::fillRef}));
    const Node* line = Find(look, {a::el::ln});
    const auto line_color = ReadFill(line, Find(style, {a::el::lnRef}));
    if (!text && !(is_rectangle && (fill || line_color))) return;

    auto& box = into.Add<Layout::Box>();
    box.width = size.x;
    box.height = size.y;
    box.background = fill.value_or(0);
    if (line_color) {
      const XML::Emu width = line ? line->Get(a::LineProperties::w).value_or(kUsualLine) : kUsualLine;
      for (Layout::Border& side : box.border.of) side = {ToUnits(width), 0, *line_color};
    }
    if (!text) return;
    const Node* inside = shape.Child(wps::el::bodyPr);
    const bool grows = inside && inside->Child(a::el::spAutoFit);
    if (grows) box.height = 0;
    box.cuts_off = !grows && size.y > 0;
    const auto get_inset = [inside](auto attribute, XML::Emu otherwise) {
      return ToUnits(inside ? inside->Get(attribute).value_or(otherwise) : otherwise);
    };
    using Body = a::TextBodyProperties;
    box.padding = {{get_inset(Body::lIns, 91440), get_inset(Body::tIns, 45720), get_inset(Body::rIns, 91440),
                    get_inset(Body::bIns, 45720)}};
    const auto anchor = inside ? inside->Get(Body::anchor) : std::nullopt;
    if (anchor == tok::ctr) box.down = Layout::Alignment::middle;
    if (anchor == tok::b) box.down = Layout::Alignment::end;
    const Node* font = Find(style, {a::el::fontRef});
    BuildBoxText(m_build, m_story, *text, box, font ? Read(*font) : std::nullopt);
  }

  // The members float in a box of the group's size, whose coordinates are scaled to that.
  void BuildGroup(const Node& group, Vec size, Layout::ContentNode& into, int depth) const {
    const Node* transform = Find(&group, {wpg::el::grpSpPr, a::el::xfrm});
    const Vec origin = ReadPoint(Find(transform, {a::el::chOff})), extent = ReadSize(Find(transform, {a::el::chExt}));
    const double across = extent.x > 0 ? double(size.x) / extent.x : 1,
                 down = extent.y > 0 ? double(size.y) / extent.y : 1;
    auto& box = into.Add<Layout::Box>();
    box.width = size.x;
    box.height = size.y;
    auto& paragraph = box.Add<Layout::Paragraph>(m_build.flow.style);
    for (XML::Walk walk(group); const Node* member = walk.Next();) {
      const Node* own = nullptr;
      for (const XML::Name name : {wps::el::spPr, pic::el::spPr, wpg::el::grpSpPr})
        if (!own) own = Find(member, {name, a::el::xfrm});
      if (!own) continue;
      const Vec place = ReadPoint(own->Child(a::el::off)) - origin, length = ReadSize(own->Child(a::el::ext));
      auto& part = paragraph.Add<Layout::FloatingBox>();
      part.wrap = Layout::Wrap::none;
      part.across.offset = static_cast<Layout::Unit>(std::lround(place.x * across));
      part.down.offset = static_cast<Layout::Unit>(std::lround(place.y * down));
      const Vec scaled{static_cast<Layout::Unit>(std::lround(length.x * across)),
                       static_cast<Layout::Unit>(std::lround(length.y * down))};
      part.width = scaled.x;
      Build(*member, scaled, part, depth + 1);
      if (!part.First()) paragraph.Take(part);
    }
    if (!paragraph.First()) into.Take(box);
  }

  WordBuild& m_build;
  const Story& m_story;
  const FlowTheme& m_theme;
};

}  // namespace

void BuildDrawing(WordBuild& build, const Story& story, const Node& drawing, Layout::Paragraph& into) {
  const DrawingBuilder builder(build, story);
  for (XML::Walk walk(drawing); const Node* place = walk.Next();) {
    const Node* data = Find(place, {a::el::graphic, a::el::graphicData});
    const Node* shape = data ? XML::Walk(*data).Next() : nullptr;
    if (!shape) continue;
    const Vec size = ReadSize(place->Child(wp::el::extent));
    const bool floats = place->GetName() == wp::el::anchor;
    if (!floats && shape->GetName() == pic::el::pic) {
      builder.Build(*shape, size, into);
      continue;
    }
    Layout::FloatingBox& box = floats ? AddFloat(*place, into) : into.Add<Layout::FloatingBox>();
    if (!floats) box.wrap = Layout::Wrap::above_and_below;  // lines hold no blocks
    box.width = size.x;
    builder.Build(*shape, size, box);
    if (!box.First()) into.Take(box);
  }
}

}  // namespace qox::OOXML
