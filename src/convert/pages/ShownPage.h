// A page as it is to be shown, with its annotations.
#pragma once

#include "tools/flatten/PageFlattener.h"
#include "tools/flatten/ScratchPage.h"

namespace qox::PDF {

// What an object of a page, such as a font, is in the document that the page comes from. The copies are null when the
// page is the document's own.
const SDF::Obj* FindOriginal(const ScratchDoc* copies, const SDF::Obj* object);

class ShownPage {
public:
  // The page itself, or a copy that is easier to show: its annotations are drawn when it has any that show, and with
  // settings it is flattened. When that fails, the page is shown as it is.
  ShownPage(const PDFDoc& doc, uint32_t number, ScratchDoc& copies,
            ScratchPage::Annots annots = ScratchPage::Annots::drawn, const FlattenSettings* flattening = nullptr);

  const Page& GetPage() const noexcept { return m_page; }
  const ScratchDoc* GetCopies() const noexcept { return m_copies; }  // null when it is the page itself
  const SDF::Obj* FindOriginal(const SDF::Obj* object) const { return PDF::FindOriginal(m_copies, object); }
  // When all is written that refers to the page; see ScratchDoc
  void DropPictures() const {
    if (m_copies) m_copies->DropPictures(m_page);
  }

private:
  Page m_page;
  const ScratchDoc* m_copies = nullptr;
};

}  // namespace qox::PDF
