// The pages of a document as the object layer needs them: for the order in which objects are saved.
#pragma once

#include <cstddef>
#include <vector>

namespace qox::SDF {

class DocImpl;
class Indirect;

struct PageNode {
  Indirect* object;
  size_t parent;  // its place in the list; the root has its own
  bool is_page;   // not an inner node
};

// All nodes, each once and behind its parent, and all pages in their order. A damaged tree gives what it leads to.
std::vector<PageNode> ListPageTree(DocImpl& doc);
std::vector<Indirect*> ListPages(DocImpl& doc);

}  // namespace qox::SDF
