// The numbers of the C interface are cast to enumerations of the library, so both must count alike:
//
//   static_assert(SameValues({QOX_MarkupAnnotPlain, QOX_MarkupAnnotCloudy}, {Markup::e_no_effect, Markup::e_cloudy}));
//
// Lists whose names are the same are compared by tools/check_constants; for them the last value is enough.
#pragma once

#include <algorithm>
#include <initializer_list>

namespace qox::api {

template <class Outer, class Inner>
constexpr bool SameValues(std::initializer_list<Outer> outer, std::initializer_list<Inner> inner) {
  return std::ranges::equal(outer, inner, [](Outer a, Inner b) { return static_cast<int>(a) == static_cast<int>(b); });
}

}  // namespace qox::api
