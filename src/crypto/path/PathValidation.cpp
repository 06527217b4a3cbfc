/*
 * Builds the possible paths for a certificate and checks them one after another until one is
 * trusted. For each path, CheckPath first examines the chain, then the revocation data at hand,
 * and goes online only for what is still open. The checks write into the same PathResult, from
 * which IsTrusted draws the verdict.
 */
#include "crypto/path/PathValidation.h"

#include <algorithm>

#include "crypto/certs/DigSigLog.h"
#include "crypto/path/CRLCheck.h"
#include "crypto/path/ChainCheck.h"
#include "crypto/path/OCSPCheck.h"
#include "crypto/path/PathBuilding.h"

namespace qox::Crypto {
namespace {

bool NeedsMore(const std::vector<CheckedCertificate>& path) {
  return std::ranges::any_of(path, [](const CheckedCertificate& each) { return !each.IsSettled(); });
}

// The path must not be empty, as its last certificate is marked as the trust root.
PathResult CheckPath(const std::vector<X509Certificate>& path, const RevocationEvidence& evidence,
                     const PathOptions& options) {
  PathResult result;
  result.is_strict = options.is_strict;
  for (const X509Certificate& certificate : path) {
    DigSigLog("x509_path_validate: cert %zu has fingerprint %s", result.path.size(),
              certificate.GetFingerprint(DigestAlgorithm::e_sha1).ConvertToUtf8().c_str());
    result.path.push_back({certificate, {}, RevocationStatus::missing_data, {}, {}});
  }
  // This counts as settled, so NeedsMore doesn't ask for revocation data about the root.
  result.path.back().revocation = RevocationStatus::trust_root;
  CheckChain(result.path, options);
  // The CRLs at hand come first; OCSP responses are consulted only if these leave a certificate
  // open.
  CheckCRLs(result.path, evidence.crls, options.reference_time, false);
  if (NeedsMore(result.path)) CheckOCSP(result.path, evidence.ocsp_responses, options, false);
  // Whoever made a path that is bad anyway chooses no servers for us to ask.
  if (result.HasChainErrors()) return result;
  // With a timeout of 0 the OCSP servers are skipped, but CRLs may still be fetched.
  if (NeedsMore(result.path) && options.checks_ocsp_online && options.timeout) CheckOCSPOnline(result.path, options);
  if (NeedsMore(result.path) && options.checks_crls_online) CheckCRLsOnline(result.path, options);
  return result;
}

}  // namespace

// Looks at the last code of each certificate only, which relies on the codes being sorted in
// ascending order.
bool PathResult::HasChainErrors() const {
  const int limit = is_strict ? FIRST_WARNING_STATUS : FIRST_ERROR_STATUS;
  return std::ranges::any_of(
      path, [limit](const CheckedCertificate& each) { return !each.codes.empty() && *each.codes.rbegin() >= limit; });
}

// The status trust_root excuses only the last certificate from revocation checking; the addresses
// are compared to make sure of its place. Missing or insufficient data is not enough for trust.
bool PathResult::IsTrusted() const {
  return !path.empty() && !HasChainErrors() && std::ranges::all_of(path, [&](const CheckedCertificate& each) {
    return each.revocation == RevocationStatus::not_revoked ||
           (each.revocation == RevocationStatus::trust_root && &each == &path.back());
  });
}

std::vector<PathResult> ValidatePaths(const X509Certificate& certificate, const std::vector<X509Certificate>& others,
                                      const std::vector<X509Certificate>& trusted, const RevocationEvidence& evidence,
                                      const PathOptions& options) {
  const ErrorQueueGuard errors;
  DigSigLog("x509_path_validate: starting path construction.");
  std::vector<std::vector<X509Certificate>> paths;
  const Certificate_Status_Code outcome = BuildPaths(certificate, others, trusted, paths);
  if (outcome != VERIFIED) DigSigLog("x509_path_validate: bad path: %s. Exiting.", to_string(outcome));
  std::vector<PathResult> results;
  // Without any path this does nothing and the result is empty. Paths that failed stay in the
  // results, so a caller can report why.
  for (const auto& path : paths) {
    DigSigLog("x509_path_validate: checking cert path %zu", results.size());
    results.push_back(CheckPath(path, evidence, options));
    if (results.back().IsTrusted()) break;
  }
  DigSigLog("x509_path_validate: checked paths. Exiting.");
  return results;
}

}  // namespace qox::Crypto
