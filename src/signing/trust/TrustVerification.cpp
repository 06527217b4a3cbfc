/*
 * Decides whether a signer can be trusted, and for which moment that is asked. VerifyTrust finds
 * the signer's certificate in the CMS, CollectMaterial gathers certificates and revocation
 * evidence from the document and the signature, ChooseTime settles the time, and FindTrust has the
 * paths validated for it. Time stamps take the same way: CheckTimestamp hands the token to
 * VerifyTimestamp, which comes back to FindTrust for the authority. The material must therefore be
 * complete before the time is chosen.
 */
#include "signing/trust/TrustVerification.h"

#include <algorithm>

#include "crypto/DecodeDER.h"
#include "crypto/Der.h"
#include "crypto/EVPMessageDigestAlgorithmWrapper.h"
#include "crypto/certs/CMSCertificates.h"
#include "crypto/certs/DigSigLog.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/security/SecurityStore.h"

namespace qox::PDF {
namespace {

using Crypto::DigSigLog;
namespace DER = Crypto::DER;

// Null unless the attribute has one value of the type.
const ASN1_STRING* GetOnlyValue(X509_ATTRIBUTE* attribute, int type) {
  if (!attribute || X509_ATTRIBUTE_count(attribute) != 1) return nullptr;
  // OpenSSL returns null when the value has another type. The result belongs to the attribute and
  // must not be freed.
  return static_cast<const ASN1_STRING*>(X509_ATTRIBUTE_get0_data(attribute, 0, type, nullptr));
}
std::span<const unsigned char> BytesOf(const ASN1_STRING* value) {
  return {ASN1_STRING_get0_data(value), static_cast<size_t>(ASN1_STRING_length(value))};
}

// What the signer has put into his signature, in the attribute revocationInfoArchival:
// SEQUENCE { [0] SEQUENCE OF CertificateList, [1] SEQUENCE OF OCSPResponse, [2] others }
void ReadArchivedEvidence(CMS_SignerInfo* signer, Crypto::RevocationEvidence& evidence) {
  // The 1 makes OpenSSL take the text as a numeric identifier only, never as a name.
  const Crypto::Owner<ASN1_OBJECT, ASN1_OBJECT_free> archival(OBJ_txt2obj("1.2.840.113583.1.1.8", 1));
  const int position = CMS_signed_get_attr_by_OBJ(signer, archival.get(), -1);
  const ASN1_STRING* const value =
      position < 0 ? nullptr : GetOnlyValue(CMS_signed_get_attr(signer, position), V_ASN1_SEQUENCE);
  if (!value) return DigSigLog("EMBEDDED REVOCATION INFO: no revocationInfoArchival OID found. Exiting.");
  // For a sequence OpenSSL keeps the whole encoding with its header, so the header is taken off
  // before the lists are split.
  for (const auto& list : DER::Split(DER::ContentOf(DER::kSequence, BytesOf(value)))) {
    const bool has_crls = list[0] == DER::kContext, has_responses = list[0] == DER::kContext + 1;
    if (!has_crls && !has_responses) continue;
    // Each list is wrapped twice, in its context tag and in a sequence, so both are removed from
    // the outside in.
    for (const auto& item : DER::Split(DER::ContentOf(DER::kSequence, DER::ContentOf(list[0], list)))) {
      // An item that can't be decoded gives null and is left out, and the others in the list are
      // still used.
      if (auto crl = has_crls ? Crypto::DecodeCRL(item) : nullptr) evidence.crls.push_back(std::move(crl));
      if (auto response = has_responses ? Crypto::DecodeOCSPResponse(item) : nullptr)
        evidence.ocsp_responses.push_back(std::move(response));
    }
  }
}

// Damaged evidence costs itself only.
void TryReadArchivedEvidence(CMS_SignerInfo* signer, Crypto::RevocationEvidence& evidence) {
  try {
    // If this throws halfway, the evidence read up to then stays in the material.
    ReadArchivedEvidence(signer, evidence);
  } catch (const Common::Exception& e) {
    DigSigLog("EMBEDDED REVOCATION INFO: %s", e.GetMessage().c_str());
  }
}

TrustMaterial CollectMaterial(const DigitalSignatureField& field, CMS_ContentInfo* cms, CMS_SignerInfo* signer) {
  TrustMaterial material = ReadSecurityStore(field.GetDocument());
  for (auto& crl : Crypto::GetCRLs(cms)) material.evidence.crls.push_back(std::move(crl));
  TryReadArchivedEvidence(signer, material.evidence);
  return material;
}

// Without a time when there is no stamp that can be read.
TimestampCheck CheckTimestamp(CMS_SignerInfo* signer, const VerificationOptions& options, const TrustMaterial& material,
                              TrustVerificationResult& result) {
  // The token is an unsigned attribute because it stamps the finished signature value, which
  // doesn't exist yet when the signed attributes are fixed.
  const int position = CMS_unsigned_get_attr_by_NID(signer, NID_id_smime_aa_timeStampToken, -1);
  const ASN1_STRING* const token =
      position < 0 ? nullptr : GetOnlyValue(CMS_unsigned_get_attr(signer, position), V_ASN1_SEQUENCE);
  if (!token) {
    DigSigLog("Missing TimeStampToken");
    return {};
  }
  const auto digest_of_signature = [signer](Crypto::DigestAlgorithm::Type type) {
    return CalculateDigest(BytesOf(CMS_SignerInfo_get0_signature(signer)), type);
  };
  // The authority must be trusted now and not just when it made the stamp, so the current time is
  // passed.
  TimestampCheck check = VerifyTimestamp(BytesOf(token), digest_of_signature, options, material, std::time(nullptr));
  // A stamp that can't be read isn't shown in the result: `timestamp` remains unset, as if there
  // were none.
  if (!check.stamped_at) return check;
  result.timestamp = std::make_shared<EmbeddedTimestampVerificationResult>(check.result);
  if (!check.result.GetVerificationStatus()) DigSigLog("Could not verify secure embedded timestamp signature");
  return check;
}

std::optional<time_t> GetSigningTimeAttribute(const CMS_SignerInfo* signer) {
  const int position = CMS_signed_get_attr_by_NID(signer, NID_pkcs9_signingTime, -1);
  if (position < 0) return std::nullopt;
  X509_ATTRIBUTE* const attribute = CMS_signed_get_attr(signer, position);
  // CMS allows both types for the signing time, so the second is tried when the first doesn't fit.
  const ASN1_STRING* time = GetOnlyValue(attribute, V_ASN1_UTCTIME);
  if (!time) time = GetOnlyValue(attribute, V_ASN1_GENERALIZEDTIME);
  std::tm parts{};
  if (!time || !ASN1_TIME_to_tm(time, &parts)) return std::nullopt;
  // The parts are in UTC, so timegm is needed; mktime would take them for local time.
  return timegm(&parts);
}

// Of /M in the signature.
std::optional<time_t> GetWrittenTime(const DigitalSignatureField& field) {
  const Date date = field.GetSigningTime();
  constexpr int kFirstYear = 1970;  // also tells dates from what is none
  if (!date.mp_obj || date.m_year < kFirstYear) return std::nullopt;
  std::tm parts{};
  // std::tm counts years from 1900 and months from 0.
  parts.tm_year = date.m_year - 1900;
  parts.tm_mon = date.m_month - 1;
  parts.tm_mday = date.m_day;
  parts.tm_hour = date.m_hour;
  parts.tm_min = date.m_minute;
  parts.tm_sec = date.m_second;
  // The offset tells how far the local clock is ahead of UTC or behind it. 12:00 with +02'00'
  // gives (2 * 60 + 0) * 60 = 7200 seconds, which are subtracted to get 10:00 UTC. With '-' they
  // are added, and without either sign the time is taken for UTC.
  const int offset = (date.m_UT_hour * 60 + date.m_UT_minutes) * 60;
  return timegm(&parts) + (date.m_UT == '-' ? offset : date.m_UT == '+' ? -offset : 0);
}

// When the signer must have been trusted. His own clock counts only if nobody is strict.
void ChooseTime(const DigitalSignatureField& field, CMS_SignerInfo* signer, const VerificationOptions& options,
                const TrustMaterial& material, TrustVerificationResult& result) {
  // This comes first for its side effect too: it puts the stamp into the result, whichever time is
  // chosen then.
  const TimestampCheck stamp = CheckTimestamp(signer, options, material, result);
  if (stamp.stamped_at && stamp.result.GetVerificationStatus()) {
    DigSigLog("Using secure timestamp time for trust verification.");
    result.time = *stamp.stamped_at;
    result.time_kind = TrustVerificationResult::e_timestamp_time;
    return;
  }
  std::optional<time_t> said;
  // The order is one of preference: the signed attribute, then /M, then the time of a stamp that
  // failed its check but has the right imprint. Under strict options all three are passed over,
  // and the current time is used unless the stamp was verified.
  if (!options.IsStrict()) {
    said = GetSigningTimeAttribute(signer);
    if (!said) said = GetWrittenTime(field);
    // A stamp whose authority can't be checked any more still says as much as the signer's clock.
    if (!said && stamp.result.imprint_digest == DigestStatus::correct) said = stamp.stamped_at;
  }
  DigSigLog("Could not determine secure timestamp time from PKCS #7 for trust verification. Defaulting to %s.",
            said ? "signingTime" : "current time");
  result.time = said.value_or(std::time(nullptr));
  result.time_kind = said ? TrustVerificationResult::e_signing_time : TrustVerificationResult::e_current_time;
}

}  // namespace

TrustMaterial ReadSecurityStore(SDF::Document& doc) {
  const SDF::Obj* const store = SDF::FindDict(doc.GetRoot(), "DSS");
  if (!store) return {};
  return {Common::GetCertsFromDSS(*store), Common::GetRevocationInfoFromDSS(*store)};
}

std::vector<Crypto::PathResult> FindTrust(const Crypto::X509Certificate& certificate, TrustMaterial material,
                                          const VerificationOptions& options, uint16_t flags,
                                          Crypto::PathOptions::Usage usage, time_t time) {
  // These certificates only help to build a path. Where a path may end is decided by the
  // certificates chosen with `flags`, which are passed separately.
  for (const Crypto::X509Certificate& known : options.GetCertificates(0)) material.certificates.push_back(known);
  return Crypto::ValidatePaths(certificate, material.certificates, options.GetCertificates(flags), material.evidence,
                               options.ForPath(usage, time));
}

TrustVerificationResult VerifyTrust(const DigitalSignatureField& field, CMS_ContentInfo* cms,
                                    const VerificationOptions& options) {
  DigSigLog("Starting trust verification.");
  TrustVerificationResult result;
  // Set in advance, so that a result without a certificate or after an exception still has a time.
  result.time = std::time(nullptr);
  try {
    CMS_SignerInfo* const signer = Crypto::GetOnlySigner(cms);
    const bool must_name_certificate = field.GetSubFilter() == DigitalSignatureField::e_ETSI_CAdES_detached;
    const auto certificates = Crypto::GetCertificatesSignerFirst(cms, signer, must_name_certificate);
    if (certificates.empty()) {
      DigSigLog("Trust verification failed -- could not find signer's certificate.");
      return result;
    }
    TrustMaterial material = CollectMaterial(field, cms, signer);
    // The signer's certificate comes first in the list and goes to FindTrust separately, so only
    // those behind it are added. The list isn't empty here, as that case has returned above.
    material.certificates.insert(material.certificates.begin(), certificates.begin() + 1, certificates.end());
    // ChooseTime reads the material, so it must run before the material is moved into FindTrust.
    ChooseTime(field, signer, options, material, result);
    const uint16_t flags =
        field.IsCertification() ? VerificationOptions::kForCertifications : VerificationOptions::kForSignatures;
    result.paths = FindTrust(certificates[0], std::move(material), options, flags, Crypto::PathOptions::signature,
                             static_cast<time_t>(result.time));
  } catch (const Common::Exception& e) {
    DigSigLog("Trust verification exception: %s", e.GetMessage().c_str());
  }
  DigSigLog("Exiting trust verification.");
  return result;
}

Crypto::DigestAlgorithm::Type GetDigestAlgorithm(CMS_SignerInfo* signer) {
  X509_ALGOR* digest = nullptr;
  // The algorithm belongs to the signer, so nothing is freed here.
  CMS_SignerInfo_get0_algs(signer, nullptr, nullptr, &digest, nullptr);
  const ASN1_OBJECT* identifier = nullptr;
  X509_ALGOR_get0(&identifier, nullptr, nullptr, digest);
  return Common::GetDigestAlgorithmTypeFromOID(identifier);
}

Crypto::DigestAlgorithm::Type GetWeakest(Crypto::DigestAlgorithm::Type a, Crypto::DigestAlgorithm::Type b) {
  using namespace Crypto::DigestAlgorithm;
  constexpr Type kFromWeakest[] = {e_unknown, e_sha1, e_ripemd160, e_sha256, e_sha384, e_sha512};
  // The first entry that equals either argument wins: SHA-512 and SHA-1 give SHA-1, and an unknown
  // one beats the rest. At least one argument has to be in the list, because the result of the
  // search is dereferenced at once. A new type therefore needs its place here.
  return *std::ranges::find_if(kFromWeakest, [&](Type type) { return type == a || type == b; });
}

}  // namespace qox::PDF
