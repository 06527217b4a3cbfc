// What fills a shape, a line or letters, as a file states it.
#pragma once

#include <variant>

#include "io/opc/OfficePackage.h"
#include "layout/drawing/Picture.h"
#include "ooxml/drawing/paint/FlowSolidFill.h"

namespace qox::OOXML {

struct FlowNoFill {};
struct FlowGroupFill {};  // that of the group around

struct FlowGradientStop {
  double position = 0;  // from 0 to 1
  FlowSolidFill color;
};
struct FlowGradientFillProperties {
  std::vector<FlowGradientStop> stops = {};  // from the first to the last
  double angle = 90;                         // of a linear one: degrees, clockwise from the right
  bool is_radial = false;
  bool turns_with_shape = true;
};

struct FlowPatternFillProperties {
  FlowSolidFill foreground, background;
  XML::Token preset{};
};

struct FlowTile {
  XML::Emu left = 0, top = 0;   // that the tiles are moved by
  double across = 1, down = 1;  // the size of one, as parts of the picture's own
  XML::Token alignment{}, flip{};
};
struct FlowPictureEffects {  // in the order in which they work
  std::optional<std::pair<FlowSolidFill, FlowSolidFill>> color_change, duotone;
  std::optional<double> brightness, contrast;
  std::optional<double> threshold;  // for black and white
  bool is_gray = false;
};
struct FlowBlipFillProperties {
  const opc::Part* part = nullptr;  // whose relationships have the id
  StringRef embed = {};
  std::shared_ptr<const Layout::ImageSource> replacement = nullptr;  // of that picture, by the data of the document
  Layout::Sides<double> source = {};                                 // parts of the picture that aren't shown
  Layout::Sides<double> target = {};  // parts of the shape that stay free; negative: the picture reaches beyond it
  std::optional<FlowTile> tile = {};
  bool turns_with_shape = true;
  double opacity = 1;
  FlowPictureEffects effects = {};
};

using FlowFillProperties = std::variant<FlowNoFill, FlowGroupFill, FlowSolidFill, FlowGradientFillProperties,
                                        FlowPatternFillProperties, FlowBlipFillProperties>;

// Elements lie in this part.
std::optional<FlowFillProperties> ReadFill(const XML::Node& fill, const opc::Part* part);  // of a:solidFill and its kin
std::optional<FlowFillProperties> FindFill(const XML::Node& parent, const opc::Part* part);  // among its children
FlowBlipFillProperties ReadPictureFill(const XML::Node& fill, const opc::Part* part);  // of any namespace's blipFill

// The one colour that stands for the fill where only a colour can be shown; 0 when nothing is seen.
uint32_t GetPlainColor(const FlowFillProperties& fill, const ColorContext& colors);

}  // namespace qox::OOXML
