// The format of characters as a:rPr and its kin state it.
#pragma once

#include "layout/styles/Style.h"
#include "ooxml/drawing/paint/FlowTheme.h"

namespace qox::OOXML {

struct FlowDmlRunProperties {
  std::optional<int32_t> size, spacing;  // 1/100 point
  std::optional<int32_t> raise;          // thousandths of a percent; only whether it is above or below counts
  std::optional<int32_t> kerning;        // 1/100 point: smaller text has none; 0: no text has
  std::optional<bool> bold, italic;
  std::optional<XML::Token> underline, strike, capitals;
  std::optional<FlowFillProperties> fill;
  std::optional<FlowOutline> outline;  // of the letters
  std::optional<FlowSolidFill> highlight;
  std::optional<StringRef> latin, east_asian, complex, symbol;  // fonts
  std::optional<StringRef> language;
  std::optional<StringRef> link;  // the id of a relationship

  using R = FlowDmlRunProperties;
  static constexpr std::tuple kFields{&R::size,    &R::spacing,   &R::raise,  &R::kerning,    &R::bold,
                                      &R::italic,  &R::underline, &R::strike, &R::capitals,   &R::fill,
                                      &R::outline, &R::highlight, &R::latin,  &R::east_asian, &R::complex,
                                      &R::symbol,  &R::language,  &R::link};
};
FlowDmlRunProperties ReadTextProperties(const XML::Node& properties, const opc::Part* part);

// Each letter has the font of its script.
enum class ScriptClass : uint8_t { latin, complex, east_asian, symbol };

Layout::ResolvedFormat MakeTextFormat(const FlowDmlRunProperties& run, ScriptClass script, const ColorContext& colors);

// The longest beginning of the text in one class, which is taken away from it.
StringRef NextScriptSegment(StringRef& text, const FlowDmlRunProperties& run, ScriptClass& script);

}  // namespace qox::OOXML
