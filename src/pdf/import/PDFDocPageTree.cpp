// Pages come into the page tree and leave it. A node that grows beyond ten kids is split, so that a page is found in
// few steps. What pages inherit is given to each of them before the tree around them changes: it must not change their
// looks.
#include <cmath>

#include "base/core/Exception.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/import/PageImport.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/PageTree.h"
#include "sdf/doc/PageTreeRepair.h"
#include "sdf/import/Import.h"
#include "sdf/import/ImportObjCloner.h"
#include "sdf/linear/PageAttributes.h"
#include "sdf/trees/NumberTree.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr size_t kMostKids = 10;
constexpr size_t kKeptKids = 5;  // by a node that is split

struct Level {
  Obj* node;
  size_t index;  // in its /Kids, of the next level
};

void AddToCount(Obj& node, double pages) {
  Obj* count = node.Get(N::Count).Value();
  count->SetNumber(std::trunc(count->GetNumber()) + pages);
}

double CountPages(const Obj& kid) {
  const Obj* count = kid.FindObj(N::Kids) ? kid.FindObj(N::Count) : nullptr;
  return count && count->IsNumber() ? std::trunc(count->GetNumber()) : 1;
}

bool HasInheritable(const Obj& node) {
  return std::ranges::any_of(SDF::kInheritedByPages, [&](N key) { return node.FindObj(key); });
}

// Gives each page what it inherits through these nodes, the first of which is the root.
void PushDownAttributes(SDF::Document& doc, const std::vector<Level>& path) {
  const auto top = std::ranges::find_if(path, [](const Level& level) { return HasInheritable(*level.node); });
  if (top == path.end()) return;
  SDF::PageAttributes attributes(doc, SDF::ListPageTree(*top->node));
  for (SDF::Indirect* added : attributes.GetNewObjects()) {
    doc.xref.PushBack(added);
    added->SetDirty(true);
  }
  attributes.Apply();
  for (const Level& level : path)
    for (N key : SDF::kInheritedByPages)
      if (level.node->FindObj(key)) level.node->Erase(key);
}

void KeepInherited(Obj& copy, Page source) {
  for (N key : SDF::kInheritedByPages) {
    if (copy.FindObj(key)) continue;
    if (const Obj* value = source.FindInheritedAttribute(key)) copy.PutCopy(key, *value);
  }
}

// Copies annotations inside their document. Pages that they lead to stay the same ones, and so do form fields.
class AnnotCloner : public SDF::ImportObjClonerBase {
  using ImportObjClonerBase::ImportObjClonerBase;

  bool ShouldSkip(const Obj* parent, const Obj& object) const override {
    if (!object.IsIndirect() || object.IsFree() || !object.IsDict()) return false;
    const Obj* type = object.FindObj(N::Type);
    if (type && (type->IsName(N::Page) || type->IsName(N::Pages))) return true;
    const Obj* subtype = parent && parent->IsDict() ? parent->FindObj(N::Subtype) : nullptr;
    return subtype && subtype->IsName(N::Widget) && parent->FindObj(N::Parent) == &object;
  }
};

// A page that is in the tree already gets there once more, with annotations and form fields of its own.
Obj* Duplicate(PDFDoc& doc, Obj& page) {
  SDF::Document& impl = doc.GetDocument();
  Obj* copy = impl.AddObj(page.GetDirect()->Clone());
  KeepInherited(*copy, Page(&page));
  Obj* annots = copy->FindObj(N::Annots);
  if (!annots || !annots->IsArray()) return copy;
  AnnotCloner cloner(impl);
  annots = SDF::ImportObjHelper({annots}, cloner).front();
  copy->Put(N::Annots, annots);
  for (size_t i = 0; i < annots->Size(); ++i)
    if (Obj* annot = annots->GetAt(i); Page(annot).IsValid()) annot->Put(N::P, copy);
  FixCopiedAnnots(doc, Page(&page), Page(copy));
  return copy;
}

