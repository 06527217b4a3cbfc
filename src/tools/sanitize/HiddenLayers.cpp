/*
 * Takes optional content groups that the document's configuration switches off out of the file,
 * with the content and annotations on them. FindHidden collects these groups as direct object
 * pointers, which the document-wide steps compare against. Pages go first, while memberships and
 * groups still exist to judge visibility by: annotations are removed, then LayerJudge rules on the
 * elements as RewritePage goes through the content. Only afterwards are memberships detached,
 * references erased from arrays and the group objects freed.
 */
#include "tools/sanitize/HiddenLayers.h"

#include <algorithm>
#include <set>

#include "pdf/annot/Annot.h"
#include "pdf/content/ShadowElement.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/ocg/Context.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/AllObjects.h"
#include "tools/content/Rewrite.h"
#include "tools/sanitize/StandInTexts.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;
using Groups = std::set<const Obj*>;

// Direct pointers serve as identity, so a group is recognised later through whichever reference
// leads to it. Without an OCGs array the set stays empty and the callers stop.
Groups FindHidden(const PDFDoc& doc, const OCG::Context& layers) {
  Groups hidden;
  const Obj* const groups = SDF::FindArray(doc.GetOCProperties(), N::OCGs);
  for (size_t i = 0; groups && i < groups->Size(); ++i) {
    const Obj* const group = groups->GetAt(i);
    if (group->IsDict() && !layers.GetState(group)) hidden.insert(group->GetDirect());
  }
  return hidden;
}

class LayerJudge final : public ContentJudge {
public:
  LayerJudge(const Page& page, OCG::Context& layers) : m_stand_ins(page, IsHidden, &layers) {}

  bool IsTouched(const Element& element) override {
    const Element::Type type = element.GetType();
    // Marks are touched even when visible, since Decide must see both ends to keep m_marks
    // balanced.
    return !element.IsOCVisible() || type == Element::e_form || type == Element::e_marked_content_begin ||
           type == Element::e_marked_content_end;
  }

  Fate Decide(Element& element, ElementWriter& out) override {
    switch (element.GetType()) {
      case Element::e_marked_content_begin:
        // One entry for each open mark lets begin and end share a fate: with a kept mark around a
        // dropped one the stack is {true, false}, so the first end is dropped and the second kept.
        m_marks.push_back(element.IsOCVisible());
        if (!m_marks.back()) return Fate::drop;
        return m_stand_ins.Has(element) ? m_stand_ins.LeaveOut(element, out) : Fate::keep;
      case Element::e_marked_content_end: {
        // An end without a begin finds an empty stack and stays.
        const bool stays = m_marks.empty() || m_marks.back();
        if (!m_marks.empty()) m_marks.pop_back();
        return stays ? Fate::keep : Fate::drop;
      }
      case Element::e_path:
        return element.IsClippingPath() ? KeepClip(element, out) : Fate::drop;  // for what comes behind the layer
      // These go in pairs or move the text position, so dropping one would upset visible content
      // around it.
      case Element::e_group_begin:
      case Element::e_group_end:
      case Element::e_text_begin:
      case Element::e_text_end:
      case Element::e_text_new_line:
        return Fate::keep;
      default:
        return element.IsOCVisible() ? Fate::keep : Fate::drop;
    }
  }

private:
  static bool IsHidden(const Element& element) { return IsPaintingElement(element) && !element.IsOCVisible(); }

  static Fate KeepClip(Element& path, ElementWriter& out) {
    ShadowElement clip(path);
    clip.SetPathFill(false);
    clip.SetPathStroke(false);
    out.WriteElement(clip);
    return Fate::replace;
  }

  StandInTexts m_stand_ins;
  std::vector<bool> m_marks;  // that are open: whether they stay
};

void RemoveAnnotations(Page page, const OCG::Context& layers, Originals& originals) {
  // Counting down keeps the indices still to come valid after a removal.
  for (uint32_t i = page.GetNumAnnots(); i-- > 0;) {
    if (layers.IsVisible(SDF::FindDict(page.GetAnnot(i), N::OC))) continue;
    RemoveStandInTexts(*page.GetAnnot(i));
    originals.AddAnnotation(*page.GetAnnot(i));
    page.AnnotRemove(i);
  }
}

// Content may be visible because a layer is hidden. It must stay so when that layer is gone.
void FreeFromLayers(Obj& membership, const Groups& hidden) {
  bool depends = SDF::FindArray(&membership, N::VE);
  SDF::ForEachInArrayOrSingle(membership, N::OCGs,
                              [&](const Obj* group, size_t) { depends |= hidden.contains(group->GetDirect()); });
  if (!depends) return;
  // With neither key left, the membership no longer names a group that could hide its content.
  membership.Erase(N::OCGs);
  membership.Erase(N::VE);
}

}  // namespace

bool HasHiddenLayers(const PDFDoc& doc) {
  Obj* const config = doc.GetOCGConfig();
  return config && !FindHidden(doc, OCG::Context(OCG::Config(config))).empty();
}

void RemoveHiddenLayers(const PDFDoc& doc, Originals& originals) {
  if (!doc.GetOCGConfig()) return;
  OCG::Context layers{OCG::Config(doc.GetOCGConfig())};
  const Groups hidden = FindHidden(doc, layers);
  if (hidden.empty()) return;
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    if (!page.Current().IsValid()) continue;
    RemoveAnnotations(page.Current(), layers, originals);
    originals.Add(page.Current());
    LayerJudge judge(page.Current(), layers);
    RewritePage(page.Current(), judge, &layers);
  }
  const auto for_each_container = [&](const auto& visit) {
    ForEachObject(doc.GetDocument(), [&](SDF::Indirect& object) { ForEachContainer(object, visit); });
  };
  // Must run before the arrays are purged: FreeFromLayers recognises a dependent membership by the
  // hidden groups still in its OCGs.
  for_each_container([&](Obj& container) {
    if (SDF::HasName(&container, N::Type, N::OCMD)) FreeFromLayers(container, hidden);
  });
  for_each_container([&](Obj& container) {  // such as the order in which a configuration lists them
    for (size_t i = container.IsArray() ? container.Size() : 0; i-- > 0;) {
      if (container.GetAt(i)->IsIndirect() && hidden.contains(container.GetAt(i)->GetDirect())) container.EraseAt(i);
    }
  });
  // Collected first, so that no object is freed while ForEachObject is still walking.
  std::vector<SDF::Indirect*> groups;
  ForEachObject(doc.GetDocument(), [&](SDF::Indirect& object) {
    if (hidden.contains(object.GetDirect())) groups.push_back(&object);
  });
  for (SDF::Indirect* const group : groups) doc.GetDocument().FreeObj(*group);
}

}  // namespace qox::PDF
