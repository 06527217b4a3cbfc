// A colour of DrawingML as a file states it. How it looks is known only where it is used: themes can be exchanged, and
// a theme's own fills have the colour of the shape that refers to them.
#pragma once

#include <vector>

#include "ooxml/drawing/paint/ColorTransforms.h"

namespace qox::OOXML {

struct FlowTheme;
enum class ThemeColor : uint8_t;

struct FlowSolidFill {
  uint32_t argb = 0;                 // unless it is one of the theme's
  std::optional<XML::Token> scheme;  // its name there
  std::vector<ColorTransform> transforms;
};

// The slots of the theme that bg1, tx1, bg2, tx2, accent1 to accent6, hlink and folHlink stand for
using ColorMap = std::array<ThemeColor, 12>;
extern const ColorMap kUsualColorMap;

struct ColorContext {
  const FlowTheme& theme;
  const ColorMap& map = kUsualColorMap;
  std::optional<uint32_t> placeholder = {};  // what phClr is
};

uint32_t Resolve(const FlowSolidFill& color, const ColorContext& context);

std::optional<FlowSolidFill> ReadColor(const XML::Node& color);   // of a:srgbClr and its kin
std::optional<FlowSolidFill> FindColor(const XML::Node& parent);  // among its children

}  // namespace qox::OOXML
