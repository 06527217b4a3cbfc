// What a save is asked for; the values can be combined.
#pragma once

#include <cstdint>

namespace qox::SDF {

enum SaveFlags : uint32_t {
  e_incremental = 1,        // keep the bytes that are there and append what changed
  e_prune_unreachable = 2,  // leave out what the trailer does not lead to
  e_strings_as_hex = 4,
  e_no_xref_section = 8,
  e_linear_layout = 16,
  e_legacy_syntax = 32,              // no object streams, and a classic cross-reference table
  e_with_unused = 0x4000,            // new objects that nothing refers to yet as well
  e_incremental_data_only = 0x8000,  // an incremental save whose target holds the old bytes already
};

}  // namespace qox::SDF
