/*
 * Gives a field its signature dictionary with placeholders for the byte range and contents, and
 * registers the handler that will fill them with the document's SignatureManager. Both
 * SignOnNextSave overloads and CreateSigDictForCustomSigning end in Prepare, which checks
 * everything first, then calls PutSignature, and then copies the field's lock into the signature.
 * UseSignatureHandler goes to PutSignature without Prepare. UseSubFilter and
 * SetPreferredDigestAlgorithm stand apart: they write wishes into the field's /SV and touch no
 * signature.
 */
#include "signing/field/SignOnSave.h"

#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/save/SignatureManager.h"
#include "signing/field/SignatureLock.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;
using SDF::SignatureHandler;

namespace {

// Keeps room for a signature that the caller makes.
class PlaceholderHandler final : public SignatureHandler {
public:
  PlaceholderHandler(const UString& name, const char* encoding, uint32_t size)
      : m_name(name), m_encoding(encoding), m_size(size) {}
  UString GetName() override { return m_name; }
  // PutSignature writes no /SubFilter, so the encoding gets into the signature here.
  void CustomizeSigDict(Obj& signature, const Obj*) override { signature.PutName(N::SubFilter, m_encoding); }
  void AppendData(const unsigned char*, size_t) override {}
  bool Reset() override { return true; }
  // The result is m_size zero bytes, whatever data was appended: a size of 4096 gives 4096 zeros.
  std::vector<unsigned char> CreateSignature() override { return std::vector<unsigned char>(m_size); }

private:
  UString m_name;
  // Not owned: the string must live as long as the handler, which the SignatureManager keeps
  // beyond the call that made it.
  const char* m_encoding;
  uint32_t m_size;
};

// Goes by /V alone, so a field that was prepared but not yet saved counts as signed too.
void RequireUnsigned(const DigitalSignatureField& field, const char* space = "") {
  QOX_REQUIRE_AS("!mp_field_dict_obj->FindObj(SDF::e_V)", !field.GetSDFObj()->FindObj(N::V),
                 "Signature already cryptographically signed. %sIf you want to re-sign this signature, clear it first "
                 "using ClearSignature.",
                 space);
}

// A signature without what its handler adds.
template <class Handler>
void PutSignature(Obj& field, Handler&& handler) {
  SDF::Document& doc = field.RequireDoc();
  Obj& signature = *field.Put(N::V, doc.CreateIndirectDict()).Value();
  signature.PutName(N::Type, "Sig");
  signature.PutArray(N::ByteRange);
  signature.PutString(N::Contents, StringRef("0000"));
  // The manager gets a field that has its /V already. If it refuses, /V is taken out again, or the
  // field would look signed with nobody to fill the signature.
  try {
    doc.Part<SDF::SignatureManager>().SetPendingSignature(field, std::forward<Handler>(handler));
  } catch (...) {
    field.Erase(N::V);
    throw;
  }
}

template <class Handler>
void Prepare(DigitalSignatureField field, SignatureKind kind, Handler&& handler) {
  SDF::Document& doc = field.GetDocument();
  // GetDigitalSignaturePermissions gives e_unrestricted only when no field is signed, so an
  // approval signature stops a certification as well. This must come before PutSignature, whose
  // new signature would count too.
  if (kind == SignatureKind::certification)
    QOX_REQUIRE(GetDigitalSignaturePermissions(doc) == e_unrestricted,
                "Cannot certify -- certification already present in document");
  RequireUnsigned(field);
  // Only level 1 stops a time stamp. It takes nothing over from the lock, so the lock is checked
  // for the other kinds only.
  if (kind == SignatureKind::time_stamp)
    QOX_REQUIRE(GetDigitalSignaturePermissions(doc) != e_no_changes_allowed, "Cannot timestamp; document is locked.");
  else
    RequireValidLock(field);
  PutSignature(*field.GetSDFObj(), std::forward<Handler>(handler));
  if (kind == SignatureKind::time_stamp) return;
  if (kind == SignatureKind::certification)
    SDF::GetOrCreateDict(*doc.GetRoot(), N::Perms).PutCopy("DocMDP", field.GetSigDict());
  // Relies on RequireValidLock above: AddFieldMDP reads the lock's /Action without asking whether
  // it is there.
  AddReferences(field, kind == SignatureKind::certification);
}

void PutSeedValue(const DigitalSignatureField& field, SDF::Key key, const char* name, bool is_mandatory, int bit) {
  Obj& dict = *field.GetSDFObj();
  SDF::Document& doc = dict.RequireDoc();
  Obj* values = SDF::FindDict(&dict, "SV");
  if (!values) values = dict.Put("SV", doc.CreateIndirectDict()).Value();
  values->Put(key, doc.CreateIndirectArray()).Value()->PushBackName(name);
  if (!is_mandatory) return;
  // Bits count from 1 and are added to those already set: bit 2 gives 2, bit 7 gives 64, and both
  // together 66.
  const Obj* const flags = SDF::FindNumber(values, "Ff");
  values->PutNumber("Ff", (flags ? static_cast<uint32_t>(flags->GetNumber()) : 0) | 1u << (bit - 1));
}

}  // namespace

