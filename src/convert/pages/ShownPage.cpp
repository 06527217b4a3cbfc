#include "convert/pages/ShownPage.h"

#include "base/core/Exception.h"
#include "convert/pages/PageWalk.h"
#include "pdf/annot/Annot.h"

namespace qox::PDF {
namespace {

// Links have looks of their own only seldom.
bool ShowsAnnots(const Page& page, bool in_print) {
  for (uint32_t i = 0, count = page.GetNumAnnots(); i < count; ++i) {
    const Annot annot(page.GetAnnot(i));
    if (!annot.IsValid() || !annot.IsShown(in_print)) continue;
    if (annot.GetType() != Annot::e_link || annot.FindAppearance()) return true;
  }
  return false;
}

}  // namespace

ShownPage GetShownPage(ScratchDoc& copies, const Page& source, uint32_t number, ScratchPage::Annots annots,
                       const FlattenSettings* flattening) {
  using Annots = ScratchPage::Annots;
  try {
    if (annots != Annots::left_out && !ShowsAnnots(source, annots == Annots::printed)) annots = Annots::left_out;
    if (annots == Annots::left_out && !flattening) return {source};
    const Page copy = ScratchPage(copies, number, annots).GetPage();
    if (flattening) PageFlattener(*flattening, ReadLayers(copy).get()).Flatten(copy);
    return {copy, &copies};
  } catch (const Common::Exception&) {
    return {source};
  }
}

}  // namespace qox::PDF
