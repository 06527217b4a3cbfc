// How callers are told that a save failed.
#pragma once

#include <string>

#include "base/core/Exception.h"
#include "sdf/save/SaveFlags.h"

namespace qox::SDF {

inline constexpr char kToFile[] = "the file.\n\tThe file might be locked, corrupt, or unavailable.";
inline constexpr char kToMemory[] = "to memory buffer.";

// Runs a save and words its failure for callers.
template <class Body>
void WithSaveError(uint32_t flags, const char* what, Body&& body) {
  std::string detail;
  try {
    return body();
  } catch (const Common::Exception& e) {
    detail = e.GetMessage();
  } catch (const std::exception& e) {
    detail = e.what();
  }
  QOX_REQUIRE_AS("!exception_during_lin", !(flags & e_linear_layout), "An error occurred during linearization: %s",
                 detail.c_str());
  QOX_FAIL("An error occurred while trying to save %s\nDetailed error:\n\t%s", what, detail.c_str());
}

}  // namespace qox::SDF
