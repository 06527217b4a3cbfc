// Texts out of an XML part that no schema describes: "/order[1]/items/item[2]" or
// "/Properties/property[@name='Client']".
//
// Each step names an element, whatever its namespace, and may choose one of several by its number or by an attribute,
// whose letters may be large or small. Prefixes don't count.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "io/schema/Tree.h"

namespace qox::opc {

class Part;

// For many texts of one part, which must stay: a table may ask for those of its items one after the other.
class XmlTexts {
public:
  explicit XmlTexts(Part& part) : m_part(&part) {}

  // None when there is no such element, or when the part can't be read.
  std::optional<std::string> Find(StringRef path);
  // How many elements the last step finds: all of its name, unless it chooses one.
  uint32_t Count(StringRef path);

private:
  struct Step;
  static std::vector<Step> ReadSteps(StringRef path);
  const std::vector<const XML::Node*>& List(const XML::Node& parent, StringRef name);
  const XML::Node* Walk(StringRef path, size_t& count);

  Part* m_part;
  std::map<std::pair<const XML::Node*, std::string>, std::vector<const XML::Node*>> m_children;  // of each name
};

}  // namespace qox::opc
