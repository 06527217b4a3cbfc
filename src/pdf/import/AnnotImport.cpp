/*
 * Repairs the annotations of a copied page one at a time. Widgets are first handed to FormImport,
 * which gives them a field in the destination; then go-to targets, direct or under AA, are pointed
 * at copied pages through the page map.
 */
#include "pdf/import/AnnotImport.h"

#include "base/core/Exception.h"
#include "pdf/doc/Action.h"
#include "pdf/import/PageImport.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

void AnnotImport::Fix(Obj& source, Page page, uint32_t index) {
  Obj* copy = page.GetAnnot(index);
  if (SDF::HasName(&source, N::Subtype, N::Widget)) {
    copy = m_form.AddWidget(source, *copy, page);
    // From here on `copy` is the new widget, so the targets below land on it and not on the one
    // replaced.
    page.GetAnnots()->Replace(index, copy);
    if (m_on_replaced) m_on_replaced(source, *copy);
  }
  Obj* action = source.FindObj(N::A);
  if (SDF::ObjHolder place = CopyTarget(action ? action : source.FindObj(N::Dest)))
    copy->Put(N::Dest, std::move(place));
  const Obj* triggers = SDF::FindDict(&source, N::AA);
  if (!triggers) return;
  for (SDF::DictEntry entry : triggers->Entries())
    if (SDF::ObjHolder place = CopyTarget(entry.value))
      SDF::GetOrCreateDict(*copy, N::AA)
          .Put(*entry.key, Action::CreateGoto(m_doc.GetDocument(), std::move(place)).GetSDFObj());
}

// The place on a copied page that the action leads to; null when it leads elsewhere.
SDF::ObjHolder AnnotImport::CopyTarget(Obj* object) const {
  const Action action(object);
  if (!object || object->IsFree() || action.GetType() != ActionType::GoTo) return nullptr;
  const Destination place = action.GetDest();
  // Pages outside the map, like invalid destinations, end in null, and the caller then changes
  // nothing.
  const auto page = place.IsValid() ? m_pages.find(place.GetPage()) : m_pages.end();
  return page == m_pages.end() ? nullptr : CopyDestination(*action.GetDestObj(), page->second);
}

void FixCopiedAnnots(PDFDoc& doc, Page source, Page copy) {
  SDF::ImportObjClonerMap cloner(doc.GetDocument());
  FormImport form(doc, doc, cloner);
  // With this single pair, links to the source page itself lead to its copy; links to other pages
  // are left alone.
  const PageMap pages{{source.GetSDFObj(), copy.GetSDFObj()}};
  AnnotImport annots(doc, form, pages);
  for (uint32_t i = 0; i < std::min(source.GetNumAnnots(), copy.GetNumAnnots()); ++i) {
    try {
      annots.Fix(*source.GetAnnot(i), copy, i);
    } catch (const Common::Exception&) {  // a damaged annotation stays as it is
    }
  }
}

}  // namespace qox::PDF