// The node keeps its first kids. The others go into new nodes behind it, a few into each: other producers put all pages
// into one node.
void SplitNode(SDF::Document& doc, Obj& node, const Level& parent) {
  SDF::Array& kids = *SDF::ToArray(node.FindObj(N::Kids));
  while (kids.Size() > kKeptKids) {
    const size_t rest = (kids.Size() - kKeptKids) % kMostKids;
    Obj* added = doc.CreateIndirectDict();
    added->PutName(N::Type, N::Pages);
    Obj* moved = added->PutArray(N::Kids);
    kids.MoveTail(kids.Size() - (rest ? rest : kMostKids), *SDF::ToArray(moved));
    double pages = 0;
    for (size_t i = 0; i < moved->Size(); ++i) {
      Obj* kid = moved->GetAt(i);
      const bool is_node = Page(kid).IsValid();
      pages += is_node ? CountPages(*kid) : 1;
      if (is_node) kid->Put(N::Parent, added);
    }
    added->PutNumber(N::Count, pages);
    AddToCount(node, -pages);
    parent.node->FindObj(N::Kids)->Insert(parent.index + 1, added);
    added->Put(N::Parent, parent.node);
  }
}

Obj* PutRootAbove(SDF::Document& doc, Obj& old_root) {
  Obj* root = doc.CreateIndirectDict();
  root->PutName(N::Type, N::Pages);
  root->PutCopy(N::Count, *old_root.FindObj(N::Count));
  root->PutArray(N::Kids)->PushBack(&old_root);
  doc.GetRoot()->Put(N::Pages, root);
  old_root.Put(N::Parent, root);
  return root;
}

// The path begins with the root and ends with the node that has a new kid.
void SplitLargeNodes(SDF::Document& doc, std::vector<Level> path) {
  for (size_t level = path.size() - 1; path[level].node->FindObj(N::Kids)->Size() > kMostKids; --level) {
    if (level == 0) path.insert(path.begin(), {PutRootAbove(doc, *path[level++].node), 0});
    SplitNode(doc, *path[level].node, path[level - 1]);
  }
}

// What comes into the tree for a page: itself, or a copy when it is in a tree already. The position is a page number.
Obj* TakePage(PDFDoc& doc, Page page, int32_t position) {
  Obj* taken = page.GetSDFObj();
  if (taken->IsDummyPage()) {
    taken = doc.PageCreate(page.GetMediaBox()).GetSDFObj();
  } else if (taken->GetDoc() != &doc.GetDocument()) {
    taken = ImportPages(doc, {page}, 0, position).front().GetSDFObj();
  } else if (taken->FindObj(N::Parent) || !taken->IsIndirect()) {
    taken = Duplicate(doc, *taken);
  }
  if (!taken->FindObj(N::Resources)) taken->PutDict(N::Resources);
  if (taken->FindObj(kFreshPage)) taken->Erase(kFreshPage);
  return taken;
}

std::vector<Level> GetPath(const iPageIteratorImpl& place, Obj& root) {
  std::vector<Level> path;
  for (int32_t i = 0; i < static_cast<int32_t>(place.GetKidsIndexStackSize()); ++i)
    path.push_back({place.GetNode(i), place.GetKidsIndex(i)});
  if (path.empty()) path.push_back({&root, 0});
  for (const Level& level : path) level.node->Get(N::Count);
  return path;
}

// Else the other document would change.
void RequireOwnPlace(const PDFDoc& doc, const PageIterator& at) {
  const iPageIteratorImpl& place = at.GetImpl();
  const Obj* root = place.GetKidsIndexStackSize() ? place.GetNode(0) : place.Current().GetSDFObj();
  QOX_REQUIRE(!root || root->GetDoc() == &doc.GetDocument(), "The page iterator belongs to another document");
}

// The page of a place that was found before the tree changed is the one that has its number now.
PageIterator Refresh(const PDFDoc& doc, const PageIterator& at) {
  return at.GetImpl().IsPathValid() ? at : doc.GetPageIterator(at.GetPageNumber());
}

// The end when there is no page.
PageIterator FindLastPage(const PDFDoc& doc) {
  PageIterator last = doc.GetPageIterator(0);
  if (doc.GetPageCount()) --last;
  return last.Current().GetSDFObj() ? last : doc.GetPageIterator(0);
}

void EnsureCount(const PDFDoc& doc) {
  Obj& root = *doc.GetPages();
  if (!root.FindObj(N::Count)) root.PutNumber(N::Count, doc.GetPageCount());
}

// The labels of pages are kept in a map from the first page of each range, counted from 0. Where it is damaged, pages
// come and go all the same.
template <class Change>
void ChangePageLabels(const PDFDoc& doc, Change&& change) {
  try {
    SDF::NumberTree labels(doc.GetRoot()->FindObj(N::PageLabels));
    if (labels.IsValid()) change(labels);
  } catch (const Common::Exception&) {
  }
}

}  // namespace

