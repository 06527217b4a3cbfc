// Copies of pages with their annotations drawn, to be changed at will. The document that they come from stays as it is.
#pragma once

#include <unordered_map>
#include <vector>

#include "pdf/doc/PDFDoc.h"
#include "sdf/import/ImportObjCloner.h"

namespace qox::PDF {

// One for all pages of a run: they share their fonts and pictures, which must not be changed in place.
class ScratchDoc {
public:
  explicit ScratchDoc(const PDFDoc& source) : m_source(source), m_cloner(m_copies.GetDocument()) {}
  const SDF::Obj* FindOriginal(const SDF::Obj& copy) const;  // such as a font; null: made here
  // Empties the pictures that were made for a page, when nobody needs them any more: copies share their data with the
  // source, but these don't.
  void DropPictures(const Page& page) const;

private:
  friend class ScratchPage;
  class Cloner final : public SDF::ImportObjClonerMap {
  public:
    using ImportObjClonerMap::ImportObjClonerMap;
    const SDF::Obj* FindSource(const SDF::Obj& copy) const;

  private:
    // Is asked about all that is copied.
    bool ShouldSkip(const SDF::Obj* parent, const SDF::Obj& object) const override;

    mutable std::vector<const SDF::Obj*> m_seen;  // since the last question
    mutable std::unordered_map<const SDF::Obj*, const SDF::Obj*> m_sources;
  };

  PDFDoc m_source, m_copies;
  Cloner m_cloner;
};

class ScratchPage {
public:
  enum class Annots : uint8_t { drawn, printed, left_out };  // printed: those that show in print
  ScratchPage(ScratchDoc& home, uint32_t number, Annots annots = Annots::drawn);
  Page GetPage() const noexcept { return m_page; }

private:
  Page m_page;
};

}  // namespace qox::PDF
