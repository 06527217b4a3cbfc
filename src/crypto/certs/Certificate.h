// X.509 certificates: who has which public key, and who vouches for it.
#pragma once

#include <span>

#include "base/text/UString.h"
#include "crypto/OpenSSLObjects.h"
#include "crypto/certs/ObjectIdentifier.h"

namespace qox::Crypto {

struct X501AttributeTypeAndValue {
  ObjectIdentifier type;
  UString value;
};

// Whom a certificate is about, in the order of its encoding.
class X501DistinguishedName {
public:
  explicit X501DistinguishedName(const X509_NAME* name);

  const std::vector<X501AttributeTypeAndValue>& GetAllAttributesAndValues() const noexcept { return m_attributes; }
  bool HasAttribute(const ObjectIdentifier& type) const;
  std::vector<UString> GetStringValuesForAttribute(const ObjectIdentifier& type) const;

private:
  std::vector<X501AttributeTypeAndValue> m_attributes;
};

struct X509Extension {
  ObjectIdentifier identifier;
  bool is_critical;
  std::vector<unsigned char> data;  // its value in DER

  UString ToString() const;
};

// Copies share one certificate, which never changes.
class X509Certificate {
public:
  explicit X509Certificate(X509Ptr certificate) : m_certificate(std::move(certificate)) {}
  static X509Certificate Share(X509* certificate);  // takes a reference of its own
  static X509Certificate CreateFromFile(const UString& path);
  static X509Certificate CreateFromBuffer(std::span<const unsigned char> der_or_pem);

  X509* Get() const noexcept { return m_certificate.get(); }
  X501DistinguishedName GetIssuerField() const;
  X501DistinguishedName GetSubjectField() const;
  int64_t GetNotBeforeEpochTime() const;  // seconds since 1970 in universal time, as below
  int64_t GetNotAfterEpochTime() const;
  uint32_t GetRawX509VersionNumber() const;  // as it is encoded: 2 for version 3
  std::vector<unsigned char> GetSerialNumber() const;
  std::vector<X509Extension> GetExtensions() const;  // in the order of their identifiers
  std::vector<unsigned char> GetData() const;        // DER
  UString ToString() const;
  UString GetFingerprint(DigestAlgorithm::Type type) const;  // "0A:FF:...", of SHA-1 and SHA-2 only

  friend bool operator==(const X509Certificate& a, const X509Certificate& b) {
    return a.Get() == b.Get() || X509_cmp(a.Get(), b.Get()) == 0;
  }

private:
  std::shared_ptr<X509> m_certificate;
};

// Seconds since 1970 in universal time; an error for what is no time.
int64_t ToEpochTime(const ASN1_TIME* time);

}  // namespace qox::Crypto
