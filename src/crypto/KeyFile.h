// PKCS #12 files: a private key with its certificate and those of the authorities above it.
#pragma once

#include <span>

#include "base/text/UString.h"
#include "crypto/OpenSSLObjects.h"

namespace qox::Common {

// The key and its certificate are null when the file has none.
struct KeyMaterial {
  Crypto::KeyPtr key;
  Crypto::X509Ptr certificate;
  Crypto::X509StackPtr ca_certificates;
};

KeyMaterial ParsePKCS12(const UString& path, const UString& password);
KeyMaterial ParsePKCS12(std::span<const unsigned char> file, const UString& password);

}  // namespace qox::Common
