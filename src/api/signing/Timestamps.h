// From the handles of configurations for time stamps to the values behind them.
#pragma once

#include "api/frame/NewObjects.h"
#include "signing/stamps/Timestamping.h"

namespace qox::api {

// Copies of a handle have the same configuration.
using SharedConfiguration = std::shared_ptr<PDF::TimestampingConfiguration>;

inline PDF::TimestampingConfiguration& Value(QOX_TimestampingConfiguration configuration) {
  return *Unwrap<SharedConfiguration>(configuration);
}

}  // namespace qox::api
