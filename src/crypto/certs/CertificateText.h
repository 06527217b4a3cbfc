// What certificates and lists of revoked ones hold, as plain text.
#pragma once

#include <string>

#include "crypto/OpenSSLObjects.h"

namespace qox::Crypto {

inline std::string TextOf(const ASN1_STRING* value) {  // which may be null
  if (!value) return "";
  return {reinterpret_cast<const char*>(ASN1_STRING_get0_data(value)), static_cast<size_t>(ASN1_STRING_length(value))};
}

inline std::string TextOf(const X509_NAME* name) {
  const BioPtr text(BIO_new(BIO_s_mem()));
  X509_NAME_print_ex(text.get(), name, 0, XN_FLAG_ONELINE & ~ASN1_STRFLGS_ESC_MSB);
  const char* begin = nullptr;
  const long size = BIO_get_mem_data(text.get(), &begin);
  return {begin, static_cast<size_t>(size)};
}

}  // namespace qox::Crypto
