#include "sdf/doc/PageTree.h"

#include <algorithm>
#include <set>
#include <unordered_set>

#include "base/core/Exception.h"
#include "sdf/doc/SDFDoc.h"

namespace qox::SDF {

std::vector<PageNode> ListPageTree(DocImpl& doc, const std::vector<bool>& known_pages) {
  Obj* root = doc.GetRoot()->FindObj(N::Pages);
  return root ? ListPageTree(*root, known_pages) : std::vector<PageNode>();
}

std::vector<PageNode> ListPageTree(Obj& root, const std::vector<bool>& known_pages) {
  std::vector<PageNode> nodes;
  std::vector<bool> seen(root.RequireDoc().GetImpl().xref.GetSize());
  std::vector<std::pair<Obj*, size_t>> waiting{{&root, 0}};
  while (!waiting.empty()) {
    const auto [node, parent] = waiting.back();
    waiting.pop_back();
    if (!node->IsIndirect() || node->GetObjNum() >= seen.size() || seen[node->GetObjNum()]) continue;
    seen[node->GetObjNum()] = true;
    if (node->GetObjNum() < known_pages.size() && known_pages[node->GetObjNum()]) {
      nodes.push_back({static_cast<Indirect*>(node), parent, true});
      continue;
    }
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

bool HasPage(const Obj& node, std::set<const Obj*>& path) {
  if (!node.IsDict() || path.size() > 100 || !path.insert(node.GetDirect()).second) return false;
  const Obj* kids = GetKids(node);
  if (!kids) {
    const Obj* type = node.FindObj(N::Type);
    return !type || !type->IsName(N::Pages);
  }
  for (size_t i = 0; i < kids->Size(); ++i)
    if (HasPage(*kids->GetAt(i), path)) return true;
  return false;
}

class BlankPage final : public DocPart {
public:
  explicit BlankPage(DocImpl& doc) : m_page(*new DummyPage(doc)) {}
  // Objects of the document may refer to the page, and go later.
  ~BlankPage() override {
    m_page.UnloadDirect();
    m_page.GetDocImpl().xref.Retire(&m_page);
  }

  Obj* Get() {
    std::lock_guard lock(m_page.GetDocImpl().object_lock);
    if (!m_page.Loaded()) {
      std::unique_ptr<Dict> page(new Dict);
      page->PutName(N::Type, N::Page);
      page->PutRect(N::MediaBox, 0, 0, 612, 792);
      page->PutDict(N::Resources);
      m_page.SetDirect(std::move(page));
    }
    return &m_page;
  }

private:
  DummyPage& m_page;
};

}  // namespace

Obj* GetDummyPage(DocImpl& doc) { return doc.Part<BlankPage>().Get(); }

bool HasSoundPages(const Obj& catalog) {
  const Obj* pages = catalog.FindObj(N::Pages);
  if (!pages || !pages->IsDict()) return false;
  const Obj* count = pages->FindObj(N::Count);
  std::set<const Obj*> path;
  return (count && count->IsNumber() && count->GetNumber() == 0) || HasPage(*pages, path);
}

namespace {

bool IsPage(const Obj& object) {
  try {
    const Obj* type = IsUsable(object) ? object.FindObj(N::Type) : nullptr;
    return type && type->IsName(N::Page);
  } catch (const Common::Exception&) {
    return false;
  }
}

// All pages, in the order in which they lie in the file: those in an object stream where that lies.
std::vector<Indirect*> FindPageObjects(DocImpl& doc) {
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

}  // namespace

bool GatherPages(DocImpl& doc, Obj& catalog) {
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

void RepairPageTree(DocImpl& doc) {
  struct Node {
    Obj* object;
    size_t parent;
    double pages;
  };
  Obj* root = doc.GetRoot()->FindObj(N::Pages);
  if (root && IsPage(*root)) {  // the only one, without a tree
    Obj* page = root->IsIndirect() ? root : doc.AddObj(root->Clone());
    root = doc.AddObj(new Dict);
    root->PutName(N::Type, N::Pages);
    root->PutArray(N::Kids)->PushBack(page);
    page->Put(N::Parent, root);
    doc.GetRoot()->Put(N::Pages, root);
  }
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
        kid = doc.AddObj((is_usable ? kid : GetDummyPage(doc))->GetDirect()->Clone());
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
  const Obj* kids = GetKids(root);
  if (!value && !kids) return 1;
  const double count = value && value->IsNumber() ? value->GetNumber() : -1;
  DocImpl& doc = root.RequireDoc().GetImpl();
  const bool has_pages = kids && kids->Size();
  if (count >= has_pages && count <= static_cast<double>(doc.xref.GetSize())) return static_cast<uint32_t>(count);
  // Each inner node adds its kids and is one itself. A page may be there more than once.
  uint64_t pages = 1;
  for (const PageNode& node : ListPageTree(doc))
    if (!node.is_page) pages += node.object->FindObj(N::Kids)->Size() - 1;
  return static_cast<uint32_t>(count > 0 ? std::min(count, static_cast<double>(pages)) : pages);
}

}  // namespace qox::SDF
