/*
 * Translates one border element of a Word document into a border of the layout, with its kind of
 * line, width, distance and colour.
 */
#include "ooxml/word/format/WordBorder.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace w = XML::w;
namespace tok = XML::tok;

Layout::Border ReadBorder(const XML::Node& border, const WordColors& colors, uint32_t relief) {
  using Layout::LineKind;
  // Kinds without a row here, such as a single line, become plain ones.
  constexpr TokenRow<LineKind> kKinds[] = {
      {tok::double_, LineKind::two},
      {tok::triple, LineKind::three},
      {tok::dotted, LineKind::square_dots},
      {tok::dashed, LineKind::dashes},
      {tok::dotDash, LineKind::dash_dot},
      {tok::dotDotDash, LineKind::dash_dot_dot},
      {tok::dashSmallGap, LineKind::near_dashes},
      {tok::thinThickSmallGap, LineKind::thin_thick},
      {tok::thickThinSmallGap, LineKind::thick_thin},
      {tok::thinThickThinSmallGap, LineKind::thin_thick_thin},
      {tok::thinThickMediumGap, LineKind::half_thick},
      {tok::thickThinMediumGap, LineKind::thick_half},
      {tok::thinThickThinMediumGap, LineKind::half_thick_half},
      {tok::inset, LineKind::lowered},
      {tok::outset, LineKind::raised},
  };
  const auto kind = border.Get(w::Border::val);
  // A missing kind means no border, unlike an unknown one, which is still drawn.
  if (!kind || kind == tok::none || kind == tok::nil) return {};
  const auto color = colors.Read(border.Get(w::Border::color), border.Get(w::Border::themeColor),
                                 border.Get(w::Border::themeTint), border.Get(w::Border::themeShade));
  const bool is_relief = kind == tok::inset || kind == tok::outset;
  // The size counts eighths of a point: 12 gives 1.5 points. A size of zero or none still gives
  // 0.25, and nothing gets wider than 12.
  const double width = std::clamp(static_cast<double>(border.Get(w::Border::sz).value_or(0)) / 8, 0.25, 12.0);
  // The space is in whole points already. Without a colour of its own, as with "auto", only inset
  // and outset take `relief`; other lines are black.
  return {.thickness = Layout::ToUnits({width}),
          .distance = Layout::ToUnits({static_cast<double>(border.Get(w::Border::space).value_or(0))}),
          .color = color.value_or(is_relief ? relief : 0xFF000000),
          .kind = Map(kKinds, kind, LineKind::plain)};
}

}  // namespace qox::OOXML
