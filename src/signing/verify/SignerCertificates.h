// The certificates that a signature carries, whether or not they are trusted.
#pragma once

#include "crypto/certs/Certificate.h"
#include "signing/field/DigitalSignatureField.h"

namespace qox::PDF {

Crypto::X509Certificate GetSignerCertFromCMS(const DigitalSignatureField& field);
// The signer alone, and every way to go on from him to who may have certified the one before.
std::vector<std::vector<Crypto::X509Certificate>> GetCertPathsFromCMS(const DigitalSignatureField& field);

}  // namespace qox::PDF
