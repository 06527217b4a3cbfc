// Objects as key/value streams.
#pragma once

#include <cstdint>
#include <map>

#include "sdf/objects/Obj.h"

namespace qox {
class KeyValueSerializerBase;
}

namespace qox::SDF {

struct SerializeOptions {
  uint32_t flags = 0;      // bit 0: references without their number
  uint32_t max_depth = 0;  // so many indirect objects are expanded along one path
  uint32_t depth = 0;
  std::map<uint32_t, uint32_t> expanding;  // object number: uses on the current path
};

void Serialize(const Obj& object, KeyValueSerializerBase& out, StringRef key, SerializeOptions& options);
void SerializeObj(const Obj& object, KeyValueSerializerBase& out, StringRef key);

}  // namespace qox::SDF
