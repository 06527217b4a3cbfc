// The digest of data that comes in pieces.
#pragma once

#include <memory>
#include <vector>

#include "crypto/DigestAlgorithm.h"

namespace qox {

// InitDigest comes first, and begins anew at any time. Copies share one state.
class EVPMessageDigestAlgorithmWrapper {
public:
  explicit EVPMessageDigestAlgorithmWrapper(Crypto::DigestAlgorithm::Type type);  // SHA-1 or SHA-2

  void InitDigest();
  void UpdateDigest(const void* data, size_t size);
  std::vector<unsigned char> FinalizeAndGetDigest();

  Crypto::DigestAlgorithm::Type GetType() const noexcept { return m_type; }

private:
  std::shared_ptr<EVP_MD> m_md;
  std::shared_ptr<EVP_MD_CTX> m_mdctx;
  Crypto::DigestAlgorithm::Type m_type;
};

std::vector<unsigned char> CalculateDigest(std::span<const unsigned char> data, Crypto::DigestAlgorithm::Type type);

}  // namespace qox
