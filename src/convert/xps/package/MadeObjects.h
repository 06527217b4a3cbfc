// What a conversion has put into the document for things that are used again: images, colour spaces, patterns. Between
// two pages callers may do with the document what they like.
#pragma once

#include <optional>
#include <string>
#include <unordered_map>

#include "base/core/Exception.h"
#include "sdf/doc/KeptObj.h"

namespace qox::XPS {

class MadeObjects {
public:
  // The object that `make` returned for this key, or will now. An error when it is asked for while it is being made.
  template <class Make>
  SDF::Obj& Get(const std::string& key, Make make) {
    const auto [known, is_new] = m_made.try_emplace(key);
    std::optional<SDF::KeptObj>& object = known->second;  // stays in its place
    if (!is_new) {
      QOX_REQUIRE(object, "A visual is a part of itself");
      if (SDF::Obj* const made = object->Find()) return *made;
      object.reset();
    }
    try {
      SDF::Obj& made = make();
      object.emplace(&made);
      return made;
    } catch (...) {
      m_made.erase(key);
      throw;
    }
  }

private:
  std::unordered_map<std::string, std::optional<SDF::KeptObj>> m_made;  // none: it is being made
};

}  // namespace qox::XPS
