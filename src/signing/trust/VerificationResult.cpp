/*
 * Turns the separate findings of a signature check into texts for people and into a single yes or
 * no. The texts stand in tables indexed by the number of the status, while the IsFine overloads
 * decide which digest, trust and permissions statuses are acceptable. Both GetVerificationStatus
 * methods combine these and also demand that no unsupported feature was met. Details about trust
 * are optional, so trust_result has to be checked before they are requested.
 */
#include "signing/trust/VerificationResult.h"

namespace qox::PDF {
namespace {

// The array size is deduced from the braces at the call. A new enumerator needs its text at the
// same position, or the later texts shift; numbers past the end give an empty string instead of a
// read outside the table.
template <class Status, size_t kCount>
const char* Find(Status status, const char* const (&texts)[kCount]) {
  return static_cast<size_t>(status) < kCount ? texts[static_cast<size_t>(status)] : "";
}

// A check that was switched off can't fail the whole result. Weak digests and no_status do fail
// it, so a result left at its defaults doesn't pass.
bool IsFine(DigestStatus status) { return status == DigestStatus::correct || status == DigestStatus::disabled; }
bool IsFine(TrustStatus status) { return status == TrustStatus::established || status == TrustStatus::disabled; }
bool IsFine(PermissionsStatus status) {
  return status == PermissionsStatus::allowed_changes || status == PermissionsStatus::not_modified ||
         status == PermissionsStatus::disabled;
}

template <class Result>
const TrustVerificationResult& RequireTrustResult(const Result& result) {
  // The reference returned below stays valid only as long as some shared_ptr still holds the trust
  // result.
  QOX_REQUIRE(result.trust_result,
              "No trust verification result is available. Call HasTrustVerificationResult to check for this before "
              "calling GetTrustVerificationResult.");
  return *result.trust_result;
}

}  // namespace

const char* GetText(DocumentStatus status) {
  return Find(status, {"No general error to report.", "SignatureHandler reported file corruption.",
                       "The signature has not yet been cryptographically signed.",
                       "SignatureHandler reports corruption in the ByteRanges in the digital signature.",
                       "SignatureHandler reports corruption in the Contents of the digital signature."});
}

const char* GetText(DigestStatus status) {
  // The order must be that of DigestStatus: correct_but_weak is 3 and picks the fourth text.
  return Find(status,
              {"The digest is incorrect.", "The digest is correct.", "Digest verification has been disabled.",
               "The digest is correct, but the digest algorithm is weak and not secure.", "No digest status to report.",
               "No installed SignatureHandler was able to recognize the signature's encoding.",
               "The digest algorithm is not supported."});
}

const char* GetText(TrustStatus status) {
  return Find(status, {"Established trust in signer successfully.", "Trust could not be established.",
                       "Trust verification has been disabled.", "No trust status to report.",
                       "Signature has unsupported trust-related features."});
}

const char* GetText(PermissionsStatus status) {
  return Find(status,
              {"The document has changes that are disallowed by the signature's permissions settings.",
               "The document has changes that are allowed by the signature's permissions settings.",
               "The document has not been modified since it was signed.", "Permissions verification has been disabled.",
               "No permissions status to report.", "Encountered unsupported permissions features."});
}

UString TrustVerificationResult::GetResultString() const {
  // Only the last path is reported, the same one that WasSuccessful judges, so text and verdict
  // agree.
  return paths.empty() ? UString(u"No trust verification result string is available.")
                       : UString(StringRef(paths.back().GetReport()));
}

std::vector<Crypto::X509Certificate> TrustVerificationResult::GetCertPath() const {
  std::vector<Crypto::X509Certificate> certificates;
  // Keeps the order of the path. Without a path the list is empty and nothing is thrown.
  if (!paths.empty())
    for (const Crypto::CheckedCertificate& each : paths.back().path) certificates.push_back(each.certificate);
  return certificates;
}

bool EmbeddedTimestampVerificationResult::GetVerificationStatus() const {
  // Both digests have to hold: an intact stamp whose imprint doesn't match was made for other
  // data.
  return unsupported_features.empty() && IsFine(trust) && IsFine(cms_digest) && IsFine(imprint_digest);
}
const TrustVerificationResult& EmbeddedTimestampVerificationResult::GetTrustVerificationResult() const {
  return RequireTrustResult(*this);
}

bool VerificationResult::GetVerificationStatus() const {
  // Has to come first: not_signed differs from no_error, so the last condition below would fail an
  // empty field.
  if (document == DocumentStatus::not_signed) return true;
  return unsupported_features.empty() && IsFine(permissions) && IsFine(trust) && IsFine(digest) &&
         document == DocumentStatus::no_error;
}
const TrustVerificationResult& VerificationResult::GetTrustVerificationResult() const {
  return RequireTrustResult(*this);
}

}  // namespace qox::PDF
