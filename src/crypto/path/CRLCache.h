// Lists of revoked certificates that were fetched. Some have many megabytes, and each signature of an authority needs
// the same one, so they are kept for the whole process until they expire.
#pragma once

#include <openssl/types.h>

#include <memory>
#include <string>

namespace qox::Crypto {

// Null when there is none from this address, or its successor should be out.
std::shared_ptr<X509_CRL> FindCRL(const std::string& address);
void KeepCRL(const std::string& address, const std::shared_ptr<X509_CRL>& crl, size_t size_in_bytes);

void ForgetCRLs() noexcept;  // part of the library's stop: the lists belong to its OpenSSL context

}  // namespace qox::Crypto
