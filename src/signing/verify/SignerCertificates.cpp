/*
 * Decodes the CMS of a signature, takes its certificates with the signer's first, and chains them
 * to possible issuers. Extend does this as a depth-first search that compares names only and
 * verifies no signatures, so its paths are candidates and no proof of trust.
 */
#include "signing/verify/SignerCertificates.h"

#include <algorithm>

#include "crypto/DecodeDER.h"
#include "crypto/certs/CMSCertificates.h"

namespace qox::PDF {
namespace {

using Certificates = std::vector<Crypto::X509Certificate>;

// A signature may hold certificates that issue each other.
constexpr size_t kMaxLength = 11, kMaxPaths = 1000;

Certificates GetCertsFromCMS(const DigitalSignatureField& field) {
  const std::vector<unsigned char> contents_buffer = field.GetContents();
  QOX_REQUIRE(!contents_buffer.empty(), "empty signature contents");
  const auto encoding = field.GetSubFilter();
  if (encoding != DigitalSignatureField::e_adbe_pkcs7_detached &&
      encoding != DigitalSignatureField::e_ETSI_CAdES_detached)
    QOX_FAIL("unsupported signature encoding");
  const Crypto::CMSPtr cms = Crypto::DecodeCMS(contents_buffer);
  QOX_REQUIRE(cms, "Could not decode main CMS.");
  Certificates certs = Crypto::GetCertificatesSignerFirst(cms.get(), Crypto::GetOnlySigner(cms.get()),
                                                          encoding == DigitalSignatureField::e_ETSI_CAdES_detached);
  // Both callers take element 0, so an empty list must not get past this point.
  QOX_REQUIRE(!certs.empty(), "Cert retrieval failed.");
  return certs;
}

void Extend(Certificates path, const Certificates& candidates, std::vector<Certificates>& paths) {
  const X509* const last = path.back().Get();
  // Partial paths count too: a signer A issued by B, itself issued by root C, gives A, then A B,
  // then A B C.
  paths.push_back(path);
  // A certificate that names itself as issuer ends its path, as does the eleventh one.
  if (path.size() == kMaxLength || X509_NAME_cmp(X509_get_subject_name(last), X509_get_issuer_name(last)) == 0) return;
  for (const Crypto::X509Certificate& issuer : candidates) {
    // Tested before each extension, and each call adds one path before it loops, so the total
    // stops at 1000.
    if (paths.size() >= kMaxPaths) return;
    // Skipping issuers already in the path keeps two certificates that name each other from
    // recurring in it.
    if (X509_NAME_cmp(X509_get_subject_name(issuer.Get()), X509_get_issuer_name(last)) != 0 ||
        std::ranges::find(path, issuer) != path.end())
      continue;
    path.push_back(issuer);
    Extend(path, candidates, paths);
    path.pop_back();
  }
}

}  // namespace

Crypto::X509Certificate GetSignerCertFromCMS(const DigitalSignatureField& field) { return GetCertsFromCMS(field)[0]; }

std::vector<Certificates> GetCertPathsFromCMS(const DigitalSignatureField& field) {
  const Certificates certificates = GetCertsFromCMS(field);
  std::vector<Certificates> paths;
  Extend({certificates[0]}, certificates, paths);
  return paths;
}

}  // namespace qox::PDF
