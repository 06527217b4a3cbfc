// What a CMS signature carries beside the signature: OpenSSL decodes it, Botan validates certificate paths.
#pragma once

#include <botan/x509_crl.h>
#include <botan/x509cert.h>

#include <memory>
#include <vector>

#include "crypto/OpenSSLObjects.h"

namespace qox::Common {

// The certificates, that of the signer first. None at all when the signature names another certificate as its own, or
// none although `require_ess`; it may name it in both the old and the new way only with `allow_both`. Without a signer
// the signature must have exactly one.
std::vector<std::shared_ptr<Botan::X509_Certificate>> GetCertsFromCMSintoBotanUsingOpenSSLAndFindSignerAndMoveToFront(
    CMS_ContentInfo* cms, bool require_ess, bool allow_both, CMS_SignerInfo* signer = nullptr);

std::vector<std::shared_ptr<const Botan::X509_CRL>> GetCRLsFromCMSIntoBotan(CMS_ContentInfo* cms);

}  // namespace qox::Common
