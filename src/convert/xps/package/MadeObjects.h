// What a conversion has put into the document for things that are used again: images, colour spaces, patterns. Between
// two pages callers may do with the document what they like, so objects are kept by their numbers.
#pragma once

#include <string>
#include <unordered_map>

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"

namespace qox::XPS {

class MadeObjects {
public:
  // The object that `make` returned for this key, or will now. An error when it is asked for while it is being made.
  template <class Make>
  SDF::Obj& Get(SDF::Document& doc, const std::string& key, Make make) {
    const auto [known, is_new] = m_numbers.try_emplace(key, kInWork);
    uint32_t& number = known->second;  // stays in its place
    if (!is_new) {
      QOX_REQUIRE(number != kInWork, "A visual is a part of itself");
      if (SDF::Obj* const made = doc.GetObj(number); !made->IsFree()) return *made;
      number = kInWork;
    }
    try {
      SDF::Obj& made = make();
      number = made.GetObjNum();
      return made;
    } catch (...) {
      m_numbers.erase(key);
      throw;
    }
  }

private:
  static constexpr uint32_t kInWork = 0;
  std::unordered_map<std::string, uint32_t> m_numbers;
};

}  // namespace qox::XPS
