// Keeps in the document what proved that certificates were not revoked, so that its signatures can be checked when
// nobody else knows that any more.
//
//   /DSS << /OCSPs [streams]  /CRLs [streams]  /VRI << /digest of a signature << /TU date  /OCSP []  /CRL [] >> >> >>
#pragma once

#include "signing/trust/VerificationResult.h"

namespace qox::PDF {

// Takes the evidence from the result of a check that was fully successful. False, and nothing changes, when it isn't
// complete.
bool EnableLTVOfflineVerification(const DigitalSignatureField& field, const VerificationResult& result);

}  // namespace qox::PDF
