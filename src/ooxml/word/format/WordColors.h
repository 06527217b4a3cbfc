// Colours as Word's documents state them: a value, or a colour of the theme, lighter or darker.
#pragma once

#include <optional>

#include "io/schema/office/w.h"
#include "ooxml/drawing/paint/FlowTheme.h"

namespace qox::OOXML {

struct WordColors {
  const FlowTheme& theme;
  ColorMap names = kUsualColorMap;

  explicit WordColors(const FlowTheme& used) : theme(used) {}
  void ReadMapping(const XML::Node& mapping);  // w:clrSchemeMapping

  // None for "auto". Elements with a colour have these attributes under one name or another.
  std::optional<uint32_t> Read(std::optional<StringRef> value, std::optional<XML::Token> theme_color,
                               std::optional<uint32_t> tint, std::optional<uint32_t> shade) const;
  // One colour for the pattern, mixed as it covers the paper; none where it leaves it bare.
  std::optional<uint32_t> ReadShading(const XML::Node& shading) const;
};

std::optional<uint32_t> ReadHighlight(const XML::Node& highlight);

}  // namespace qox::OOXML
