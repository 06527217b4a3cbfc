// The theme of a document: twelve colours, the fonts of headings and of all other text, and the fills and lines that
// shapes refer to by their numbers. Texts are those of the theme's part, which must stay.
#pragma once

#include <array>
#include <map>

#include "ooxml/drawing/paint/FlowOutline.h"

namespace qox::OOXML {

enum class ThemeColor : uint8_t {
  dark1,
  light1,
  dark2,
  light2,
  accent1,
  accent2,
  accent3,
  accent4,
  accent5,
  accent6,
  hyperlink,
  followed_hyperlink,
};

enum class ThemeScript : uint8_t { latin, east_asian, complex };

struct ThemeFonts {
  StringRef latin{}, east_asian{}, complex{};
  std::map<StringRef, StringRef> by_script{};  // "Jpan", "Arab" ...

  // What the language is written with comes first.
  StringRef Choose(ThemeScript script, StringRef language) const;
};

struct FlowFormatScheme {
  std::vector<FlowFillProperties> fills, backgrounds;
  std::vector<FlowOutline> lines;

  // An entry, by the number that style references have for it; backgrounds begin behind 1000. Null when nothing is
  // drawn.
  const FlowFillProperties* GetFill(uint32_t index) const;
  const FlowOutline* GetLine(uint32_t index) const;
};

struct FlowTheme {
  FlowTheme() = default;  // that of a new document
  explicit FlowTheme(const XML::Node& root, const opc::Part* part = nullptr);

  std::array<uint32_t, 12> colors{0xFF000000, 0xFFFFFFFF, 0xFF44546A, 0xFFE7E6E6, 0xFF4472C4, 0xFFED7D31,
                                  0xFFA5A5A5, 0xFFFFC000, 0xFF5B9BD5, 0xFF70AD47, 0xFF0563C1, 0xFF954F72};
  ThemeFonts major{.latin = "Calibri Light"}, minor{.latin = "Calibri"};

  FlowFormatScheme formats;

  uint32_t GetColor(ThemeColor color) const { return colors[static_cast<size_t>(color)]; }
};

// The colour that a:schemeClr names
ThemeColor FindThemeColor(XML::Token name, const ColorMap& map);

}  // namespace qox::OOXML
