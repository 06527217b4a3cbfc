// What lies around runs and blocks in the source, such as links and content controls, as the text is written: it is
// opened for the first of the nodes in it, and stays open for those that follow.
#pragma once

#include "ooxml/word/write/NodeCopies.h"
#include "ooxml/word/write/SourceTree.h"

namespace qox::OOXML {

class OpenWrappers {
public:
  OpenWrappers(const SourceTree& source, NodeCopies& copies, const XML::Node& into)
      : m_source(source), m_copies(copies), m_into(into) {}

  // Where a copy of the place belongs
  const XML::Node& Open(const SourceTree::Place& place);
  // The same for a run that stands beside that of the place
  const XML::Node& OpenAround(const SourceTree::Place& place);
  // Where an element belongs that has no place
  const XML::Node& Close() {
    m_open.clear();
    return m_into;
  }

private:
  struct Wrapper {
    const XML::Node *node, *copy;
  };
  void DropBinding(const Wrapper& wrapper);

  const SourceTree& m_source;
  NodeCopies& m_copies;
  const XML::Node& m_into;
  std::vector<Wrapper> m_open;  // from the outermost one
  uint32_t m_last = 0;          // the order of the last place
};

}  // namespace qox::OOXML
