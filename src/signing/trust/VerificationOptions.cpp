/*
 * Keeps a list of known certificates, each with a bit mask of what it is trusted for, and hands
 * out the subset that a path search asks for. Certificates arrive singly from bytes or a file, in
 * bulk from a PKCS #7 bundle, or from exported contacts; each way ends in Add, which merges
 * duplicates. A single certificate that can't be decoded is logged and skipped, whereas a bundle
 * or contact list of the wrong shape throws. ForPath carries the strictness and the online
 * switches over to one path validation.
 */
#include "signing/trust/VerificationOptions.h"

#include "base/core/BuiltinData.h"
#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "crypto/DecodeDER.h"
#include "crypto/certs/DigSigLog.h"
#include "io/streams/MappedFile.h"
#include "io/streams/ReadAllBytes.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using Crypto::X509Certificate;

// Level 0 waits up to 20 seconds for revocation data, level 1 only 10. Other levels get 10 as well
// before the body rejects them.
VerificationOptions::VerificationOptions(int32_t level)
    : revocation_timeout(level == 0 ? 20000 : 10000), m_is_strict(level == 1) {
  if (level != 0 && level != 1) QOX_FAIL("unimplemented security level");
  AddTrustedCertificate(BuiltinDocumentRoot(), kForCertifications);
}

void VerificationOptions::Add(const X509Certificate& certificate, uint16_t flags) {
  Crypto::DigSigLog("Trusted decoded certificate:\n\tSHA-1 hash: %s\n\tTrust flags: %u",
                    certificate.GetFingerprint(Crypto::DigestAlgorithm::e_sha1).ConvertToUtf8().c_str(), flags);
  // Flags only grow: a certificate known with 0 and added again with 0x61 ends up with 0x61, and
  // adding it with 0 later takes nothing away.
  for (Known& known : m_known)
    if (known.certificate == certificate) {
      known.flags |= flags;
      return;
    }
  m_known.push_back({certificate, flags});
}

void VerificationOptions::AddTrustedCertificate(std::span<const unsigned char> bytes, uint16_t flags) {
  // Set on whatever comes in this way, so flags of 0 are stored as 1. Certificates from a bundle
  // go straight to Add and stay at 0.
  constexpr uint16_t kKnown = 1;
  try {
    Add(X509Certificate::CreateFromBuffer(bytes), flags | kKnown);
  } catch (const Common::Exception& e) {
    Crypto::DigSigLog("Error trusting individual certificate: %s", e.GetMessage().c_str());
  }
}

void VerificationOptions::AddTrustedCertificate(const UString& path, uint16_t flags) {
  // The file is read before the other overload enters its try block, so an exception from reading
  // reaches the caller.
  AddTrustedCertificate(Filters::ReadAll(*std::make_unique<Filters::MappedFile>(path)), flags);
}

void VerificationOptions::AddTrustedCertificates(std::span<const unsigned char> bundle) {
  const Crypto::ErrorQueueGuard errors;
  const Crypto::CMSPtr cms = Crypto::DecodeCMS(bundle);
  QOX_REQUIRE(cms && OBJ_obj2nid(CMS_get0_type(cms.get())) == NID_pkcs7_signed,
              "unexpected format: contentType not signedData");
  QOX_REQUIRE(OBJ_obj2nid(CMS_get0_eContentType(cms.get())) == NID_pkcs7_data,
              "unexpected format: encapContentInfo not data");
  // The stack holds references of its own and is null when the bundle has no certificates;
  // sk_X509_num then gives -1 and the loop doesn't run.
  const Crypto::X509StackPtr certificates(CMS_get1_certs(cms.get()));
  for (int i = 0; i < sk_X509_num(certificates.get()); ++i)
    Add(X509Certificate::Share(sk_X509_value(certificates.get(), i)), 0);
}

void VerificationOptions::LoadTrustList(SDF::Document& fdf) {
  const SDF::Obj* const data = SDF::FindDict(fdf.GetRoot(), "FDF");
  QOX_REQUIRE(data, "No FDF dict found in FDFDoc.");
  const SDF::Obj* const contacts = SDF::FindArray(SDF::FindDict(data, "PPK"), "Import");
  QOX_REQUIRE(contacts, "No import array found in PPK dict.");
  // Certificates are added while the contacts are read, so a throw at a later contact leaves the
  // earlier ones in the list.
  for (size_t i = 0; i < contacts->Size(); ++i) {
    const SDF::Obj* const contact = contacts->GetAt(i);
    QOX_REQUIRE(contact->IsDict(), "Missing import dict.");
    const SDF::Obj* const certificates = SDF::FindArray(contact, "Certs");
    QOX_REQUIRE(certificates, "Missing certs array.");
    const SDF::Obj* const flags = SDF::FindArray(contact, "Trust");
    QOX_REQUIRE(!flags || flags->Size() == certificates->Size(),
                "Trust array and certs array in FDF are not of same size; this violates FDF cert exchange "
                "specification.");
    for (size_t j = 0; j < certificates->Size(); ++j) {
      const SDF::Obj* const certificate = certificates->GetAt(j);
      QOX_REQUIRE(certificate->IsString(), "Cert is not String.");
      AddTrustedCertificate({certificate->GetBuffer(), certificate->Size()},
                            flags ? static_cast<uint16_t>(ToInt32Saturated(flags->GetAt(j)->GetNumber())) : 0);
    }
  }
}

const X509Certificate& VerificationOptions::GetTrustedCertificate(uint32_t index) const {
  // The reference points into the vector, so adding another certificate can invalidate it.
  QOX_REQUIRE(index < m_known.size(), "Index is too large.");
  return m_known[index].certificate;
}

std::vector<X509Certificate> VerificationOptions::GetCertificates(uint16_t flags) const {
  std::vector<X509Certificate> certificates;
  // Each requested bit must be set: 0x61 finds certificates with 0x61 and 0x63, but 0x63 passes
  // over those with 0x61.
  for (const Known& known : m_known)
    if ((known.flags & flags) == flags) certificates.push_back(known.certificate);
  return certificates;
}

Crypto::PathOptions VerificationOptions::ForPath(Crypto::PathOptions::Usage usage, time_t time) const {
  // Values are matched by position, and OCSP comes before CRLs here, the reverse of the order in
  // the class. Swapping the two would still compile.
  return {
      usage, time, m_is_strict, checks_ocsp_online, checks_crls_online, revocation_timeout, revocation_proxy_prefix};
}

}  // namespace qox::PDF
