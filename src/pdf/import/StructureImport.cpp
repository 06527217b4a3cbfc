#include "pdf/import/StructureImport.h"

#include "base/core/Exception.h"
#include "base/text/KeyDeduplicator.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/import/PageImport.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

void StructureImport::Collect(SDF::ImportExclusions& excluded) {
  m_parts.Collect();
  excluded.objects.merge(m_parts.excluded);
  excluded.kept_places.merge(m_parts.kept_kids);
  excluded.tests.push_back([this](const Obj& object) { return m_parts.IsUnlistedKid(object); });
}

namespace {

using Renames = std::map<std::string, std::string>;

const std::string& Rename(Renames& renames, const SimpleStringDeduplicator& names, const std::string& name) {
  const auto found = renames.find(name);
  return found != renames.end() ? found->second : renames.emplace(name, names.Deduplicate(name)).first->second;
}

class Merger {
public:
  Merger(const Struct::StructImportCollector& parts, PDFDoc& destination, SDF::ImportObjClonerBase& cloner)
      : m_parts(parts),
        m_doc(destination),
        m_tree(Struct::STree::CreateFromPDFDoc(destination, true)),
        m_cloner(cloner) {}

  // Several elements get one of their own above them.
  void InsertTopElements(bool at_front) {
    std::vector<Obj*> copies;
    for (Obj* element : m_parts.top_elements)
      if (Obj* copy = Copy(*element); copy && !m_tree.Contains(*copy)) copies.push_back(copy);
    if (copies.empty()) return;
    Struct::SElement top(copies.front());
    if (copies.size() > 1) {
      top = Struct::SElement::Create(m_doc.GetDocument(), "Document");
      for (Obj* copy : copies) {
        Struct::SElement kid(copy);
        top.Insert(kid, UINT32_MAX);
      }
    }
    m_tree.Insert(top, at_front ? 0 : UINT32_MAX);
  }

  void AddParentTreeEntries() {
    std::vector<Struct::STree::ParentTreeEntry> entries;
    for (Obj* object : m_parts.objects_with_parent)
      if (Obj* owner = m_cloner.FindClone(*object))
        entries.push_back({FindCopy(ParentOf(*object, N::StructParent)), owner});
    for (Obj* page : m_parts.pages_with_parents) {
      Obj* owner = m_cloner.FindClone(*page);
      const Obj* marks = ParentOf(*page, N::StructParents);
      if (!owner || !marks || !marks->IsArray()) continue;
      Obj* copies = m_doc.GetDocument().CreateIndirectArray(static_cast<uint32_t>(marks->Size()));
      for (size_t i = 0; i < marks->Size(); ++i) {
        if (Obj* copy = FindCopy(marks->GetAt(i)))
          copies->PushBack(copy);
        else
          copies->PushBackNull();
      }
      entries.push_back({copies, owner});
    }
    m_tree.AddParentTreeEntries(entries);
  }

  void MergeClasses() {
    if (m_parts.classes.empty()) return;
    Obj& map = m_tree.GetOrCreateClassMap();
    const SimpleStringDeduplicator names([&](const std::string& name) { return map.FindObj(name) != nullptr; });
    Renames renames;
    for (const auto& [name, definition] : m_parts.classes)
      map.Put(Rename(renames, names, name), m_cloner.CloneObj(nullptr, *definition));
    m_cloner.FillCopies();
    ForEachCopy([&](Obj&, Obj& copy) {
      Obj* classes = SDF::FindLive(&copy, N::C);
      if (classes && classes->IsName()) classes->SetName(Rename(renames, names, classes->GetName()));
      for (size_t i = 0; classes && classes->IsArray() && i < classes->Size(); ++i)
        if (Obj* name = classes->GetAt(i); name->IsName()) name->SetName(Rename(renames, names, name->GetName()));
    });
  }

  void MergeIDs() {
    if (m_parts.ids.empty()) return;
    SDF::NameTree tree = m_tree.GetOrCreateIDTree();
    const SimpleStringDeduplicator names([&](const std::string& id) { return !tree.GetIterator(id).AtEnd(); });
    Renames renames;
    for (const auto& [id, element] : m_parts.ids)
      if (Obj* copy = FindCopy(element)) tree.Put(Rename(renames, names, id), copy);
    ForEachCopy([&](Obj& element, Obj& copy) {
      const Obj* id = SDF::FindLive(&element, N::ID);
      if (id && id->IsString()) copy.PutString(N::ID, Rename(renames, names, std::string(SDF::BytesOf(*id).View())));
    });
  }

