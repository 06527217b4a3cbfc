// The small XML files in which a package describes itself: a root element with a row of elements in it.
#pragma once

#include <functional>
#include <string>

#include "io/packages/XMLParser.h"

namespace qox::opc {

inline constexpr const char* kXmlDeclaration = "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>";

struct PackageElement {
  StringRef uri, name;
  const XML::XMLParser& parser;

  // An attribute counts with the prefix of its element's namespace, too. Null: there is none.
  const char* Find(const char* attribute) const {
    const char* plain = parser.FindAttribute(attribute);
    return plain ? plain : parser.FindAttribute((uri.ToStdString() + "@" + attribute).c_str());
  }
};

// Hands on each element of the namespace inside the root.
inline void ReadPackageXml(Filters::FilterReader& source, StringRef uri,
                           const std::function<void(const PackageElement&)>& take) {
  if (source.Peek() < 0) return;  // an empty part says nothing
  XML::XMLParser parser(source, false);
  while (parser.Advance()) {
    ++parser.m_target_depth;
    while (parser.Advance()) {
      StringRef name = parser.m_element_name;
      if (name.ConsumePrefix(uri) && name.ConsumePrefix("@")) take({uri, name, parser});
    }
    --parser.m_target_depth;
  }
}

}  // namespace qox::opc
