/*
 * Works out what each page inherits and builds the values that the file will have, while the
 * document stays as it is. The constructor collects the additions for pages and the list of inner
 * nodes; ValueInFile merges them into a copy on request, and Apply finally moves the additions
 * into the document's pages. The new objects belong to this class until then.
 */
#include "sdf/linear/PageAttributes.h"

#include <algorithm>
#include <array>

#include "sdf/doc/Document.h"
#include "sdf/objects/Visitors.h"

namespace qox::SDF {
namespace {

Obj* MakeDefault(N key) {
  if (key == N::Resources) return new Dict;
  if (key != N::MediaBox) return nullptr;
  std::unique_ptr<Array> box(new Array(4));
  for (double side : {0, 0, 612, 792}) box->PushBackNumber(side);
  return box.release();
}

}  // namespace

PageAttributes::PageAttributes(Document& doc, const std::vector<PageNode>& nodes) : m_doc(doc) {
  std::vector<std::array<Obj*, std::size(kInheritedByPages)>> inherited(nodes.size());
  for (size_t i = 0; i < nodes.size(); ++i) {
    Indirect& node = *nodes[i].object;
    if (!nodes[i].is_page) m_parents.push_back(&node);
    // A parent must stand before its children in nodes, or its row would still be empty here.
    inherited[i] = inherited[nodes[i].parent];
    for (size_t k = 0; k < std::size(kInheritedByPages); ++k) {
      Obj* own = node.FindObj(kInheritedByPages[k]);
      Obj*& value = inherited[i][k];
      if (!nodes[i].is_page) {
        if (own) value = own;
      } else if (!own) {
        Obj* added = value ? Share(*value) : MakeDefault(kInheritedByPages[k]);
        if (added) m_additions.push_back({&node, kInheritedByPages[k], ObjHolder(added)});
      }
    }
  }
  // ValueInFile finds its entries by binary search, so both lists must be sorted by number.
  std::ranges::stable_sort(m_additions, ObjNumLess(), &Addition::page);
  std::ranges::sort(m_parents, ObjNumLess());
}

PageAttributes::~PageAttributes() {
  // Additions can refer to the new objects, so they go first. After Apply both lists are empty.
  m_additions.clear();
  for (Indirect* object : m_new_objects) {
    object->UnloadDirect();
    delete object;
  }
}

Obj* PageAttributes::Share(Obj& value) {
  if (value.IsIndirect() || !value.IsContainer()) return value.Clone();
  Indirect*& shared = m_shared[&value];
  if (shared) return shared;
  // If the xref has 120 entries, the new objects get 120, 121 and so on, the same places that
  // ObjectGraph gives them in m_objects.
  const auto number = static_cast<uint32_t>(m_doc.xref.GetSize() + m_new_objects.size());
  m_new_objects.push_back(new Indirect(m_doc, value.Clone(), 0, number, 0, Indirect::e_in_use, false));
  return shared = m_new_objects.back();
}

const Obj& PageAttributes::ValueInFile(Indirect& object, ObjHolder& room) const {
  const auto additions = std::ranges::equal_range(m_additions, &object, ObjNumLess(), &Addition::page);
  const bool is_parent = std::ranges::binary_search(m_parents, &object, ObjNumLess());
  if (additions.empty() && !is_parent) return *object.GetDirect();
  std::unique_ptr<Dict> dict(new Dict);
  for (auto [key, value] : object.Entries()) dict->Put(*key, value->Clone());
  if (is_parent)
    for (N key : kInheritedByPages) dict->Erase(key);
  for (const Addition& addition : additions) dict->Put(addition.key, addition.value->Clone());
  AssocIndirectVst(&object).Visit(*dict);  // strings are encrypted for their object
  room = std::move(dict);
  return *room;
}

void PageAttributes::Apply() {
  // This drops the pointers without deleting the objects, so the caller must have copied the list
  // before.
  m_new_objects.clear();
  for (Addition& addition : m_additions) addition.page->Put(addition.key, std::move(addition.value));
  m_additions.clear();
}

}  // namespace qox::SDF
