// Reads objects from DER. They belong to the library's context, and so does what is done with them later. Null when the
// data begin with no such object; what comes behind it is passed over.
#pragma once

#include <memory>
#include <span>

#include "crypto/OpenSSLObjects.h"

namespace qox::Crypto {

X509Ptr DecodeCertificate(std::span<const unsigned char> der);
std::shared_ptr<X509_CRL> DecodeCRL(std::span<const unsigned char> der);
std::shared_ptr<OCSP_RESPONSE> DecodeOCSPResponse(std::span<const unsigned char> der);
CMSPtr DecodeCMS(std::span<const unsigned char> der);

}  // namespace qox::Crypto
