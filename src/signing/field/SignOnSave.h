// Prepares fields that the next save signs. Nothing is signed here: a field gets its signature with room for what only
// the saved file tells, and the document remembers who will fill it. One signature a save.
//
// An error leaves the document as it was.
#pragma once

#include "crypto/DigestAlgorithm.h"
#include "sdf/security/SignatureHandler.h"
#include "signing/field/DigitalSignatureField.h"

namespace qox::PDF {

enum class SignatureKind {
  approval,
  certification,  // the first signature of a document; it says what may change later
  time_stamp
};

// By a handler that the document has.
void SignOnNextSave(DigitalSignatureField field, SignatureKind kind, uintptr_t handler);
// By one that is there for this signature only.
void SignOnNextSave(DigitalSignatureField field, SignatureKind kind, std::unique_ptr<SDF::SignatureHandler> handler);
// By the caller, who puts the signature into the saved file: see QOX_PDFDocSaveCustomSignature.
void CreateSigDictForCustomSigning(DigitalSignatureField field, SignatureKind kind, const UString& filter_name,
                                   DigitalSignatureField::SubFilterType encoding, uint32_t size);

// Makes the field one that the handler signs with the next save, and returns its signature. A field that has one keeps
// it. Null when the document has no such handler.
SDF::Obj* UseSignatureHandler(const Field& field, uintptr_t handler);

// How the field wants to be signed. Who can't do what is mandatory must not sign.
void UseSubFilter(DigitalSignatureField field, DigitalSignatureField::SubFilterType encoding, bool make_mandatory);
void SetPreferredDigestAlgorithm(DigitalSignatureField field, Crypto::DigestAlgorithm::Type digest,
                                 bool make_mandatory);

}  // namespace qox::PDF
