/*
 * Lists the pages of a document by walking from the root down through the kids, counts them, and
 * checks that there are any. ListPageTree keeps its own stack instead of recursing, so a deep tree
 * needs no call depth. ListPages filters that list, and GetPageCount falls back on it when the
 * root's own count is not believable. HasSoundPages uses a separate walk that stops at the first
 * page.
 */
#include "sdf/doc/PageTree.h"

#include <algorithm>
#include <set>

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"

namespace qox::SDF {

Obj* GetPageKids(const Obj& node) {
  Obj* kids = node.FindObj(N::Kids);
  return kids && kids->IsArray() ? kids : nullptr;
}

bool IsPageWithoutKids(const Obj& node) {
  const Obj* type = node.FindObj(N::Type);
  return !(type && type->IsName(N::Pages)) || node.FindObj(N::Contents);
}

std::vector<PageNode> ListPageTree(Document& doc, const std::vector<bool>& known_pages) {
  Obj* root = doc.GetRoot()->FindObj(N::Pages);
  return root ? ListPageTree(*root, known_pages) : std::vector<PageNode>();
}

std::vector<PageNode> ListPageTree(Obj& root, const std::vector<bool>& known_pages) {
  std::vector<PageNode> nodes;
  std::vector<bool> seen(root.RequireDoc().xref.GetSize());
  std::vector<std::pair<Obj*, size_t>> waiting{{&root, 0}};
  while (!waiting.empty()) {
    const auto [node, parent] = waiting.back();
    waiting.pop_back();
    // Marking nodes by object number ends loops and keeps a repeated page at its first place only.
    // Direct kids have no number to mark and are skipped.
    if (!node->IsIndirect() || node->GetObjNum() >= seen.size() || seen[node->GetObjNum()]) continue;
    seen[node->GetObjNum()] = true;
    if (node->GetObjNum() < known_pages.size() && known_pages[node->GetObjNum()]) {
      nodes.push_back({static_cast<Indirect*>(node), parent, true});
      continue;
    }
    try {
      if (!node->IsDict()) continue;
      const Obj* kids = GetPageKids(*node);
      nodes.push_back({static_cast<Indirect*>(node), parent, !kids});
      if (!kids) continue;
      // Pushed from last to first, because the stack gives back the newest: of kids A, B, C, A is
      // taken first and its whole subtree is listed before B.
      for (size_t i = kids->Size(); i-- > 0;) waiting.emplace_back(kids->GetAt(i), nodes.size() - 1);
    } catch (const Common::Exception&) {  // a page that can't be read is none
    }
  }
  return nodes;
}

std::vector<Indirect*> ListPages(Document& doc) {
  std::vector<Indirect*> pages;
  for (const PageNode& node : ListPageTree(doc))
    if (node.is_page) pages.push_back(node.object);
  return pages;
}

namespace {

bool HasPage(const Obj& node, std::set<const Obj*>& path) {
  // Nodes stay in the set after their kids were searched, so its size counts nodes entered, not
  // depth.
  if (!node.IsDict() || path.size() > 100 || !path.insert(node.GetDirect()).second) return false;
  const Obj* kids = GetPageKids(node);
  if (!kids) return IsPageWithoutKids(node);
  for (size_t i = 0; i < kids->Size(); ++i)
    if (HasPage(*kids->GetAt(i), path)) return true;
  return false;
}

}  // namespace

bool HasSoundPages(const Obj& catalog) {
  const Obj* pages = catalog.FindObj(N::Pages);
  if (!pages || !pages->IsDict()) return false;
  const Obj* count = pages->FindObj(N::Count);
  std::set<const Obj*> path;
  return (count && count->IsNumber() && count->GetNumber() == 0) || HasPage(*pages, path);
}

uint32_t GetPageCount(const Obj& root) {
  const Obj* value = root.FindObj(N::Count);
  const Obj* kids = GetPageKids(root);
  if (!value && !kids) return 1;
  const double count = value && value->IsNumber() ? value->GetNumber() : -1;
  Document& doc = root.RequireDoc();
  const bool has_pages = kids && kids->Size();
  // The bool counts as 0 or 1: a count of 0 is believed only when there are no kids, and the -1
  // for a missing count never is.
  if (count >= has_pages && count <= static_cast<double>(doc.xref.GetSize())) return static_cast<uint32_t>(count);
  // Each inner node adds its kids and is one itself. A page may be there more than once.
  uint64_t pages = 1;
  // A root with one page and one inner node of three pages gives 1 + (2 - 1) + (3 - 1) = 4.
  for (const PageNode& node : ListPageTree(doc))
    if (!node.is_page) pages += node.object->FindObj(N::Kids)->Size() - 1;
  return static_cast<uint32_t>(count > 0 ? std::min(count, static_cast<double>(pages)) : pages);
}

}  // namespace qox::SDF
