/*
 * Searches depth first from a certificate through the untrusted candidates, and writes out a path
 * whenever a trusted issuer is reached. BuildPaths handles end certificates that are self-signed
 * or trusted themselves and leaves the rest to PathBuilder. Its Extend and ForEachIssuer call each
 * other, sharing the current path, the step count and the first obstacle met. Names and key
 * identifiers alone link the certificates; signatures are not verified here.
 */
#include "crypto/path/PathBuilding.h"

#include <openssl/x509v3.h>

#include <algorithm>

#include "crypto/certs/DigSigLog.h"

namespace qox::Crypto {
namespace {

// The length includes both ends. A step is one issuer tried, whether or not it leads to a path.
constexpr size_t kMaxLength = 10, kMaxPaths = 100, kMaxSteps = 1000;

// Keeps references to the caller's lists, which must outlive it.
class PathBuilder {
public:
  using Certificates = std::vector<X509Certificate>;

  PathBuilder(const Certificates& others, const Certificates& trusted, std::vector<Certificates>& paths)
      : m_others(others), m_trusted(trusted), m_paths(paths) {}

  // Goes on from a certificate that is not trusted itself. Of those found, the last ones come first.
  void Extend(const X509Certificate& certificate) {
    // Without this test, two certificates that issue each other would be followed in circles until
    // a limit ends it.
    if (std::ranges::find(m_path, certificate) != m_path.end()) return Stop(CERT_CHAIN_LOOP);
    // Nothing stands above a self-signed certificate, so an untrusted one is a dead end.
    if (X509_self_signed(certificate.Get(), 0)) return Stop(CANNOT_ESTABLISH_TRUST);
    // One place is kept for the trusted certificate: nine in m_path and one trusted issuer make
    // ten.
    if (m_path.size() == kMaxLength - 1) return Stop(CERT_CHAIN_TOO_LONG);
    m_path.push_back(certificate);
    bool has_issuer = false;
    ForEachIssuer(m_others, certificate, [&](const X509Certificate& issuer) {
      has_issuer = true;
      Extend(issuer);
    });
    ForEachIssuer(m_trusted, certificate, [&](const X509Certificate& issuer) {
      has_issuer = true;
      m_paths.push_back(m_path);
      m_paths.back().push_back(issuer);
    });
    // Takes the certificate off again, so that the caller can try its next issuer from the same
    // state.
    m_path.pop_back();
    if (!has_issuer) Stop(CERT_ISSUER_NOT_FOUND);
  }
  Certificate_Status_Code GetFirstObstacle() const { return m_obstacle; }

private:
  template <class Visit>
  void ForEachIssuer(const Certificates& from, const X509Certificate& certificate, Visit visit) {
    // Counts down without going below zero: three entries are visited as 2, 1, 0, and an empty
    // list not at all.
    for (size_t i = from.size(); i-- > 0;) {
      // Tested before each candidate, so a limit reached deep in the recursion also ends the loops
      // further up.
      if (m_paths.size() >= kMaxPaths || m_steps >= kMaxSteps) return;
      if (!IsIssuedBy(certificate, from[i])) continue;
      ++m_steps;
      visit(from[i]);
    }
  }
  void Stop(Certificate_Status_Code why) {
    // The first obstacle is kept; later ones from other branches don't replace it.
    if (m_obstacle == VERIFIED) m_obstacle = why;
  }

  const Certificates& m_others;
  const Certificates& m_trusted;
  // Results are added to the caller's vector and count towards kMaxPaths, so it should start out
  // empty.
  std::vector<Certificates>& m_paths;
  Certificates m_path;
  size_t m_steps = 0;
  Certificate_Status_Code m_obstacle = VERIFIED;
};

// Signatures often hold a certificate more than once.
std::vector<X509Certificate> WithoutDoubles(const std::vector<X509Certificate>& certificates) {
  // Keeps the first of each and their order, which decides the order of the search.
  std::vector<X509Certificate> result;
  for (const X509Certificate& each : certificates)
    if (std::ranges::find(result, each) == result.end()) result.push_back(each);
  return result;
}

}  // namespace

bool IsIssuedBy(const X509Certificate& certificate, const X509Certificate& issuer) {
  const int outcome = X509_check_issued(issuer.Get(), certificate.Get());
  return outcome == X509_V_OK || outcome == X509_V_ERR_KEYUSAGE_NO_CERTSIGN;  // the check of the chain finds that
}

Certificate_Status_Code BuildPaths(const X509Certificate& certificate, const std::vector<X509Certificate>& others,
                                   const std::vector<X509Certificate>& trusted,
                                   std::vector<std::vector<X509Certificate>>& paths) {
  const bool is_trusted = std::ranges::find(trusted, certificate) != trusted.end();
  if (!is_trusted && X509_self_signed(certificate.Get(), 0)) {
    DigSigLog("Path building failed: self-signed end entity did not match any trusted roots.");
    return CANNOT_ESTABLISH_TRUST;
  }
  const std::vector<X509Certificate> candidates = WithoutDoubles(others);
  PathBuilder builder(candidates, trusted, paths);
  // Runs for a trusted certificate too, since it may also have longer paths.
  builder.Extend(certificate);
  if (is_trusted) {
    DigSigLog("Trusted certificate with following fingerprint matches end-entity: %s",
              certificate.GetFingerprint(DigestAlgorithm::e_sha1).ConvertToUtf8().c_str());
    paths.push_back({certificate});
  }
  // An obstacle in one branch doesn't matter once some path was found.
  return paths.empty() ? builder.GetFirstObstacle() : VERIFIED;
}

}  // namespace qox::Crypto
