// Time stamps: an authority has signed that something was there at a certain time (RFC 3161).
#pragma once

#include <functional>

#include "signing/trust/VerificationOptions.h"
#include "signing/trust/VerificationResult.h"

namespace qox::PDF {

// What travels with a signature and its document, for whoever checks their certificates.
struct TrustMaterial {
  std::vector<Crypto::X509Certificate> certificates;
  Crypto::RevocationEvidence evidence;
};

struct TimestampCheck {
  EmbeddedTimestampVerificationResult result;
  std::optional<time_t> stamped_at;  // whether the stamp is good or not
};

// The digest of what was stamped, by SHA-1 or SHA-2.
using DigestOfStamped = std::function<std::vector<unsigned char>(Crypto::DigestAlgorithm::Type)>;

// The authority must be trusted at `time`, or when it made the stamp if there is none.
TimestampCheck VerifyTimestamp(std::span<const unsigned char> token, const DigestOfStamped& digest_of_stamped,
                               const VerificationOptions& options, const TrustMaterial& material,
                               std::optional<time_t> time);

// One result for the two digests of a document's time stamp.
void ApplyTimestampResult(const EmbeddedTimestampVerificationResult& timestamp, VerificationResult& result);

}  // namespace qox::PDF
