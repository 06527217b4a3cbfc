#include "tools/content/Originals.h"

#include <algorithm>

#include "pdf/doc/PageIterator.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/ContentWalk.h"

namespace qox::PDF {
namespace {

using SDF::Indirect;
using SDF::N;
using SDF::Obj;

// Streams that are shown: of pages, forms, pictures and patterns
bool IsShown(const Obj& stream) {
  return SDF::HasName(&stream, N::Subtype, "Image") || SDF::HasName(&stream, N::Subtype, "Form") ||
         SDF::FindLive(&stream, N::PatternType);
}

// Annotations refer to their pages, and these to all others.
bool IsOfPageTree(const Obj& dictionary) {
  return SDF::HasName(&dictionary, N::Type, "Page") || SDF::HasName(&dictionary, N::Type, "Pages") ||
         SDF::FindLive(&dictionary, N::MediaBox);
}

// Finds all content that the object can lead to, whether a page shows it or not.
void Collect(Obj* start, std::set<Indirect*>& found) {
  std::set<Obj*> seen;
  std::vector<Obj*> waiting{start};
  while (!waiting.empty()) {
    Obj* const object = waiting.back();
    waiting.pop_back();
    if (!object || object->IsFree() || !seen.insert(object->GetDirect()).second) continue;
    if (object->IsArray()) {
      for (size_t i = 0; i < object->Size(); ++i) waiting.push_back(object->GetAt(i));
    } else if (object->IsStream() || (object->IsDict() && !IsOfPageTree(*object))) {
      if (object->IsStream() && IsShown(*object)) found.insert(AsIndirect(object));
      for (const SDF::DictEntry entry : object->Entries()) waiting.push_back(entry.value);
    }
  }
}

// The content that an element shows, but for what is within a form: its resources may list more than it uses.
void AddShown(const Element& element, std::set<Indirect*>& shown) {
  const GState& state = element.GetGState();
  Collect(state.GetFillPattern().GetSDFObj(), shown);
  Collect(state.GetStrokePattern().GetSDFObj(), shown);
  if (state.GetSoftMask()) Collect(state.GetSoftMask()->GetSDFObj(), shown);
  Obj* const object = element.GetXObject();
  if (element.GetType() != Element::e_form) {
    Collect(object, shown);
  } else {
    shown.insert(AsIndirect(object));
  }
}

}  // namespace

void Originals::Add(const Page& page) {
  m_pages.insert(page.GetSDFObj()->GetDirect());
  AddResources(page.FindInheritedAttribute(N::Resources));
  // A page's own resources hide those of the page tree, which hold originals all the same.
  constexpr int kDeepest = 100;
  const Obj* node = SDF::FindDict(page.GetSDFObj(), N::Parent);
  for (int depth = 0; node && depth < kDeepest; ++depth, node = SDF::FindDict(node, N::Parent))
    AddResources(SDF::FindDict(node, N::Resources));
}

void Originals::AddAnnotation(const Obj& annot) {
  if (Indirect* const object = AsIndirect(&annot)) m_originals.insert(object);
  for (const char* const key : {"AP", "MK"}) Collect(SDF::FindDict(&annot, key), m_originals);
}

void Originals::AddResources(Obj* resources) {
  const Indirect* const shared = AsIndirect(resources);
  if (!resources || (shared && !m_resources.insert(shared).second)) return;
  Collect(resources, m_originals);
  AddResourceLists(resources, m_lists);
}

// Fonts whose glyphs are content may have got all that their page had. They keep what the glyphs name.
void Originals::PruneFonts() {
  ResourceLists lists;
  for (PageIterator page = m_doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    if (!page.Current().IsValid() || !m_pages.contains(page.Current().GetSDFObj()->GetDirect())) continue;
    const Obj* const fonts = SDF::FindDict(page.Current().FindInheritedAttribute(N::Resources), N::Font);
    if (!fonts) continue;
    for (const SDF::DictEntry font : fonts->Entries()) {
      if (SDF::FindDict(font.value, N::CharProcs)) AddResourceLists(SDF::FindDict(font.value, N::Resources), lists);
    }
  }
  if (!lists.empty()) RemoveUnusedResources(m_doc.GetDocument(), lists);
}

// Only pages whose resources lead to an original can show it.
void Originals::Free() {
  PruneFonts();
  std::set<Indirect*> shown;
  ContentWalk walk([&shown](const Element& element) { AddShown(element, shown); });
  for (PageIterator page = m_doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    if (!page.Current().IsValid()) continue;
    Obj* const resources = page.Current().FindInheritedAttribute(N::Resources);
    Collect(page.Current().GetAnnots(), shown);
    if (m_pages.contains(page.Current().GetSDFObj()->GetDirect())) {
      Collect(resources, shown);
      continue;
    }
    std::set<Indirect*> listed;
    Collect(resources, listed);
    const bool leads_there = std::ranges::any_of(
        listed, [&](Indirect* object) { return m_originals.contains(object) && !shown.contains(object); });
    if (leads_there) walk.AddPage(page.Current());
  }
  for (Indirect* const object : m_originals) {
    if (!object->IsFree() && !shown.contains(object)) m_doc.GetDocument().FreeObj(*object);
  }
  if (!m_lists.empty()) RemoveUnusedResources(m_doc.GetDocument(), m_lists);
}

}  // namespace qox::PDF
