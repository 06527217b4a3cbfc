#include "sdf/doc/PageTree.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "sdf/doc/SDFDoc.h"

namespace qox::SDF {

std::vector<PageNode> ListPageTree(DocImpl& doc) {
  Obj* root = doc.GetRoot()->FindObj(N::Pages);
  return root ? ListPageTree(*root) : std::vector<PageNode>();
}

std::vector<PageNode> ListPageTree(Obj& root) {
  std::vector<PageNode> nodes;
  std::vector<bool> seen(root.GetDoc()->GetImpl().xref.GetSize());
  std::vector<std::pair<Obj*, size_t>> waiting{{&root, 0}};
  while (!waiting.empty()) {
    const auto [node, parent] = waiting.back();
    waiting.pop_back();
    if (!node->IsIndirect() || node->GetObjNum() >= seen.size() || seen[node->GetObjNum()]) continue;
    seen[node->GetObjNum()] = true;
    try {
      if (!node->IsDict()) continue;
      const Obj* kids = node->FindObj(N::Kids);
      const bool is_page = !kids || !kids->IsArray();
      nodes.push_back({static_cast<Indirect*>(node), parent, is_page});
      if (is_page) continue;
      for (size_t i = kids->Size(); i-- > 0;) waiting.emplace_back(kids->GetAt(i), nodes.size() - 1);
    } catch (const Common::Exception&) {  // a page that can't be read is none
    }
  }
  return nodes;
}

std::vector<Indirect*> ListPages(DocImpl& doc) {
  std::vector<Indirect*> pages;
  for (const PageNode& node : ListPageTree(doc))
    if (node.is_page) pages.push_back(node.object);
  return pages;
}

uint32_t GetPageCount(const Obj& root) {
  const Obj* value = root.FindObj(N::Count);
  if (!value) return 1;
  const double count = value->GetNumber();
  DocImpl& doc = root.GetDoc()->GetImpl();
  if (count >= 0 && count <= static_cast<double>(doc.xref.GetSize())) return static_cast<uint32_t>(count);
  // Each inner node adds its kids and is one itself. A page may be there more than once.
  uint64_t pages = 1;
  for (const PageNode& node : ListPageTree(doc))
    if (!node.is_page) pages += node.object->FindObj(N::Kids)->Size() - 1;
  return static_cast<uint32_t>(count > 0 ? std::min(count, static_cast<double>(pages)) : pages);
}

}  // namespace qox::SDF
