/*
 * Turns status codes into fixed English texts, which the path report and the log print. The
 * strings are literals, so callers may keep the pointers and never free them.
 */
#include "crypto/path/StatusCodes.h"

namespace qox::Crypto {

// Has no state and can be called from any thread. A new code needs a case of its own here, or it
// ends in the default.
const char* to_string(Certificate_Status_Code code) noexcept {
  switch (code) {
    case VERIFIED:
      return "Verified";
    case OCSP_RESPONSE_GOOD:
      return "OCSP response accepted as affirming unrevoked status for certificate";
    // Only passed between CheckSignature and Ask: a valid signature is replaced by what Judge says
    // about the entry, so this code doesn't get into the OCSP results.
    case OCSP_SIGNATURE_OK:
      return "Signature on OCSP response was found valid";
    case VALID_CRL_CHECKED:
      return "CRL sufficient to determine unrevoked status for all remaining revocation reasons";
    case CRL_SOME_REASONS_CHECKED:
      return "CRL only determines unrevoked status for some remaining revocation reasons";
    case OCSP_CERT_STATUS_UNKNOWN:
      return "OCSP SingleResponse reports unknown CertStatus for certificate";
    case CERT_SERIAL_NEGATIVE:
      return "Certificate serial number is negative";
    case DN_TOO_LONG:
      return "Distinguished name too long";
    case OCSP_NO_REVOCATION_URL:
      return "OCSP URL not available";
    // Recorded for each request that brought no usable response, including one whose body couldn't
    // be decoded.
    case OCSP_SERVER_NOT_AVAILABLE:
      return "OCSP server not available";
    case SIGNATURE_METHOD_TOO_WEAK:
      return "Signature method too weak";
    case UNTRUSTED_HASH:
      return "Hash function used is considered too weak for security";
    case NO_MATCHING_CRLDP:
      return "No CRL with matching distribution point for certificate";
    case CERT_NOT_YET_VALID:
      return "Certificate is not yet valid";
    case CERT_HAS_EXPIRED:
      return "Certificate has expired";
    case OCSP_NOT_YET_VALID:
      return "OCSP is not yet valid";
    case OCSP_HAS_EXPIRED:
      return "OCSP response has expired";
    case CRL_NOT_YET_VALID:
      return "CRL response is not yet valid";
    case CRL_HAS_EXPIRED:
      return "CRL has expired";
    case OCSP_IS_TOO_OLD:
      return "OCSP response is too old";
    // Path building gives this when neither the other certificates nor the trusted ones contain an
    // issuer.
    case CERT_ISSUER_NOT_FOUND:
      return "Certificate issuer not found";
    // The search ended at a self-signed certificate that is not among those it may trust.
    case CANNOT_ESTABLISH_TRUST:
      return "Cannot establish trust";
    case CERT_CHAIN_LOOP:
      return "Loop in certificate chain";
    case CHAIN_LACKS_TRUST_ROOT:
      return "Certificate chain does not end in a CA certificate";
    case CHAIN_NAME_MISMATCH:
      return "Certificate issuer does not match subject of issuing cert";
    case POLICY_ERROR:
      return "Certificate policy error";
    case INVALID_USAGE:
      return "Certificate does not allow the requested usage";
    // Comes from the length limit in path building, which lets a path have ten certificates.
    case CERT_CHAIN_TOO_LONG:
      return "Certificate chain too long";
    case CA_CERT_NOT_FOR_CERT_ISSUER:
      return "CA certificate not allowed to issue certs";
    case NAME_CONSTRAINT_ERROR:
      return "Certificate does not pass name constraint";
    case CA_CERT_NOT_FOR_CRL_ISSUER:
      return "CA certificate not allowed to issue CRLs";
    case OCSP_CERT_NOT_LISTED:
      return "OCSP cert not listed";
    // The server replied, but with an error instead of an answer, for example that it should be
    // asked later.
    case OCSP_BAD_STATUS:
      return "OCSP bad status";
    case CERT_NAME_NOMATCH:
      return "Certificate does not match provided name";
    case UNKNOWN_CRITICAL_EXTENSION:
      return "Unknown critical extension encountered";
    case DUPLICATE_CERT_EXTENSION:
      return "Duplicate certificate extension encountered";
    case OCSP_SIGNATURE_ERROR:
      return "OCSP signature error";
    case OCSP_ISSUER_NOT_FOUND:
      return "Unable to find certificate issuing OCSP response";
    case OCSP_RESPONSE_MISSING_KEYUSAGE:
      return "OCSP issuer's keyusage prohibits OCSP";
    // Covers a response without a readable basic part as well as one that raised an exception
    // while it was examined.
    case OCSP_RESPONSE_INVALID:
      return "Could not parse OCSP response";
    case EXT_IN_V1_V2_CERT:
      return "Encountered extension in certificate with version < 3";
    case DUPLICATE_CERT_POLICY:
      return "Certificate contains duplicate policy";
    // Stands for the answer of an OCSP server here; the certificate is settled by it and no other
    // response is tried.
    case CERT_IS_REVOKED:
      return "Certificate is revoked";
    case CRL_BAD_SIGNATURE:
      return "CRL bad signature";
    case SIGNATURE_ERROR:
      return "Signature error";
    case CERT_PUBKEY_INVALID:
      return "Certificate public key invalid";
    case SIGNATURE_ALGO_UNKNOWN:
      return "Certificate signed with unknown/unavailable algorithm";
    case SIGNATURE_ALGO_BAD_PARAMS:
      return "Certificate signature has invalid parameters";
    case CERT_IS_ON_HOLD:
      return "Certificate is on hold";
    // Null means that the code has no text. A std::string can't be made from null, so text must be
    // added above before such a code reaches the report.
    default:
      return nullptr;
  }
}

}  // namespace qox::Crypto
