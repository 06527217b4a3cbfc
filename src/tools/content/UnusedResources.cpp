#include "tools/content/UnusedResources.h"

#include <map>
#include <set>
#include <string>

#include "base/core/Exception.h"
#include "pdf/content/ContentNames.h"
#include "pdf/content/EnclosedContent.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/AllObjects.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

constexpr N kCategories[] = {N::ColorSpace, N::Pattern, N::Shading, N::XObject, N::Font, N::ExtGState, N::Properties};
constexpr size_t kUsualCategories = 5;  // the others are small

class Pruner {
public:
  // Without lists, resources of all usual categories may go.
  Pruner(SDF::Document& doc, const ResourceLists* lists) : m_doc(doc), m_lists(lists) {}

  void Run() {
    Keep(SDF::FindDict(SDF::FindDict(m_doc.GetRoot(), N::AcroForm), N::DR));  // new text of fields needs its fonts
    ForEachObject(m_doc, [this](SDF::Indirect& object) {
      if (IsContent(object)) Add(object, SDF::FindDict(&object, N::Resources));
      ForEachContainer(object, [this](Obj& container) { AddContainer(container); });
    });
    for (const auto& [list, used] : m_used) Prune(*list, used);
  }

private:
  template <class Visit>
  void ForEachList(const Obj* resources, Visit visit) const {
    const size_t count = m_lists ? std::size(kCategories) : kUsualCategories;
    for (size_t i = 0; i < count; ++i) {
      Obj* const list = SDF::FindDict(resources, kCategories[i]);
      if (list && (!m_lists || m_lists->contains(list->GetDirect()))) visit(*list->GetDirect());
    }
  }

  static bool IsContent(const Obj& object) {
    return object.IsStream() && (SDF::FindLive(&object, N::Resources) || SDF::HasName(&object, N::Subtype, N::Form) ||
                                 SDF::FindLive(&object, N::PatternType));
  }

  // Viewers look for what the content's own resources lack in those of whatever shows it. With lists, what nobody is to
  // see any more must not stay for that.
  void Add(const Obj& stream, const Obj* resources) {
    if (m_lists && !IsConcerned(resources)) return;
    ContentNames names = ReadNames(stream);
    Use(names, resources);
    if (m_lists) return;
    ForEachList(resources, [&](const Obj& list) {
      for (const SDF::DictEntry entry : list.Entries()) names.erase(entry.key->GetName());
    });
    m_everywhere.merge(names);
  }
  // Content without resources has those of whatever shows it.
  bool IsConcerned(const Obj* resources) const {
    bool has_any = !resources;
    ForEachList(resources, [&](const Obj&) { has_any = true; });
    return has_any;
  }
  void Use(const ContentNames& names, const Obj* resources) {
    if (!resources) m_everywhere.insert(names.begin(), names.end());
    ForEachList(resources, [&](Obj& list) { m_used[&list].insert(names.begin(), names.end()); });
  }

  void AddContainer(Obj& container) {
    if (!container.IsDict() && !container.IsStream()) return;
    // Images and shadings may call a colour space of the page by its name.
    if (const Obj* const space = SDF::FindName(&container, N::ColorSpace)) m_everywhere.insert(space->GetName());
    if (const Obj* const glyphs = SDF::FindDict(&container, N::CharProcs)) {
      for (const SDF::DictEntry glyph : glyphs->Entries()) {
        if (glyph.value->IsStream()) Add(*glyph.value, SDF::FindDict(&container, N::Resources));
      }
    }
    if (SDF::HasName(&container, N::Type, "Pages"))  // perhaps no page below uses any of it
      ForEachList(SDF::FindDict(&container, N::Resources), [this](Obj& list) { m_used[&list]; });
    const Obj* const contents = container.IsDict() ? SDF::FindLive(&container, N::Contents) : nullptr;
    if (contents && (contents->IsStream() || contents->IsArray())) AddPage(&container);
  }

  // Pages outside of the page tree are some, too.
  void AddPage(const Page& page) {
    const Obj* const resources = page.FindInheritedAttribute(N::Resources);
    if (!resources || !resources->IsDict() || !IsConcerned(resources)) return;
    try {
      ContentNames names;
      AddNames(ReadContent(page), names);
      Use(names, resources);
    } catch (const Common::Exception&) {  // nobody knows what it uses
      Keep(resources);
    }
  }

  void Keep(const Obj* resources) {
    ForEachList(resources, [this](const Obj& list) { m_kept.insert(&list); });
  }

  void Prune(Obj& list, const ContentNames& used) {
    if (m_kept.contains(&list)) return;
    std::vector<std::string> unused;
    for (const SDF::DictEntry entry : list.Entries()) {
      const std::string_view name = entry.key->GetName();
      const bool is_default_space = name.starts_with("Default");  // that images use without a name
      if (!is_default_space && !used.contains(name) && !m_everywhere.contains(name)) unused.emplace_back(name);
    }
    for (const std::string& name : unused) list.Erase(name);
  }

  SDF::Document& m_doc;
  const ResourceLists* m_lists;
  std::map<Obj*, ContentNames> m_used;  // by the list of a category
  ContentNames m_everywhere;
  std::set<const Obj*> m_kept;  // lists
};

}  // namespace

void RemoveUnusedResources(SDF::Document& doc) { Pruner(doc, nullptr).Run(); }
void RemoveUnusedResources(SDF::Document& doc, const ResourceLists& lists) { Pruner(doc, &lists).Run(); }

void AddResourceLists(const Obj* resources, ResourceLists& lists) {
  for (const N category : kCategories) {
    if (const Obj* const list = SDF::FindDict(resources, category)) lists.insert(list->GetDirect());
  }
}

}  // namespace qox::PDF
