// The drawing that newer programs add to a picture that was made of it.
#pragma once

#include <array>
#include <optional>

#include "ooxml/drawing/paint/FlowSolidFill.h"

namespace qox::OOXML {

StringRef FindSvg(const XML::Node& blip);  // the id of its relationship; empty: there is none

// Icons name the accent of the theme that fills them, beside the colour that it had when the picture was made:
//   .MsftOfcThm_Accent2_Fill_v2 { fill:#ED7D31; }
struct SvgAccent {
  FlowSolidFill picture, theme;
};
std::optional<SvgAccent> FindSvgAccent(StringRef svg);

}  // namespace qox::OOXML
