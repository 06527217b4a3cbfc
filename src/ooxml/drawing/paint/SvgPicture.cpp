/*
 * Finds the SVG drawing that belongs to a picture, and the theme accent that fills it. FindSvg
 * takes the relationship id from an extension of the blip; FindSvgAccent searches the SVG text for
 * the first class rule that it can read in full, and returns its colour once as written and once
 * as a name of the theme.
 */
#include "ooxml/drawing/paint/SvgPicture.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/asvg.h"
#include "ooxml/values/Extensions.h"

namespace qox::OOXML {

StringRef FindSvg(const XML::Node& blip) {
  const XML::Node* svg = FindExtension(blip.Child(XML::a::el::extLst), XML::asvg::el::svgBlip);
  return svg ? svg->Get(XML::asvg::SVGBlip::r_embed).value_or(StringRef()) : StringRef();
}

std::optional<SvgAccent> FindSvgAccent(StringRef svg) {
  namespace tok = XML::tok;
  constexpr StringRef kClass = ".MsftOfcThm_Accent", kBlanks = " \t\r\n";
  constexpr XML::Token kAccents[] = {tok::accent1, tok::accent2, tok::accent3,
                                     tok::accent4, tok::accent5, tok::accent6};
  for (uint32_t at = svg.Find(kClass); at != StringRef::kNotFound; at = svg.Find(kClass)) {
    svg = svg.SubView(static_cast<int32_t>(at + kClass.size()));
    // The cast to unsigned turns a character below '1' into a huge number, so one comparison
    // rejects both ends: '2' gives 1 and thus accent2, while '0' and '7' are passed over.
    const auto number = static_cast<uint32_t>(svg.Front() - '1');
    StringRef rest = svg.SubView(1);
    if (number >= std::size(kAccents) || !rest.ConsumePrefix("_Fill_v2")) continue;
    rest = rest.TrimStart(kBlanks);
    if (!rest.ConsumePrefix("{")) continue;
    rest = rest.TrimStart(kBlanks);
    uint32_t rgb = 0;
    if (rest.ConsumePrefix("fill:#") && rest.SubView(0, 6).ParseHexUInt32(&rgb))
      return SvgAccent{{0xFF000000 | rgb, {}, {}}, {0xFF000000, kAccents[number], {}}};
  }
  return {};
}

}  // namespace qox::OOXML
