/*
 * Builds a v:shape from the options of an old drawing, and the texts and elements that go with it:
 * style, place, text box and wrapping. PutVmlShape first settles the outline, by a path of the
 * shape's own or by a type, then adds adjustments, paint, WordArt and the picture. The style is
 * left to the caller, who gets its parts from GetVmlStyle and GetVmlPlace. PutVmlTextBox and
 * PutVmlWrap add children to a shape that is already in the tree.
 */
#include "legacy/drawing/VmlShape.h"

#include "base/text/NumberFormat.h"
#include "io/schema/office/v.h"
#include "io/schema/office/w.h"
#include "io/schema/office/w10.h"
#include "legacy/drawing/ShapePath.h"
#include "legacy/drawing/VmlPaint.h"
#include "legacy/parts/WordNodes.h"
#include "legacy/shapes/ShapeTypes.h"

namespace qox::Legacy {

namespace {

namespace v = XML::v;
using XML::Node;

constexpr double kUnitsOfPoint = 12700, kFixedPoint = 65536;
// Orders have to stay below this, or a shape behind the text would get a z-index that isn't
// negative.
constexpr int kBehindText = 100000;  // how far shapes lie below those on the text

std::string Points(double points) { return FormatDouble(points, 2) + "pt"; }

StringRef Choose(std::initializer_list<StringRef> names, size_t code) {
  return code < names.size() ? names.begin()[code] : *names.begin();
}

void PutLook(XML::Tree& tree, const Node& shape, const ShapeOptions& options, const LinkVmlPicture& link) {
  const bool is_picture = options.Has(260);
  // Two flags have a say and either can turn the fill off. If both are absent, a shape is filled
  // and a picture (option 260) is not; the line goes by the same rule.
  const bool is_filled = options.GetFlag(443, !is_picture) && options.GetFlag(383, true);
  const bool is_stroked = options.GetFlag(508, !is_picture) && options.GetFlag(380, true);
  SetVmlFlag(tree, shape, v::Shape::filled, is_filled);
  SetVmlFlag(tree, shape, v::Shape::stroked, is_stroked);
  // Colours and width are written whatever the flags say; the elements for fill and stroke are
  // not.
  if (const auto colour = options.Get(385)) tree.Set(shape, v::Shape::fillcolor, GetVmlColour(*colour));
  if (const auto colour = options.Get(448)) tree.Set(shape, v::Shape::strokecolor, GetVmlColour(*colour));
  if (const auto width = options.Get(459)) tree.Set(shape, v::Shape::strokeweight, Points(*width / kUnitsOfPoint));
  if (is_filled) PutVmlFill(tree, shape, options, link);
  if (is_stroked) PutVmlStroke(tree, shape, options);
  PutVmlShadow(tree, shape, options);
  PutVmlDepth(tree, shape, options);
}

void PutWordArt(XML::Tree& tree, const Node& shape, const ShapeOptions& options) {
  const std::string text = options.GetText(192);
  if (text.empty()) return;
  const Node& node = tree.Insert(shape, v::el::textpath);
  std::string style;
  // The quotes keep a font name with spaces in one piece.
  if (const std::string font = options.GetText(197); !font.empty()) style += "font-family:\"" + font + "\";";
  if (options.GetFlag(250, false)) style += "font-weight:bold;";
  if (options.GetFlag(251, false)) style += "font-style:italic;";
  if (options.GetFlag(e_option_vertical_text, false)) style += "v-rotate-letters:t;";
  if (options.GetFlag(243, false)) style += "v-text-kern:t;";
  SetVmlFlag(tree, node, v::TextPath::on, true);
  SetVmlFlag(tree, node, v::TextPath::fitshape, true);
  if (options.GetFlag(246, false)) SetVmlFlag(tree, node, v::TextPath::trim, true);
  tree.Set(node, v::TextPath::string, text);
  if (!style.empty()) tree.Set(node, v::TextPath::style, style);
}

// Sizes and places in thousandths of the page or of what the last two options name
void AddShares(const ShapeOptions& options, std::string& style) {
  constexpr std::pair<uint16_t, const char*> kShares[] = {{1984, "mso-width-percent:"},
                                                          {1985, "mso-height-percent:"},
                                                          {1986, "mso-left-percent:"},
                                                          {1987, "mso-top-percent:"}};
  constexpr StringRef
      kWide[] = {"page", "margin", "left-margin-area", "right-margin-area", "inner-margin-area", "outer-margin-area"},
      kHigh[] = {"page", "margin", "top-margin-area", "bottom-margin-area", "inner-margin-area", "outer-margin-area"};
  // 500 is half of what it relates to. 0 and negative shares are left out.
  for (const auto& [option, name] : kShares)
    if (const auto share = static_cast<int32_t>(options.Get(option, 0)); share > 0)
      style += name + std::to_string(share) + ";";
  // The numbers begin with the margins, the page is usual.
  const auto choose = [&options](std::span<const StringRef> names, uint16_t option) {
    // The lists have the page at 0 and the margin at 1, the codes the other way round: 0 takes
    // names[1], "margin", and 1 takes names[0], "page". From 2 on they agree, and codes past the
    // end give the page.
    const uint32_t code = options.Get(option, 1);
    return names[code == 0 ? 1 : code == 1 || code >= names.size() ? 0 : code].ToStdString();
  };
  if (options.Has(1988)) style += "mso-width-relative:" + choose(kWide, 1988) + ";";
  if (options.Has(1989)) style += "mso-height-relative:" + choose(kHigh, 1989) + ";";
}

}  // namespace

// PutVmlTextBox names the next box by this text, so a shape has to carry the same one as its id to
// be found.
std::string GetVmlId(uint32_t shape) { return "_x0000_s" + std::to_string(shape); }

std::string GetVmlStyle(const ShapeOptions& options, bool is_mirrored, bool is_upside_down) {
  std::string style;
  if (is_mirrored || is_upside_down)
    style += is_mirrored && is_upside_down ? "flip:x y;" : is_mirrored ? "flip:x;" : "flip:y;";
  if (const auto angle = options.Get(4))
    style += "rotation:" + FormatDouble(static_cast<int32_t>(*angle) / kFixedPoint, 4) + ";";
  if (const auto place = options.Get(135))
    style += "v-text-anchor:" +
             Choose({"top", "middle", "bottom", "top-center", "middle-center", "bottom-center"}, *place).ToStdString() +
             ";";
  return style;
}

// The arguments for the relative places and for lying behind count only where options 912, 914 and
// 954 are absent: without option 912 a horizontal of 2 gives "text".
std::string GetVmlPlace(const ShapeOptions& options, uint32_t horizontal, uint32_t vertical, bool is_behind,
                        int order) {
  std::string style;
  const auto add = [&style](const char* name, StringRef value) { style += name + value.ToStdString() + ";"; };
  add("mso-position-horizontal:",
      Choose({"absolute", "left", "center", "right", "inside", "outside"}, options.Get(911, 0)));
  add("mso-position-horizontal-relative:", Choose({"margin", "page", "text", "char"}, options.Get(912, horizontal)));
  add("mso-position-vertical:",
      Choose({"absolute", "top", "center", "bottom", "inside", "outside"}, options.Get(913, 0)));
  add("mso-position-vertical-relative:", Choose({"margin", "page", "text", "line"}, options.Get(914, vertical)));
  constexpr std::pair<uint16_t, const char*> kDistances[] = {{900, "mso-wrap-distance-left:"},
                                                             {901, "mso-wrap-distance-top:"},
                                                             {902, "mso-wrap-distance-right:"},
                                                             {903, "mso-wrap-distance-bottom:"}};
  for (const auto& [option, name] : kDistances)
    if (const auto distance = options.Get(option))
      style += name + Points(static_cast<int32_t>(*distance) / kUnitsOfPoint) + ";";
  AddShares(options, style);
  // Order 1 behind the text becomes -99999. No semicolon ends the result, so whatever is put after
  // it must bring one.
  return style + "z-index:" + std::to_string(options.GetFlag(954, is_behind) ? order - kBehindText : order);
}

const Node& PutVmlShape(XML::Tree& tree, const Node& parent, uint16_t code, const ShapeOptions& options,
                        const LinkVmlPicture& link) {
  const std::string path = GetOwnPath(options);
  // A type is asked for only if the shape has no path of its own, and before the shape is
  // inserted, so that what this adds to the parent stands in front. If it fails, the shape gets no
  // reference to a type.
  const bool has_type = path.empty() && AddShapeType(tree, parent, code);
  const Node& node = tree.Insert(parent, v::el::shape);
  if (has_type) tree.Set(node, v::Shape::type, "#" + GetShapeTypeId(code));
  if (!path.empty()) {
    tree.Set(node, v::Shape::path, path);
    PutOwnGeometry(tree, node, options);
  }
  // The eight adjustments are told apart by their position, so absent ones keep their comma.
  // Option 328 alone, with 5400, gives ",5400,,,,,,"; a text of seven characters is just the
  // commas and isn't written.
  std::string adjust;
  for (uint16_t id = 327; id < 335; ++id)
    adjust += (id > 327 ? "," : "") + (options.Has(id) ? std::to_string(static_cast<int32_t>(options.Get(id, 0))) : "");
  if (adjust.size() > 7) tree.Set(node, v::Shape::adj, adjust);
  if (const std::string corners = GetWrapCorners(options); !corners.empty())
    tree.Set(node, v::Shape::wrapcoords, corners);
  PutLook(tree, node, options, link);
  PutWordArt(tree, node, options);
  // The link may be empty for this number; the shape then stays without an imagedata element.
  const std::string picture = options.Has(260) ? link(options.Get(260, 0)) : std::string();
  if (picture.empty()) return node;
  const Node& image = tree.Insert(node, v::el::imagedata);
  tree.Set(image, v::ImageData::r_id, picture);
  constexpr std::pair<uint16_t, XML::Attribute<StringRef>> kCrops[] = {{256, v::ImageData::croptop},
                                                                       {257, v::ImageData::cropbottom},
                                                                       {258, v::ImageData::cropleft},
                                                                       {259, v::ImageData::cropright}};
  // Crops are in 65536ths of the picture: 16384 cuts off a quarter. 0 cuts nothing and isn't
  // written.
  for (const auto& [option, attribute] : kCrops)
    if (const auto crop = static_cast<int32_t>(options.Get(option, 0)))
      tree.Set(image, attribute, std::to_string(crop) + "f");
  if (const auto contrast = options.Get(264))
    tree.Set(image, v::ImageData::gain, std::to_string(static_cast<int32_t>(*contrast)) + "f");
  if (const auto brightness = options.Get(265))
    tree.Set(image, v::ImageData::blacklevel, std::to_string(static_cast<int32_t>(*brightness)) + "f");
  return node;
}

std::string GetWrapCorners(const ShapeOptions& options) {
  std::string text;
  // x and y take turns: (0, 0) and (21600, 0) become "0 0 21600 0".
  for (const Point& corner : ReadPoints(options.GetData(899)))
    text += (text.empty() ? "" : " ") + FormatDouble(corner.x, 0) + " " + FormatDouble(corner.y, 0);
  return text;
}

const Node& PutVmlTextBox(XML::Tree& tree, const Node& shape, const ShapeOptions& options) {
  const Node& box = tree.Insert(shape, v::el::textbox);
  std::string inset;
  // As with the adjustments, commas hold the places of absent margins, and three characters are
  // commas alone. 45720 units are 3.6 points.
  for (const uint16_t id : {129, 130, 131, 132}) {
    if (id > 129) inset += ",";
    if (const auto margin = options.Get(id)) inset += Points(static_cast<int32_t>(*margin) / kUnitsOfPoint);
  }
  if (inset.size() > 3) tree.Set(box, v::Textbox::inset, inset);
  // Several codes share a name. 0 is horizontal anyway and isn't written, nor are codes past the
  // end.
  constexpr StringRef kFlows[] = {"horizontal", "vertical-ideographic",   "vertical",
                                  "vertical",   "horizontal-ideographic", "vertical"};
  std::string style;
  if (const uint32_t flow = options.Get(136, 0); flow > 0 && flow < std::size(kFlows))
    style += "layout-flow:" + kFlows[flow].ToStdString() + ";";
  if (options.GetFlag(190, false)) style += "mso-fit-shape-to-text:t;";
  if (const uint32_t next = options.Get(138, 0)) style += "mso-next-textbox:#" + GetVmlId(next) + ";";
  if (!style.empty()) tree.Set(box, v::Textbox::style, style);
  // The caller gets the element that takes the paragraphs, not the text box around it.
  return tree.Insert(box, XML::w::el::txbxContent);
}

void PutVmlWrap(XML::Tree& tree, const Node& shape, VmlWrap wrap, uint32_t side) {
  using XML::w10::Wrap;
  // In the order of VmlWrap, whose values are the positions. "none" isn't written, but without it
  // the names behind it would move up.
  constexpr StringRef kNames[] = {"topAndBottom", "square", "none", "tight", "through"};
  constexpr StringRef kSides[] = {"both", "left", "right", "largest"};
  if (wrap == VmlWrap::none) return;
  const Node& node = tree.Insert(shape, XML::w10::el::wrap);
  SetText(tree, node, Wrap::type.name, kNames[static_cast<size_t>(wrap)]);
  // 0, both sides, needs no attribute; numbers above 3 are passed over.
  if (side > 0 && side < std::size(kSides)) SetText(tree, node, Wrap::side.name, kSides[side]);
}

}  // namespace qox::Legacy
