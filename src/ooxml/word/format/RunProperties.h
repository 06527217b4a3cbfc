// The format of characters as w:rPr states it.
#pragma once

#include <compare>

#include "layout/styles/ResolvedFormat.h"
#include "ooxml/values/Record.h"
#include "ooxml/word/format/WordColors.h"

namespace qox::OOXML {

enum class FontSlot : uint8_t { ascii, high_ansi, complex, east_asian };
enum class VerticalPlace : uint8_t { baseline, superscript, subscript };

struct TextColor {  // none: black on light paper, white on dark one
  std::optional<uint32_t> argb;
  friend auto operator<=>(const TextColor&, const TextColor&) = default;
};

struct RunProperties {
  std::optional<XML::Emu> size, complex_size, spacing, position, kerning;
  std::optional<bool> bold, italic, complex_bold, complex_italic, capitals, small_capitals, strike, double_strike,
      right_to_left, is_complex, hidden, contextual_alternates;
  std::optional<XML::Token> underline, ligatures;
  std::optional<uint32_t> underline_color, highlight, shading;  // 0: none
  std::optional<VerticalPlace> place;
  std::optional<TextColor> color;
  std::optional<bool> hollow;       // letters have a thin line around them and no colour inside
  std::optional<XML::Emu> outline;  // the thickness of a line around letters; 0: none
  std::optional<uint32_t> outline_color;
  std::optional<bool> has_no_fill;  // inside of that line
  std::optional<Layout::Emphasis> emphasis;
  std::optional<int32_t> scale;  // percent
  std::optional<Layout::Border> border;
  std::optional<bool> prefers_east_asian;
  std::optional<StringRef> ascii, high_ansi, complex, east_asian;  // fonts
  std::optional<StringRef> language, east_asian_language, complex_language;

  using R = RunProperties;
  static constexpr std::tuple kFields{&R::size,
                                      &R::complex_size,
                                      &R::spacing,
                                      &R::position,
                                      &R::kerning,
                                      &R::bold,
                                      &R::italic,
                                      &R::complex_bold,
                                      &R::complex_italic,
                                      &R::capitals,
                                      &R::small_capitals,
                                      &R::strike,
                                      &R::double_strike,
                                      &R::right_to_left,
                                      &R::is_complex,
                                      &R::hidden,
                                      &R::contextual_alternates,
                                      &R::underline,
                                      &R::ligatures,
                                      &R::underline_color,
                                      &R::highlight,
                                      &R::shading,
                                      &R::place,
                                      &R::color,
                                      &R::hollow,
                                      &R::outline,
                                      &R::outline_color,
                                      &R::has_no_fill,
                                      &R::emphasis,
                                      &R::scale,
                                      &R::border,
                                      &R::prefers_east_asian,
                                      &R::ascii,
                                      &R::high_ansi,
                                      &R::complex,
                                      &R::east_asian,
                                      &R::language,
                                      &R::east_asian_language,
                                      &R::complex_language};

  // Text from right to left and that of complex scripts has a weight and slant of its own, and a size where one is
  // stated.
  bool UsesComplexFormat() const { return right_to_left.value_or(false) || is_complex.value_or(false); }
  StringRef GetFont(FontSlot slot) const;
};

// What the fonts of the theme are for a document, by its languages
struct ThemeFontNames {
  std::array<StringRef, 4> major, minor;  // by FontSlot
  StringRef Find(std::optional<XML::Token> name) const;
};

struct FormatContext {
  WordColors colors;
  ThemeFontNames fonts;
  bool has_font_features = true;  // ligatures and the like
};

RunProperties ReadRunProperties(const XML::Node& properties, const FormatContext& context);

inline bool IsOn(const XML::Node& element) { return element.Get(XML::w::OnOff::val).value_or(true); }
// False when there is no such element, or no parent.
template <class... Names>
bool IsOn(const XML::Node* parent, Names... path) {
  const XML::Node* element = Descend(parent, path...);
  return element && IsOn(*element);
}

}  // namespace qox::OOXML
