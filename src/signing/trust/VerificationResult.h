// What became of the check of a signature. The numbers are those that callers know.
#pragma once

#include "crypto/path/PathValidation.h"
#include "signing/changes/Changes.h"

namespace qox::PDF {

enum class DocumentStatus : uint32_t { no_error, corrupt_file, not_signed, corrupt_byte_ranges, corrupt_contents };
enum class DigestStatus : uint32_t {
  incorrect,
  correct,
  disabled,
  correct_but_weak,
  no_status,
  unknown_encoding,
  unsupported_algorithm
};
enum class TrustStatus : uint32_t { established, not_established, disabled, no_status, unsupported_features };

// For people to read; empty for other numbers.
const char* GetText(DocumentStatus status);
const char* GetText(DigestStatus status);
const char* GetText(TrustStatus status);
const char* GetText(PermissionsStatus status);

struct EmbeddedTimestampVerificationResult;

// Whether the signer can be trusted.
struct TrustVerificationResult {
  enum TimeKind : uint32_t { e_signing_time, e_timestamp_time, e_current_time };

  std::vector<Crypto::PathResult> paths;  // the last one counts
  int64_t time = 0;                       // when he must have been, in seconds since 1970
  TimeKind time_kind = e_current_time;
  std::shared_ptr<const EmbeddedTimestampVerificationResult> timestamp;  // of the signature, when it has one

  bool WasSuccessful() const { return !paths.empty() && paths.back().IsTrusted(); }
  UString GetResultString() const;
  std::vector<Crypto::X509Certificate> GetCertPath() const;
};

// Of the time stamp in a signature, or of one for a whole document.
struct EmbeddedTimestampVerificationResult {
  DigestStatus cms_digest = DigestStatus::no_status;      // of the stamp itself
  DigestStatus imprint_digest = DigestStatus::no_status;  // of what was stamped
  TrustStatus trust = TrustStatus::no_status;
  std::vector<UString> unsupported_features;
  std::shared_ptr<const TrustVerificationResult> trust_result;
  Crypto::DigestAlgorithm::Type cms_algorithm = Crypto::DigestAlgorithm::e_unknown;
  Crypto::DigestAlgorithm::Type imprint_algorithm = Crypto::DigestAlgorithm::e_unknown;

  bool GetVerificationStatus() const;
  const TrustVerificationResult& GetTrustVerificationResult() const;
};

struct VerificationResult {
  SDF::Obj* field = nullptr;
  DocumentStatus document = DocumentStatus::no_error;
  DigestStatus digest = DigestStatus::no_status;
  TrustStatus trust = TrustStatus::no_status;
  PermissionsStatus permissions = PermissionsStatus::no_status;
  std::vector<UString> unsupported_features;
  std::vector<DisallowedChange> disallowed_changes;
  std::shared_ptr<const TrustVerificationResult> trust_result;
  Crypto::DigestAlgorithm::Type digest_algorithm = Crypto::DigestAlgorithm::e_unknown;

  bool GetVerificationStatus() const;  // also for a field that nobody has signed
  const TrustVerificationResult& GetTrustVerificationResult() const;
};

}  // namespace qox::PDF
