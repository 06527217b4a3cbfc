/*
 * Wraps an OpenSSL certificate and turns its parts into the library's own values: names, times,
 * extensions, text and fingerprints. A certificate comes in from a file, from bytes in DER or PEM,
 * or by sharing one that OpenSSL already holds; the object owns one reference to it. The getters
 * read from that object and return copies, which stay valid after it is gone.
 */
#include "crypto/certs/Certificate.h"

#include <openssl/pem.h>

#include <algorithm>
#include <ctime>

#include "base/core/Exception.h"
#include "crypto/DecodeDER.h"
#include "crypto/HexText.h"
#include "crypto/LibraryContext.h"
#include "crypto/certs/DigSigLog.h"
#include "crypto/certs/DistributionPoints.h"
#include "io/streams/MappedFile.h"
#include "io/streams/ReadAllBytes.h"

namespace qox::Crypto {
namespace {

UString TextOf(const ASN1_STRING* value) {
  unsigned char* utf8 = nullptr;
  const int size = ASN1_STRING_to_UTF8(&utf8, value);
  // OPENSSL_free is a macro and can't be a template argument itself, hence the lambda. If the
  // conversion fails, the pointer is still null and nothing is freed.
  const Owner<unsigned char, [](unsigned char* text) { OPENSSL_free(text); }> owner(utf8);
  return size > 0 ? UString(StringRef(utf8, static_cast<size_t>(size))) : UString();
}

X509Ptr ReadPEM(std::span<const unsigned char> text) {
  const BioPtr source(BIO_new_mem_buf(text.data(), static_cast<int>(text.size())));
  // Made beforehand so that the certificate is tied to the library's context. The pointer stays
  // bare during the read, as a failing decoder may free the object and set it to null; X509_free
  // accepts null too.
  X509* certificate = X509_new_ex(GetLibraryContext(), nullptr);
  if (!PEM_read_bio_X509(source.get(), &certificate, nullptr, nullptr)) {
    X509_free(certificate);
    return nullptr;
  }
  return X509Ptr(certificate);
}

}  // namespace

int64_t ToEpochTime(const ASN1_TIME* time) {
  std::tm parts{};
  // Null has to be ruled out first: ASN1_TIME_to_tm would take it for the current time.
  QOX_REQUIRE(time && ASN1_TIME_to_tm(time, &parts), "The certificate has no valid time");
  // Certificate times are in UTC, which timegm expects, whereas mktime would apply the local time
  // zone. 19700102000000Z gives 86400.
  return timegm(&parts);
}

X501DistinguishedName::X501DistinguishedName(const X509_NAME* name) {
  const ErrorQueueGuard errors;
  for (int i = 0; i < X509_NAME_entry_count(name); ++i) {
    const X509_NAME_ENTRY* const entry = X509_NAME_get_entry(name, i);
    // The order of the name is kept, and so are repeated types, such as several organizational
    // units.
    m_attributes.push_back(
        {ObjectIdentifier(X509_NAME_ENTRY_get_object(entry)), TextOf(X509_NAME_ENTRY_get_data(entry))});
  }
}

bool X501DistinguishedName::HasAttribute(const ObjectIdentifier& type) const {
  return std::ranges::any_of(m_attributes, [&](const auto& attribute) { return attribute.type == type; });
}

// In the order of the name, one value for each time the type occurs; empty when it doesn't.
std::vector<UString> X501DistinguishedName::GetStringValuesForAttribute(const ObjectIdentifier& type) const {
  std::vector<UString> values;
  for (const auto& attribute : m_attributes)
    if (attribute.type == type) values.push_back(attribute.value);
  return values;
}

UString X509Extension::ToString() const {
  std::string text =
      "OID: " + identifier.ToString() + "; extension is " + (is_critical ? "" : "not ") + "critical; data: ";
  // Each byte is converted alone to get its own "0x", and the text ends with a blank.
  for (const unsigned char& byte : data) text += "0x" + HexText({&byte, 1}) + ' ';
  return UString(StringRef(text));
}

X509Certificate X509Certificate::Share(X509* certificate) {
  // The new owner will free one reference; this adds it, so the caller keeps its own. The
  // certificate must not be null.
  X509_up_ref(certificate);
  return X509Certificate(X509Ptr(certificate));
}

X509Certificate X509Certificate::CreateFromFile(const UString& path) {
  // The mapped file and the bytes read from it are temporaries that live until the end of this
  // statement, by which time the certificate has been decoded.
  return CreateFromBuffer(Filters::ReadAll(*std::make_unique<Filters::MappedFile>(path)));
}

X509Certificate X509Certificate::CreateFromBuffer(std::span<const unsigned char> der_or_pem) {
  const ErrorQueueGuard errors;
  // The memory BIO that reads PEM takes its length as an int, so ReadPEM relies on this limit.
  QOX_REQUIRE(der_or_pem.size() <= INT32_MAX, "The data are too long for a certificate");
  X509Ptr certificate = DecodeCertificate(der_or_pem);
  // PEM is tried only after DER has failed. The errors of the failed attempt are dropped by the
  // guard.
  if (!certificate) certificate = ReadPEM(der_or_pem);
  QOX_REQUIRE(certificate, "The data are no certificate");
  return X509Certificate(std::move(certificate));
}

X501DistinguishedName X509Certificate::GetIssuerField() const {
  return X501DistinguishedName(X509_get_issuer_name(Get()));
}
X501DistinguishedName X509Certificate::GetSubjectField() const {
  return X501DistinguishedName(X509_get_subject_name(Get()));
}
int64_t X509Certificate::GetNotBeforeEpochTime() const { return ToEpochTime(X509_get0_notBefore(Get())); }
int64_t X509Certificate::GetNotAfterEpochTime() const { return ToEpochTime(X509_get0_notAfter(Get())); }
// Counted from zero, as in the encoding: a certificate of version 3 gives 2.
uint32_t X509Certificate::GetRawX509VersionNumber() const { return static_cast<uint32_t>(X509_get_version(Get())); }

// The bytes of the number's magnitude, most significant first; the sign is not part of them.
std::vector<unsigned char> X509Certificate::GetSerialNumber() const {
  const ASN1_INTEGER* const serial = X509_get0_serialNumber(Get());
  const unsigned char* const bytes = ASN1_STRING_get0_data(serial);
  return {bytes, bytes + ASN1_STRING_length(serial)};
}

std::vector<X509Extension> X509Certificate::GetExtensions() const {
  std::vector<X509Extension> extensions;
  for (int i = 0; i < X509_get_ext_count(Get()); ++i) {
    X509_EXTENSION* const extension = X509_get_ext(Get(), i);
    const ASN1_OCTET_STRING* const value = X509_EXTENSION_get_data(extension);
    const unsigned char* const bytes = ASN1_STRING_get0_data(value);
    extensions.push_back({ObjectIdentifier(X509_EXTENSION_get_object(extension)),
                          X509_EXTENSION_get_critical(extension) != 0,
                          {bytes, bytes + ASN1_STRING_length(value)}});
  }
  // Sorted by identifier, not in the order of the certificate. Being stable, the sort keeps
  // extensions with the same identifier in their original order.
  std::ranges::stable_sort(extensions, [](const auto& a, const auto& b) { return a.identifier < b.identifier; });
  return extensions;
}

std::vector<unsigned char> X509Certificate::GetData() const { return Crypto::EncodeDER<i2d_X509>(Get()); }

UString X509Certificate::ToString() const {
  const ErrorQueueGuard errors;
  const BioPtr text(BIO_new(BIO_s_mem()));
  // Without the flag for escaping high bytes, letters outside ASCII in names stay as UTF-8 instead
  // of turning into escape sequences.
  X509_print_ex(text.get(), Get(), XN_FLAG_ONELINE & ~ASN1_STRFLGS_ESC_MSB, X509_FLAG_COMPAT);
  const char* begin = nullptr;
  // The pointer leads into the BIO's own memory, hence the copy into a string that can grow.
  const long size = BIO_get_mem_data(text.get(), &begin);
  std::string all(begin, static_cast<size_t>(size));
  for (const DistributionPoint& point : GetDistributionPoints(*this))
    all += "CRL distribution point: \n" + point.ToString() + "\n";
  all += "V3 extensions: \n";
  for (const X509Extension& extension : GetExtensions())
    all += std::string("\tExtension (") + (extension.is_critical ? "critical): " : "non-critical): ") +
           extension.identifier.ToString() + "\n";
  // A text that can't be converted is not given up: the same bytes are converted once more as
  // ASCII, and the log keeps the reason.
  try {
    return UString(StringRef(all));
  } catch (const Common::Exception& e) {  // some authorities write their policies in other encodings
    DigSigLog("X509Certificate::ToString: error: %s", e.GetMessage().c_str());
    return UString(StringRef(all), UString::e_src_ascii);
  }
}

UString X509Certificate::GetFingerprint(DigestAlgorithm::Type type) const {
  // Relies on the order of the enumeration: types after e_sha512 are refused before their name is
  // looked up.
  if (type > DigestAlgorithm::e_sha512)
    QOX_FAIL("%s: unsupported or invalid digest algorithm for fingerprint.",
             "qox::Crypto::X509Certificate::GetFingerprint");
  const ErrorQueueGuard errors;
  const DigestPtr md(EVP_MD_fetch(GetLibraryContext(), Common::GetDigestAlgorithmOpenSSLName(type), nullptr));
  // EVP_MAX_MD_SIZE is 64 bytes, the length of a SHA-512 digest, so the types let through above
  // fit.
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned size = 0;
  // The digest covers the whole encoded certificate, its signature included. A null `md`, when no
  // provider offers the algorithm, ends in the same error.
  QOX_REQUIRE(md && X509_digest(Get(), md.get(), digest, &size), "The certificate has no fingerprint");
  return UString(StringRef(HexText({digest, size}, ":")));
}

}  // namespace qox::Crypto
