// What pages inherit from the page tree. In a linearized file each page says it itself, and the tree does not: the
// reader of one page then needs nothing but that page. The document learns of it when the file is its own.
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "sdf/doc/PageTree.h"
#include "sdf/objects/Objects.h"

namespace qox::SDF {

class PageAttributes {
public:
  PageAttributes(Document& doc, const std::vector<PageNode>& nodes);
  ~PageAttributes();

  // The object's value in the file. `room` keeps one that differs from the document's.
  const Obj& ValueInFile(Indirect& object, ObjHolder& room) const;
  // New objects, numbered behind the document's own: what several pages inherit and was no object of its own.
  const std::vector<Indirect*>& GetNewObjects() const noexcept { return m_new_objects; }
  // Gives the pages what they have in the file. The new objects are the caller's from then on.
  void Apply();

private:
  struct Addition {
    Indirect* page;
    N key;
    ObjHolder value;
  };
  Obj* Share(Obj& value);  // a reference to the inherited value

  Document& m_doc;
  std::vector<Addition> m_additions;       // by number of the page
  std::vector<const Indirect*> m_parents;  // inner nodes, by number
  std::vector<Indirect*> m_new_objects;
  std::unordered_map<const Obj*, Indirect*> m_shared;  // by the value that they are copies of
};

}  // namespace qox::SDF
