/*
 * Translates digest numbers into object identifiers and OpenSSL names, and OpenSSL's identifiers
 * back into numbers. A new digest needs an entry in each of the three functions.
 */
#include "crypto/DigestAlgorithm.h"

#include <openssl/objects.h>

#include "base/core/Exception.h"

namespace qox::Crypto::DigestAlgorithm {

std::span<const uint32_t> GetOID(Type type) {
  // The arrays are static because the returned span points into them.
  static constexpr uint32_t kSha1[] = {1, 3, 14, 3, 2, 26};
  static constexpr uint32_t kSha256[] = {2, 16, 840, 1, 101, 3, 4, 2, 1};
  static constexpr uint32_t kSha384[] = {2, 16, 840, 1, 101, 3, 4, 2, 2};
  static constexpr uint32_t kSha512[] = {2, 16, 840, 1, 101, 3, 4, 2, 3};
  static constexpr uint32_t kRipemd160[] = {1, 3, 36, 3, 2, 1};
  switch (type) {
    case e_sha1:
      return kSha1;
    case e_sha256:
      return kSha256;
    case e_sha384:
      return kSha384;
    case e_sha512:
      return kSha512;
    case e_ripemd160:
      return kRipemd160;
    default:
      QOX_FAIL("unknown digest algorithm OID");
  }
}

}  // namespace qox::Crypto::DigestAlgorithm

namespace qox::Common {

using Crypto::DigestAlgorithm::Type;

const char* GetDigestAlgorithmOpenSSLName(Type type) {
  // The value of the enum is the index, so the names must keep its order: e_sha384 is 2 and finds
  // "SHA384". e_unknown is 5, the size of the table, and fails the check.
  constexpr const char* kNames[] = {"SHA1", "SHA256", "SHA384", "SHA512", "RIPEMD160"};
  QOX_REQUIRE(type < std::size(kNames), "unrecognized digest algorithm");
  return kNames[type];
}

Type GetDigestAlgorithmTypeFromOID(const ASN1_OBJECT* identifier) noexcept {
  // An identifier that OpenSSL doesn't know gives NID_undef and thus e_unknown. So does an RSA
  // signature with SHA-256, as only the digest itself is listed.
  switch (OBJ_obj2nid(identifier)) {
    case NID_sha1:
    case NID_sha1WithRSAEncryption:
      return Crypto::DigestAlgorithm::e_sha1;
    case NID_sha256:
      return Crypto::DigestAlgorithm::e_sha256;
    case NID_sha384:
      return Crypto::DigestAlgorithm::e_sha384;
    case NID_sha512:
      return Crypto::DigestAlgorithm::e_sha512;
    case NID_ripemd160:
    case NID_ripemd160WithRSA:
      return Crypto::DigestAlgorithm::e_ripemd160;
    default:
      return Crypto::DigestAlgorithm::e_unknown;
  }
}

}  // namespace qox::Common
