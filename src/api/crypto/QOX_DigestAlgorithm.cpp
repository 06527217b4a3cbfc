/*
 * Computes digests and signs ready-made digests for C callers. CalculateDigest works on the data
 * itself, while both signing functions expect a digest already computed and take the key from a
 * password-protected PKCS #12 container, read from a path or from memory. Results come back as new
 * vectors.
 */
#include "lumosa/QOX_DigestAlgorithm.h"

#include "api/frame/NewObjects.h"
#include "api/frame/SameValues.h"
#include "crypto/EVPMessageDigestAlgorithmWrapper.h"
#include "crypto/KeyFile.h"
#include "crypto/SignDigest.h"

using namespace qox;
using namespace qox::api;
using Digest = Crypto::DigestAlgorithm::Type;

static_assert(SameValues({QOX_DigestAlgorithmUnknown}, {Crypto::DigestAlgorithm::e_unknown}));

QOX_Exception QOX_DigestAlgorithmCalculateDigest(QOX_DigestAlgorithmType type, const uint8_t* data, uint64_t size,
                                                 QOX_Vector* result) {
  return Guard([&] {
    // Types above SHA512 are refused before the cast, so they never reach CalculateDigest as an
    // enum value.
    QOX_REQUIRE(type <= QOX_DigestAlgorithmSHA512, "Unsupported digest algorithm");
    *result = NewVector(CalculateDigest(Values(data, size), static_cast<Digest>(type)));
  });
}
QOX_Exception QOX_DigestAlgorithmSignDigest(const uint8_t* digest, uint64_t digest_size, QOX_DigestAlgorithmType type,
                                            QOX_UString key_file, QOX_UString password, QOX_Vector* result) {
  return Guard([&] {
    // The signer has to outlive the signing call, which borrows the raw key pointer from it.
    const Common::KeyMaterial signer = Common::ParsePKCS12(Text(key_file), Text(password));
    *result =
        NewVector(Common::SignDigestImpl(Values(digest, digest_size), static_cast<Digest>(type), signer.key.get()));
  });
}
QOX_Exception QOX_DigestAlgorithmSignDigestWithKeyfileBuffer(const uint8_t* digest, uint64_t digest_size,
                                                             QOX_DigestAlgorithmType type, const uint8_t* key_file,
                                                             uint64_t key_file_size, QOX_UString password,
                                                             QOX_Vector* result) {
  return Guard([&] {
    // Here the container's bytes come from the caller's buffer, so the key need not be in a file.
    const Common::KeyMaterial signer = Common::ParsePKCS12(Values(key_file, key_file_size), Text(password));
    *result =
        NewVector(Common::SignDigestImpl(Values(digest, digest_size), static_cast<Digest>(type), signer.key.get()));
  });
}
