/*
 * Takes the signer, the certificates and the revocation lists out of a CMS signature. The signer's
 * certificate is first found by what the signer entry says, then held against the signing
 * certificate attributes among the signed ones. Only when both agree are the certificates
 * returned, the signer's in front. What is returned as certificates or lists holds references of
 * its own and may outlive the CMS object, while the signer entry may not.
 */
#include "crypto/certs/CMSCertificates.h"

#include "base/core/Exception.h"
#include "crypto/ESSCertIds.h"

namespace qox::Crypto {
namespace {

// Signatures name it by its issuer and number, or by its key.
X509* FindSignerCertificate(CMS_SignerInfo* signer, STACK_OF(X509) * certificates) {
  // Borrowed from the stack, so it is valid only as long as that is. A null stack, from a
  // signature without certificates, has the count -1 and ends in the error below.
  X509* found = nullptr;
  for (int i = 0; !found && i < sk_X509_num(certificates); ++i)
    if (CMS_SignerInfo_cert_cmp(signer, sk_X509_value(certificates, i)) == 0) found = sk_X509_value(certificates, i);
  QOX_REQUIRE(found, "Cert retrieval failed: unable to find signer certificate in CMS certificates");
  return found;
}

// The position must come from a lookup in the same signer. Null when the attribute's value is not
// a sequence; the callers turn null into an error.
Common::ESSSigningCertificatePtr DecodeAttribute(const CMS_SignerInfo* signer, int position) {
  const auto* value = static_cast<const ASN1_STRING*>(
      X509_ATTRIBUTE_get0_data(CMS_signed_get_attr(signer, position), 0, V_ASN1_SEQUENCE, nullptr));
  if (!value) return nullptr;
  return Common::DecodeESSSigningCertificate(
      {ASN1_STRING_get0_data(value), static_cast<size_t>(ASN1_STRING_length(value))});
}

// Whether the signed attributes leave no doubt that this certificate signed.
bool IsNamedAsSigner(const CMS_SignerInfo* signer, const X509* certificate, bool require_ess, bool allow_both) {
  // The -1 starts the search at the first attribute; a negative result means that there is none of
  // this kind.
  const int v1 = CMS_signed_get_attr_by_NID(signer, NID_id_smime_aa_signingCertificate, -1);
  const int v2 = CMS_signed_get_attr_by_NID(signer, NID_id_smime_aa_signingCertificateV2, -1);
  if (v2 >= 0) {
    // With both present and allowed, the newer attribute alone decides and the older one isn't
    // read.
    if (v1 >= 0 && !allow_both) return false;
    const Common::ESSSigningCertificatePtr attribute = DecodeAttribute(signer, v2);
    QOX_REQUIRE(attribute, "Cert retrieval failed: could not decode ESS signing cert V2 from DER signedAttribute.");
    return Common::FindCertInESSCertIDsV2(attribute->cert_ids, certificate) >= 0;
  }
  if (v1 >= 0) {
    const Common::ESSSigningCertificatePtr attribute = DecodeAttribute(signer, v1);
    QOX_REQUIRE(attribute, "Cert retrieval failed: could not decode ESS signing cert from DER signedAttribute.");
    return Common::FindCertInESSCertIDs(attribute->cert_ids, certificate) >= 0;
  }
  // Neither attribute is there: the match by issuer and number or by key is enough, unless the
  // caller demands more.
  return !require_ess;
}

}  // namespace

// The entry is part of `cms`: the caller must not free it, nor use it after `cms` is gone.
CMS_SignerInfo* GetOnlySigner(CMS_ContentInfo* cms) {
  STACK_OF(CMS_SignerInfo)* const signers = CMS_get0_SignerInfos(cms);
  QOX_REQUIRE(signers, "Cert retrieval failed: could not find SignerInfos in ContentInfo");
  QOX_REQUIRE(sk_CMS_SignerInfo_num(signers) == 1, "Only one signerInfo allowed");
  return sk_CMS_SignerInfo_value(signers, 0);
}

std::vector<X509Certificate> GetCertificatesSignerFirst(CMS_ContentInfo* cms, CMS_SignerInfo* signer, bool require_ess,
                                                        bool allow_both) {
  const ErrorQueueGuard errors;
  // A new stack with a reference to each certificate, all given back on return. Share adds one
  // more for each that goes into the result.
  const X509StackPtr certificates(CMS_get1_certs(cms));
  X509* const signer_certificate = FindSignerCertificate(signer, certificates.get());
  if (!IsNamedAsSigner(signer, signer_certificate, require_ess, allow_both)) return {};
  std::vector<X509Certificate> result = {X509Certificate::Share(signer_certificate)};
  // For certificates A, S and B with S as the signer's the result is S, A, B. Objects are compared
  // by address, so a second copy of S would stay in the list.
  for (int i = 0; i < sk_X509_num(certificates.get()); ++i)
    if (X509* const other = sk_X509_value(certificates.get(), i); other != signer_certificate)
      result.push_back(X509Certificate::Share(other));
  return result;
}

std::vector<std::shared_ptr<X509_CRL>> GetCRLs(CMS_ContentInfo* cms) {
  const ErrorQueueGuard errors;
  const X509CRLStackPtr crls(CMS_get1_crls(cms));
  // Shifting takes a list off the stack and its reference passes to the shared pointer, so the
  // stack has nothing left to free twice. A null stack yields null at once and the result stays
  // empty.
  std::vector<std::shared_ptr<X509_CRL>> result;
  while (X509_CRL* const crl = sk_X509_CRL_shift(crls.get())) result.emplace_back(crl, X509_CRL_free);
  return result;
}

}  // namespace qox::Crypto
