// The format of paragraphs as a:pPr and the levels of a:lstStyle state it.
#pragma once

#include "layout/styles/ListStyle.h"
#include "ooxml/drawing/text/FlowDmlRunProperties.h"

namespace qox::OOXML {

struct FlowSpacing {
  bool is_percent = false;
  double value = 0;  // points, or times the height of a line
};
struct FlowBullet {
  enum class Kind : uint8_t { none, character, number };
  Kind kind = Kind::none;
  StringRef character{};
  XML::Token scheme{};
  int32_t start = 1;
  friend bool operator==(const FlowBullet&, const FlowBullet&) = default;
};
struct FlowBulletLook {  // each part may be said to be that of the text
  std::optional<std::optional<FlowSolidFill>> color;
  std::optional<std::optional<FlowSpacing>> size;
  std::optional<StringRef> font;  // empty: that of the text
};

struct FlowDmlParagraphProperties {
  std::optional<XML::Emu> left, right, first, tab_width;
  std::optional<XML::Token> alignment;
  std::optional<bool> right_to_left;
  std::optional<FlowSpacing> line, before, after;
  std::optional<FlowBullet> bullet;
  std::optional<std::vector<Layout::TabStop>> tabs;
  FlowBulletLook bullet_look;
  FlowDmlRunProperties run;

  using P = FlowDmlParagraphProperties;
  static constexpr std::tuple kFields{&P::left, &P::right,  &P::first, &P::tab_width, &P::alignment, &P::right_to_left,
                                      &P::line, &P::before, &P::after, &P::bullet,    &P::tabs};
};
FlowDmlParagraphProperties ReadTextParagraph(const XML::Node& properties, const opc::Part* part);

void LayOver(FlowDmlParagraphProperties& base, const FlowDmlParagraphProperties& top);  // what is stated on top wins

// `line_reduction` is taken from the height of lines.
void SetParagraphFormat(const FlowDmlParagraphProperties& paragraph, double line_reduction, Layout::Style& style);
// The marker of an item, after text of this format.
Layout::ListLevel ConfigureListLevel(const FlowDmlParagraphProperties& paragraph, Layout::ResolvedFormat text,
                                     const ColorContext& colors);

}  // namespace qox::OOXML
