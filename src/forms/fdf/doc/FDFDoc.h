// A document that carries the data of a form, and comments, apart from the PDF file that they belong to.
//
//   catalog << /FDF << /F (that file)  /ID (its name for other programs)  /Fields [...]  /Annots [...] >> >>
#pragma once

#include <span>

#include "forms/fdf/doc/FDFField.h"
#include "sdf/doc/Document.h"

namespace qox::FDF {

// A handle with a reference to the document. Copies are the same one.
class FDFDoc {
public:
  FDFDoc();  // without data
  explicit FDFDoc(RefPtr<SDF::Document> doc) : m_doc(std::move(doc)) {}

  SDF::Document& GetDocument() const noexcept { return *m_doc; }
  const RefPtr<SDF::Document>& GetHandle() const noexcept { return m_doc; }
  SDF::Obj* FindFDF() const;  // null when the file is another kind of document
  SDF::Obj& GetFDF() const;   // an error then
  SDF::Obj* FindFields() const;

  UString GetPDFFileName() const;
  void SetPDFFileName(const UString& name);

  FDFFieldIterator FindField(const UString& name) const;  // at the end when there is none
  // A new field, even when there is one of this name.
  FDFField CreateField(const UString& name);

  void Save(const UString& path);
  std::span<const unsigned char> SaveToBuffer();  // valid until the next save

private:
  RefPtr<SDF::Document> m_doc;
};

}  // namespace qox::FDF
