#include "sdf/security/SecurityStore.h"

#include "io/streams/ReadAllBytes.h"
#include "sdf/objects/Lookup.h"

namespace qox::Common {

// What the streams of an array decode to.
template <class Decoded>
static std::vector<std::shared_ptr<const Decoded>> DecodeAll(const SDF::Obj& dss, SDF::Key key) {
  std::vector<std::shared_ptr<const Decoded>> all;
  const SDF::Obj* streams = SDF::FindLive(&dss, key);
  for (size_t i = 0; streams && i < streams->Size(); ++i) {
    all.push_back(std::make_shared<const Decoded>(Filters::ReadAll(*streams->GetAt(i)->GetDecodedStream())));
  }
  return all;
}

std::vector<RevocationInfo> GetRevocationInfoFromDSS(const SDF::Obj& dss) {
  std::vector<RevocationInfo> info;
  for (auto& answer : DecodeAll<Botan::OCSP::Response>(dss, "OCSPs")) info.emplace_back(nullptr, std::move(answer));
  for (auto& list : DecodeAll<Botan::X509_CRL>(dss, "CRLs")) info.emplace_back(std::move(list), nullptr);
  return info;
}

std::vector<std::shared_ptr<const Botan::X509_Certificate>> GetCertsFromDSS(const SDF::Obj& dss) {
  return DecodeAll<Botan::X509_Certificate>(dss, "Certs");
}

}  // namespace qox::Common
