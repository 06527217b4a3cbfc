/*
 * Hands the certificates and revocation lists of a CMS signature from OpenSSL to Botan by way of
 * DER. For certificates, the signer is looked up by issuer and serial number, then compared with
 * the signed ESS attributes, and only then is the list converted. A failed lookup or an attribute
 * that can't be decoded raises an error, while an attribute that names another certificate gives
 * an empty list, so callers must handle both.
 */
#include "crypto/BotanOpenSSLUtils.h"

#include <utility>

#include "base/core/Exception.h"
#include "crypto/ESSCertIds.h"

namespace qox::Common {
namespace {

CMS_SignerInfo* GetOnlySigner(CMS_ContentInfo* cms) {
  STACK_OF(CMS_SignerInfo)* const signers = CMS_get0_SignerInfos(cms);
  QOX_REQUIRE(signers, "Cert retrieval failed: could not find SignerInfos in ContentInfo");
  QOX_REQUIRE(sk_CMS_SignerInfo_num(signers) == 1, "Only one signerInfo allowed");
  return sk_CMS_SignerInfo_value(signers, 0);
}

X509* FindSignerCertificate(CMS_SignerInfo* signer, STACK_OF(X509) * certificates) {
  ASN1_OCTET_STRING* key_identifier = nullptr;
  X509_NAME* issuer = nullptr;
  ASN1_INTEGER* serial = nullptr;
  QOX_REQUIRE(CMS_SignerInfo_get0_signer_id(signer, &key_identifier, &issuer, &serial),
              "Cert retrieval failed: unable to find signer certificate");
  // A signer that is named by a key identifier leaves issuer and serial null and so ends in the
  // error below. The pointer found is borrowed from the stack and lives no longer than that.
  X509* const found = issuer && serial ? X509_find_by_issuer_and_serial(certificates, issuer, serial) : nullptr;
  QOX_REQUIRE(found, "Cert retrieval failed: unable to find signer certificate in CMS certificates");
  return found;
}

ESSSigningCertificatePtr DecodeAttribute(const CMS_SignerInfo* signer, int position) {
  // Looks at the first value of the attribute, and gets null when that value is no SEQUENCE.
  const auto* value = static_cast<const ASN1_STRING*>(
      X509_ATTRIBUTE_get0_data(CMS_signed_get_attr(signer, position), 0, V_ASN1_SEQUENCE, nullptr));
  if (!value) return nullptr;
  return DecodeESSSigningCertificate({ASN1_STRING_get0_data(value), static_cast<size_t>(ASN1_STRING_length(value))});
}

// Whether the signed attributes leave no doubt that this certificate signed.
bool IsNamedAsSigner(const CMS_SignerInfo* signer, const X509* certificate, bool require_ess, bool allow_both) {
  const int v1 = CMS_signed_get_attr_by_NID(signer, NID_id_smime_aa_signingCertificate, -1);
  const int v2 = CMS_signed_get_attr_by_NID(signer, NID_id_smime_aa_signingCertificateV2, -1);
  if (v2 >= 0) {
    if (v1 >= 0 && !allow_both) return false;
    const ESSSigningCertificatePtr attribute = DecodeAttribute(signer, v2);
    QOX_REQUIRE(attribute, "Cert retrieval failed: could not decode ESS signing cert V2 from DER signedAttribute.");
    // With both attributes present and allowed, the newer one alone decides; the older isn't
    // decoded.
    return FindCertInESSCertIDsV2(attribute->cert_ids, certificate) >= 0;
  }
  if (v1 >= 0) {
    const ESSSigningCertificatePtr attribute = DecodeAttribute(signer, v1);
    QOX_REQUIRE(attribute, "Cert retrieval failed: could not decode ESS signing cert from DER signedAttribute.");
    return FindCertInESSCertIDs(attribute->cert_ids, certificate) >= 0;
  }
  return !require_ess;
}

}  // namespace

std::vector<std::shared_ptr<Botan::X509_Certificate>> GetCertsFromCMSintoBotanUsingOpenSSLAndFindSignerAndMoveToFront(
    CMS_ContentInfo* cms, bool require_ess, bool allow_both, CMS_SignerInfo* signer) {
  const Crypto::ErrorQueueGuard errors;
  if (!signer) signer = GetOnlySigner(cms);
  const Crypto::X509StackPtr certificates(CMS_get1_certs(cms));
  const X509* const signer_certificate = FindSignerCertificate(signer, certificates.get());
  if (!IsNamedAsSigner(signer, signer_certificate, require_ess, allow_both)) return {};

  std::vector<std::shared_ptr<Botan::X509_Certificate>> result;
  // Stands for "not found yet", since 0 is a valid position.
  size_t signer_position = SIZE_MAX;
  for (int i = 0; i < sk_X509_num(certificates.get()); ++i) {
    const X509* const certificate = sk_X509_value(certificates.get(), i);
    const std::vector<unsigned char> der = Crypto::EncodeDER<i2d_X509>(certificate);
    // A skipped certificate shifts those behind it, which is why the signer's position is taken
    // from the size of the result and not from i.
    if (der.empty()) continue;
    if (X509_cmp(certificate, signer_certificate) == 0) signer_position = result.size();
    result.push_back(std::make_shared<Botan::X509_Certificate>(der));
  }
  QOX_REQUIRE(signer_position != SIZE_MAX, "Cert retrieval failed: could not find signer in CMS certificates entry");
  // Only two entries change places, so the others don't keep their order: A, B, S with the signer
  // S at position 2 becomes S, B, A.
  std::swap(result[0], result[signer_position]);
  return result;
}

std::vector<std::shared_ptr<const Botan::X509_CRL>> GetCRLsFromCMSIntoBotan(CMS_ContentInfo* cms) {
  const Crypto::ErrorQueueGuard errors;
  const Crypto::X509CRLStackPtr crls(CMS_get1_crls(cms));
  std::vector<std::shared_ptr<const Botan::X509_CRL>> result;
  // For a null stack the count is -1, so the loop doesn't run and the result is empty.
  for (int i = 0; i < sk_X509_CRL_num(crls.get()); ++i)
    result.push_back(
        std::make_shared<Botan::X509_CRL>(Crypto::EncodeDER<i2d_X509_CRL>(sk_X509_CRL_value(crls.get(), i))));
  return result;
}

}  // namespace qox::Common
