#pragma once

#include "base/core/Exception.h"
#include "io/streams/Filter.h"

namespace qox::api {

inline Filters::Filter::ReferencePos ToOrigin(int32_t origin) {
  QOX_REQUIRE(origin >= 0 && origin <= Filters::Filter::e_end, "Unknown seek origin");
  return static_cast<Filters::Filter::ReferencePos>(origin);
}

}  // namespace qox::api
