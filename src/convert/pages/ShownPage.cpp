#include "convert/pages/ShownPage.h"

#include "base/core/Exception.h"
#include "pdf/annot/Annot.h"

namespace qox::PDF {
namespace {

// Links have looks of their own only seldom.
bool ShowsAnnots(const Page& page) {
  for (uint32_t i = 0, count = page.GetNumAnnots(); i < count; ++i) {
    const Annot annot(page.GetAnnot(i));
    if (!annot.IsValid() || !annot.IsShown(false)) continue;
    if (annot.GetType() != Annot::e_link || annot.FindAppearance()) return true;
  }
  return false;
}

}  // namespace

ShownPage::ShownPage(const PDFDoc& doc, uint32_t number, ScratchDoc& copies) : m_page(doc.GetPage(number)) {
  try {
    if (!ShowsAnnots(m_page)) return;
    m_page = ScratchPage(copies, number).GetPage();
    m_copies = &copies;
  } catch (const Common::Exception&) {  // it is shown without its annotations
  }
}

const SDF::Obj* ShownPage::FindOriginal(const SDF::Obj* object) const {
  const SDF::Obj* const original = m_copies && object ? m_copies->FindOriginal(*object) : nullptr;
  return original ? original : object ? object->GetDirect() : nullptr;
}

}  // namespace qox::PDF
