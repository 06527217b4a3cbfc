/*
 * Checks a time stamp token in stages, each of which needs the one before. VerifyTimestamp decodes
 * the token and its time, CheckDigests tests the authority's signature and then whether the stamp
 * belongs to the stamped data, and CheckTrust looks for a path from the authority to a trusted
 * certificate. The caller passes a function for the digest of the stamped data, because only the
 * stamp tells which algorithm is needed. ApplyTimestampResult turns the outcome into the result of
 * a signature that is itself a time stamp.
 */
#include "signing/trust/TimestampVerification.h"

#include <algorithm>

#include "crypto/DecodeDER.h"
#include "crypto/certs/CMSCertificates.h"
#include "crypto/certs/DigSigLog.h"
#include "signing/trust/TrustVerification.h"

namespace qox::PDF {
namespace {

using namespace Crypto::DigestAlgorithm;
using Crypto::DigSigLog;
using StampPtr = Crypto::Owner<TS_TST_INFO, TS_TST_INFO_free>;

// What the authority has signed; null when the token is no time stamp.
StampPtr ReadStamp(CMS_ContentInfo* token) {
  // Two types must fit: the token is signed data, and what it signs is a TSTInfo.
  if (OBJ_obj2nid(CMS_get0_type(token)) != NID_pkcs7_signed ||
      OBJ_obj2nid(CMS_get0_eContentType(token)) != NID_id_smime_ct_TSTInfo)
    return nullptr;
  ASN1_OCTET_STRING** const content = CMS_get0_content(token);
  if (!content || !*content) return nullptr;
  // d2i moves the pointer it is given, so it gets a local one. The stamp it returns is an object
  // of its own, or null when the content can't be decoded.
  const unsigned char* from = ASN1_STRING_get0_data(*content);
  return StampPtr(d2i_TS_TST_INFO(nullptr, &from, ASN1_STRING_length(*content)));
}

bool IsSignatureValid(CMS_ContentInfo* token) {
  // Only the signature and the digest of the content are checked here. The certificate is left to
  // CheckTrust, which knows the options and the time.
  return CMS_verify(token, nullptr, nullptr, nullptr, nullptr, CMS_BINARY | CMS_NO_SIGNER_CERT_VERIFY) == 1;
}

DigestStatus CheckImprint(TS_TST_INFO* stamp, const DigestOfStamped& digest_of_stamped, bool is_strict,
                          Type& algorithm) {
  TS_MSG_IMPRINT* const imprint = TS_TST_INFO_get_msg_imprint(stamp);
  const ASN1_OBJECT* identifier = nullptr;
  X509_ALGOR_get0(&identifier, nullptr, nullptr, TS_MSG_IMPRINT_get_algo(imprint));
  const Type type = Common::GetDigestAlgorithmTypeFromOID(identifier);
  // This relies on the order of the enumeration: the types that digest_of_stamped can calculate
  // stand no later than e_sha512.
  if (type > e_sha512) return DigestStatus::unsupported_algorithm;
  const ASN1_OCTET_STRING* const stored = TS_MSG_IMPRINT_get_msg(imprint);
  const std::span stamped(ASN1_STRING_get0_data(stored), static_cast<size_t>(ASN1_STRING_length(stored)));
  // The lengths are compared too, so a shortened imprint isn't a match.
  if (!std::ranges::equal(stamped, digest_of_stamped(type))) return DigestStatus::incorrect;
  // Weakness is reported only for an imprint that fits. `algorithm` is set for a correct imprint
  // alone and keeps its old value otherwise.
  if (type == e_sha1 && is_strict) return DigestStatus::correct_but_weak;
  algorithm = type;
  return DigestStatus::correct;
}

void CheckDigests(CMS_ContentInfo* token, TS_TST_INFO* stamp, const DigestOfStamped& digest_of_stamped,
                  const VerificationOptions& options, EmbeddedTimestampVerificationResult& result) {
  if (!options.checks_digest) {
    // VerifyTimestamp takes disabled for good, so trust can still be checked without digests.
    result.cms_digest = result.imprint_digest = DigestStatus::disabled;
    return;
  }
  result.cms_algorithm = GetDigestAlgorithm(Crypto::GetOnlySigner(token));
  if (result.cms_algorithm == e_ripemd160) {
    result.cms_digest = DigestStatus::unsupported_algorithm;
    result.unsupported_features.push_back(u"unsupported digest algorithm");
  } else if (result.cms_algorithm != e_unknown) {
    const bool is_weak = result.cms_algorithm == e_sha1 && options.IsStrict();
    // A broken signature is called incorrect even if its algorithm is weak as well. An unknown
    // algorithm doesn't get here and leaves the status as it was.
    result.cms_digest = !IsSignatureValid(token) ? DigestStatus::incorrect
                        : is_weak                ? DigestStatus::correct_but_weak
                                                 : DigestStatus::correct;
  }
  // The imprint says nothing unless the authority's signature over it holds. After a weak one it
  // isn't looked at either.
  if (result.cms_digest == DigestStatus::correct)
    result.imprint_digest = CheckImprint(stamp, digest_of_stamped, options.IsStrict(), result.imprint_algorithm);
}

void CheckTrust(CMS_ContentInfo* token, const VerificationOptions& options, const TrustMaterial& material, time_t time,
                EmbeddedTimestampVerificationResult& result) {
  if (!options.checks_trust) {
    result.trust = TrustStatus::disabled;
    return;
  }
  // Authorities name their certificate in the old and the new way.
  std::vector<Crypto::X509Certificate> certificates =
      Crypto::GetCertificatesSignerFirst(token, Crypto::GetOnlySigner(token), false, true);
  // The trust status keeps its initial value here, since no path was even tried.
  if (certificates.empty())
    return DigSigLog("Timestamp trust verification failure: could not find timestamp's certificate.");
  // The material is shared with the check of the signer, so additions go into a copy. The first
  // certificate is the authority's own and is handed to FindTrust separately; the rest can only
  // help to build its path.
  TrustMaterial all = material;
  all.certificates.insert(all.certificates.begin(), certificates.begin() + 1, certificates.end());
  for (auto& crl : Crypto::GetCRLs(token)) all.evidence.crls.push_back(std::move(crl));
  auto trust = std::make_shared<TrustVerificationResult>();
  trust->time = time;
  trust->paths = FindTrust(certificates[0], std::move(all), options, VerificationOptions::kForSignatures,
                           Crypto::PathOptions::time_stamp, time);
  result.trust = trust->WasSuccessful() ? TrustStatus::established : TrustStatus::not_established;
  result.trust_result = std::move(trust);
}

}  // namespace

TimestampCheck VerifyTimestamp(std::span<const unsigned char> der, const DigestOfStamped& digest_of_stamped,
                               const VerificationOptions& options, const TrustMaterial& material,
                               std::optional<time_t> time) {
  const Crypto::ErrorQueueGuard errors;
  TimestampCheck check;
  const Crypto::CMSPtr token = Crypto::DecodeCMS(der);
  const StampPtr stamp = token ? ReadStamp(token.get()) : nullptr;
  // A token that can't be read returns without stamped_at, and callers tell by this that there is
  // no usable stamp. RFC 3161 defines version 1.
  if (!stamp || TS_TST_INFO_get_version(stamp.get()) != 1) {
    DigSigLog("Could not get tSTInfo from TimeStampToken");
    return check;
  }
  try {
    // The time is stored before the checks, so it is still known when one of them throws.
    check.stamped_at = static_cast<time_t>(Crypto::ToEpochTime(TS_TST_INFO_get_time(stamp.get())));
    CheckDigests(token.get(), stamp.get(), digest_of_stamped, options, check.result);
    const auto is_good = [](DigestStatus status) {
      return status == DigestStatus::correct || status == DigestStatus::disabled;
    };
    // Trust isn't examined for a stamp with a bad digest. A time given by the caller wins over the
    // time in the stamp.
    if (is_good(check.result.cms_digest) && is_good(check.result.imprint_digest))
      CheckTrust(token.get(), options, material, time.value_or(*check.stamped_at), check.result);
  } catch (const Common::Exception& e) {
    DigSigLog("The time stamp can't be checked: %s", e.GetMessage().c_str());
  }
  return check;
}

void ApplyTimestampResult(const EmbeddedTimestampVerificationResult& timestamp, VerificationResult& result) {
  // The imprint counts only if the authority's signature is correct; otherwise the status of that
  // signature is the result. With SHA-512 for the signature and SHA-256 for the imprint, the
  // algorithm reported is SHA-256.
  const bool is_intact = timestamp.cms_digest == DigestStatus::correct;
  result.digest = is_intact ? timestamp.imprint_digest : timestamp.cms_digest;
  result.digest_algorithm =
      is_intact ? GetWeakest(timestamp.cms_algorithm, timestamp.imprint_algorithm) : timestamp.cms_algorithm;
  result.trust = timestamp.trust;
  result.trust_result = timestamp.trust_result;
  result.unsupported_features.insert(result.unsupported_features.end(), timestamp.unsupported_features.begin(),
                                     timestamp.unsupported_features.end());
}

}  // namespace qox::PDF
