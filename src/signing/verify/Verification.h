// Checks signatures: whether the bytes are those that were signed, who signed them, and what came later.
#pragma once

#include "signing/trust/VerificationOptions.h"
#include "signing/trust/VerificationResult.h"

namespace qox::PDF {

// Whatever is wrong is in the result.
VerificationResult Verify(const DigitalSignatureField& field, const VerificationOptions& options);

// All signatures of a document in one word.
enum class SignaturesSummary : uint32_t {
  unsigned_document,
  failure,               // of at least one
  untrusted,             // none failed, but not every signer is known
  unsupported_features,  // the same, and some signature has what can't be checked
  verified
};
SignaturesSummary VerifySignedDigitalSignatures(SDF::Document& doc, const VerificationOptions& options);

}  // namespace qox::PDF
