#include "legacy/drawing/VmlShape.h"

#include <cstdio>

#include "base/text/NumberFormat.h"
#include "io/schema/office/v.h"
#include "io/schema/office/w.h"
#include "io/schema/office/w10.h"
#include "legacy/drawing/ShapePath.h"
#include "legacy/shapes/ShapeTypes.h"

namespace qox::Legacy {

namespace {

namespace v = XML::v;
using XML::Node;

constexpr double kUnitsOfPoint = 12700, kFixedPoint = 65536;
constexpr int kBehindText = 100000;  // how far shapes lie below those on the text

std::string Points(double points) { return FormatDouble(points, 2) + "pt"; }

std::string GetColourText(uint32_t colour) {
  char text[8];
  std::snprintf(text, sizeof text, "#%02x%02x%02x", colour & 0xFF, colour >> 8 & 0xFF, colour >> 16 & 0xFF);
  return text;
}

StringRef Choose(std::initializer_list<StringRef> names, size_t code) {
  return code < names.size() ? names.begin()[code] : *names.begin();
}

StringRef GetDash(size_t code) {
  return Choose({"solid", "shortdash", "shortdot", "shortdashdot", "shortdashdotdot", "dot", "dash", "longdash",
                 "dashdot", "longdashdot", "longdashdotdot"},
                code);
}
StringRef GetArrow(size_t code) { return Choose({"none", "block", "classic", "diamond", "oval", "open"}, code); }

void PutLook(XML::Tree& tree, const Node& shape, const ShapeOptions& options, const LinkVmlPicture& link) {
  const bool is_picture = options.Has(260);
  const bool is_filled = options.GetFlag(443, !is_picture), is_stroked = options.GetFlag(508, !is_picture);
  SetVmlFlag(tree, shape, v::Shape::filled, is_filled);
  SetVmlFlag(tree, shape, v::Shape::stroked, is_stroked);
  if (const auto colour = options.Get(385)) tree.Set(shape, v::Shape::fillcolor, GetColourText(*colour));
  if (const auto colour = options.Get(448)) tree.Set(shape, v::Shape::strokecolor, GetColourText(*colour));
  if (const auto width = options.Get(459)) tree.Set(shape, v::Shape::strokeweight, Points(*width / kUnitsOfPoint));
  const auto set = [&tree](const Node& node, XML::Name attribute, const std::string& text) {
    tree.Set(node, XML::Attribute<StringRef>{attribute, XML::Form::plain}, text);
  };
  const uint32_t kind = options.Get(384, 0);
  if (is_filled && (kind != 0 || options.Has(386))) {
    const Node& fill = tree.Insert(shape, v::el::fill);
    set(fill, v::Fill::type.name,
        Choose({"solid", "tile", "pattern", "frame", "gradient", "gradientRadial", "gradientRadial", "gradient"}, kind)
            .ToStdString());
    if (const auto colour = options.Get(387)) set(fill, v::Fill::color2.name, GetColourText(*colour));
    if (const auto opacity = options.Get(386)) set(fill, v::Fill::opacity.name, std::to_string(*opacity) + "f");
    if (const auto angle = options.Get(395))
      set(fill, v::Fill::angle.name, FormatDouble(static_cast<int32_t>(*angle) / kFixedPoint, 2));
    if (const auto focus = options.Get(396))
      set(fill, v::Fill::focus.name, std::to_string(static_cast<int32_t>(*focus)) + "%");
    if (const auto picture = options.Get(390))
      if (const std::string id = link(*picture); !id.empty()) set(fill, v::Fill::r_id.name, id);
  }
  if (!is_stroked) return;
  const Node& stroke = tree.Insert(shape, v::el::stroke);
  if (const auto dash = options.Get(462)) set(stroke, v::Stroke::dashstyle.name, GetDash(*dash).ToStdString());
  if (const auto arrow = options.Get(464)) set(stroke, v::Stroke::startarrow.name, GetArrow(*arrow).ToStdString());
  if (const auto arrow = options.Get(465)) set(stroke, v::Stroke::endarrow.name, GetArrow(*arrow).ToStdString());
}

void PutWordArt(XML::Tree& tree, const Node& shape, const ShapeOptions& options) {
  const std::string text = options.GetText(192);
  if (text.empty()) return;
  const Node& node = tree.Insert(shape, v::el::textpath);
  std::string style;
  if (const std::string font = options.GetText(197); !font.empty()) style += "font-family:\"" + font + "\";";
  if (options.GetFlag(250, false)) style += "font-weight:bold;";
  if (options.GetFlag(251, false)) style += "font-style:italic;";
  SetVmlFlag(tree, node, v::TextPath::on, true);
  SetVmlFlag(tree, node, v::TextPath::fitshape, true);
  tree.Set(node, v::TextPath::string, text);
  if (!style.empty()) tree.Set(node, v::TextPath::style, style);
}

}  // namespace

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

std::string GetVmlPlace(const ShapeOptions& options, uint32_t horizontal, uint32_t vertical, bool is_behind, int order) {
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
  return style + "z-index:" + std::to_string(options.GetFlag(954, is_behind) ? order - kBehindText : order);
}

const Node& PutVmlShape(XML::Tree& tree, const Node& parent, uint16_t code, const ShapeOptions& options,
                        const LinkVmlPicture& link) {
  const std::string path = GetOwnPath(options);
  const bool has_type = path.empty() && AddShapeType(tree, parent, code);
  const Node& node = tree.Insert(parent, v::el::shape);
  if (has_type) tree.Set(node, v::Shape::type, "#" + GetShapeTypeId(code));
  if (!path.empty()) {
    const auto edge = [&options](uint16_t id, int other) { return static_cast<int32_t>(options.Get(id, other)); };
    const int left = edge(320, 0), top = edge(321, 0);
    tree.Set(node, v::Shape::path, path);
    tree.Set(node, v::Shape::coordorigin, std::to_string(left) + "," + std::to_string(top));
    tree.Set(node, v::Shape::coordsize,
             std::to_string(edge(322, 21600) - left) + "," + std::to_string(edge(323, 21600) - top));
  }
  std::string adjust;
  for (uint16_t id = 327; id < 335; ++id)
    adjust += (id > 327 ? "," : "") + (options.Has(id) ? std::to_string(static_cast<int32_t>(options.Get(id, 0))) : "");
  if (adjust.size() > 7) tree.Set(node, v::Shape::adj, adjust);
  PutLook(tree, node, options, link);
  PutWordArt(tree, node, options);
  const std::string picture = options.Has(260) ? link(options.Get(260, 0)) : std::string();
  if (picture.empty()) return node;
  const Node& image = tree.Insert(node, v::el::imagedata);
  tree.Set(image, v::ImageData::r_id, picture);
  constexpr std::pair<uint16_t, XML::Attribute<StringRef>> kCrops[] = {{256, v::ImageData::croptop},
                                                                       {257, v::ImageData::cropbottom},
                                                                       {258, v::ImageData::cropleft},
                                                                       {259, v::ImageData::cropright}};
  for (const auto& [option, attribute] : kCrops)
    if (const auto crop = static_cast<int32_t>(options.Get(option, 0)))
      tree.Set(image, attribute, std::to_string(crop) + "f");
  return node;
}

const Node& PutVmlTextBox(XML::Tree& tree, const Node& shape, const ShapeOptions& options) {
  const Node& box = tree.Insert(shape, v::el::textbox);
  std::string inset;
  for (const uint16_t id : {129, 130, 131, 132}) {
    if (id > 129) inset += ",";
    if (const auto margin = options.Get(id)) inset += Points(static_cast<int32_t>(*margin) / kUnitsOfPoint);
  }
  if (inset.size() > 3) tree.Set(box, v::Textbox::inset, inset);
  constexpr StringRef kFlows[] = {"horizontal", "vertical-ideographic",   "vertical",
                                  "vertical",   "horizontal-ideographic", "vertical"};
  if (const uint32_t flow = options.Get(136, 0); flow > 0 && flow < std::size(kFlows))
    tree.Set(box, v::Textbox::style, "layout-flow:" + kFlows[flow].ToStdString());
  return tree.Insert(box, XML::w::el::txbxContent);
}

void PutVmlWrap(XML::Tree& tree, const Node& shape, VmlWrap wrap) {
  constexpr StringRef kNames[] = {"topAndBottom", "square", "none", "tight", "through"};
  if (wrap != VmlWrap::none)
    tree.Set(tree.Insert(shape, XML::w10::el::wrap),
             XML::Attribute<StringRef>{XML::w10::Wrap::type.name, XML::Form::plain}, kNames[static_cast<size_t>(wrap)]);
}

}  // namespace qox::Legacy
