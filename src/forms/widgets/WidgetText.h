// The font, the size and the colour that a widget has for its text. They stand in /DA, which it may have from its field
// or its form; a change is for the widget alone.
#pragma once

#include "pdf/annot/Widget.h"
#include "pdf/font/Font.h"

namespace qox::PDF {

inline constexpr char kDefaultTextAppearance[] = "/Helv 0 Tf 0 g ";

double GetFontSize(const Widget& widget);  // 0: as large as fits
void SetFontSize(Widget widget, double size);
Font GetFont(const Widget& widget);
void SetFont(Widget widget, const Font& font);

struct WidgetTextColor {
  ColorPt color;
  int components = 0;  // 0: none is set
};
WidgetTextColor GetTextColor(const Widget& widget);
void SetTextColor(Widget widget, const ColorPt& color, int components);  // 1, 3 or 4 of them

// The form gets Helvetica under the name that default appearances have for it.
void AddDefaultFormFont(SDF::Document& doc);

}  // namespace qox::PDF
