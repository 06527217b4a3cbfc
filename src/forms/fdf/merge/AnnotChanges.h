// Annotations of a document that an exchange file speaks of again: changed in place, so that what refers to them still
// does, or deleted.
#pragma once

#include <map>
#include <string>

#include "forms/fdf/doc/FDFDoc.h"
#include "forms/fdf/merge/FDFMerge.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

// Custom data that speak to the merge alone
constexpr char16_t kTakesSignatureAppearance[] = u"qox-update-signature-appearance";

class KnownAnnots {
public:
  explicit KnownAnnots(const PDFDoc& doc, bool are_needed = true);  // all of them, or none

  // The annotation of this name; null when there is none, or more than one. Page 0 stands for any page.
  SDF::Obj* Find(const std::u16string& name, double page = 0) const;
  struct Place {
    SDF::Obj* annot;
    uint32_t page;
  };
  const std::multimap<std::u16string, Place>& GetAll() const noexcept { return m_annots; }
  // With their pop-ups
  void Delete(const std::vector<Place>& places);
  void Delete(const std::vector<UString>& names);

private:
  const PDFDoc& m_doc;
  std::multimap<std::u16string, Place> m_annots;  // by name
};

// Signatures whose data ask for it get their normal appearances, though nothing else of them changes.
void TakeSignatureAppearances(const PDFDoc& doc, const SDF::Obj& annots, const KnownAnnots& known,
                              const FDFMerger& merger);

// Comments may come with formatted text only, but most programs show the plain one.
void AddPlainText(SDF::Obj& annot);

// Takes over what differs, as far as XFDF can tell it. `annots` is a list of an FDF document.
void ChangeAnnots(const PDFDoc& doc, const SDF::Obj& annots, const KnownAnnots& known, const FDFMerger& merger,
                  bool any_angle);

}  // namespace qox::PDF
