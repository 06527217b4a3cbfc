// What a CMS signature carries beside the signature.
#pragma once

#include "crypto/certs/Certificate.h"

namespace qox::Crypto {

// Raises an error unless the signature has exactly one signer.
CMS_SignerInfo* GetOnlySigner(CMS_ContentInfo* cms);

// The certificates, that of the signer first. None at all when the signature names another certificate as its own, or
// none although `require_ess`; it may name it in both the old and the new way only with `allow_both`.
std::vector<X509Certificate> GetCertificatesSignerFirst(CMS_ContentInfo* cms, CMS_SignerInfo* signer, bool require_ess,
                                                        bool allow_both = false);

std::vector<std::shared_ptr<X509_CRL>> GetCRLs(CMS_ContentInfo* cms);

}  // namespace qox::Crypto
