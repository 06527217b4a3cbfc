#include "crypto/KeyFile.h"

#include "base/core/Exception.h"
#include "crypto/LibraryContext.h"
#include "io/streams/StdFile.h"

namespace qox::Common {
namespace {

constexpr char kWrongPassword[] =
    "Failed to parse private key file! This may be because the provided password was incorrect.";

// The parser's certificates belong to the context of the host program. This is the same one in ours.
Crypto::X509Ptr Adopt(const Crypto::X509Ptr& certificate) {
  const std::vector<unsigned char> der = Crypto::EncodeDER<i2d_X509>(certificate.get());
  const unsigned char* from = der.data();
  X509* adopted = X509_new_ex(Crypto::GetLibraryContext(), nullptr);
  d2i_X509(&adopted, &from, static_cast<long>(der.size()));  // null when it fails
  QOX_REQUIRE(adopted, kWrongPassword);
  return Crypto::X509Ptr(adopted);
}

KeyMaterial Parse(const unsigned char* data, long size, const UString& password, const char* no_pkcs12) {
  const Crypto::ErrorQueueGuard errors;
  PKCS12* decoded = PKCS12_init_ex(NID_pkcs7_data, Crypto::GetLibraryContext(), nullptr);
  d2i_PKCS12(&decoded, &data, size);  // null when it fails
  const Crypto::Owner<PKCS12, PKCS12_free> p12(decoded);
  QOX_REQUIRE(p12, "%s", no_pkcs12);

  EVP_PKEY* key = nullptr;
  X509* certificate = nullptr;
  STACK_OF(X509)* ca_certificates = nullptr;
  const bool parsed =
      PKCS12_parse(p12.get(), password.ConvertToUtf8().c_str(), &key, &certificate, &ca_certificates) == 1;
  KeyMaterial material{Crypto::KeyPtr(key), Crypto::X509Ptr(certificate), Crypto::X509StackPtr(ca_certificates)};
  QOX_REQUIRE(parsed, kWrongPassword);
  if (certificate) material.certificate = Adopt(material.certificate);
  for (int i = 0; i < sk_X509_num(ca_certificates); ++i) {
    const Crypto::X509Ptr parsed_one(sk_X509_value(ca_certificates, i));
    sk_X509_set(ca_certificates, i, nullptr);
    sk_X509_set(ca_certificates, i, Adopt(parsed_one).release());
  }
  return material;
}

}  // namespace

KeyMaterial ParsePKCS12(const UString& path, const UString& password) {
  std::vector<unsigned char> file;
  QOX_REQUIRE(Filters::FileIntoBuffer(path, file),
              "Failed to open private key file! This may be because the provided password was incorrect.");
  return Parse(file.data(), static_cast<long>(file.size()), password, "Failed to parse private key file!");
}

KeyMaterial ParsePKCS12(std::span<const unsigned char> file, const UString& password) {
  QOX_REQUIRE(!file.empty(), "PKCS 12 buffer is empty.");
  return Parse(file.data(), static_cast<long>(file.size()), password, kWrongPassword);
}

}  // namespace qox::Common
