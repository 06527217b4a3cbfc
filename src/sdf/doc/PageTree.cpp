#include "sdf/doc/PageTree.h"

#include "base/core/Exception.h"
#include "sdf/doc/DocImpl.h"

namespace qox::SDF {

std::vector<PageNode> ListPageTree(DocImpl& doc) {
  std::vector<PageNode> nodes;
  std::vector<bool> seen(doc.xref.GetSize());
  std::vector<std::pair<Obj*, size_t>> waiting;
  if (Obj* root = doc.GetRoot()->FindObj(N::Pages)) waiting.emplace_back(root, 0);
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

}  // namespace qox::SDF
