// Where named streams come from: a package, or the web.
#pragma once

#include <memory>

#include "io/streams/Filter.h"

namespace qox::Filters {

class iDataProvider {
public:
  virtual ~iDataProvider() = default;
  virtual std::unique_ptr<Filter> GetDataForPath(const char* path) = 0;
};

}  // namespace qox::Filters