  void MergeRoles() {
    if (m_parts.roles.empty()) return;
    Obj& map = m_tree.GetOrCreateRoleMap();
    std::set<std::string> used;
    for (SDF::DictEntry entry : map.Entries()) {
      used.insert(entry.key->c_str());
      if (entry.value->IsName()) used.insert(entry.value->GetName());
    }
    Renames renames;
    for (const auto& [role, target] : m_parts.roles) PlaceRole(role, map, used, renames);
    ForEachCopy([&](Obj& element, Obj& copy) {
      const Obj* type = SDF::FindName(&element, N::S);
      if (const auto found = renames.find(type ? type->GetName() : ""); found != renames.end())
        copy.PutName(N::S, found->second);
    });
  }

private:
  // Follows a role to the type that it means in the end, and comes back with names for all steps.
  void PlaceRole(const std::string& role, Obj& map, std::set<std::string>& used, Renames& renames) {
    std::vector<std::string> chain;
    std::set<std::string> on_chain;
    std::string name = role;
    for (auto step = m_parts.roles.find(name);
         step != m_parts.roles.end() && !renames.contains(name) && on_chain.insert(name).second;
         step = m_parts.roles.find(name)) {
      chain.push_back(name);
      name = step->second;
    }
    std::string target = renames.contains(name) ? renames[name] : name;
    const StrMapKeyDeduplicator names([&](const KeyAndValue& step) {
      const Obj* known = map.FindObj(step.first);
      return !(known && known->IsName(step.second)) && used.contains(step.first);
    });
    for (; !chain.empty(); chain.pop_back()) {
      const std::string free_name = names.Deduplicate({chain.back(), target}).first;
      map.PutName(free_name, target);
      used.insert(free_name);
      renames[chain.back()] = free_name;
      target = free_name;
    }
  }

  Obj* Copy(Obj& object) {
    Obj* copy = m_cloner.CloneObj(nullptr, object);
    m_cloner.FillCopies();
    return copy;
  }
  Obj* FindCopy(const Obj* object) const { return object ? m_cloner.FindClone(*object) : nullptr; }
  Obj* ParentOf(const Obj& object, SDF::Key key) const {
    return m_parts.parent_tree.GetValue(static_cast<int32_t>(object.FindObj(key)->GetNumber()));
  }
  template <class Action>
  void ForEachCopy(Action action) {
    for (Obj* element : m_parts.elements)
      if (Obj* copy = m_cloner.FindClone(*element)) action(*element, *copy);
  }

  const Struct::StructImportCollector& m_parts;
  PDFDoc& m_doc;
  Struct::STree m_tree;
  SDF::ImportObjClonerBase& m_cloner;
};

}  // namespace

void StructureImport::Merge(PDFDoc& destination, SDF::ImportObjClonerBase& cloner, bool at_front) {
  if (m_parts.top_elements.empty()) return;
  Merger merger(m_parts, destination, cloner);
  merger.InsertTopElements(at_front);
  merger.AddParentTreeEntries();
  merger.MergeClasses();
  merger.MergeIDs();
  merger.MergeRoles();
  destination.GetRoot()->PutDict(N::MarkInfo)->PutBool(N::Marked, true);
}

void StructureImport::Redirect(const SDF::ImportObjClonerBase& cloner, const Obj& source_annot,
                               Obj& replacement) const {
  const auto owner = m_parts.owners.find(&source_annot);
  const Obj* annot = cloner.FindClone(source_annot);
  Obj* element = owner == m_parts.owners.end() ? nullptr : cloner.FindClone(*owner->second);
  if (!annot || !element) return;
  SDF::ForEachInArrayOrSingle(*element, N::K, [&](Obj* kid, size_t) {
    const Struct::ContentItem item(kid, element);
    if (item.GetType() == Struct::ContentItem::e_OBJR && item.GetRefObj() == annot) kid->Put(N::Obj, &replacement);
  });
}

void ImportStructure(PDFDoc& destination, const std::vector<Page>& pages, SDF::ImportObjClonerMap& cloner) {
  if (pages.empty()) return;
  SDF::Document* src_doc = pages.front().GetSDFObj()->GetDoc();
  SDF::Document* dest_doc = &destination.GetDocument();
  QOX_REQUIRE_AS("dest_doc != src_doc", dest_doc != src_doc, "Same doc");
  const PDFDoc source{RefPtr<SDF::Document>(src_doc)};
  if (!source.GetStructTree()) return;
  StructureImport structure(source);
  for (Page page : pages)
    if (page.GetSDFObj() && page.GetSDFObj()->GetDoc() == src_doc) structure.AddPage(page);
  SDF::ImportExclusions excluded;
  structure.Collect(excluded);
  const SDF::ExclusionScope scope(cloner, excluded);
  structure.Merge(destination, cloner, false);
  for (Page page : pages) {
    const Page copy(cloner.FindClone(*page.GetSDFObj()));
    const uint32_t count = page.GetNumAnnots();
    if (copy.GetNumAnnots() != count) continue;  // some are missing, and nothing tells which one another has replaced
    for (uint32_t i = 0; i < count; ++i)
      if (copy.GetAnnot(i) != cloner.FindClone(*page.GetAnnot(i)))
        structure.Redirect(cloner, *page.GetAnnot(i), *copy.GetAnnot(i));
  }
}

}  // namespace qox::PDF
