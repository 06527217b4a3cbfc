// How signatures are checked, and whose are trusted.
#pragma once

#include "crypto/path/PathValidation.h"

namespace qox::SDF {
class Document;
}

namespace qox::PDF {

class VerificationOptions {
public:
  // What a certificate is trusted for. Others help to find paths only.
  static constexpr uint16_t kForSignatures = 0x61, kForCertifications = 0x63;

  // Level 1 is the strict one: signers' clocks, SHA-1, short keys and warnings don't count for it.
  explicit VerificationOptions(int32_t level);
  bool IsStrict() const noexcept { return m_is_strict; }

  // Data that are no certificate change nothing.
  void AddTrustedCertificate(std::span<const unsigned char> certificate, uint16_t flags);
  void AddTrustedCertificate(const UString& path, uint16_t flags);
  // All of a PKCS #7 file, none of which is trusted yet.
  void AddTrustedCertificates(std::span<const unsigned char> bundle);
  // Contacts that a viewer has exported to an FDF file: their certificates, and what each is trusted for.
  void LoadTrustList(SDF::Document& fdf);
  uint32_t GetTrustedCertificateCount() const noexcept { return static_cast<uint32_t>(m_known.size()); }
  const Crypto::X509Certificate& GetTrustedCertificate(uint32_t index) const;
  std::vector<Crypto::X509Certificate> GetCertificates(uint16_t flags) const;  // that have all of these; 0: all

  Crypto::PathOptions ForPath(Crypto::PathOptions::Usage usage, time_t time) const;

  bool checks_changes = true;
  bool checks_digest = true;
  bool checks_trust = true;
  bool checks_crls_online = false;
  bool checks_ocsp_online = true;
  uint32_t revocation_timeout;  // in milliseconds
  std::string revocation_proxy_prefix;

private:
  struct Known {
    Crypto::X509Certificate certificate;
    uint16_t flags;
  };
  void Add(const Crypto::X509Certificate& certificate, uint16_t flags);

  bool m_is_strict;
  std::vector<Known> m_known;
};

}  // namespace qox::PDF
