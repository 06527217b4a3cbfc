/*
 * Decodes the streams in the arrays of a /DSS dictionary into CRLs, OCSP responses and
 * certificates; a missing array gives an empty list.
 */
#include "sdf/security/SecurityStore.h"

#include "base/core/Exception.h"
#include "crypto/DecodeDER.h"
#include "crypto/certs/DigSigLog.h"
#include "io/streams/ReadAllBytes.h"
#include "sdf/objects/Lookup.h"

namespace qox::Common {
namespace {

// What the streams of an array decode to.
template <class Decoded, class Decode>
std::vector<Decoded> DecodeAll(const SDF::Obj& dss, SDF::Key key, Decode decode) {
  std::vector<Decoded> all;
  const SDF::Obj* const streams = SDF::FindArray(&dss, key);
  for (size_t i = 0; streams && i < streams->Size(); ++i) {
    // A decoder that returns null and one that throws an Exception both end at the log line. The
    // result can therefore be shorter than the array: with the second of three items damaged, two
    // come back and "Item 1" is logged.
    try {
      if (auto decoded = decode(Filters::ReadAll(*streams->GetAt(i)->GetDecodedStream()))) {
        all.emplace_back(std::move(decoded));
        continue;
      }
    } catch (const Exception&) {  // a damaged stream costs itself only
    }
    Crypto::DigSigLog("Item %zu of /%s in /DSS can't be read.", i, key.Text().ToStdString().c_str());
  }
  return all;
}

}  // namespace

Crypto::RevocationEvidence GetRevocationInfoFromDSS(const SDF::Obj& dss) {
  return {DecodeAll<std::shared_ptr<X509_CRL>>(dss, "CRLs", Crypto::DecodeCRL),
          DecodeAll<std::shared_ptr<OCSP_RESPONSE>>(dss, "OCSPs", Crypto::DecodeOCSPResponse)};
}

std::vector<Crypto::X509Certificate> GetCertsFromDSS(const SDF::Obj& dss) {
  return DecodeAll<Crypto::X509Certificate>(dss, "Certs", Crypto::DecodeCertificate);
}

}  // namespace qox::Common
