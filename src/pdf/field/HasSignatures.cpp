// Whether a document is signed, or has a field where somebody may sign.
#include "pdf/doc/PDFDoc.h"
#include "pdf/field/FieldIterator.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

bool PDFDoc::HasSignatures() const {
  for (FieldIterator field(GetAcroForm()); !field.AtEnd(); field.Next()) {
    Obj* node = field.Current().GetSDFObj();
    const Obj* type = acroforms::FindInheritableAttribute(node, N::FT);
    if (type && type->IsName("Sig")) return true;
  }
  const Obj* permissions = SDF::FindDict(GetRoot(), N::Perms);
  return permissions && (permissions->FindObj("DocMDP") || permissions->FindObj("UR3"));
}

}  // namespace qox::PDF
