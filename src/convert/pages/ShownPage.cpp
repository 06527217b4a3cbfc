/*
 * Decides whether a page can be shown as it is or needs a copy with its annotations drawn or its
 * content flattened. The page and the pointer to the copies change together, after all steps that
 * may fail, so an error leaves the document's own page.
 */
#include "convert/pages/ShownPage.h"

#include "base/core/Exception.h"
#include "convert/pages/PageWalk.h"
#include "pdf/annot/Annot.h"

namespace qox::PDF {
namespace {

using Annots = ScratchPage::Annots;

// Most links show nothing.
bool ShowsAnnots(const Page& page, bool in_print) {
  for (uint32_t i = 0, count = page.GetNumAnnots(); i < count; ++i) {
    const Annot annot(page.GetAnnot(i));
    if (!annot.IsValid() || !annot.IsShown(in_print)) continue;
    // A link counts only with an appearance or a border that has a width; other annotations count
    // as soon as they are shown.
    if (annot.GetType() != Annot::e_link || annot.FindAppearance() || annot.GetBorderStyle().width > 0) return true;
  }
  return false;
}

}  // namespace

ShownPage::ShownPage(const PDFDoc& doc, uint32_t number, ScratchDoc& copies, Annots annots,
                     const FlattenSettings* flattening)
    : m_page(doc.GetPage(number)) {
  try {
    if (annots != Annots::left_out && !ShowsAnnots(m_page, annots == Annots::printed)) annots = Annots::left_out;
    // With settings to flatten, a copy is made even when no annotation shows.
    if (annots == Annots::left_out && !flattening) return;
    const Page copy = ScratchPage(copies, number, annots).GetPage();
    if (flattening) {
      FlattenSettings settings = *flattening;
      settings.packs_content = false;
      PageFlattener(settings, ReadLayers(copy).get()).Flatten(copy);
    }
    m_page = copy;
    m_copies = &copies;
  } catch (const Common::Exception&) {  // it is shown as it is
  }
}

const SDF::Obj* FindOriginal(const ScratchDoc* copies, const SDF::Obj* object) {
  // An object that the copies don't know stands for itself, and null stays null.
  const SDF::Obj* const original = copies && object ? copies->FindOriginal(*object) : nullptr;
  return original ? original : object ? object->GetDirect() : nullptr;
}

}  // namespace qox::PDF
