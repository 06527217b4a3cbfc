// Signs with the key of a PKCS #12 file. The field's /SV may choose the digest and the encoding.
#pragma once

#include "crypto/EVPMessageDigestAlgorithmWrapper.h"
#include "crypto/KeyFile.h"
#include "sdf/security/SignatureHandler.h"

namespace qox::SDF {

class StdSignatureHandler final : public SignatureHandler {
public:
  explicit StdSignatureHandler(Common::KeyMaterial signer);

  UString GetName() override { return u"Adobe.PPKLite"; }
  void CustomizeSigDict(Obj& signature, const Obj* seed_values) override;
  void AppendData(const unsigned char* data, size_t size) override;
  bool Reset() override;
  std::vector<unsigned char> CreateSignature() override;

private:
  Common::KeyMaterial m_signer;
  EVPMessageDigestAlgorithmWrapper m_digest{Crypto::DigestAlgorithm::e_sha256};
  bool m_is_pades = false;  // the signature says which certificate belongs to it
};

}  // namespace qox::SDF
