// Whether a document is signed, or has a field where somebody may sign.
#include "pdf/doc/PDFDoc.h"
#include "pdf/field/FieldSearch.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

bool PDFDoc::HasSignatures() const {
  for (FieldSearch field(GetAcroForm()); !field.AtEnd(); field.Next())
    if (field.IsForSignature()) return true;
  const Obj* permissions = SDF::FindDict(GetRoot(), N::Perms);
  return permissions && (permissions->FindObj("DocMDP") || permissions->FindObj("UR3"));
}

}  // namespace qox::PDF
