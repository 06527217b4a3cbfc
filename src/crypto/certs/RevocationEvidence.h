// What tells whether certificates were revoked: lists of those that were, and answers of OCSP servers about single
// ones.
#pragma once

#include <openssl/types.h>

#include <memory>
#include <vector>

namespace qox::Crypto {

struct RevocationEvidence {
  std::vector<std::shared_ptr<X509_CRL>> crls;
  std::vector<std::shared_ptr<OCSP_RESPONSE>> ocsp_responses;
};

}  // namespace qox::Crypto
