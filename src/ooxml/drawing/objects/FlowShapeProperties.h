// What a:spPr and its kin say of an object, and a style that speaks where they are silent.
#pragma once

#include "ooxml/drawing/objects/FlowScene3D.h"
#include "ooxml/drawing/paint/FlowOutline.h"

namespace qox::OOXML {

struct EmuPair {
  XML::Emu x = 0, y = 0;
};

struct FlowTransformation {
  std::optional<EmuPair> offset, size;              // as the group around counts
  std::optional<EmuPair> child_offset, child_size;  // of a group: what its own members count
  int32_t rotation = 0;                             // 1/60000 degree, clockwise
  bool flips_across = false, flips_down = false;

  double GetDegrees() const { return rotation / 60000.0; }
  double FindAngleInside(double seen) const;  // degrees, of what is seen at this angle when the shape is turned
  bool IsOnItsSide() const;                   // turned so far that width and height have changed places
};

FlowTransformation ReadTransformation(const XML::Node& transform);  // a:xfrm and its kin

struct FlowShapeProperties {
  FlowTransformation transformation;
  const XML::Node* geometry = nullptr;  // a:prstGeom, a:custGeom, or v:shapetype of old files
  std::optional<FlowOutline> outline;
  std::optional<FlowFillProperties> fill;
  FlowCamera camera;
  FlowShape3D solid;
};
FlowShapeProperties ReadShapeProperties(const XML::Node& properties, const opc::Part* part);

// Names an entry of the lists of the theme: see FlowFormatScheme.
struct FlowStyleReference {
  uint32_t index = 0;
  std::optional<FlowSolidFill> color;  // that phClr is there
};
struct FlowShapeStyle {
  std::optional<FlowStyleReference> line, fill;
  std::optional<FlowSolidFill> text;
  bool has_heading_font = false;  // else the text has the theme's font for all other text
};
FlowShapeStyle ReadShapeStyle(const XML::Node& style);

}  // namespace qox::OOXML
