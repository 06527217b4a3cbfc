// Lists of CSS declarations, as the default styles of rich text hold them: no selectors, comments or escapes.
#pragma once

#include <map>
#include <string>

#include "base/core/StringRef.h"
#include "base/values/ColorPt.h"

namespace qox {

struct CSSColor {
  bool valid = false;
  PDF::ColorPt components;  // red, green and blue from 0 to 1
  uint32_t argb = 0;
};

// "#RRGGBB" or "rgb(r, g, b)": rich text has no other forms.
CSSColor ParseCSSColor(StringRef text);

class CSSStyle {
public:
  CSSStyle() = default;
  explicit CSSStyle(StringRef text);

  // "font" is taken apart into its size, style, weight and family.
  void Set(StringRef name, StringRef value);
  CSSColor GetColor() const;
  std::string ToString() const;

  std::map<std::string, std::string> declarations;

private:
  void SetFont(StringRef value);
};

}  // namespace qox
