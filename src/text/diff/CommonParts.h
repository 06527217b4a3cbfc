// What two sequences have in common, in order, with as few changes between as possible.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace qox::PDF::Text {

struct CommonPart {
  size_t a, b;  // where it begins
  size_t length;
  friend bool operator==(const CommonPart&, const CommonPart&) = default;
};

// In their order; none touches the next one on both sides. It takes a limited number of steps, the same on every
// machine. Stretches that would take more count as unlike.
std::vector<CommonPart> FindCommonParts(std::span<const uint32_t> a, std::span<const uint32_t> b);

}  // namespace qox::PDF::Text
