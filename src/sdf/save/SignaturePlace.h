// Where a signature lies in a file. What it is written over keeps its length.
#pragma once

#include <span>

#include "base/core/ByteRange.h"
#include "io/streams/Filter.h"

namespace qox::SDF {

struct SignaturePlace {
  ByteRange byte_range;  // the value of /ByteRange, with its brackets; empty when there is none
  ByteRange contents;    // the digits of /Contents
};

// In the dictionary of the object that starts at this position.
SignaturePlace FindSignature(Filters::Filter& file, uint64_t object);

// Puts the signature's digits over the first ones of the place.
void WriteSignature(Filters::Filter& file, const ByteRange& contents, std::span<const unsigned char> signature);

}  // namespace qox::SDF
