#include "ooxml/word/text/WordPictures.h"

#include "base/values/CSSStyle.h"
#include "io/schema/office/a.h"
#include "io/schema/office/pic.h"
#include "io/schema/office/v.h"
#include "io/schema/office/wp.h"
#include "io/schema/office/wps.h"
#include "layout/elements/boxes/Box.h"
#include "layout/elements/insets/Insets.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/text/WordFloats.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace pic = XML::pic;
namespace v = XML::v;
namespace w = XML::w;
namespace wp = XML::wp;
namespace wps = XML::wps;
using Layout::Direction;
using XML::Node;

constexpr double kDegree = 60000;
constexpr double kWhole = 100000;  // thousandths of a percent
constexpr XML::Emu kUsualLine = 9525;
constexpr int kMostTextBoxes = 20;  // and tables, in each other

const Node* Find(const Node* node, std::initializer_list<XML::Name> path) {
  for (const XML::Name name : path) node = node ? node->Child(name) : nullptr;
  return node;
}

std::shared_ptr<const Layout::ImageSource> GetSource(const Story& story, StringRef id) {
  const opc::Part* part = id.empty() ? nullptr : story.part->Related(id);
  if (!part) return nullptr;
  return std::make_shared<const Layout::ImageSource>(
      Layout::ImageSource{part->Name().ToStdString(), part->GetReader()});
}

Layout::Picture& AddImage(Layout::ContentNode& into, std::shared_ptr<const Layout::ImageSource> source,
                          Layout::Vec size) {
  return into.Add<Layout::Image>(std::move(source), size).picture;
}

Layout::Vec ReadExtent(const Node& place) {
  const Node* extent = place.Child(wp::el::extent);
  if (!extent) return {};
  return {ToUnits(extent->Get(a::PositiveSize2D::cx).value_or(0)),
          ToUnits(extent->Get(a::PositiveSize2D::cy).value_or(0))};
}

void BuildPicture(const Story& story, const Node& place, Layout::ContentNode& into) {
  const Node* picture = Find(&place, {a::el::graphic, a::el::graphicData, pic::el::pic});
  const Node* fill = Find(picture, {pic::el::blipFill});
  const Node* blip = Find(fill, {a::el::blip});
  const auto source = blip ? GetSource(story, blip->Get(a::Blip::r_embed).value_or(StringRef())) : nullptr;
  const Layout::Vec size = ReadExtent(place);
  if (!source || size.x <= 0 || size.y <= 0) return;
  Layout::Picture& image = AddImage(into, source, size);
  if (const Node* crop = fill->Child(a::el::srcRect)) {
    image.crop[Direction::left] = crop->Get(a::RelativeRect::l).value_or(0) / kWhole;
    image.crop[Direction::up] = crop->Get(a::RelativeRect::t).value_or(0) / kWhole;
    image.crop[Direction::right] = crop->Get(a::RelativeRect::r).value_or(0) / kWhole;
    image.crop[Direction::down] = crop->Get(a::RelativeRect::b).value_or(0) / kWhole;
  }
  if (const Node* transform = Find(picture, {pic::el::spPr, a::el::xfrm})) {
    image.rotation = transform->Get(a::Transform2D::rot).value_or(0) / kDegree;
    image.flips_across = transform->Get(a::Transform2D::flipH).value_or(false);
    image.flips_down = transform->Get(a::Transform2D::flipV).value_or(false);
  }
}

std::optional<uint32_t> ReadFill(const Node* parent) {
  const Node* color = Find(parent, {a::el::solidFill, a::el::srgbClr});
  if (!color) return {};
  return 0xFF000000 | color->Get(a::SRgbColor::val).value_or(0);
}

// A shape with text is a box with its fill and its line, whatever its form.
void BuildTextBox(WordBuild& build, const Story& story, const Node& place, Layout::ContentNode& into) {
  const Node* shape = Find(&place, {a::el::graphic, a::el::graphicData, wps::el::wsp});
  const Node* text = Find(shape, {wps::el::txbx, w::el::txbxContent});
  if (!text || story.depth >= kMostTextBoxes) return;
  const Layout::Vec size = ReadExtent(place);
  auto& box = into.Add<Layout::Box>();
  box.width = size.x;
  box.height = size.y;
  const Node *look = shape->Child(wps::el::spPr), *line = Find(look, {a::el::ln}),
             *inside = shape->Child(wps::el::bodyPr);
  box.background = ReadFill(look).value_or(0);
  if (const auto color = ReadFill(line)) {
    const Layout::Unit width = ToUnits(line->Get(a::LineProperties::w).value_or(kUsualLine));
    for (Layout::Border& side : box.border.of) side = {width, 0, *color};
  }
  const auto get_inset = [inside](auto attribute, XML::Emu otherwise) {
    return ToUnits(inside ? inside->Get(attribute).value_or(otherwise) : otherwise);
  };
  box.padding = {{get_inset(a::TextBodyProperties::lIns, 91440), get_inset(a::TextBodyProperties::tIns, 45720),
                  get_inset(a::TextBodyProperties::rIns, 91440), get_inset(a::TextBodyProperties::bIns, 45720)}};
  std::vector<OpenField> fields;
  BuildBlocks(build, {.into = &box, .part = story.part, .fields = &fields, .depth = story.depth + 1}, *text);
}

// "12pt", "1in": what has no unit counts pixels.
Layout::Unit ReadLength(StringRef text) {
  double value = 0;
  if (!text.ConsumeDouble(&value)) return 0;
  constexpr std::pair<StringRef, double> kUnits[] = {
      {"pt", 1}, {"in", 72}, {"cm", 72 / 2.54}, {"mm", 72 / 25.4}, {"pc", 12}};
  for (const auto& [unit, points] : kUnits)
    if (text.EqualsIgnoreCase(unit)) return Layout::ToUnits({value * points});
  return Layout::ToUnits({value * 0.75});
}

Layout::Vec ReadSize(StringRef text) {
  const CSSStyle style(text);
  const auto read = [&style](const char* name) {
    const auto found = style.declarations.find(name);
    return found == style.declarations.end() ? 0 : ReadLength(found->second);
  };
  return {read("width"), read("height")};
}

void BuildShape(const Story& story, const Node& shape, Layout::Paragraph& into) {
  const Node* data = shape.Child(v::el::imagedata);
  const auto source = data ? GetSource(story, data->Get(v::ImageData::r_id).value_or(StringRef())) : nullptr;
  const Layout::Vec size = ReadSize(shape.Get(v::Shape::style).value_or(StringRef()));
  if (source && size.x > 0 && size.y > 0) AddImage(into, source, size);
}

}  // namespace

void BuildPictures(WordBuild& build, const Story& story, const Node& node, Layout::Paragraph& into) {
  for (XML::Walk walk(node); const Node* child = walk.Next();) {
    const XML::Name name = child->GetName();
    if (name == v::el::shape || name == v::el::rect) {
      BuildShape(story, *child, into);
    } else if (name == wp::el::inline_) {
      BuildPicture(story, *child, into);
      auto& box = into.Add<Layout::FloatingBox>();  // lines hold no blocks
      box.wrap = Layout::Wrap::above_and_below;
      BuildTextBox(build, story, *child, box);
      if (!box.First()) into.Take(box);
    } else if (name == wp::el::anchor) {
      auto& box = AddFloat(*child, into);
      box.width = ReadExtent(*child).x;
      BuildPicture(story, *child, box);
      BuildTextBox(build, story, *child, box);
      if (!box.First()) into.Take(box);
    }
  }
}

}  // namespace qox::OOXML