Page PDFDoc::PageCreate(const Rect& media_box) {
  Obj* page = mp_sdf_doc->CreateIndirectDict();
  page->PutName(N::Type, N::Page);
  page->PutRect(N::MediaBox, media_box);
  Obj* procedures = page->PutDict(N::Resources)->PutArray(N::ProcSet);
  for (N name : {N::PDF, N::Text, N::ImageB, N::ImageC, N::ImageI}) procedures->PushBackName(name);
  return page;
}

void PDFDoc::PageInsert(PageIterator& before, Page page) {
  Obj* page_dict = page.GetSDFObj();
  QOX_REQUIRE_AS("page_dict", page_dict, "NULL page can't be added to the document");
  const Obj* insert_at_pd = before.Current().GetSDFObj();
  QOX_REQUIRE_AS("insert_at_pd != NULL", insert_at_pd != NULL, "invalid iterator");
  QOX_REQUIRE_AS("page_dict->IsIndirect()", page_dict->GetDoc(), "Page dictionary must be indirect object");
  RequireOwnPlace(*this, before);

  // What is no page of its own would lose what it inherits, and a root without a number, or one that is a page, can't
  // be a parent.
  const Obj& pages = *GetPages();
  if (HasInheritable(pages) || !pages.IsIndirect() || !pages.FindObj(N::Kids)) {
    SDF::RepairPageTree(GetDocument());
    before = GetPageIterator(before.GetPageNumber());  // the root that it knows may be gone
  }
  EnsureCount(*this);
  if (!before.AtEnd()) before = Refresh(*this, before);
  const bool append = before.AtEnd();
  if (append) before = FindLastPage(*this);
  const auto number = static_cast<int32_t>(before.GetPageNumber());
  before.GetImpl().FixParentLinks();
  const std::vector<Level> path = GetPath(before.GetImpl(), *GetPages());
  const Level& parent = path.back();
  Obj* kids = parent.node->Get(N::Kids).Value();
  Obj& root = *path.front().node;
  root.PutNumber(N::Count, GetPageCount());  // a damaged tree may say anything
  root.PutName(N::Type, N::Pages);
  if (root.FindObj(N::Parent)) root.Erase(N::Parent);

  Obj* taken = TakePage(*this, page, append ? INT32_MAX : number);
  PushDownAttributes(GetDocument(), path);
  taken->Put(N::Parent, parent.node);
  kids->Insert(append ? SIZE_MAX : parent.index, taken);
  for (const Level& level : path) AddToCount(*level.node, 1);
  SplitLargeNodes(*mp_sdf_doc, path);
  if (append) return;

  // The first range of labels begins with the first page, whichever that is.
  ChangePageLabels(*this, [&](SDF::NumberTree& labels) { labels.ShiftKeys(std::max(number - 1, 1), 1); });
  before = GetPageIterator(number + 1);
}

void PDFDoc::PagePushFront(Page page) {
  PageIterator first = GetPageIterator(GetPageCount() ? 1 : 0);
  PageInsert(first, page);
}

void PDFDoc::PagePushBack(Page page) {
  PageIterator end = GetPageIterator(0);
  PageInsert(end, page);
}

void PDFDoc::PageRemove(const PageIterator& at) {
  RequireOwnPlace(*this, at);
  const uint32_t page_num = at.GetPageNumber();
  const PageIterator found = Refresh(*this, at);
  Obj* page_dict = found.Current().GetSDFObj();
  QOX_REQUIRE(page_dict && page_num != 0 && !found.AtEnd(),
              "Page can't be removed. PageIterator does not point to an existing page");
  if (!page_dict->IsDummyPage()) KeepInherited(*page_dict, Page(page_dict));
  EnsureCount(*this);
  PageIterator entry = found;
  if (Obj* removed = entry.GetImpl().RemoveEntry(); removed && Page(removed).IsValid()) removed->Erase(N::Parent);
  ChangePageLabels(*this, [&](SDF::NumberTree& labels) {
    const SDF::NTreeNode range = labels.GetIteratorAtOrBefore(static_cast<int32_t>(page_num) - 1);
    if (!range.AtEnd()) labels.EraseAndShift(range);
  });
}

}  // namespace qox::PDF
