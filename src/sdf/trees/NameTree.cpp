/*
 * Finds or builds a tree below /Names in the catalog and leaves the work on its pairs to NTreeNode
 * and TreePut. It holds just a pointer to the root, so copies work on the same tree. Without a
 * root, lookups give the end or null, but Put needs one.
 */
#include "sdf/trees/NameTree.h"

#include "sdf/doc/Document.h"

namespace qox::SDF {

namespace {

Obj& GetOrMakeDict(Obj& parent, Key key) {
  Obj* found = parent.FindObj(key);
  // An entry of another kind is replaced too, so what it held is lost to the parent.
  return found && found->IsDict() ? *found : *parent.Put(key, parent.RequireDoc().CreateIndirectDict()).Value();
}

}  // namespace

NameTree NameTree::Create(Document& doc, Key name) {
  Obj& catalog = GetOrMakeDict(**doc.xref.GetEntry(0), N::Root);
  Obj& root = GetOrMakeDict(GetOrMakeDict(catalog, N::Names), name);
  // A root with neither pairs nor kids becomes an empty leaf.
  if (!root.FindObj(N::Names) && !root.FindObj(N::Kids)) root.PutArray(N::Names);
  return NameTree(&root);
}

NameTree NameTree::Find(Document& doc, Key name) {
  Obj* catalog = doc.GetObj(0)->FindObj(N::Root);
  Obj* names = catalog ? catalog->FindObj(N::Names) : nullptr;
  return NameTree(names && names->IsDict() ? names->FindObj(name) : nullptr);
}

NTreeNode NameTree::GetIterator(StringRef key) const {
  return m_root ? NTreeNode(TreeKind::names, *m_root, Str(key)) : NTreeNode();
}

NTreeNode NameTree::GetIteratorBegin() const { return m_root ? NTreeNode(TreeKind::names, *m_root) : NTreeNode(); }

Obj* NameTree::GetValue(StringRef key) const {
  const NTreeNode found = GetIterator(key);
  return found.AtEnd() ? nullptr : found.Value();
}

void NameTree::Put(StringRef key, Obj* value) { TreePut(TreeKind::names, *m_root, std::make_unique<Str>(key), value); }
void NameTree::Erase(StringRef key) { GetIterator(key).Erase(); }

}  // namespace qox::SDF
