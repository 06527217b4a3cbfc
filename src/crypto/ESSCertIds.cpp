/*
 * Decodes the signing-certificate attribute by ASN.1 templates and searches its identifiers for a
 * given certificate. One template serves both versions, since the hash algorithm, which the older
 * one lacks, is optional in it. The two searches differ in how they choose the digest; both then
 * compare the hash and, where present, the issuer and serial number. The fields of the structs in
 * the header must match the templates, because OpenSSL fills them by offset.
 */
#include "crypto/ESSCertIds.h"

#include <openssl/asn1t.h>
#include <openssl/x509v3.h>

#include <algorithm>

#include "crypto/LibraryContext.h"

namespace qox::Common {
namespace {

// What OpenSSL's decoder reads; its own types of these are closed.
// clang-format off
ASN1_SEQUENCE(ESSIssuerSerial) = {
  ASN1_SEQUENCE_OF(ESSIssuerSerial, issuer, GENERAL_NAME),
  ASN1_SIMPLE(ESSIssuerSerial, serial, ASN1_INTEGER),
} static_ASN1_SEQUENCE_END(ESSIssuerSerial)

ASN1_SEQUENCE(ESSCertId) = {
  ASN1_OPT(ESSCertId, hash_algorithm, X509_ALGOR),
  ASN1_SIMPLE(ESSCertId, hash, ASN1_OCTET_STRING),
  ASN1_OPT(ESSCertId, issuer_serial, ESSIssuerSerial),
} static_ASN1_SEQUENCE_END(ESSCertId)

ASN1_SEQUENCE(ESSSigningCertificate) = {
  ASN1_SEQUENCE_OF(ESSSigningCertificate, cert_ids, ESSCertId),
  ASN1_SEQUENCE_OF_OPT(ESSSigningCertificate, policies, POLICYINFO),
} static_ASN1_SEQUENCE_END(ESSSigningCertificate);
// clang-format on

struct Digest {
  unsigned char bytes[EVP_MAX_MD_SIZE];
  unsigned size = 0;  // 0 when it could not be computed

  Digest(const X509* certificate, const char* algorithm) {
    const Crypto::ErrorQueueGuard errors;
    const Crypto::DigestPtr md(EVP_MD_fetch(Crypto::GetLibraryContext(), algorithm, nullptr));
    // An algorithm that can't be fetched and a failed computation look the same to the callers: a
    // size of 0.
    if (!md || !X509_digest(certificate, md.get(), bytes, &size)) size = 0;
  }
};

bool NamesIssuerAndSerial(const ESSIssuerSerial* issuer_serial, const X509* certificate) {
  // The issuer and serial number are optional, and without them the hash alone decides.
  if (!issuer_serial) return true;
  // The issuer must be given as exactly one name, and that a directory name, to be comparable with
  // the one in the certificate.
  if (sk_GENERAL_NAME_num(issuer_serial->issuer) != 1) return false;
  const GENERAL_NAME* const name = sk_GENERAL_NAME_value(issuer_serial->issuer, 0);
  return name->type == GEN_DIRNAME && X509_NAME_cmp(name->d.directoryName, X509_get_issuer_name(certificate)) == 0 &&
         ASN1_INTEGER_cmp(issuer_serial->serial, X509_get0_serialNumber(certificate)) == 0;
}

bool Names(const ESSCertId* id, const Digest& digest, const X509* certificate) {
  // Comparing the lengths first keeps the comparison within the hash. The digest must not be of
  // size 0, which an empty hash would match; both searches return before that.
  return static_cast<unsigned>(id->hash->length) == digest.size &&
         std::equal(digest.bytes, digest.bytes + digest.size, id->hash->data) &&
         NamesIssuerAndSerial(id->issuer_serial, certificate);
}

}  // namespace

void FreeESSSigningCertificate(ESSSigningCertificate* attribute) noexcept {
  ASN1_item_free(reinterpret_cast<ASN1_VALUE*>(attribute), ASN1_ITEM_rptr(ESSSigningCertificate));
}

ESSSigningCertificatePtr DecodeESSSigningCertificate(std::span<const unsigned char> der) {
  const Crypto::ErrorQueueGuard errors;
  const unsigned char* from = der.data();
  return ESSSigningCertificatePtr(reinterpret_cast<ESSSigningCertificate*>(
      ASN1_item_d2i(nullptr, &from, static_cast<long>(der.size()), ASN1_ITEM_rptr(ESSSigningCertificate))));
}

int FindCertInESSCertIDs(const STACK_OF(ESSCertId) * cert_ids, const X509* certificate) {
  // One digest does for the whole list, as the older identifiers are all taken as SHA-1 and their
  // algorithm field isn't read.
  const Digest digest(certificate, "SHA1");
  if (digest.size == 0) return -1;
  for (int i = 0; i < sk_ESSCertId_num(cert_ids); ++i)
    if (Names(sk_ESSCertId_value(cert_ids, i), digest, certificate)) return i;
  return -1;
}

int FindCertInESSCertIDsV2(const STACK_OF(ESSCertId) * cert_ids, const X509* certificate) {
  for (int i = 0; i < sk_ESSCertId_num(cert_ids); ++i) {
    const ESSCertId* const id = sk_ESSCertId_value(cert_ids, i);
    // A missing algorithm means SHA-256, the default of RFC 5035.
    const int algorithm = id->hash_algorithm ? OBJ_obj2nid(id->hash_algorithm->algorithm) : NID_sha256;
    // Each identifier may name its own algorithm, so the digest is made anew for each. A hash of
    // 20 bytes under SHA-256, which has 32, ends the search with -1 even if a later identifier
    // would match.
    const Digest digest(certificate, OBJ_nid2sn(algorithm));
    // A list with a hash that can't be one of its algorithm is worth nothing.
    if (digest.size == 0 || static_cast<unsigned>(id->hash->length) != digest.size) return -1;
    if (Names(id, digest, certificate)) return i;
  }
  return -1;
}

}  // namespace qox::Common
