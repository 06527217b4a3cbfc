// A map from byte strings to objects: named destinations, attachments, scripts.
#pragma once

#include "sdf/trees/NTreeNode.h"

namespace qox::SDF {

class Document;

class NameTree {
public:
  explicit NameTree(Obj* root = nullptr) noexcept : m_root(root) {}
  static NameTree Create(Document& doc, Key name);  // of /Names in the catalog, made when it is missing
  static NameTree Find(Document& doc, Key name);    // invalid when the document has none

  bool IsValid() const { return m_root && !m_root->IsFree() && m_root->IsDict(); }
  Obj* GetSDFObj() const noexcept { return m_root; }

  NTreeNode GetIterator(StringRef key) const;  // the end when the key is missing
  NTreeNode GetIteratorBegin() const;
  Obj* GetValue(StringRef key) const;  // null when the key is missing
  void Put(StringRef key, Obj* value);
  void Erase(StringRef key);

private:
  Obj* m_root;
};

}  // namespace qox::SDF
