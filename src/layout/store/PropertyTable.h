// The table that stored types have their lines in, see StoredProperties.h.
#pragma once

#include <tuple>

#include "layout/values/Property.h"

namespace qox::Layout {

template <class T>
constexpr std::tuple<> kProperties;
template <class T>
constexpr bool kHasProperties = std::tuple_size_v<std::remove_const_t<decltype(kProperties<T>)>> > 0;

}  // namespace qox::Layout
