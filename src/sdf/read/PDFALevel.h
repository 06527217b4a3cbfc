// Conformance levels of PDF/A.
#pragma once

namespace qox::PDF::PDFA {

// The part of the standard that a level belongs to; 0 for the levels beyond part 4.
constexpr int GetPart(int level) noexcept {
  return level >= 12 ? 0 : level >= 9 ? 4 : level >= 6 ? 3 : level >= 3 ? 2 : level >= 1 ? 1 : 3;
}

}  // namespace qox::PDF::PDFA
