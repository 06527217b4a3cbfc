// Which algorithm made a digest or a signature, and with which parameters, as signatures tell it.
#pragma once

#include "crypto/Der.h"
#include "crypto/certs/ObjectIdentifier.h"

namespace qox::Crypto {

class AlgorithmIdentifier {
public:
  // The parameters are in DER; most algorithms have none and say so.
  explicit AlgorithmIdentifier(ObjectIdentifier algorithm, DER::Bytes parameters = {DER::kNull, 0})
      : m_algorithm(std::move(algorithm)), m_parameters(std::move(parameters)) {}

  DER::Bytes EncodeDER() const;

private:
  ObjectIdentifier m_algorithm;
  DER::Bytes m_parameters;
};

// Of RSA signatures with random salt (RSASSA-PSS). At first they are the standard's defaults. A new digest algorithm
// doesn't change the one that makes masks.
struct RSASSAPSSParams {
  static constexpr uint32_t kUsualSaltLength = 20;

  RSASSAPSSParams();
  RSASSAPSSParams(AlgorithmIdentifier digest, uint32_t salt_length);
  DER::Bytes EncodeDER() const;  // with what has its default value, too

  AlgorithmIdentifier digest_algorithm;
  AlgorithmIdentifier mask_gen_algorithm;
  uint32_t salt_length;
  uint32_t trailer_field = 1;
};

}  // namespace qox::Crypto
