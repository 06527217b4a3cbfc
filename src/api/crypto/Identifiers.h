// From the handles of algorithms and object identifiers to the values behind them.
#pragma once

#include "api/frame/NewObjects.h"
#include "crypto/certs/AlgorithmIdentifier.h"

namespace qox::api {

inline const Crypto::ObjectIdentifier& Value(QOX_ObjectIdentifier handle) {
  return Unwrap<const Crypto::ObjectIdentifier>(handle);
}
inline const Crypto::AlgorithmIdentifier& Value(QOX_AlgorithmIdentifier handle) {
  return Unwrap<const Crypto::AlgorithmIdentifier>(handle);
}
inline Crypto::RSASSAPSSParams& Value(QOX_RSASSAPSSParams handle) { return Unwrap<Crypto::RSASSAPSSParams>(handle); }

}  // namespace qox::api
