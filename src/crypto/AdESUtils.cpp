/*
 * Encodes an ESS signing-certificate structure as DER and adds it to the signed attributes of a
 * PKCS #7 signer. The two entry points differ in the attribute's NID and the encoder, and share
 * one helper.
 */
#include "crypto/AdESUtils.h"

#include "crypto/OpenSSLObjects.h"

namespace {

bool AddSequence(PKCS7_SIGNER_INFO* signer, int name, const std::vector<unsigned char>& der) {
  const qox::Crypto::Owner<ASN1_STRING, ASN1_STRING_free> value(ASN1_STRING_new());
  // An empty encoding gives false before anything is added. With a length of -1 OpenSSL takes the
  // pointer as an ASN1_STRING and copies it, so the local one is still freed here.
  return value && !der.empty() && ASN1_STRING_set(value.get(), der.data(), static_cast<int>(der.size())) &&
         X509at_add1_attr_by_NID(&signer->auth_attr, name, V_ASN1_SEQUENCE,
                                 reinterpret_cast<const unsigned char*>(value.get()), -1);
}

}  // namespace

bool pkcs7_add1_signing_cert_lumosa(PKCS7_SIGNER_INFO* signer, const ESS_SIGNING_CERT* attribute) {
  return AddSequence(signer, NID_id_smime_aa_signingCertificate,
                     qox::Crypto::EncodeDER<i2d_ESS_SIGNING_CERT>(attribute));
}

bool pkcs7_add1_signing_cert_v2_lumosa(PKCS7_SIGNER_INFO* signer, const ESS_SIGNING_CERT_V2* attribute) {
  return AddSequence(signer, NID_id_smime_aa_signingCertificateV2,
                     qox::Crypto::EncodeDER<i2d_ESS_SIGNING_CERT_V2>(attribute));
}
