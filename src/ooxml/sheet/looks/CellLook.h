// How a cell looks. Columns, rows, styles, tables and rules each state a part of it; these lie over each other.
#pragma once

#include <memory>
#include <string>

#include "layout/drawing/Gradient.h"
#include "layout/styles/ResolvedFormat.h"
#include "ooxml/drawing/paint/PatternPicture.h"
#include "ooxml/values/Record.h"

namespace qox::Sheets {

struct TextLook {
  std::optional<std::string> font;
  std::optional<double> size;  // points
  std::optional<bool> is_bold, is_italic, is_struck;
  std::optional<Layout::Underline> underline;
  std::optional<uint32_t> color;
  std::optional<uint32_t> script;  // e_superscript or e_subscript

  static constexpr std::tuple kFields{&TextLook::font,      &TextLook::size,      &TextLook::is_bold,
                                      &TextLook::is_italic, &TextLook::is_struck, &TextLook::underline,
                                      &TextLook::color,     &TextLook::script};
};

struct CellAlignment {
  // Across the cell; general: as the kind of the value wants it
  enum class Across : uint8_t { general, left, center, right, fill, justify, selection, distributed } across{};
  enum class Down : uint8_t { bottom, top, center, justify, distributed } down{};
  uint32_t rotation = 0;  // up to 90 degrees upwards, then from 91 on downwards
  uint32_t indent = 0;
  bool wraps = false, shrinks = false;

  static constexpr uint32_t kStacked = 255;  // letters stand below each other
};

struct CellFill {
  uint32_t color = 0;                                          // the alpha value is 0 where nothing is filled
  std::shared_ptr<const Layout::Gradient> gradient = nullptr;  // over an area of kGradientSize; null: none
  std::shared_ptr<const OOXML::PatternTile> hatch = nullptr;   // lies side by side; null: none
  static constexpr Layout::Unit kGradientSize = 1000;
};

struct CellLook {
  TextLook text;
  std::optional<CellFill> fill;
  std::optional<Layout::Border> left, top, right, bottom, falling, rising;
  std::optional<uint32_t> value_format;  // a number that ValueFormats knows
  std::optional<CellAlignment> alignment;
  std::optional<bool> is_checkbox;  // a truth value shows as a box that may be ticked
  bool has_usual_color = false;     // of its text, as nobody has chosen one

  static constexpr std::tuple kFields{
      &CellLook::fill,    &CellLook::left,   &CellLook::top,          &CellLook::right,     &CellLook::bottom,
      &CellLook::falling, &CellLook::rising, &CellLook::value_format, &CellLook::alignment, &CellLook::is_checkbox};

  void Add(const CellLook& top_look) {
    OOXML::Overlay(text, top_look.text);
    OOXML::Overlay(*this, top_look);
  }
  // Whether a cell without content is seen
  bool ShowsCell() const {
    const auto is_line = [](const auto& line) { return line && line->IsVisible(); };
    return (fill && (fill->color >> 24 || fill->gradient)) || is_line(left) || is_line(top) || is_line(right) ||
           is_line(bottom) || is_line(falling) || is_line(rising);
  }
};

}  // namespace qox::Sheets
