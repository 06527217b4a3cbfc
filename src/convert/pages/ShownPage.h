// A page as it is to be shown, with its annotations.
#pragma once

#include "tools/flatten/ScratchPage.h"

namespace qox::PDF {

class ShownPage {
public:
  // The page itself, or a copy whose annotations are drawn when it has any that show.
  ShownPage(const PDFDoc& doc, uint32_t number, ScratchDoc& copies);

  const Page& GetPage() const noexcept { return m_page; }
  const ScratchDoc* GetCopies() const noexcept { return m_copies; }  // null when it is the page itself
  // What an object of the page, such as a font, is in the document
  const SDF::Obj* FindOriginal(const SDF::Obj* object) const;

private:
  Page m_page;
  const ScratchDoc* m_copies = nullptr;
};

}  // namespace qox::PDF
