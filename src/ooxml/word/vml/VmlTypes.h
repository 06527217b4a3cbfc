// Types of VML shapes. A file defines each of them where it first needs it.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "ooxml/shapes/Geometry.h"

namespace qox::OOXML {

struct VmlType {
  const XML::Node* node = nullptr;
  std::shared_ptr<const Geometry> geometry = nullptr;  // of shapes that have none of their own
};

class VmlTypes {
public:
  void Add(const XML::Node& type);            // the first one with a name counts
  const VmlType* Find(StringRef name) const;  // "#_x0000_t202"; null: nobody has defined it

private:
  std::map<std::string, VmlType, std::less<>> m_types;
};

}  // namespace qox::OOXML
