// Outlines stay in the language of old shapes, as those of new ones differ: their adjust values mean something else.
// Only what is the same in both becomes a preset.
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/v.h"
#include "legacy/drawing/DrawingLook.h"
#include "legacy/drawing/ShapePath.h"
#include "legacy/shapes/ShapeTypes.h"

namespace qox::Legacy {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using XML::Node;

// Ten values, under the identifiers 327 to 336.
constexpr uint16_t kFirstAdjustment = 327, kMostAdjustments = 10;

struct Preset {
  uint16_t code;
  XML::Token name;
  uint16_t adjustments = 0;  // of the same meaning
};
// The rectangle must stay first: WriteOutline takes kPresets[0] when it has nothing better. The
// number behind a name says how many adjust values are carried over, from the first on; without
// one, none are.
constexpr Preset kPresets[] = {{e_shape_rectangle, tok::rect},    {e_shape_round_rectangle, tok::roundRect, 1},
                               {e_shape_ellipse, tok::ellipse},   {e_shape_line, tok::line},
                               {32, tok::straightConnector1},     {33, tok::bentConnector2},
                               {34, tok::bentConnector3, 1},      {35, tok::bentConnector4, 2},
                               {36, tok::bentConnector5, 3},      {37, tok::curvedConnector2},
                               {38, tok::curvedConnector3, 1},    {39, tok::curvedConnector4, 2},
                               {40, tok::curvedConnector5, 3},    {e_shape_picture_frame, tok::rect},
                               {e_shape_host_control, tok::rect}, {e_shape_text_box, tok::rect}};

std::optional<int32_t> GetAdjustment(const ShapeOptions& options, uint16_t number) {
  const auto value = options.Get(kFirstAdjustment + number);
  // Signed, as adjust values may be negative. No value is kept apart from 0, since callers then
  // fall back on a default.
  return value ? std::optional(static_cast<int32_t>(*value)) : std::nullopt;
}

void WritePreset(XML::Tree& tree, const Node& properties, const Preset& preset, const ShapeOptions& options) {
  // Old values are parts of 21600, new ones parts of 100000: 5400 becomes 25000, and 3600 becomes
  // 16666, cut off. Already 21600 * 100000 is too much for 32 bits, hence int64_t.
  constexpr int64_t kOldWhole = 21600, kWhole = 100000;
  const Node& outline = tree.Insert(properties, a::el::prstGeom);
  tree.Set(outline, a::PresetGeometry2D::prst, preset.name);
  const Node& list = tree.Insert(outline, a::el::avLst);
  for (uint16_t i = 0; i < preset.adjustments; ++i) {
    const auto value = GetAdjustment(options, i);
    // Without a guide the preset's own default holds.
    if (!value) continue;
    const Node& guide = tree.Insert(list, a::el::gd);
    // Guides are found by name: the round rectangle has a single "adj", the connectors count
    // "adj1", "adj2" and so on.
    tree.Set(guide, a::GeomGuide::name,
             preset.code == e_shape_round_rectangle ? std::string("adj") : "adj" + std::to_string(i + 1));
    tree.Set(guide, a::GeomGuide::fmla, "val " + std::to_string(*value * kWhole / kOldWhole));
  }
}

// What the shape says nothing of has the value of its type.
void SetAdjustments(XML::Tree& tree, const Node& outline, StringRef usual, const ShapeOptions& options) {
  const std::vector<StringRef> values = usual.Split(',');
  std::string text;
  // Ten values each time, the shape's own before the type's before 0. With "5400,,10800" as usual
  // ones and 7 as the shape's second, the text is "5400,7,10800,0,0,0,0,0,0,0".
  for (uint16_t i = 0; i < kMostAdjustments; ++i) {
    const auto own = GetAdjustment(options, i);
    text += (i > 0 ? "," : "") + (own                                       ? std::to_string(*own)
                                  : i < values.size() && !values[i].empty() ? values[i].ToStdString()
                                                                            : "0");
  }
  tree.Set(outline, XML::v::Shapetype::adj, text);
}

}  // namespace

// Shapes with a type of their own may have a path besides, which some programs write wrongly.
void WriteOutline(XML::Tree& tree, const Node& properties, uint16_t shape_code, const ShapeOptions& options) {
  // The order decides: a preset wins over a type, and a type over a path of the shape's own.
  for (const Preset& preset : kPresets)
    if (preset.code == shape_code) return WritePreset(tree, properties, preset, options);
  const ShapeType* type = FindShapeType(shape_code);
  // The result of AddShapeType is dereferenced, which rests on the type having been found first.
  if (type && !type->IsWordArt())
    return SetAdjustments(tree, *AddShapeType(tree, properties, shape_code), type->adjust_values, options);
  const std::string path = GetOwnPath(options);
  // A type that comes this far is word art. It gets a plain rectangle even if it has a path, and
  // so does an unknown code without a path.
  if (type || path.empty()) return WritePreset(tree, properties, kPresets[0], options);
  const Node& outline = tree.Insert(properties, XML::v::el::shapetype);
  tree.Set(outline, XML::v::Shapetype::path, path);
  // The path is in the shape's own coordinates and may name formulas, so it can't be read without
  // these. No type stands behind it, hence no usual adjust values: missing ones become 0.
  PutOwnGeometry(tree, outline, options);
  SetAdjustments(tree, outline, {}, options);
}

}  // namespace qox::Legacy
