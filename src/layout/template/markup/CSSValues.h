// Values of CSS in markup. What can't be read raises a TemplateException.
#pragma once

#include "base/core/StringRef.h"
#include "layout/elements/tables/Table.h"

namespace qox::Layout {

constexpr StringRef kCSSWhiteSpace = " \t\n\r\f";

struct CSSBases {  // what lengths may count in, in points
  double em = 0, rem = 0;
};

double ReadCSSLength(StringRef value, const CSSBases& bases, StringRef default_unit = "px");  // in points
uint32_t ReadCSSColor(StringRef value);                                                       // 0xAARRGGBB
ColumnWidth ReadCSSWidth(StringRef value, const CSSBases& bases);

}  // namespace qox::Layout
