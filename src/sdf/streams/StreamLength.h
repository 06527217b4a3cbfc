// How long the data of a stream in a file really is.
#pragma once

#include <cstdint>

#include "io/streams/Filter.h"

namespace qox::SDF {

// The data starts at `offset`; `claimed` is what the dictionary says, 0 for nothing. That holds when "endstream"
// follows, else the data ends before the "endstream" that an "endobj" follows, without the line end between them.
uint64_t FindStreamLength(Filters::Filter& file, uint64_t offset, uint64_t claimed);

}  // namespace qox::SDF
