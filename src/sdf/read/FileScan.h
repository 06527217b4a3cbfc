// Looks through a whole file for the objects and trailers that it holds, when its tables can't be trusted. One pass:
// stream data is stepped over where its length is right, and searched for its end where not.
#pragma once

#include <cstdint>
#include <vector>

#include "io/streams/Filter.h"

namespace qox::SDF {

constexpr uint32_t kMaxObjectNumber = 8388607;

struct FoundObject {
  enum Kind : uint8_t { e_plain, e_catalog, e_object_stream, e_xref_stream };
  uint64_t offset;  // of the object number
  uint32_t number;
  uint16_t generation;
  Kind kind;
  bool has_wrong_length = false;  // a stream that does not end where it says
};

struct FileScan {
  std::vector<FoundObject> objects;  // in the order of the file
  std::vector<uint64_t> trailers;    // behind the keyword
  uint64_t size = 0;                 // of the file
};

FileScan ScanFile(Filters::Filter& file);

}  // namespace qox::SDF
