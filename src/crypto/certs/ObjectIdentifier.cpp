/*
 * Makes object identifiers from OpenSSL's objects, from the predefined names and from digest
 * algorithms, and writes them with dots. Whatever the source, the result is the same list of
 * numbers, so identifiers from different sources can be compared.
 */
#include "crypto/certs/ObjectIdentifier.h"

#include <openssl/objects.h>

#include "base/core/Exception.h"
#include "crypto/ObjectIdentifierArcs.h"

namespace qox::Crypto {

ObjectIdentifier::ObjectIdentifier(const ASN1_OBJECT* identifier)
    : m_arcs(DecodeOidArcs({OBJ_get0_data(identifier), OBJ_length(identifier)})) {}

std::vector<uint32_t> ObjectIdentifier::GetOIDVector(uint32_t predefined) {
  switch (predefined) {
    case e_common_name:
      return {2, 5, 4, 3};
    case e_surname:
      return {2, 5, 4, 4};
    case e_country_name:
      return {2, 5, 4, 6};
    case e_locality_name:
      return {2, 5, 4, 7};
    case e_state_or_province_name:
      return {2, 5, 4, 8};
    case e_street_address:
      return {2, 5, 4, 9};
    case e_organization_name:
      return {2, 5, 4, 10};
    case e_organizational_unit_name:
      return {2, 5, 4, 11};
    case e_SHA1:
    case e_SHA256:
    case e_SHA384:
    case e_SHA512:
    case e_RIPEMD160: {
      // The digests stand together in Predefined, and their distance from e_SHA1 is taken as the
      // DigestAlgorithm::Type: e_SHA256 is 9 and e_SHA1 is 8, which gives 1. Both enums must keep
      // the same order for this to hold.
      const auto arcs = DigestAlgorithm::GetOID(static_cast<DigestAlgorithm::Type>(predefined - e_SHA1));
      return {arcs.begin(), arcs.end()};
    }
    case e_RSA_encryption:
      return {1, 2, 840, 113549, 1, 1, 1};
    case e_RSASSA_PSS:
      return {1, 2, 840, 113549, 1, 1, 10};
    case e_MGF1:
      return {1, 2, 840, 113549, 1, 1, 8};
    default:
      // The parameter is a plain number, so values outside the enum can get here.
      QOX_FAIL("unknown OID::Predefined enum value");
  }
}

ObjectIdentifier ObjectIdentifier::CreateFromPredefined(uint32_t predefined) {
  return ObjectIdentifier(GetOIDVector(predefined));
}

ObjectIdentifier ObjectIdentifier::CreateFromDigestAlgorithm(DigestAlgorithm::Type type) {
  const auto arcs = DigestAlgorithm::GetOID(type);
  return ObjectIdentifier(std::vector<uint32_t>(arcs.begin(), arcs.end()));
}

std::string ObjectIdentifier::ToString() const {
  std::string text;
  // An identifier without numbers gives an empty text.
  for (const uint32_t arc : m_arcs) text += (text.empty() ? "" : ".") + std::to_string(arc);
  return text;
}

}  // namespace qox::Crypto
