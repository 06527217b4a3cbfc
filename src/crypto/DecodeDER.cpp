/*
 * Each decoder makes an empty object first, and one template lets the matching d2i function fill
 * it in place. That way an object made with the library context keeps it.
 */
#include "crypto/DecodeDER.h"

#include <openssl/ocsp.h>

#include <algorithm>

#include "crypto/LibraryContext.h"

namespace qox::Crypto {
namespace {

template <auto kDecode, class T>
T* DecodeInto(T* made, std::span<const unsigned char> der) {
  const ErrorQueueGuard errors;
  const unsigned char* from = der.data();
  // A long has 32 bits on some platforms, where a greater size could turn negative. A failing
  // decoder also sets `made` to null, and that is what the callers get.
  kDecode(&made, &from, static_cast<long>(std::min<size_t>(der.size(), INT32_MAX)));  // frees it when it fails
  return made;
}

}  // namespace

X509Ptr DecodeCertificate(std::span<const unsigned char> der) {
  return X509Ptr(DecodeInto<d2i_X509>(X509_new_ex(GetLibraryContext(), nullptr), der));
}
std::shared_ptr<X509_CRL> DecodeCRL(std::span<const unsigned char> der) {
  return {DecodeInto<d2i_X509_CRL>(X509_CRL_new_ex(GetLibraryContext(), nullptr), der), X509_CRL_free};
}
std::shared_ptr<OCSP_RESPONSE> DecodeOCSPResponse(std::span<const unsigned char> der) {
  return {DecodeInto<d2i_OCSP_RESPONSE>(OCSP_RESPONSE_new(), der), OCSP_RESPONSE_free};
}
CMSPtr DecodeCMS(std::span<const unsigned char> der) {
  return CMSPtr(DecodeInto<d2i_CMS_ContentInfo>(CMS_ContentInfo_new_ex(GetLibraryContext(), nullptr), der));
}

}  // namespace qox::Crypto