void SignOnNextSave(DigitalSignatureField field, SignatureKind kind, uintptr_t handler) {
  const SignatureHandler* const sigHandler =
      field.GetDocument().Part<SDF::SignatureManager>().GetSignatureHandler(handler);
  // Asked before Prepare, so that an unknown handler leaves the field without a /V.
  QOX_REQUIRE_AS("sigHandler != NULL", sigHandler != NULL,
                 "Appropriate SignatureHandler for digital signature not found within document");
  Prepare(field, kind, handler);
}

// Ownership passes through Prepare to the manager at the very end. When a check fails before that,
// the handler dies with this parameter.
void SignOnNextSave(DigitalSignatureField field, SignatureKind kind, std::unique_ptr<SignatureHandler> handler) {
  Prepare(field, kind, std::move(handler));
}

void CreateSigDictForCustomSigning(DigitalSignatureField field, SignatureKind kind, const UString& filter_name,
                                   DigitalSignatureField::SubFilterType encoding, uint32_t size) {
  if (kind == SignatureKind::approval) RequireUnsigned(field, "\t\t\t\t");  // callers know this text
  // The encoding is turned into its name before SignOnNextSave runs, so one without a name fails
  // while the field is still unchanged.
  SignOnNextSave(
      field, kind,
      std::make_unique<PlaceholderHandler>(filter_name, DigitalSignatureField::SubFilterToString(encoding), size));
}

Obj* UseSignatureHandler(const Field& field, uintptr_t handler) {
  QOX_REQUIRE_AS("GetType() == e_signature", field.GetType() == Field::e_signature,
                 "Cannot assign a siganture handler to a non-signature type Field.");
  Obj& dict = *field.ResolveFieldDict().GetSDFObj();
  SDF::SignatureManager& signatures = dict.RequireDoc().Part<SDF::SignatureManager>();
  if (!signatures.GetSignatureHandler(handler)) return nullptr;
  // An existing signature dictionary stays as it is and only its handler is registered; otherwise
  // a new one is made.
  if (dict.FindObj(N::V))
    signatures.SetPendingSignature(dict, handler);
  else
    PutSignature(dict, handler);
  return dict.FindObj(N::V);
}

void UseSubFilter(DigitalSignatureField field, DigitalSignatureField::SubFilterType encoding, bool make_mandatory) {
  constexpr char kFunction[] = "qox::PDF::DigitalSignatureField::UseSubFilter";
  if (encoding == DigitalSignatureField::e_ETSI_RFC3161)
    QOX_FAIL("%s: cannot do DocTimeStamping by calling UseSubFilter. Use the specific APIs for DTS instead.",
             kFunction);
  // Relies on the order of the enum: e_unknown and e_absent come after e_ETSI_RFC3161, as does a
  // number outside the enum.
  if (encoding > DigitalSignatureField::e_ETSI_RFC3161)
    QOX_FAIL("%s: unsupported or unrecognized enum value", kFunction);
  PutSeedValue(field, N::SubFilter, DigitalSignatureField::SubFilterToString(encoding), make_mandatory, 2);
}

void SetPreferredDigestAlgorithm(DigitalSignatureField field, Crypto::DigestAlgorithm::Type digest,
                                 bool make_mandatory) {
  if (digest > Crypto::DigestAlgorithm::e_ripemd160) QOX_FAIL("Unrecognized or disallowed digest algorithm enum");
  PutSeedValue(field, "DigestMethod", Common::GetDigestAlgorithmOpenSSLName(digest), make_mandatory, 7);
}

}  // namespace qox::PDF
