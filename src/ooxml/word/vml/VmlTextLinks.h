// Text boxes of VML that go on with the text of another one. Each names the next by its id.
#pragma once

#include <map>

#include "io/schema/Node.h"
#include "layout/elements/boxes/Box.h"

namespace qox::OOXML {

class VmlTextLinks {
public:
  Layout::TextLink Find(const XML::Node& shape);

private:
  void Collect(const XML::Node& root);

  // By the shapes, for each tree of a file
  std::map<const XML::Node*, std::map<const XML::Node*, Layout::TextLink>> m_links;
};

}  // namespace qox::OOXML
