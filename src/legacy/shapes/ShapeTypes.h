// The outlines that shapes of old office files are known by, as VML. The table is resources/presets/old-shapes.txt.
#pragma once

#include <optional>
#include <string>

#include "io/schema/Tree.h"

namespace qox::Legacy {

// Codes that converters treat in their own ways
enum ShapeCode : uint16_t {
  e_shape_custom = 0,  // has an outline of its own
  e_shape_rectangle = 1,
  e_shape_round_rectangle = 2,
  e_shape_ellipse = 3,
  e_shape_line = 20,
  e_shape_picture_frame = 75,
  e_shape_host_control = 201,
  e_shape_text_box = 202,
};

struct ShapeType {
  uint16_t code = 0;
  StringRef adjust_values, text_boxes, path, formulas;  // formulas are divided by ";"
  bool IsWordArt() const noexcept { return (code >= 24 && code <= 31) || (code >= 136 && code <= 175); }
};

const ShapeType* FindShapeType(uint16_t code);  // null: there is none
std::string GetShapeTypeId(uint16_t code);      // "_x0000_t75", which shapes refer to

// VML writes flags as letters, which the schema of today's documents wants, too.
inline void SetVmlFlag(XML::Tree& tree, const XML::Node& node, XML::Attribute<bool> attribute, bool value) {
  tree.Set(node, XML::Attribute<StringRef>{attribute.name, XML::Form::plain}, value ? "t" : "f");
}

// Puts the v:shapetype into the parent; null when there is none of this code.
const XML::Node* AddShapeType(XML::Tree& tree, const XML::Node& parent, uint16_t code);

}  // namespace qox::Legacy
