/*
 * Hashes the document as it streams in, then wraps the finished digest in a CMS signature made
 * with a private key held in memory. CustomizeSigDict picks digest and encoding from the field's
 * seed values. It replaces the digest object and starts it again, so it has to run before the
 * first data comes. AppendData feeds that same digest, and CreateSignature finalizes it.
 */
#include "signing/field/StdSignatureHandler.h"

#include "base/core/Exception.h"
#include "crypto/SignDigest.h"
#include "pdf/doc/Date.h"
#include "sdf/objects/Lookup.h"

namespace qox::SDF {
namespace {

using namespace Crypto::DigestAlgorithm;

constexpr const char* kDigests[] = {"SHA1", "SHA256", "SHA384", "SHA512"};  // by their numbers
constexpr const char* kEncodings[] = {"adbe.pkcs7.detached", "ETSI.CAdES.detached"};

// The first name in the array that we know, as its index, or else `usual`. An error when the field insists on one that
// we don't know: bit `constraint` of its flags.
template <size_t kCount>
size_t Choose(const Obj* seed_values, Key key, const char* const (&known)[kCount], size_t usual, int constraint,
              const char* message) {
  // The field's order decides, not ours: for names SHA512, SHA256 the result is 3. Without an
  // array the loop is skipped and the flags are asked.
  const Obj* const names = FindArray(seed_values, key);
  for (size_t i = 0; names && i < names->Size(); ++i)
    for (size_t k = 0; k < kCount; ++k)
      if (names->GetAt(i)->IsName(known[k])) return k;
  const Obj* const flags = FindNumber(seed_values, "Ff");
  // Flag bits count from 1, so constraint 7 tests the mask 64 and constraint 2 the mask 2. Without
  // Ff nothing is insisted on.
  QOX_REQUIRE(!flags || !(static_cast<uint32_t>(flags->GetNumber()) >> (constraint - 1) & 1), "%s", message);
  return usual;
}

}  // namespace

StdSignatureHandler::StdSignatureHandler(Common::KeyMaterial signer) : m_signer(std::move(signer)) {
  // Checked here, since CreateSignature hands out both pointers without another look.
  QOX_REQUIRE(m_signer.key && m_signer.certificate, "The key file holds no private key with its certificate.");
}

void StdSignatureHandler::CustomizeSigDict(Obj& signature, const Obj* seed_values) {
  const size_t encoding = Choose(seed_values, N::SubFilter, kEncodings, 0, 2,
                                 "Required subfilter constraint for signing is not supported.");
  const size_t digest = Choose(seed_values, "DigestMethod", kDigests, e_sha256, 7,
                               "Required DigestMethod constraint for signing is not supported.");
  m_is_pades = encoding == 1;
  m_digest = EVPMessageDigestAlgorithmWrapper(static_cast<Type>(digest));
  // The digest object is new and has to be started before AppendData.
  Reset();
  signature.PutName(N::SubFilter, kEncodings[encoding]);
  PDF::Date now;
  now.SetCurrentTime();
  now.Update(signature.PutString(N::M, StringRef("")));
}

bool StdSignatureHandler::Reset() {
  m_digest.InitDigest();
  return true;
}

void StdSignatureHandler::AppendData(const unsigned char* data, size_t size) { m_digest.UpdateDigest(data, size); }

std::vector<unsigned char> StdSignatureHandler::CreateSignature() {
  return Common::GenerateCMSImpl(m_digest.FinalizeAndGetDigest(), m_signer.key.get(), m_signer.certificate.get(),
                                 m_signer.ca_certificates.get(), m_is_pades, m_digest.GetType());
}

}  // namespace qox::SDF
