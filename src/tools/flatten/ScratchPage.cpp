/*
 * Copies a page into a document of its own, removes the annotations that aren't wanted and draws
 * the others into the content. All pages of one ScratchDoc go through the same cloner, which also
 * notes the objects it is asked about. From these notes FindOriginal leads from a copy back to its
 * source, and DropPictures tells shared images from those made later.
 */
#include "tools/flatten/ScratchPage.h"

#include "base/core/Exception.h"
#include "forms/pages/Flatten.h"
#include "pdf/annot/Annot.h"
#include "pdf/import/PageImport.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

// Flattening draws all that are left.
void RemoveAnnots(Page page, ScratchPage::Annots kept) {
  // Goes backwards, since a removal moves up the annotations behind it.
  for (uint32_t i = page.GetNumAnnots(); i-- > 0;) {
    const Annot annot(page.GetAnnot(i));
    const bool is_kept =
        kept != ScratchPage::Annots::left_out && annot.IsValid() && annot.IsShown(kept == ScratchPage::Annots::printed);
    if (!is_kept) page.AnnotRemove(i);
  }
}

}  // namespace

bool ScratchDoc::Cloner::ShouldSkip(const SDF::Obj* parent, const SDF::Obj& object) const {
  // Only takes a note: the clone need not exist yet at this moment, so FindSource looks for it
  // later.
  if (object.IsIndirect()) m_seen.push_back(&object);
  return ImportObjClonerMap::ShouldSkip(parent, object);
}

const SDF::Obj* ScratchDoc::Cloner::FindSource(const SDF::Obj& copy) const {
  // The exchange empties the notes, so each question handles only what came since the last one.
  // Objects that were skipped have no clone and are left out.
  for (const SDF::Obj* const source : std::exchange(m_seen, {}))
    if (const SDF::Obj* const clone = FindClone(*source)) m_sources.try_emplace(clone, source);
  const auto found = m_sources.find(&copy);
  return found == m_sources.end() ? nullptr : found->second->GetDirect();
}

const SDF::Obj* ScratchDoc::FindOriginal(const SDF::Obj& copy) const {
  const SDF::Indirect* const owner = copy.GetIndirect();
  // An object that merely lies inside an indirect one has the same owner but is not the owner's
  // own value, and must not be taken for it.
  return owner && owner->GetDirect() == copy.GetDirect() ? m_cloner.FindSource(*owner) : nullptr;
}

void ScratchDoc::DropPictures(const Page& page) const {
  const SDF::Obj* const objects = SDF::FindDict(SDF::FindDict(page.GetSDFObj(), SDF::N::Resources), SDF::N::XObject);
  if (!objects) return;
  // An image with an original shares its data with the source and must stay; only the others are
  // emptied.
  for (const SDF::DictEntry entry : objects->Entries())
    if (SDF::HasName(entry.value, SDF::N::Subtype, SDF::N::Image) && !FindOriginal(*entry.value))
      entry.value->SetStreamData(nullptr, 0, nullptr);
}

ScratchPage::ScratchPage(ScratchDoc& home, uint32_t number, Annots annots) {
  const std::vector<Page> copies =
      ImportPages(home.m_copies, {home.m_source.GetPage(number)}, home.m_cloner, e_skip_form | e_skip_structure, 1);
  QOX_REQUIRE(copies.size() == 1, "The page can't be copied");
  m_page = copies[0];
  RemoveAnnots(m_page, annots);
  if (annots != Annots::left_out) FlattenPage(m_page, e_flatten_all);
}

}  // namespace qox::PDF
