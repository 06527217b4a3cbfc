// The digests that signatures use, under the numbers by which options and records name them.
#pragma once

#include <openssl/types.h>

#include <cstdint>
#include <span>

namespace qox::Crypto::DigestAlgorithm {

enum Type : uint32_t { e_sha1, e_sha256, e_sha384, e_sha512, e_ripemd160, e_unknown };

// The arcs of the object identifier; an error for e_unknown and beyond.
std::span<const uint32_t> GetOID(Type type);

}  // namespace qox::Crypto::DigestAlgorithm

namespace qox::Common {

// An error for e_unknown and beyond.
const char* GetDigestAlgorithmOpenSSLName(Crypto::DigestAlgorithm::Type type);
// Of a digest, or of an RSA signature with SHA-1 or RIPEMD-160.
Crypto::DigestAlgorithm::Type GetDigestAlgorithmTypeFromOID(const ASN1_OBJECT* identifier) noexcept;

}  // namespace qox::Common
