// Where an axis with numbers begins and ends.
#pragma once

#include <cmath>
#include <cstdint>
#include <optional>

namespace qox::Layout {

struct ScaleRequest {
  double data_least = INFINITY, data_most = -INFINITY;
  std::optional<double> least, most;  // fixed ends
  double step = 0;                    // 0 and less: automatic
  int32_t most_steps = 10;            // that labels have room for
  bool has_air = true;                // between the greatest value and the end
  bool may_begin_lower = true;        // than needed, where the values are far from zero
};

// Steps are 1, 2 or 5 times a power of ten, unless one is given, and both ends lie on whole steps.
struct NiceScale {
  double least = 0, most = 1, step = 0.1;
};
NiceScale ScaleAxis(const ScaleRequest& request);

}  // namespace qox::Layout
