/*
 * Copies the OCSP responses and CRLs that settled a successful signature check into the document's
 * security store, and links them from an entry for that signature. The work has two phases: the
 * Collect overloads walk the trusted path of the signer, and that of a valid time stamp, and
 * gather the encoded proofs in memory; the rest then writes them. This order matters because a
 * missing proof may show up only at the last certificate, when a half-written store would be too
 * late to avoid. Writing looks for existing streams and references first, so repeating it with the
 * same evidence adds no duplicates.
 */
#include "signing/verify/OfflineEvidence.h"

#include <openssl/ocsp.h>

#include <ctime>

#include "crypto/DecodeDER.h"
#include "crypto/Der.h"
#include "crypto/EVPMessageDigestAlgorithmWrapper.h"
#include "crypto/HexText.h"
#include "crypto/certs/DigSigLog.h"
#include "io/codecs/Codecs.h"
#include "io/streams/ReadAllBytes.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

using SDF::Obj;
using Bytes = std::vector<unsigned char>;

// Both lists hold DER and may repeat an item, as when one CRL settles two certificates;
// GetOrAddStream stores it once.
struct Evidence {
  std::vector<Bytes> ocsp_responses, crls;
};

// What settled one certificate; false when nothing did for good.
bool Collect(const Crypto::CheckedCertificate& checked, Evidence& evidence) {
  // A root needs no proof, so it adds nothing and the walk goes on.
  if (checked.revocation == Crypto::RevocationStatus::trust_root) return true;
  if (checked.revocation != Crypto::RevocationStatus::not_revoked) return false;
  // One proof per certificate is enough: the first good OCSP response ends the search, and CRLs
  // are looked at only when there is none.
  for (const Crypto::RevocationCheck& check : checked.ocsp_checks) {
    if (!check.codes.contains(Crypto::OCSP_RESPONSE_GOOD)) continue;
    evidence.ocsp_responses.push_back(Crypto::EncodeDER<i2d_OCSP_RESPONSE>(check.ocsp_response.get()));
    return true;
  }
  for (const Crypto::RevocationCheck& check : checked.crl_checks) {
    if (!check.codes.contains(Crypto::VALID_CRL_CHECKED)) continue;
    evidence.crls.push_back(Crypto::EncodeDER<i2d_X509_CRL>(check.crl.get()));
    return true;
  }
  return false;
}

// Of the signer, and of who has stamped his signature.
bool Collect(const TrustVerificationResult& trust, Evidence& evidence) {
  if (!trust.WasSuccessful()) return false;
  // A failure midway leaves the evidence partly filled; the caller then has to discard it.
  for (const Crypto::CheckedCertificate& checked : trust.paths.back().path)
    if (!Collect(checked, evidence)) return false;
  const bool has_stamp = trust.timestamp && trust.timestamp->trust_result;
  // A stamp that is absent or didn't verify is passed over. One that did verify must be provable
  // as well, or the whole collection fails.
  return !has_stamp || !trust.timestamp->GetVerificationStatus() || Collect(*trust.timestamp->trust_result, evidence);
}

void PutDate(Obj& dict, time_t time) {
  std::tm parts{};
  gmtime_r(&time, &parts);
  Date date;
  // tm_year counts from 1900 and tm_mon from 0, so 124 and 2 become year 2024 and month 3.
  date.m_year = static_cast<uint16_t>(parts.tm_year + 1900);
  date.m_month = static_cast<uint8_t>(parts.tm_mon + 1);
  date.m_day = static_cast<uint8_t>(parts.tm_mday);
  date.m_hour = static_cast<uint8_t>(parts.tm_hour);
  date.m_minute = static_cast<uint8_t>(parts.tm_min);
  date.m_second = static_cast<uint8_t>(parts.tm_sec);
  date.m_UT = 'Z';
  date.Update(dict.PutString("TU", StringRef("")));
}

Obj& GetOrAddArray(Obj& dict, SDF::Key key) {
  Obj* const found = SDF::FindArray(&dict, key);
  return found ? *found : *dict.Put(key, dict.RequireDoc().CreateIndirectArray()).Value();
}
Obj& GetOrAddDict(Obj& dict, SDF::Key key) {
  Obj* const found = SDF::FindDict(&dict, key);
  return found ? *found : *dict.Put(key, dict.RequireDoc().CreateIndirectDict()).Value();
}

bool Holds(const Obj& array, const Obj& item) {
  for (size_t i = 0; i < array.Size(); ++i)
    if (array.GetAt(i)->IsEqual(&item)) return true;
  return false;
}

