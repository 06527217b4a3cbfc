// Object identifiers: the numbers by which standards name algorithms, attributes and extensions.
#pragma once

#include <openssl/types.h>

#include <cstdint>
#include <string>
#include <vector>

#include "crypto/DigestAlgorithm.h"

namespace qox::Crypto {

class ObjectIdentifier {
public:
  enum Predefined : uint32_t {
    e_common_name,
    e_surname,
    e_country_name,
    e_locality_name,
    e_state_or_province_name,
    e_street_address,
    e_organization_name,
    e_organizational_unit_name,
    e_SHA1,
    e_SHA256,
    e_SHA384,
    e_SHA512,
    e_RIPEMD160,
    e_RSA_encryption,
    e_RSASSA_PSS,
    e_MGF1
  };

  explicit ObjectIdentifier(std::vector<uint32_t> arcs) noexcept : m_arcs(std::move(arcs)) {}  // not checked
  explicit ObjectIdentifier(const ASN1_OBJECT* identifier);  // without numbers when one of them is too large
  static ObjectIdentifier CreateFromPredefined(uint32_t predefined);
  static ObjectIdentifier CreateFromDigestAlgorithm(DigestAlgorithm::Type type);

  static std::vector<uint32_t> GetOIDVector(uint32_t predefined);
  const std::vector<uint32_t>& GetRawValue() const noexcept { return m_arcs; }
  std::string ToString() const;  // "2.5.4.3"

  friend bool operator==(const ObjectIdentifier& a, const ObjectIdentifier& b) = default;
  // Shorter ones first.
  friend bool operator<(const ObjectIdentifier& a, const ObjectIdentifier& b) {
    return a.m_arcs.size() != b.m_arcs.size() ? a.m_arcs.size() < b.m_arcs.size() : a.m_arcs < b.m_arcs;
  }

private:
  std::vector<uint32_t> m_arcs;
};

}  // namespace qox::Crypto
