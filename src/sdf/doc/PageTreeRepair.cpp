#include "sdf/doc/PageTreeRepair.h"

#include <algorithm>
#include <unordered_set>

#include "base/core/Exception.h"
#include "sdf/doc/BlankPage.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/PageTree.h"
#include "sdf/objects/Lookup.h"

namespace qox::SDF {

namespace {

bool IsUsable(const Obj& kid) {
  try {
    return !(kid.IsIndirect() && kid.IsFree()) && kid.IsDict();
  } catch (const Common::Exception&) {
    return false;
  }
}

bool IsPage(const Obj& object) {
  try {
    const Obj* type = IsUsable(object) ? object.FindObj(N::Type) : nullptr;
    return type && type->IsName(N::Page);
  } catch (const Common::Exception&) {
    return false;
  }
}

// All pages, in the order in which they lie in the file: those in an object stream where that lies.
std::vector<Indirect*> FindPageObjects(Document& doc) {
  using Place = std::pair<uint64_t, uint32_t>;
  std::vector<std::pair<Place, Indirect*>> found;
  for (Indirect* object : doc.xref) {
    if (!object || !object->GetNumber() || !IsPage(*object)) continue;
    const bool is_packed = object->GetState() == Indirect::e_compressed;
    const uint64_t location = object->GetLocation();
    found.push_back({is_packed
                         ? Place(doc.GetObj(static_cast<uint32_t>(location))->GetLocation(), object->GetGeneration())
                         : Place(location, 0),
                     object});
  }
  std::ranges::sort(found);
  std::vector<Indirect*> pages;
  for (const auto& [place, page] : found) pages.push_back(page);
  return pages;
}

// From the nodes above it, as far as they are still there.
void TakeInherited(Obj& page) {
  constexpr int kMostLevels = 100;
  const Obj* node = &page;
  try {
    for (int level = 0; level < kMostLevels && (node = node->FindObj(N::Parent)) && node->IsDict(); ++level)
      for (N key : kInheritedByPages)
        if (const Obj* value = node->FindObj(key); value && !page.FindObj(key)) page.PutCopy(key, *value);
  } catch (const Common::Exception&) {  // the rest is damaged
  }
}

// Some files have their only page where the tree belongs, often without its type. What has kids is a tree, whatever its
// type says.
bool IsPageAlone(const Obj& root) {
  return IsUsable(root) && !root.FindObj(N::Kids) && !HasName(&root, N::Type, N::Pages);
}

Obj* PutTreeAround(Document& doc, Obj* page) {
  if (!page->IsIndirect()) page = doc.AddObj(page->Clone());
  Obj* root = doc.AddObj(new Dict);
  root->PutName(N::Type, N::Pages);
  root->PutArray(N::Kids)->PushBack(page);
  page->Put(N::Parent, root);
  doc.GetRoot()->Put(N::Pages, root);
  return root;
}

struct InnerNode {
  Obj* object;
  size_t parent;  // its place in the list
  double pages;
};

// Each behind its parent. Their kids are usable then, and no inner node is there twice.
std::vector<InnerNode> RepairNodes(Document& doc, Obj* root, bool numbers_pages) {
  std::vector<InnerNode> nodes{{root, 0, 0}};
  std::unordered_set<const Obj*> seen{root};
  Obj* blank = nullptr;  // one for all places without a page: damaged files may have any number of them
  for (size_t n = 0; n < nodes.size(); ++n) {
    Obj* node = nodes[n].object;
    Obj* kids = GetPageKids(*node);
    for (size_t i = 0; i < kids->Size(); ++i) {
      Obj* kid = kids->GetAt(i);
      const bool is_usable = IsUsable(*kid);
      if (is_usable && !GetPageKids(*kid) && !IsPageWithoutKids(*kid)) kid->PutArray(N::Kids);  // others see a page
      const bool is_node = is_usable && GetPageKids(*kid);
      const bool is_repeated = is_usable && !seen.insert(kid).second;
      if (is_node && is_repeated) {  // the tree would have no end
        kids->EraseAt(i--);
        continue;
      }
      if (!is_usable || (numbers_pages && (is_repeated || !kid->IsIndirect()))) {
        kid = !is_usable && blank ? blank : doc.AddObj((is_usable ? kid : GetDummyPage(doc))->GetDirect()->Clone());
        if (!is_usable && !numbers_pages) blank = kid;
        if (node->IsIndirect()) kid->Put(N::Parent, node);  // nothing can refer to a direct one
        kids->Replace(i, kid);
        seen.insert(kid);
      }
      if (is_node) {
        nodes.push_back({kid, n, 0});
        continue;
      }
      if (!HasName(kid, N::Type, N::Page)) kid->PutName(N::Type, N::Page);
      ++nodes[n].pages;
    }
  }
  return nodes;
}

}  // namespace

bool GatherPages(Document& doc, Obj& catalog) {
  const std::vector<Indirect*> pages = FindPageObjects(doc);
  if (pages.empty()) return false;
  for (Indirect* page : pages) TakeInherited(*page);
  Obj* root = doc.AddObj(new Dict);
  root->PutName(N::Type, N::Pages);
  root->PutNumber(N::Count, static_cast<double>(pages.size()));
  Obj* kids = root->PutArray(N::Kids);
  for (Indirect* page : pages) {
    page->Put(N::Parent, root);
    kids->PushBack(page);
  }
  catalog.Put(N::Pages, root);
  return true;
}

void RepairPageTree(Document& doc, bool numbers_pages) {
  Obj* root = doc.GetRoot()->FindObj(N::Pages);
  if (root && IsPageAlone(*root)) root = PutTreeAround(doc, root);
  if (!root || !IsUsable(*root) || !GetPageKids(*root)) return;
  if (numbers_pages && !root->IsIndirect()) root = doc.GetRoot()->Put(N::Pages, doc.AddObj(root->Clone())).Value();
  std::vector<InnerNode> nodes = RepairNodes(doc, root, numbers_pages);
  for (size_t n = nodes.size(); n-- > 0;) {
    const auto& [node, parent, pages] = nodes[n];
    if (!HasName(node, N::Type, N::Pages)) node->PutName(N::Type, N::Pages);
    const Obj* count = node->FindObj(N::Count);
    if (!count || !count->IsNumber() || count->GetNumber() != pages) node->PutNumber(N::Count, pages);
    if (n) nodes[parent].pages += pages;
  }
}

}  // namespace qox::SDF
