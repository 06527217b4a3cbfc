#include "sdf/doc/PageTree.h"

#include <algorithm>
#include <unordered_set>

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

namespace {

bool IsUsable(const Obj& kid) {
  try {
    return !(kid.IsIndirect() && kid.IsFree()) && kid.IsDict();
  } catch (const Common::Exception&) {
    return false;
  }
}

Obj* GetKids(const Obj& node) {
  Obj* kids = node.FindObj(N::Kids);
  return kids && kids->IsArray() ? kids : nullptr;
}

}  // namespace

void RepairPageTree(DocImpl& doc) {
  struct Node {
    Obj* object;
    size_t parent;
    double pages;
  };
  Obj* root = doc.GetRoot()->FindObj(N::Pages);
  if (!root || !IsUsable(*root) || !GetKids(*root)) return;
  if (!root->IsIndirect()) root = doc.GetRoot()->Put(N::Pages, doc.AddObj(root->Clone())).Value();
  std::vector<Node> nodes{{root, 0, 0}};
  std::unordered_set<const Obj*> seen{root};
  for (size_t n = 0; n < nodes.size(); ++n) {
    Obj* node = nodes[n].object;
    Obj* kids = GetKids(*node);
    for (size_t i = 0; i < kids->Size(); ++i) {
      Obj* kid = kids->GetAt(i);
      const bool is_usable = IsUsable(*kid);
      const bool is_node = is_usable && GetKids(*kid);
      if (!is_usable || !kid->IsIndirect() || !seen.insert(kid).second) {
        if (is_node && kid->IsIndirect()) {  // it was here before: the tree would have no end
          kids->EraseAt(i--);
          continue;
        }
        kid = doc.AddObj((is_usable ? kid : doc.GetDummyPage())->GetDirect()->Clone());
        kid->Put(N::Parent, node);
        kids->Replace(i, kid);
        seen.insert(kid);
      }
      if (is_node)
        nodes.push_back({kid, n, 0});
      else
        ++nodes[n].pages;
    }
  }
  for (size_t n = nodes.size(); n-- > 0;) {
    const auto& [node, parent, pages] = nodes[n];
    const Obj* count = node->FindObj(N::Count);
    if (!count || !count->IsNumber() || count->GetNumber() != pages) node->PutNumber(N::Count, pages);
    if (n) nodes[parent].pages += pages;
  }
}

uint32_t GetPageCount(const Obj& root) {
  const Obj* value = root.FindObj(N::Count);
  if (!value) return 1;
  const double count = value->GetNumber();
  DocImpl& doc = root.GetDoc()->GetImpl();
  const Obj* kids = GetKids(root);
  const bool has_pages = kids && kids->Size();
  if (count >= has_pages && count <= static_cast<double>(doc.xref.GetSize())) return static_cast<uint32_t>(count);
  // Each inner node adds its kids and is one itself. A page may be there more than once.
  uint64_t pages = 1;
  for (const PageNode& node : ListPageTree(doc))
    if (!node.is_page) pages += node.object->FindObj(N::Kids)->Size() - 1;
  return static_cast<uint32_t>(count > 0 ? std::min(count, static_cast<double>(pages)) : pages);
}

}  // namespace qox::SDF
