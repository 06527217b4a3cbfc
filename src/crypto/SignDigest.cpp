/*
 * Signs digests with OpenSSL, either into a detached CMS structure or as a bare signature value.
 * For the CMS form a signer entry is added first, then its signed attributes, the certificates and
 * an empty content; only then is it signed and encoded. Both ways fetch the digest algorithm from
 * the library's own context and raise an error at the first step that fails. The digest must have
 * been made with the algorithm that is passed along, since nothing here hashes the document.
 */
#include "crypto/SignDigest.h"

#include "base/core/Exception.h"
#include "crypto/AdESUtils.h"
#include "crypto/LibraryContext.h"

namespace qox::Common {
namespace {

using Crypto::Owner;

// Null when no provider of the library's context offers the algorithm. What is fetched is owned by
// the caller and released with the pointer.
Crypto::DigestPtr FindDigest(Crypto::DigestAlgorithm::Type type) {
  return Crypto::DigestPtr(EVP_MD_fetch(Crypto::GetLibraryContext(), GetDigestAlgorithmOpenSSLName(type), nullptr));
}

// Names the certificate by its digest, issuer and serial number. Only the newer attribute can name the algorithm.
bool AddSigningCertificate(PKCS7_SIGNER_INFO* signer, const X509* certificate, const EVP_MD* digest) {
  // The older attribute implies SHA-1, so it can't serve for other digests. In both forms the
  // final 1 asks for the issuer and serial number beside the digest of the certificate.
  if (!digest || EVP_MD_is_a(digest, "SHA1")) {
    const Owner<ESS_SIGNING_CERT, ESS_SIGNING_CERT_free> attribute(
        OSSL_ESS_signing_cert_new_init(certificate, nullptr, 1));
    return attribute && pkcs7_add1_signing_cert_lumosa(signer, attribute.get());
  }
  const Owner<ESS_SIGNING_CERT_V2, ESS_SIGNING_CERT_V2_free> attribute(
      OSSL_ESS_signing_cert_v2_new_init(digest, certificate, nullptr, 1));
  return attribute && pkcs7_add1_signing_cert_v2_lumosa(signer, attribute.get());
}

void AddCertificates(PKCS7* p7, X509* certificate, const STACK_OF(X509) * ca_certificates) {
  QOX_REQUIRE(PKCS7_add_certificate(p7, certificate), "Error adding signer's certificate to signature.");
  // The count of a null stack is -1, so without authorities the loop doesn't run.
  for (int i = 0; i < sk_X509_num(ca_certificates); ++i) {
    X509* const issuer = sk_X509_value(ca_certificates, i);
    QOX_REQUIRE(issuer, "Error retrieving issuer certificate.");
    QOX_REQUIRE(PKCS7_add_certificate(p7, issuer), "Error adding issuer certificate to signature.");
  }
}

}  // namespace

std::vector<unsigned char> GenerateCMSImpl(std::span<const unsigned char> digest, EVP_PKEY* key, X509* certificate,
                                           const STACK_OF(X509) * ca_certificates, bool add_signing_certificate,
                                           Crypto::DigestAlgorithm::Type digest_type) {
  // Declared first and so destroyed last: errors that arise while the objects below are freed are
  // dropped as well.
  const Crypto::ErrorQueueGuard errors;
  const Crypto::PKCS7Ptr p7(PKCS7_new_ex(Crypto::GetLibraryContext(), nullptr));
  QOX_REQUIRE(p7, "Could not allocate PKCS7 structure.");
  QOX_REQUIRE(PKCS7_set_type(p7.get(), NID_pkcs7_signed), "Error setting type on PKCS7 structure.");
  // Compares the public key in the certificate with that of the private key. With a mismatched
  // pair the signature would be made, but the certificate it carries could not verify it.
  QOX_REQUIRE(X509_check_private_key(certificate, key) == 1, "Private key does not match certificate.");

  const Crypto::DigestPtr md = FindDigest(digest_type);
  // The signer entry belongs to the structure from here on and must not be freed on its own.
  PKCS7_SIGNER_INFO* const signer = PKCS7_add_signature(p7.get(), certificate, key, md.get());
  QOX_REQUIRE(signer, "Error in PKCS7_add_signature.");
  QOX_REQUIRE(PKCS7_add_attrib_content_type(signer, OBJ_nid2obj(NID_pkcs7_data)),
              "Error adding content type attribute to signature.");
  QOX_REQUIRE(!add_signing_certificate || AddSigningCertificate(signer, certificate, md.get()),
              "Error adding ESS signingCertificate attribute to signature.");
  // Stores the caller's digest as the message digest attribute. This is the only link between the
  // signature and the document.
  QOX_REQUIRE(PKCS7_add1_attrib_digest(signer, digest.data(), static_cast<int>(digest.size())),
              "Error adding digest attribute to signature.");
  AddCertificates(p7.get(), certificate, ca_certificates);

  // The content has to exist before it can be detached: detaching drops its bytes and keeps its
  // type.
  QOX_REQUIRE(PKCS7_content_new(p7.get(), NID_pkcs7_data), "Error setting PKCS7 content data.");
  QOX_REQUIRE(PKCS7_set_detached(p7.get(), 1), "Error setting signature as detached.");
  // What is signed is the encoding of the signed attributes, not the digest itself, so an
  // attribute added or changed after this line would break the signature.
  QOX_REQUIRE(PKCS7_SIGNER_INFO_sign(signer) == 1, "Error signing SignerInfo.");
  std::vector<unsigned char> der = Crypto::EncodeDER<i2d_PKCS7>(p7.get());
  QOX_REQUIRE(!der.empty(), "Error encoding signature.");
  return der;
}

std::vector<unsigned char> SignDigestImpl(std::span<const unsigned char> digest,
                                          Crypto::DigestAlgorithm::Type digest_type, EVP_PKEY* key) {
  const Crypto::ErrorQueueGuard errors;
  QOX_REQUIRE(!digest.empty(), "Digest buffer is empty.");
  const Owner<EVP_PKEY_CTX, EVP_PKEY_CTX_free> context(
      EVP_PKEY_CTX_new_from_pkey(Crypto::GetLibraryContext(), key, nullptr));
  QOX_REQUIRE(context, "Failed to initialize algorithm context");
  QOX_REQUIRE(EVP_PKEY_sign_init(context.get()) > 0, "Failed to initialize the signing algorithm");
  const Crypto::DigestPtr md = FindDigest(digest_type);
  QOX_REQUIRE(EVP_PKEY_CTX_set_signature_md(context.get(), md.get()) > 0, "Failed to set digest type");
  size_t size = 0;
  // Without an output buffer the call signs nothing and gives the largest size that a signature of
  // this key can have.
  QOX_REQUIRE(EVP_PKEY_sign(context.get(), nullptr, &size, digest.data(), digest.size()) > 0,
              "Failed to get the size of the signature output");
  std::vector<unsigned char> signature(size);
  QOX_REQUIRE(EVP_PKEY_sign(context.get(), signature.data(), &size, digest.data(), digest.size()) > 0,
              "Failed to run the signing algorithm");
  // The second call has set the true size, which can be smaller: an ECDSA signature on P-256 takes
  // up to 72 bytes but often 70 or 71. Bytes left over at the end would spoil it.
  signature.resize(size);
  return signature;
}

}  // namespace qox::Common
