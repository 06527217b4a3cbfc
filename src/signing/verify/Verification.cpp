/*
 * Checks one signature field, or all signed fields of a document, and gathers the findings in a
 * VerificationResult. Verify first looks for the signature's dictionary, its encoding and the byte
 * ranges it covers; a failure at one of these ends the run early. The encoding then picks the
 * check: a CMS signature gets its digest and its signer's trust checked, a document time stamp
 * goes through VerifyTimestamp. Later changes are judged only if the document status is still free
 * of errors. VerifySignedDigitalSignatures runs Verify on one field after another and boils the
 * results down to one word.
 */
#include "signing/verify/Verification.h"

#include "crypto/DecodeDER.h"
#include "crypto/certs/CMSCertificates.h"
#include "crypto/certs/DigSigLog.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "signing/changes/Ambiguity.h"
#include "signing/trust/SignedRanges.h"
#include "signing/trust/TrustVerification.h"

namespace qox::PDF {
namespace {

using namespace Crypto::DigestAlgorithm;
using Crypto::DigSigLog;
using SDF::N;

enum class Encoding { signature, time_stamp, unknown };

// Old signatures don't say how they are encoded, but who made them.
std::optional<Encoding> FindEncoding(const SDF::Obj& signature) {
  // SubFilter decides alone when it is there; Filter is asked only without it. An entry that isn't
  // a name gives nullopt, which Verify reports as a corrupt file, while a name that isn't known
  // gives `unknown`, an unsupported encoding.
  const SDF::Obj* const sub_filter = SDF::FindLive(&signature, N::SubFilter);
  const SDF::Obj* const name = sub_filter ? sub_filter : SDF::FindLive(&signature, N::Filter);
  if (!name || !name->IsName()) return std::nullopt;
  if (!sub_filter) return name->IsName("Adobe.PPKLite") ? Encoding::signature : Encoding::unknown;
  if (name->IsName("adbe.pkcs7.detached") || name->IsName("ETSI.CAdES.detached")) return Encoding::signature;
  return name->IsName("ETSI.RFC3161") ? Encoding::time_stamp : Encoding::unknown;
}

void CheckDigest(const DigitalSignatureField& field, CMS_ContentInfo* cms, const SignedRanges& ranges,
                 const VerificationOptions& options, VerificationResult& result) {
  if (!options.checks_digest) {
    result.digest = DigestStatus::disabled;
    return;
  }
  result.digest_algorithm = GetDigestAlgorithm(Crypto::GetOnlySigner(cms));
  // The digest status keeps the value it had, and the signed bytes aren't read.
  if (result.digest_algorithm == e_unknown) return;
  if (result.digest_algorithm == e_ripemd160) {
    result.digest = DigestStatus::unsupported_algorithm;
    result.unsupported_features.push_back(u"unsupported digest algorithm");
    return;
  }
  DigSigLog("Starting digest verification.");
  const Crypto::BioPtr bytes = OpenSignedBytes(field.GetDocument(), ranges);
  // The signed bytes aren't in the CMS data, so they are handed in. CMS_BINARY keeps OpenSSL from
  // translating line ends, which would change the digest. CMS_NO_SIGNER_CERT_VERIFY leaves out the
  // signer's chain, which VerifyTrust judges on its own; so no certificate store is given here.
  // Any result other than 1 counts as incorrect.
  const bool is_correct =
      CMS_verify(cms, nullptr, nullptr, bytes.get(), nullptr, CMS_BINARY | CMS_NO_SIGNER_CERT_VERIFY) == 1;
  // SHA-1 is weak only under strict options. A wrong digest stays incorrect either way, since that
  // is asked first.
  const bool is_weak = result.digest_algorithm == e_sha1 && options.IsStrict();
  result.digest = !is_correct ? DigestStatus::incorrect
                  : is_weak   ? DigestStatus::correct_but_weak
                              : DigestStatus::correct;
  DigSigLog("Exiting digest verification: %s", GetText(result.digest));
}

void CheckSignature(const DigitalSignatureField& field, const SignedRanges& ranges, const VerificationOptions& options,
                    VerificationResult& result) {
  const Crypto::CMSPtr cms = Crypto::DecodeCMS(field.GetContents());
  // Points into `cms`, which must outlive it. If decoding failed it is null, for which OpenSSL
  // counts -1, so the one test below refuses unreadable data, no signer and several signers.
  const STACK_OF(CMS_SignerInfo)* const signers = cms ? CMS_get0_SignerInfos(cms.get()) : nullptr;
  if (sk_CMS_SignerInfo_num(signers) != 1) {
    DigSigLog("The signature can't be read, or has not one signer.");
    result.document = DocumentStatus::corrupt_contents;
    return;
  }
  CheckDigest(field, cms.get(), ranges, options, result);
  if (!options.checks_trust) {
    result.trust = TrustStatus::disabled;
    return;
  }
  // Runs even when the digest was found incorrect: the two statuses are told apart, and the result
  // holds both.
  result.trust_result = std::make_shared<TrustVerificationResult>(VerifyTrust(field, cms.get(), options));
  result.trust = result.trust_result->WasSuccessful() ? TrustStatus::established : TrustStatus::not_established;
}

void CheckDocumentTimestamp(const DigitalSignatureField& field, const SignedRanges& ranges,
                            const VerificationOptions& options, VerificationResult& result) {
  SDF::Document& doc = field.GetDocument();
  // The digest is made from the signed ranges with whatever algorithm VerifyTimestamp asks for.
  // The lambda holds `doc` and `ranges` by reference, so it must not outlive this call.
  const TimestampCheck check = VerifyTimestamp(
      field.GetContents(), [&](Type type) { return DigestSignedBytes(doc, ranges, type); }, options,
      ReadSecurityStore(doc), std::nullopt);
  // Without a time the contents count as corrupt, which also keeps Verify from judging later
  // changes.
  if (!check.stamped_at) result.document = DocumentStatus::corrupt_contents;
  if (check.stamped_at) ApplyTimestampResult(check.result, result);
}

void CheckChanges(const DigitalSignatureField& field, const SignedRanges& ranges, const VerificationOptions& options,
                  VerificationResult& result) {
  // Nobody changed the file, but some programs may still show what the signer never saw.
  const bool is_unmodified = ranges.is_whole_file && !HasOtherTable(field.GetDocument());
  // Being unmodified goes first: such a file is reported as not_modified even when the check for
  // changes is turned off.
  if (is_unmodified || !options.checks_changes) {
    DigSigLog(is_unmodified ? "MDP: unmodified." : "MDP: disabled.");
    result.permissions = is_unmodified ? PermissionsStatus::not_modified : PermissionsStatus::disabled;
    return;
  }
  Changes changes = JudgeChanges(field, ranges.GetSignedSize(), options.IsStrict());
  result.permissions = changes.status;
  result.disallowed_changes = std::move(changes.disallowed);
  if (changes.unsupported_feature)
    result.unsupported_features.push_back(UString(StringRef(changes.unsupported_feature)));
}

}  // namespace

VerificationResult Verify(const DigitalSignatureField& field, const VerificationOptions& options) {
  const Crypto::ErrorQueueGuard errors;
  QOX_REQUIRE(field.GetSDFObj(), "Cannot verify: DigitalSignatureField is invalid.");
  DigSigLog("Sig verification started; objnum: %d", field.GetSDFObj()->GetObjNum());
  VerificationResult result;
  result.field = field.GetSDFObj();
  const SDF::Obj* const signature = SDF::FindDict(field.GetSDFObj(), N::V);
  if (!signature) {
    result.document = DocumentStatus::not_signed;
    return result;
  }
  const std::optional<Encoding> encoding = FindEncoding(*signature);
  const SDF::Obj* const contents = SDF::FindLive(signature, N::Contents);
  // The order of these cases decides which problem is named when several apply. A file whose
  // cross-reference table was repaired is called corrupt before its contents are looked at.
  if (!encoding || field.GetDocument().has_repaired_xref) {
    result.document = DocumentStatus::corrupt_file;
  } else if (*encoding == Encoding::unknown) {
    // The summary doesn't list this digest status among its failures; it goes by the unsupported
    // feature added here.
    result.digest = DigestStatus::unknown_encoding;
    result.unsupported_features.push_back(u"unsupported signature encoding");
  } else if (!contents || !contents->IsString()) {
    result.document = DocumentStatus::corrupt_contents;
  } else if (const auto ranges = FindSignedRanges(field, result.document)) {
    if (*encoding == Encoding::signature)
      CheckSignature(field, *ranges, options, result);
    else
      CheckDocumentTimestamp(field, *ranges, options, result);
    // A wrong digest or an untrusted signer doesn't prevent this step, as CheckSignature keeps
    // neither in the document status.
    if (result.document == DocumentStatus::no_error) CheckChanges(field, *ranges, options, result);
  }
  return result;
}

SignaturesSummary VerifySignedDigitalSignatures(SDF::Document& doc, const VerificationOptions& options) {
  const std::vector<DigitalSignatureField> fields = ListSignedFields(doc);
  if (fields.empty()) return SignaturesSummary::unsigned_document;
  // The first field that fails ends the loop and decides the outcome. Among the rest,
  // unsupported_features outranks untrusted, because untrusted only replaces verified: untrusted,
  // unsupported, untrusted gives unsupported_features.
  SignaturesSummary summary = SignaturesSummary::verified;
  for (const DigitalSignatureField& field : fields) {
    const VerificationResult result = Verify(field, options);
    if (result.GetVerificationStatus()) continue;
    // A weak digest, which only strict options yield, and one left without a status count as
    // failures, not as a lack of trust.
    if (result.document != DocumentStatus::no_error || result.permissions == PermissionsStatus::disallowed_changes ||
        result.digest == DigestStatus::incorrect || result.digest == DigestStatus::correct_but_weak ||
        result.digest == DigestStatus::no_status)
      return SignaturesSummary::failure;
    if (!result.unsupported_features.empty())
      summary = SignaturesSummary::unsupported_features;
    else if (summary == SignaturesSummary::verified)
      summary = SignaturesSummary::untrusted;
  }
  return summary;
}

}  // namespace qox::PDF
