/*
 * Asks a server for a time stamp of a digest and passes the stamp on only when it verifies at
 * once. GetTimestamp does this for its three users: a test with a fixed sample, the stamping of an
 * existing signature's value, and the handler that stamps a whole document. What the server or the
 * verification gets wrong comes back as a message in a result without data. The handler turns that
 * into an exception, since it can return nothing but the bytes.
 */
#include "signing/stamps/Timestamping.h"

#include "crypto/DecodeDER.h"
#include "crypto/TimestampUtils.h"
#include "crypto/certs/CMSCertificates.h"
#include "sdf/objects/Objects.h"
#include "signing/stamps/CMSBuilding.h"

namespace qox::PDF {
namespace {

using Bytes = std::vector<unsigned char>;

TimestampingResult Failure(const std::string& message) { return {UString(StringRef(message)), nullptr, std::nullopt}; }

}  // namespace

const EmbeddedTimestampVerificationResult& TimestampingResult::GetResponseVerificationResult() const {
  QOX_REQUIRE(verification, "No verification result available. (Call HasResponseVerificationResult first to check.)");
  return *verification;
}

const Bytes& TimestampingResult::GetData() const {
  QOX_REQUIRE(data, "Internal error in timestamp token retrieval.");
  return *data;
}

TimestampingResult GetTimestamp(const TimestampingConfiguration& configuration, const VerificationOptions& options,
                                std::span<const unsigned char> digest) {
  const Common::TimestampServer server{configuration.url.ConvertToUtf8(), configuration.user_name.ConvertToUtf8(),
                                       configuration.password.ConvertToUtf8()};
  const Crypto::DigestAlgorithm::Type type = configuration.digest_algorithm;
  try {
    Common::TimestampToken token = Common::RequestTimestamp(server, digest, type, configuration.use_nonce);
    // The digest is known in one algorithm only. For a stamp that names another there is nothing
    // to compare with, which the empty bytes tell.
    const auto digest_of_stamped = [&](Crypto::DigestAlgorithm::Type stamped) {
      return stamped == type ? Bytes(digest.begin(), digest.end()) : Bytes();
    };
    const auto verification = std::make_shared<EmbeddedTimestampVerificationResult>(
        VerifyTimestamp(token.der, digest_of_stamped, options, {}, std::time(nullptr)).result);
    // The verification goes along with the failure, so that the caller can look up the reason. The
    // token itself is held back.
    if (!verification->GetVerificationStatus())
      return {u"Timestamp token verification failed.", verification, std::nullopt};
    return {u"Success.", verification, std::move(token.der)};
  } catch (const Common::Exception& e) {
    return Failure(e.GetMessage());
  } catch (const std::runtime_error& e) {  // of the network
    return Failure(e.what());
  }
}

TimestampingResult TestConfiguration(const TimestampingConfiguration& configuration,
                                     const VerificationOptions& options) {
  constexpr unsigned char kSample[] = {4, 5, 6, 7, 8, 9, 10, 11};
  try {
    // GetTimestamp keeps its errors in the result. The catch is for CalculateDigest, which runs
    // before the call.
    return GetTimestamp(configuration, options, CalculateDigest(kSample, configuration.digest_algorithm));
  } catch (const Common::Exception& e) {
    return Failure("Timestamping configuration error: " + e.GetMessage());
  }
}

TimestampingResult GenerateContentsWithEmbeddedTimestamp(const DigitalSignatureField& field,
                                                         const TimestampingConfiguration& configuration,
                                                         const VerificationOptions& options) {
  const Bytes contents = field.GetContents();
  const Crypto::CMSPtr cms = Crypto::DecodeCMS(contents);
  // What is wrong with the field's own contents is thrown, unlike the failures of the server,
  // which are in the result.
  QOX_REQUIRE(cms, "Could not decode main CMS. Exiting.");
  const STACK_OF(CMS_SignerInfo)* const signers = CMS_get0_SignerInfos(cms.get());
  QOX_REQUIRE(signers, "Could not find SignerInfos. Exiting.");
  // AddUnsignedAttribute changes the last signer, so with more than one the stamp could end up at
  // the wrong one.
  QOX_REQUIRE(sk_CMS_SignerInfo_num(signers) == 1, "PDF does not support parallel signatures in PKCS #7/CMS");
  const ASN1_STRING* const value = CMS_SignerInfo_get0_signature(Crypto::GetOnlySigner(cms.get()));
  // A view into the decoded CMS, which has to live until the digest is made. The stamp is for the
  // signature value, not for the document.
  const std::span signature(ASN1_STRING_get0_data(value), static_cast<size_t>(ASN1_STRING_length(value)));
  TimestampingResult result =
      GetTimestamp(configuration, options, CalculateDigest(signature, configuration.digest_algorithm));
  if (!result.data) return result;
  try {
    // Until here the data is the bare token. Now the whole contents with the token in them take
    // its place, and the message and the verification stay.
    result.data = AddUnsignedAttribute(contents, MakeTimestampAttribute(*result.data));
    return result;
  } catch (const Common::Exception&) {
    return Failure("Could not embed timestamp token in CMS ContentInfo (signature data).");
  }
}

void DocTimeStampSignatureHandler::CustomizeSigDict(SDF::Obj& signature, const SDF::Obj*) {
  signature.PutName(SDF::N::SubFilter, "ETSI.RFC3161");
  signature.PutName(SDF::N::Type, "DocTimeStamp");
}

bool DocTimeStampSignatureHandler::Reset() {
  m_digest.InitDigest();
  return true;
}

Bytes DocTimeStampSignatureHandler::CreateSignature() {
  const TimestampingResult result = GetTimestamp(m_configuration, m_options, m_digest.FinalizeAndGetDigest());
  // Without a stamp there is no signature to write, so the message of the failure is thrown.
  QOX_REQUIRE_AS("result.GetStatus()", result.GetStatus(), "%s", result.message.ConvertToUtf8().c_str());
  return result.GetData();
}

}  // namespace qox::PDF
