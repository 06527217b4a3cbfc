#include "sdf/doc/ObjSet.h"

#include "base/core/Exception.h"

namespace qox::SDF {

std::string ObjSet::GetOptionString(const Obj* value) {
  if (!value) {
    Common::Throw("obj", 7, "SDF/ObjSet", "qox::SDF::ObjSet::GetOptionString",
                  "getOptionString recieved a null pointer");
  }
  return value->IsString() ? value->GetUTF8String() : value->GetName();
}

}  // namespace qox::SDF
