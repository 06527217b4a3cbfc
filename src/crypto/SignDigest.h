// Signatures over a digest that the caller has computed.
#pragma once

#include <span>
#include <vector>

#include "crypto/DigestAlgorithm.h"
#include "crypto/OpenSSLObjects.h"

namespace qox::Common {

// A detached CMS signature in DER. It carries the certificate of the signer and those of `ca_certificates`, which may
// be null. With `add_signing_certificate` it also says which certificate signed, as PAdES demands.
std::vector<unsigned char> GenerateCMSImpl(std::span<const unsigned char> digest, EVP_PKEY* key, X509* certificate,
                                           const STACK_OF(X509) * ca_certificates, bool add_signing_certificate,
                                           Crypto::DigestAlgorithm::Type digest_type);

// The bare signature value.
std::vector<unsigned char> SignDigestImpl(std::span<const unsigned char> digest,
                                          Crypto::DigestAlgorithm::Type digest_type, EVP_PKEY* key);

}  // namespace qox::Common
