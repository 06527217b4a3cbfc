// Has an authority stamp signatures and documents with the time (RFC 3161).
#pragma once

#include "crypto/EVPMessageDigestAlgorithmWrapper.h"
#include "sdf/security/SignatureHandler.h"
#include "signing/trust/TimestampVerification.h"

namespace qox::PDF {

struct TimestampingConfiguration {
  UString url;
  UString user_name, password;  // sent when there are both
  bool use_nonce = true;        // a number that shows that the answer is to this very request
  Crypto::DigestAlgorithm::Type digest_algorithm = Crypto::DigestAlgorithm::e_sha256;
};

struct TimestampingResult {
  UString message;
  std::shared_ptr<const EmbeddedTimestampVerificationResult> verification;  // of the stamp that came
  std::optional<std::vector<unsigned char>> data;                           // only when all went well

  bool GetStatus() const { return data.has_value(); }
  const EmbeddedTimestampVerificationResult& GetResponseVerificationResult() const;
  const std::vector<unsigned char>& GetData() const;
};

// The stamp of a digest, which the caller must be able to trust. What goes wrong is in the result.
TimestampingResult GetTimestamp(const TimestampingConfiguration& configuration, const VerificationOptions& options,
                                std::span<const unsigned char> digest);
TimestampingResult TestConfiguration(const TimestampingConfiguration& configuration,
                                     const VerificationOptions& options);
// The /Contents of a signed field with a stamp of its signature. The document stays as it is.
TimestampingResult GenerateContentsWithEmbeddedTimestamp(const DigitalSignatureField& field,
                                                         const TimestampingConfiguration& configuration,
                                                         const VerificationOptions& options);

// Stamps a whole document when it is saved.
class DocTimeStampSignatureHandler final : public SDF::SignatureHandler {
public:
  DocTimeStampSignatureHandler(const TimestampingConfiguration& configuration, const VerificationOptions& options)
      : m_configuration(configuration), m_options(options), m_digest(configuration.digest_algorithm) {}

  UString GetName() override { return u"Adobe.PPKLite"; }
  void CustomizeSigDict(SDF::Obj& signature, const SDF::Obj* seed_values) override;
  void AppendData(const unsigned char* data, size_t size) override { m_digest.UpdateDigest(data, size); }
  bool Reset() override;
  std::vector<unsigned char> CreateSignature() override;
  size_t GetSpareBytes() const override { return 2048; }  // authorities change their certificates

private:
  TimestampingConfiguration m_configuration;
  VerificationOptions m_options;
  EVPMessageDigestAlgorithmWrapper m_digest;
};

}  // namespace qox::PDF