// The stream with these data, which is made when the store doesn't have it yet.
Obj& GetOrAddStream(Obj& streams, const Bytes& data) {
  // Decoded data are compared, so a match is found however the stream was compressed. The price is
  // that stored streams are decoded again for each item.
  for (size_t i = 0; i < streams.Size(); ++i) {
    Obj& each = *streams.GetAt(i);
    if (each.IsStream() && Filters::ReadAll(*each.GetDecodedStream()) == data) return each;
  }
  Obj& stream = *streams.RequireDoc().CreateIndirectStream(data.data(), data.size(),
                                                           std::make_unique<Filters::FlateEncode>(nullptr));
  streams.PushBack(&stream);
  return stream;
}

void Store(Obj& store, SDF::Key key, Obj& entry, SDF::Key entry_key, const std::vector<Bytes>& items) {
  // Readers of signatures allow a longer list, but not a new one.
  Obj& streams = GetOrAddArray(store, key);
  for (const Bytes& item : items) {
    Obj& stream = GetOrAddStream(streams, item);
    // Made only once there is an item, unlike the array of the store. With two responses and no
    // CRLs, the store gets an empty /CRLs, but the entry gets no /CRL.
    Obj& used = GetOrAddArray(entry, entry_key);
    if (!Holds(used, stream)) used.PushBack(&stream);
  }
}

// Responses are signed, too: each has an entry of its own, under the digest of its signature as a string in DER.
void AddEntryOfResponse(Obj& entries, const Bytes& der) {
  const auto response = Crypto::DecodeOCSPResponse(der);
  const Crypto::Owner<OCSP_BASICRESP, OCSP_BASICRESP_free> basic(OCSP_response_get1_basic(response.get()));
  // Borrowed from the basic response, which must therefore outlive the bytes below.
  const ASN1_STRING* const signature = OCSP_resp_get0_signature(basic.get());
  const std::span bytes(ASN1_STRING_get0_data(signature), static_cast<size_t>(ASN1_STRING_length(signature)));
  // Tag and length are hashed too: a signature of 256 bytes goes in as 260, with 04 82 01 00 in
  // front.
  const std::string key = Crypto::HexText(
      CalculateDigest(Crypto::DER::Value(Crypto::DER::kOctetString, bytes), Crypto::DigestAlgorithm::e_sha1));
  PutDate(GetOrAddDict(entries, key), Crypto::ToEpochTime(OCSP_resp_get0_produced_at(basic.get())));
}

}  // namespace

bool EnableLTVOfflineVerification(const DigitalSignatureField& field, const VerificationResult& result) {
  field.GetSigDict();
  // Evidence from another field's result would be filed under the digest of this signature.
  QOX_REQUIRE(result.field && result.field->IsEqual(field.GetSDFObj()),
              "Verification result for wrong signature passed in.");
  const auto encoding = field.GetSubFilter();
  // Other encodings return false before the status is looked at, so they don't throw even when the
  // check had failed.
  if (encoding != DigitalSignatureField::e_adbe_pkcs7_detached &&
      encoding != DigitalSignatureField::e_ETSI_CAdES_detached && encoding != DigitalSignatureField::e_ETSI_RFC3161)
    return false;
  QOX_REQUIRE(result.GetVerificationStatus(), "Signature not verifiable.");
  // The status alone doesn't ensure this: it also passes when trust checking was disabled.
  QOX_REQUIRE(result.trust_result, "No TrustVerificationResult found in VerificationResult.");

  const Crypto::ErrorQueueGuard errors;
  Evidence evidence;
  if (!Collect(*result.trust_result, evidence)) {
    Crypto::DigSigLog("Could not find an embeddable revocation info for at least one certificate. Exiting.");
    return false;
  }
  Obj& store = GetOrAddDict(*field.GetDocument().GetRoot(), "DSS");
  // The entry is named by the SHA-1 of the signature contents, whose 20 bytes give 40 hex digits.
  const std::string key = Crypto::HexText(CalculateDigest(field.GetContents(), Crypto::DigestAlgorithm::e_sha1));
  Obj& entries = GetOrAddDict(store, "VRI");
  Obj& entry = GetOrAddDict(entries, key);
  // The time for which trust was judged, not the present one.
  PutDate(entry, static_cast<time_t>(result.trust_result->time));
  Store(store, "OCSPs", entry, "OCSP", evidence.ocsp_responses);
  Store(store, "CRLs", entry, "CRL", evidence.crls);
  for (const Bytes& response : evidence.ocsp_responses) AddEntryOfResponse(entries, response);
  return true;
}

}  // namespace qox::PDF
