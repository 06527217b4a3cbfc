// What a document says about itself: the texts and dates of its /Info dictionary.
#pragma once

#include "pdf/doc/Date.h"

namespace qox::PDF {

class PDFDocInfo {
public:
  explicit PDFDocInfo(SDF::Obj* trailer) noexcept : m_trailer(trailer) {}
  SDF::Obj* GetSDFObj() const;                  // null when the document has none
  SDF::Obj* FindInfoEntry(SDF::Key key) const;  // null when it is missing
  SDF::Obj& SetInfoEntry(SDF::Key key) const;   // a string to write into; the dictionary is made when it is missing

  // Title, Author, Subject, Keywords, Creator, Producer
  UString GetText(SDF::Key key) const;  // empty when it is missing or no string
  void SetText(SDF::Key key, const UString& text) const { SetInfoEntry(key).SetString(text); }
  // CreationDate, ModDate
  Date GetDate(SDF::Key key) const;
  void SetDate(SDF::Key key, Date date) const { date.Update(&SetInfoEntry(key)); }

  bool IsPDFX() const;  // for print shops: its inks count on being overprinted

private:
  SDF::Obj* m_trailer;
};

}  // namespace qox::PDF
