/*
 * Translates numbered shape options into fill, stroke, shadow and extrusion elements below a VML
 * shape. Codes are looked up in tables of names by their position, while colours, lengths and
 * fixed-point numbers become text. The elements are written through LazyNode, so one for which no
 * attribute was found doesn't get into the tree. The four Put functions share no state and only
 * add to the shape that they are given.
 */
#include "legacy/drawing/VmlPaint.h"

#include <cstdio>

#include "base/text/NumberFormat.h"
#include "io/schema/office/o.h"
#include "io/schema/office/v.h"

namespace qox::Legacy {

namespace {

namespace v = XML::v;
using XML::Node;

// An inch has 914400 units and 72 points, which makes 12700 units a point. Fixed-point numbers
// have 16 bits of fraction.
constexpr double kUnitsOfPoint = 12700, kFixedPoint = 65536;

using Names = std::span<const StringRef>;

// A code beyond the table gives its first name, so a table must not be empty and has to begin with
// the name to fall back on.
StringRef Choose(Names names, size_t code) { return names[code < names.size() ? code : 0]; }

// The position is the code in option 384, which is why names stand here twice: 5 and 6 are both
// radial.
constexpr StringRef kFills[] = {"solid",    "tile",           "pattern",        "frame",
                                "gradient", "gradientRadial", "gradientRadial", "gradient"};
constexpr StringRef kMethods[] = {"none", "any", "linear", "any", "linear sigma"};
constexpr StringRef kLines[] = {"single", "thinThin", "thinThick", "thickThin", "thickBetweenThin"};
constexpr StringRef kDashes[] = {"solid", "shortdash", "shortdot", "shortdashdot", "shortdashdotdot", "dot",
                                 "dash",  "longdash",  "dashdot",  "longdashdot",  "longdashdotdot"};
constexpr StringRef kArrows[] = {"none", "block", "classic", "diamond", "oval", "open"};
constexpr StringRef kWidths[] = {"narrow", "medium", "wide"}, kLengths[] = {"short", "medium", "long"};
constexpr StringRef kCaps[] = {"round", "square", "flat"};
constexpr StringRef kShadows[] = {"single", "double", "perspective", "shaperelative", "drawingrelative", "emboss"};

// Lengths are signed though options hold them unsigned: 0xFFFF9CC8 is -25400 units, so -2 points.
std::string GetPoints(uint32_t units) { return FormatDouble(static_cast<int32_t>(units) / kUnitsOfPoint, 2) + "pt"; }

// An element that is there as soon as it has an attribute
class LazyNode {
public:
  LazyNode(XML::Tree& tree, const Node& parent, XML::Name name) : m_tree(tree), m_parent(parent), m_name(name) {}

