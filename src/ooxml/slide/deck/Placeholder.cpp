/*
 * Reads what a placeholder says of itself and rates how well one of a layout suits one of a slide:
 * 2 for the same role and index, 1 for a fitting role or type, 0 for no match.
 */
#include "ooxml/slide/deck/Placeholder.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/p.h"
#include "ooxml/values/Record.h"

namespace qox::Slides {

namespace tok = XML::tok;

Placeholder ReadPlaceholder(const XML::Node& placeholder) {
  using Role = PlaceholderRole;
  constexpr OOXML::TokenRow<Role> kRoles[] = {{tok::title, Role::title}, {tok::ctrTitle, Role::title},
                                              {tok::dt, Role::date},     {tok::ftr, Role::footer},
                                              {tok::hdr, Role::header},  {tok::sldNum, Role::number}};
  // Without a type it is obj. Types that have no row above, such as body, are content.
  const XML::Token type = placeholder.Get(XML::p::Placeholder::type).value_or(tok::obj);
  return {OOXML::Map(kRoles, type, Role::content), type, placeholder.Get(XML::p::Placeholder::idx)};
}

int RateMatch(const Placeholder& of_layout, const Placeholder& of_slide) {
  if (of_layout.role != of_slide.role) return 0;
  // Two that both lack an index don't count as equal here.
  if (of_slide.index && of_layout.index == of_slide.index) return 2;
  // A bare one rates 1 with a body of the layout. With an index that the layout doesn't have, it
  // rates 0 there.
  const bool is_any = of_slide.type == tok::obj && !of_slide.index;  // one that says nothing of itself
  const bool suits = of_layout.type == of_slide.type || (is_any && of_layout.type == tok::body);
  return of_slide.role != PlaceholderRole::content || suits ? 1 : 0;
}

}  // namespace qox::Slides
