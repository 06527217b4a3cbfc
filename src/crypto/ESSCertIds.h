// The identifiers by which a signature names the certificate that signed it (RFC 2634 and RFC 5035).
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "crypto/OpenSSLObjects.h"

namespace qox::Common {

struct ESSIssuerSerial {
  GENERAL_NAMES* issuer;
  ASN1_INTEGER* serial;
};
struct ESSCertId {
  X509_ALGOR* hash_algorithm;  // null for the usual one; older identifiers have none
  ASN1_OCTET_STRING* hash;
  ESSIssuerSerial* issuer_serial;  // may be null
};
DEFINE_STACK_OF(ESSCertId)

struct ESSSigningCertificate {
  STACK_OF(ESSCertId) * cert_ids;
  STACK_OF(POLICYINFO) * policies;
};
void FreeESSSigningCertificate(ESSSigningCertificate* attribute) noexcept;
using ESSSigningCertificatePtr = Crypto::Owner<ESSSigningCertificate, FreeESSSigningCertificate>;

// Reads both versions of the attribute; null when the bytes are neither.
ESSSigningCertificatePtr DecodeESSSigningCertificate(std::span<const unsigned char> der);

// The position of the identifier that names the certificate, or -1.
int FindCertInESSCertIDs(const STACK_OF(ESSCertId) * cert_ids, const X509* certificate);    // by SHA-1
int FindCertInESSCertIDsV2(const STACK_OF(ESSCertId) * cert_ids, const X509* certificate);  // SHA-256, or what they say

}  // namespace qox::Common
