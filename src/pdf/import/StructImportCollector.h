// Finds the part of a document's logical structure that describes some of its pages: what to copy along with them.
#pragma once

#include <map>
#include <string>
#include <unordered_set>
#include <vector>

#include "pdf/doc/DocIndex.h"
#include "pdf/structure/STree.h"

namespace qox::PDF::Struct {

class StructImportCollector {
public:
  using Objects = std::unordered_set<const SDF::Obj*>;

  explicit StructImportCollector(const PDFDoc& source);
  void AddPage(Page page);
  void Collect();                                    // when all pages are known
  bool IsUnlistedKid(const SDF::Obj& object) const;  // an element that a long list has and a copy must leave out

  // What was found, all of it the source's.
  std::vector<SDF::Obj*> top_elements;
  Objects excluded;                                                      // what a copy must leave out
  std::unordered_map<const SDF::Obj*, std::vector<uint32_t>> kept_kids;  // of long lists, the only ones that may stay
  std::vector<SDF::Obj*> elements;                                       // all that stay
  std::map<std::string, SDF::Obj*> classes;                              // that they name, from the class map
  std::map<std::string, SDF::Obj*> ids;                                  // that they have, from the ID tree
  std::map<std::string, std::string> roles;                              // steps of the role map from their types on
  std::map<const SDF::Obj*, SDF::Obj*> owners;                           // of the widgets
  std::vector<SDF::Obj*> objects_with_parent, pages_with_parents;        // that have a key of the parent tree
  SDF::NumberTree parent_tree;

private:
  SDF::Obj* FindParent(const SDF::Obj& object, SDF::Key key) const;
  void AddStructParentOwner(SDF::Obj& object, bool is_widget);
  void AddStructParentsOwner(SDF::Obj& object);
  void AddFormXObjects(std::vector<SDF::Obj*> to_do);
  void AddPageAnnots(Page page);
  bool FindWay(const SDF::Obj* element);
  void ForgetWays();
  const std::vector<uint32_t>* FindWantedKids(SDF::Obj& parent);
  void Filter();
  bool FilterElement(const SElement& element, size_t depth);
  bool IsForeignContent(const ContentItem& item) const;
  StringRef FindStandardType(const SDF::Obj& element) const;
  bool IsCell(const SDF::Obj& element) const;
  void KeepEmpty(const SElement& cell);
  void NoteNames(const SElement& element);
  void NoteRoles(std::string type);

  const STree m_root;
  const std::shared_ptr<ListIndex> m_lists;
  std::unordered_set<const SDF::Obj*> m_pages, m_seen_owners, m_with_parent, m_referenced, m_seen_elements;
  std::unordered_set<const SDF::Obj*> m_on_way;  // down to those referenced; empty when these don't tell it
  std::unordered_map<const SDF::Obj*, std::vector<const SDF::Obj*>> m_kids_on_way;
  std::unordered_set<const SDF::Obj*> m_with_long_lists;  // of which only some kids were looked at
};

}  // namespace qox::PDF::Struct
