// Whether a certificate can be trusted: there must be a path of certificates from it to one that the caller trusts,
// each vouching for the one before it, and nobody must have revoked any of them.
#pragma once

#include <ctime>
#include <string>

#include "crypto/certs/Certificate.h"
#include "crypto/certs/RevocationEvidence.h"
#include "crypto/path/StatusCodes.h"

namespace qox::Crypto {

struct PathOptions {
  enum Usage { signature, time_stamp };

  Usage usage = signature;
  time_t reference_time = 0;  // when the certificates must have been valid
  // Warnings count as errors, SHA-1 and keys with less than 110 bits of security are refused, the trusted certificate
  // must be a root, and signers must be certified for documents.
  bool is_strict = false;
  bool checks_ocsp_online = true;  // asks the servers that the certificates name
  bool checks_crls_online = false;
  uint32_t timeout = 20000;  // of a request in milliseconds; 0: no OCSP server is asked
  std::string proxy_prefix;  // what comes before the encoded addresses of servers; empty: they are asked themselves
};

enum class RevocationStatus {
  missing_data,
  insufficient_data,  // lists that cover some reasons only
  revoked,
  on_hold,
  not_revoked,
  trust_root  // not asked
};

// A source that was asked about a certificate, and what came of it. A server that didn't answer leaves both null.
struct RevocationCheck {
  std::shared_ptr<X509_CRL> crl;
  std::shared_ptr<OCSP_RESPONSE> ocsp_response;
  bool is_online = false;
  StatusCodes codes;
};

struct CheckedCertificate {
  X509Certificate certificate;
  StatusCodes codes;  // without those of its revocation
  RevocationStatus revocation = RevocationStatus::missing_data;
  std::vector<RevocationCheck> crl_checks;
  std::vector<RevocationCheck> ocsp_checks;

  bool IsSettled() const { return revocation >= RevocationStatus::revoked; }
};

// Of one path, from the certificate to the one that is trusted.
struct PathResult {
  std::vector<CheckedCertificate> path;
  bool is_strict = false;

  bool HasChainErrors() const;
  bool IsTrusted() const;
  std::string GetReport() const;  // for people to read
};

// Tries all paths until one is good, which comes last then. The others may stand between the certificate and those that
// are trusted, in any order. None when there is no path at all.
std::vector<PathResult> ValidatePaths(const X509Certificate& certificate, const std::vector<X509Certificate>& others,
                                      const std::vector<X509Certificate>& trusted, const RevocationEvidence& evidence,
                                      const PathOptions& options);

}  // namespace qox::Crypto
