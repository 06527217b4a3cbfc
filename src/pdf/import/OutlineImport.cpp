#include "pdf/import/OutlineImport.h"

#include <unordered_map>
#include <vector>

#include "base/core/Exception.h"
#include "pdf/doc/Action.h"
#include "pdf/doc/Bookmark.h"
#include "pdf/doc/DocIndex.h"
#include "sdf/doc/Document.h"
#include "sdf/import/ImportObjCloner.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr uint32_t kNone = UINT32_MAX;

// The items of an outline, each before what is below it, and where they lead. Who splits a document asks for every page
// of it: the outline must not be walked each time.
struct OutlineTargets {
  struct Item {
    Bookmark source;
    uint32_t parent;  // kNone at the top
  };
  explicit OutlineTargets(const PDFDoc& doc);
  void AddTarget(uint32_t index);

  std::vector<Item> items;
  std::unordered_map<const Obj*, std::vector<uint32_t>> by_page;
  std::vector<uint32_t> other_actions;
};

OutlineTargets::OutlineTargets(const PDFDoc& doc) {
  std::vector<Item> to_do{{doc.GetFirstBookmark(), kNone}};
  while (!to_do.empty()) {
    const Item item = to_do.back();
    to_do.pop_back();
    if (!item.source.IsValid()) continue;
    const auto index = static_cast<uint32_t>(items.size());
    items.push_back(item);
    AddTarget(index);
    to_do.push_back({item.source.GetNext(), item.parent});
    to_do.push_back({item.source.GetFirstChild(), index});
  }
}

void OutlineTargets::AddTarget(uint32_t index) try {
  const Action action(items[index].source.GetAction());
  if (!action.IsValid()) return;
  if (action.GetType() != ActionType::GoTo)
    other_actions.push_back(index);
  else if (const Destination place = action.GetDest(); place.IsValid())
    by_page[place.GetPage()].push_back(index);
} catch (const Common::Exception&) {  // a damaged one leads nowhere
}

// What is damaged of it counts as missing.
void CopyLook(Bookmark source, Bookmark copy) {
  const Obj* const item = source.GetSDFObj();
  copy.SetTitle(SDF::FindText(item, N::Title));
  const Obj* const color = SDF::FindArray(item, N::C);
  const auto get_part = [color](size_t i) {
    const Obj* const part = color && i < color->Size() ? color->GetAt(i) : nullptr;
    return part && part->IsNumber() ? part->GetNumber() : 0;
  };
  copy.SetColor(get_part(0), get_part(1), get_part(2));
  copy.SetFlags(SDF::FindNumber(item, N::F) ? source.GetFlags() : 0);
}

class OutlineCopier {
public:
  OutlineCopier(const OutlineTargets& outline, const PageMap& pages, PDFDoc& destination,
                SDF::ImportObjClonerBase& cloner, uint32_t flags)
      : m_outline(outline), m_pages(pages), m_doc(destination), m_cloner(cloner), m_flags(flags) {
    for (const auto& [page, copy] : pages)
      if (const auto found = outline.by_page.find(page); found != outline.by_page.end()) Select(found->second);
    if (!(flags & e_import_goto_bookmarks)) Select(outline.other_actions);
  }

  void Run(bool at_front) {
    Bookmark previous;
    for (auto top = m_items.begin(); top != m_items.end();) {
      auto end = std::next(top);
      while (end != m_items.end() && m_outline.items[end->first].parent != kNone) ++end;
      // From the last item to the first, so that each is complete before it joins the one above it.
      for (auto item = end; item != top;) Copy(*--item);
      const Bookmark copy = top->second.copy;
      top = end;
      if (!copy.IsValid()) continue;
      if (previous.IsValid())
        previous.AddNext(copy);
      else
        m_doc.AddRootBookmark(copy.GetSDFObj(), at_front);
      previous = copy;
    }
  }

private:
  struct Copied {
    Bookmark copy;                   // when there is a reason for one
    std::vector<Bookmark> children;  // last one first
  };

  // The items above those selected come along.
  void Select(const std::vector<uint32_t>& indices) {
    for (uint32_t index : indices)
      while (index != kNone && m_items.try_emplace(index).second) index = m_outline.items[index].parent;
  }

  void Copy(std::pair<const uint32_t, Copied>& entry) {
    auto& [copy, children] = entry.second;
    const auto& [source, parent] = m_outline.items[entry.first];
    if (Obj* target = CopyTarget(source)) {
      copy = m_doc.GetDocument().CreateIndirectDict();
      copy.SetAction(target);
    }
    if (!copy.GetSDFObj() && children.empty()) return;
    if (!copy.GetSDFObj()) copy = m_doc.GetDocument().CreateIndirectDict();
    for (; !children.empty(); children.pop_back()) copy.AddChild(children.back());
    CopyLook(source, copy);
    if (parent != kNone) m_items.at(parent).children.push_back(copy);
  }

  // Null when the item leads to no copied page and has no action to keep. A damaged action costs only itself.
  Obj* CopyTarget(Bookmark source) try {
    const Action action(source.GetAction());
    if (!action.IsValid()) return nullptr;
    if (action.GetType() != ActionType::GoTo) {
      if (m_flags & e_import_goto_bookmarks) return nullptr;
      Obj* copy = m_cloner.CloneObj(nullptr, *action.GetSDFObj());
      m_cloner.FillCopies();  // before that, a copy doesn't know what it is
      return copy;
    }
    const Destination place = action.GetDest();
    const auto found = place.IsValid() ? m_pages.find(place.GetPage()) : m_pages.end();
    if (found == m_pages.end()) return nullptr;
    return Action::CreateGoto(m_doc.GetDocument(), CopyDestination(*action.GetDestObj(), found->second)).GetSDFObj();
  } catch (const Common::Exception&) {
    return nullptr;
  }

  const OutlineTargets& m_outline;
  const PageMap& m_pages;
  PDFDoc& m_doc;
  SDF::ImportObjClonerBase& m_cloner;
  const uint32_t m_flags;
  std::map<uint32_t, Copied> m_items;  // by their index in the outline
};

}  // namespace

void MergeOutline(const PDFDoc& source, const PageMap& pages, PDFDoc& destination, SDF::ImportObjClonerBase& cloner,
                  uint32_t flags, bool at_front) {
  const std::shared_ptr<const OutlineTargets> outline = UntilChanged<OutlineTargets>::Get(source);
  OutlineCopier(*outline, pages, destination, cloner, flags).Run(at_front);
}

}  // namespace qox::PDF
