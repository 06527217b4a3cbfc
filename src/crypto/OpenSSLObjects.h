// Owners of OpenSSL's objects, and the care for its queue of errors.
#pragma once

#include <openssl/cms.h>
#include <openssl/crypto.h>
#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/pkcs12.h>
#include <openssl/pkcs7.h>
#include <openssl/ts.h>
#include <openssl/x509.h>

#include <memory>
#include <vector>

namespace qox::Crypto {

template <auto kFree>
struct Freer {
  template <class T>
  void operator()(T* object) const noexcept {
    kFree(object);
  }
};
template <class T, auto kFree>
using Owner = std::unique_ptr<T, Freer<kFree>>;

struct CertificatesFreer {
  void operator()(STACK_OF(X509) * stack) const noexcept { sk_X509_pop_free(stack, X509_free); }
};
struct CRLsFreer {
  void operator()(STACK_OF(X509_CRL) * stack) const noexcept { sk_X509_CRL_pop_free(stack, X509_CRL_free); }
};

using X509Ptr = Owner<X509, X509_free>;
using X509StackPtr = std::unique_ptr<STACK_OF(X509), CertificatesFreer>;
using X509CRLStackPtr = std::unique_ptr<STACK_OF(X509_CRL), CRLsFreer>;
using CMSPtr = Owner<CMS_ContentInfo, CMS_ContentInfo_free>;
using BioPtr = Owner<BIO, BIO_free_all>;
using KeyPtr = Owner<EVP_PKEY, EVP_PKEY_free>;
using DigestPtr = Owner<EVP_MD, EVP_MD_free>;
using PKCS7Ptr = Owner<PKCS7, PKCS7_free>;

// The DER bytes of an object by its i2d function; none when it can't be encoded.
template <auto kEncode, class T>
std::vector<unsigned char> EncodeDER(T* object) {
  const int size = kEncode(object, nullptr);
  std::vector<unsigned char> der(size > 0 ? size : 0);
  unsigned char* to = der.data();
  if (size > 0 && kEncode(object, &to) <= 0) der.clear();
  return der;
}

// Stands before the first call of OpenSSL in each task. The host program reads the same queue of errors: what our calls
// add to it goes again. When the process ends, other threads may still sign, so OpenSSL must not free its memory then;
// it does where the host has used it before.
class ErrorQueueGuard {
public:
  ErrorQueueGuard() noexcept {
    OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);
    ERR_set_mark();
  }
  ErrorQueueGuard(const ErrorQueueGuard&) = delete;
  ErrorQueueGuard& operator=(const ErrorQueueGuard&) = delete;
  ~ErrorQueueGuard() { ERR_pop_to_mark(); }
};

}  // namespace qox::Crypto
