// Functions that can still be called as members of the document.
#include "sdf/doc/SecurityHandler.h"
#include "sdf/history/UndoHistory.h"
#include "sdf/import/Import.h"
#include "sdf/save/CustomSignature.h"
#include "sdf/save/Save.h"
#include "sdf/security/DocSecurity.h"

namespace qox::SDF {

// The qualifier SDF:: is needed in these members: without it the name would find the member
// itself, not the free function.
void DocImpl::SaveToPath(const UString& path, uint32_t flags, StringRef header) {
  SDF::SaveToPath(*this, path, flags, header);
}
// The span owns nothing. Its bytes lie in memory that the document reads from after the save, so
// copy them before the document is saved again or closed.
std::span<const unsigned char> DocImpl::SaveToBuffer(uint32_t flags, StringRef header) {
  return SDF::SaveToBuffer(*this, flags, header);
}
void DocImpl::SaveCustomSignatureToPath(std::span<const unsigned char> signature, Obj* field, const UString& path) {
  SDF::SaveCustomSignatureToPath(*this, signature, field, path);
}
Obj* DocImpl::ImportObj(Obj* object, bool deep) { return SDF::ImportObj(*this, object, deep); }
void DocImpl::SetSecurityHandler(std::unique_ptr<SecurityHandler> handler) {
  SDF::SetSecurityHandler(*this, std::move(handler));
}
UndoHistory& DocImpl::GetUndoManager() { return Part<UndoHistory>(); }

}  // namespace qox::SDF
