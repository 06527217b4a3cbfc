#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/core/FlexVector.h"
#include "io/streams/FilterRW.h"

namespace qox {

// Reads a stream to its end. The bytes replace what the vector held; the result is their number.
uint32_t ReadAllBytes(Filters::FilterReader& reader, FlexVector<unsigned char, 0>& bytes);

}  // namespace qox

namespace qox::Filters {

// From where it stands. A few bytes of a hostile file can unpack to gigabytes: more than `most` are an error.
std::vector<unsigned char> ReadAll(Filter& source, size_t most = SIZE_MAX);

// The source itself, or a copy of what it still has when it can't go back.
std::unique_ptr<Filter> MakeSeekable(std::unique_ptr<Filter> source);

}  // namespace qox::Filters
