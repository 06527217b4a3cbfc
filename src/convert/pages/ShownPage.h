// A page as it is to be shown, with its annotations.
#pragma once

#include "tools/flatten/PageFlattener.h"
#include "tools/flatten/ScratchPage.h"

namespace qox::PDF {

class ShownPage {
public:
  // The page itself, or a copy that is easier to show: its annotations are drawn when it has any that show, and with
  // settings it is flattened. When that fails, the page is shown as it is.
  ShownPage(const PDFDoc& doc, uint32_t number, ScratchDoc& copies,
            ScratchPage::Annots annots = ScratchPage::Annots::drawn, const FlattenSettings* flattening = nullptr);

  const Page& GetPage() const noexcept { return m_page; }
  const ScratchDoc* GetCopies() const noexcept { return m_copies; }  // null when it is the page itself
  // What an object of the page, such as a font, is in the document
  const SDF::Obj* FindOriginal(const SDF::Obj* object) const;
  // When all is written that refers to the page; see ScratchDoc
  void DropPictures() const {
    if (m_copies) m_copies->DropPictures(m_page);
  }

private:
  Page m_page;
  const ScratchDoc* m_copies = nullptr;
};

}  // namespace qox::PDF
