// Looks over a JPEG 2000 codestream before OpenJPEG gets it: whether it is whole, and how much memory it would take.
#pragma once

#include <optional>

#include "io/images/Jp2Boxes.h"

namespace qox::Filters::JPX {

constexpr size_t kTilePartStart = 12;  // bytes of the segment that each tile-part begins with

// The tile-part that the end of the data cuts off.
struct CutTilePart {
  size_t start;
  uint32_t tile;
  uint64_t length;       // that it should have; 0 when it goes to the end, wherever that is
  bool has_data;         // else the end lies in its header
  uint32_t halvings;     // how often each component can be halved
  bool has_header_ends;  // each packet has a marker between its header and its data
};

struct Inspection {
  bool is_modest;  // else OpenJPEG would take any amount of memory
  std::optional<CutTilePart> cut;
};

Inspection Inspect(Bytes codestream);

}  // namespace qox::Filters::JPX
