// The pages of a document as the object layer sees them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "sdf/objects/Key.h"

namespace qox::SDF {

class Document;
class Indirect;
class Obj;

// What the inner nodes have and their pages inherit.
constexpr N kInheritedByPages[] = {N::Resources, N::MediaBox, N::CropBox, N::Rotate};

// Null for a page. Damaged files may have their tree in the trailer, which counts as free.
Obj* GetPageKids(const Obj& node);
// A node that has lost its kids is no page. What has content is one, though damaged files may call it a node.
bool IsPageWithoutKids(const Obj& node);

struct PageNode {
  Indirect* object;
  size_t parent;  // its place in the list; the root has its own
  bool is_page;   // not an inner node
};

// All nodes, each once and behind its parent, and all pages in their order. A damaged tree gives what it leads to.
// Objects that are known to be no inner nodes, by number, are not read.
std::vector<PageNode> ListPageTree(Document& doc, const std::vector<bool>& known_pages = {});
std::vector<PageNode> ListPageTree(Obj& root, const std::vector<bool>& known_pages = {});  // of a part of the tree
std::vector<Indirect*> ListPages(Document& doc);

// Whether the page tree leads to a page, or says itself that there is none.
bool HasSoundPages(const Obj& catalog);

// What the root of the page tree says, unless the document can't have so many.
uint32_t GetPageCount(const Obj& root);

}  // namespace qox::SDF
