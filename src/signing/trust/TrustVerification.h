// Whether the signer of a document can be trusted.
#pragma once

#include "signing/trust/TimestampVerification.h"

namespace qox::PDF {

// Of the signature in `cms`, which has one signer.
TrustVerificationResult VerifyTrust(const DigitalSignatureField& field, CMS_ContentInfo* cms,
                                    const VerificationOptions& options);

// From /DSS of the document.
TrustMaterial ReadSecurityStore(SDF::Document& doc);

// The paths from a certificate to those that the caller trusts for this.
std::vector<Crypto::PathResult> FindTrust(const Crypto::X509Certificate& certificate, TrustMaterial material,
                                          const VerificationOptions& options, uint16_t flags,
                                          Crypto::PathOptions::Usage usage, time_t time);

Crypto::DigestAlgorithm::Type GetDigestAlgorithm(CMS_SignerInfo* signer);
// SHA-1 is weaker than RIPEMD-160; one that isn't known is the weakest.
Crypto::DigestAlgorithm::Type GetWeakest(Crypto::DigestAlgorithm::Type a, Crypto::DigestAlgorithm::Type b);

}  // namespace qox::PDF
