// The fonts that a document's next save completes: private entries go, new character codes come into /ToUnicode, and of
// what was collected for a subset, the letters in use are embedded.
#pragma once

#include "sdf/doc/DocPart.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

class UnfinishedFonts final : public SDF::DocPart {
public:
  explicit UnfinishedFonts(SDF::Document& doc) : m_doc(doc) {}

  SDF::Obj* Find(SDF::Key name) const { return m_fonts.FindObj(name); }
  void Put(SDF::Key name, const SDF::Obj& font) { m_fonts.PutCopy(name, font); }

  void BeforeSave(SDF::SaveStep step) override;
  void Copied(const SDF::ImportObjClonerBase& copies) override;

private:
  void Finish();

  SDF::Document& m_doc;
  SDF::Dict m_fonts;
};

}  // namespace qox::PDF
