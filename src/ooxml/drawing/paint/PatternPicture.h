// Patterns of two colours as small pictures, which cover a shape side by side.
#pragma once

#include "layout/drawing/ContentHandler.h"
#include "ooxml/drawing/paint/FlowFillProperties.h"

namespace qox::OOXML {

struct PatternTile {
  std::shared_ptr<const Layout::ImageSource> source = nullptr;  // null for the few patterns without a picture
  Layout::Vec size{};
};
PatternTile BuildPatternImage(const FlowPatternFillProperties& pattern, const ColorContext& colors);

uint32_t GetBlendedColor(const FlowPatternFillProperties& pattern, const ColorContext& colors);

}  // namespace qox::OOXML