  // The first call inserts the element, whose place among its siblings is thus settled here and
  // not in the constructor.
  void Set(XML::Name attribute, StringRef text) {
    if (!m_node) m_node = &m_tree.Insert(m_parent, m_name);
    m_tree.Set(*m_node, XML::Attribute<StringRef>{attribute, XML::Form::plain}, text);
  }
  bool IsThere() const { return m_node; }

private:
  XML::Tree& m_tree;
  const Node& m_parent;
  const XML::Name m_name;
  const Node* m_node = nullptr;
};

struct Named {
  uint16_t option;
  XML::Name attribute;
  Names names;
};

// The second colour may be the first one, made darker or lighter.
std::string GetSecondColour(uint32_t colour) {
  // 0x108001F0 has the mark 0x10 on top and 0xF0 at the bottom, change 1 and amount 0x80: "fill
  // darken(128)".
  const bool is_of_fill = (colour >> 24 & 0x10) && (colour & 0xFF) == 0xF0;
  if (!is_of_fill) return GetVmlColour(colour);
  const uint32_t change = colour >> 8 & 0xFF;
  // Other changes have no text here; the empty one makes PutVmlFill leave the attribute out.
  if (change != 1 && change != 2) return {};
  return (change == 1 ? "fill darken(" : "fill lighten(") + std::to_string(colour >> 16 & 0xFF) + ")";
}

std::string GetStops(Bytes data) {
  const OptionArray stops(data);
  std::string text;
  // An element needs 8 bytes, the colour and then its position in 65536ths: 0x0000FF at 32768
  // becomes "32768f #ff0000". Arrays of smaller elements give no stops.
  for (size_t i = 0; i < stops.count && stops.element_size >= 8; ++i) {
    const ByteFields stop(stops[i]);
    text += (i > 0 ? ";" : "") + std::to_string(stop.Get<int32_t>(4)) + "f " + GetVmlColour(stop.Get<uint32_t>(0));
  }
  return text;
}

std::string GetOffset(const ShapeOptions& options, uint16_t across, uint16_t down) {
  // One of the two is enough; the missing one counts as 0.
  if (!options.Has(across) && !options.Has(down)) return {};
  return GetPoints(options.Get(across, 0)) + "," + GetPoints(options.Get(down, 0));
}

}  // namespace

std::string GetVmlColour(uint32_t colour) {
  // Seven characters and the closing zero. The lowest byte is red, the top one is dropped.
  char text[8];
  std::snprintf(text, sizeof text, "#%02x%02x%02x", colour & 0xFF, colour >> 8 & 0xFF, colour >> 16 & 0xFF);
  return text;
}

void PutVmlFill(XML::Tree& tree, const Node& shape, const ShapeOptions& options, const LinkVmlPicture& link) {
  const uint32_t kind = options.Get(384, 0);
  // A solid fill needs the element only for its opacity.
  if (kind == 0 && !options.Has(386)) return;
  using v::Fill;
  LazyNode fill(tree, shape, v::el::fill);
  fill.Set(Fill::type.name, Choose(kFills, kind));
  if (const auto colour = options.Get(387))
    if (const std::string text = GetSecondColour(*colour); !text.empty()) fill.Set(Fill::color2.name, text);
  if (const auto opacity = options.Get(386)) fill.Set(Fill::opacity.name, std::to_string(*opacity) + "f");
  // Signed degrees with 16 bits of fraction: 0xFFD30000 is -45.
  if (const auto angle = options.Get(395))
    fill.Set(Fill::angle.name, FormatDouble(static_cast<int32_t>(*angle) / kFixedPoint, 2));
  if (const auto focus = options.Get(396))
    fill.Set(Fill::focus.name, std::to_string(static_cast<int32_t>(*focus)) + "%");
  if (const std::string stops = GetStops(options.GetData(407)); !stops.empty()) fill.Set(Fill::colors.name, stops);
  // The method is in the four highest bits: 0x40000000 gives 4, "linear sigma".
  if (const auto method = options.Get(412)) fill.Set(Fill::method.name, Choose(kMethods, *method >> 28));
  if (const auto picture = options.Get(390))
    if (const std::string id = link(*picture); !id.empty()) fill.Set(Fill::r_id.name, id);
}

void PutVmlStroke(XML::Tree& tree, const Node& shape, const ShapeOptions& options) {
  using v::Stroke;
  constexpr Named kRows[] = {{461, Stroke::linestyle.name, kLines},
                             {462, Stroke::dashstyle.name, kDashes},
                             {464, Stroke::startarrow.name, kArrows},
                             {465, Stroke::endarrow.name, kArrows},
                             {466, Stroke::startarrowwidth.name, kWidths},
                             {467, Stroke::startarrowlength.name, kLengths},
                             {468, Stroke::endarrowwidth.name, kWidths},
                             {469, Stroke::endarrowlength.name, kLengths},
                             {471, Stroke::endcap.name, kCaps}};
  LazyNode stroke(tree, shape, v::el::stroke);
  // With none of these options set the shape gets no stroke element.
  for (const Named& row : kRows)
    if (const auto code = options.Get(row.option)) stroke.Set(row.attribute, Choose(row.names, *code));
}

void PutVmlShadow(XML::Tree& tree, const Node& shape, const ShapeOptions& options) {
  using v::Shadow;
  if (!options.GetFlag(574, false)) return;
  LazyNode shadow(tree, shape, v::el::shadow);
  shadow.Set(Shadow::on.name, "t");
  if (const auto type = options.Get(512)) shadow.Set(Shadow::type.name, Choose(kShadows, *type));
  if (const auto colour = options.Get(513)) shadow.Set(Shadow::color.name, GetVmlColour(*colour));
  if (const std::string offset = GetOffset(options, 517, 518); !offset.empty()) shadow.Set(Shadow::offset.name, offset);
  if (const std::string offset = GetOffset(options, 519, 520); !offset.empty())
    shadow.Set(Shadow::offset2.name, offset);
  const auto get_share = [&](uint16_t id) {
    return FormatDouble(static_cast<int32_t>(options.Get(id, 0)) / kFixedPoint, 4);
  };
  if (options.Get(528, 0) && options.Get(529, 0))
    shadow.Set(Shadow::origin.name, get_share(528) + "," + get_share(529));
}

void PutVmlDepth(XML::Tree& tree, const Node& shape, const ShapeOptions& options) {
  using XML::o::Extrusion;
  LazyNode depth(tree, shape, XML::o::el::extrusion);
  if (const auto length = options.Get(645)) depth.Set(Extrusion::backdepth.name, GetPoints(*length));
  if (const auto angle = options.Get(720))
    depth.Set(Extrusion::skewangle.name, FormatDouble(static_cast<int32_t>(*angle) / kFixedPoint, 2));
  // Only a length or an angle makes a shape deep; setting "on" before this check would insert the
  // element for every shape.
  if (!depth.IsThere()) return;
  depth.Set(Extrusion::on.name, "t");
  // One of the three suffices, the others count as 0: 0x00640000 in 715 alone gives "100,0,0".
  if (!options.Has(715) && !options.Has(716) && !options.Has(717)) return;
  std::string viewpoint;
  for (const uint16_t id : {715, 716, 717})
    viewpoint += (id > 715 ? "," : "") + std::to_string(static_cast<int32_t>(options.Get(id, 0)) >> 16);
  depth.Set(Extrusion::viewpoint.name, viewpoint);
}

}  // namespace qox::Legacy
