/*
 * Wraps an OpenSSL digest whose algorithm is fetched once from the library's context. The object
 * can be used for several digests in turn, each begun by InitDigest, fed by UpdateDigest and
 * closed by FinalizeAndGetDigest; a failing step raises an error. CalculateDigest does the whole
 * round for data in one piece.
 */
#include "crypto/EVPMessageDigestAlgorithmWrapper.h"

#include "base/core/Exception.h"
#include "crypto/LibraryContext.h"
#include "crypto/OpenSSLObjects.h"

namespace qox {

EVPMessageDigestAlgorithmWrapper::EVPMessageDigestAlgorithmWrapper(Crypto::DigestAlgorithm::Type type) : m_type(type) {
  const Crypto::ErrorQueueGuard errors;
  // Relies on the order of the enum: RIPEMD-160 and e_unknown come behind e_sha512, leave m_md
  // null and fail the next check.
  if (type <= Crypto::DigestAlgorithm::e_sha512)
    m_md.reset(EVP_MD_fetch(Crypto::GetLibraryContext(), Common::GetDigestAlgorithmOpenSSLName(type), nullptr),
               EVP_MD_free);
  QOX_REQUIRE(m_md, "No matching digest algorithm found.");
  m_mdctx.reset(EVP_MD_CTX_new(), EVP_MD_CTX_free);
  QOX_REQUIRE(m_mdctx, "Could not create digest algorithm context.");
}

void EVPMessageDigestAlgorithmWrapper::InitDigest() {
  const Crypto::ErrorQueueGuard errors;
  QOX_REQUIRE(EVP_DigestInit_ex(m_mdctx.get(), m_md.get(), nullptr) == 1, "Could not initialize digest.");
}

void EVPMessageDigestAlgorithmWrapper::UpdateDigest(const void* data, size_t size) {
  const Crypto::ErrorQueueGuard errors;
  QOX_REQUIRE(EVP_DigestUpdate(m_mdctx.get(), data, size) == 1, "Could not update digest.");
}

std::vector<unsigned char> EVPMessageDigestAlgorithmWrapper::FinalizeAndGetDigest() {
  const Crypto::ErrorQueueGuard errors;
  // OpenSSL may write up to this size; the vector is then cut to the real one, 32 bytes for
  // SHA-256. Afterwards the context takes no more data until InitDigest.
  std::vector<unsigned char> digest(EVP_MAX_MD_SIZE);
  unsigned size = 0;
  QOX_REQUIRE(EVP_DigestFinal_ex(m_mdctx.get(), digest.data(), &size) == 1, "Could not finalize digest.");
  digest.resize(size);
  return digest;
}

std::vector<unsigned char> CalculateDigest(std::span<const unsigned char> data, Crypto::DigestAlgorithm::Type type) {
  EVPMessageDigestAlgorithmWrapper digest(type);
  digest.InitDigest();
  digest.UpdateDigest(data.data(), data.size());
  return digest.FinalizeAndGetDigest();
}

}  // namespace qox
