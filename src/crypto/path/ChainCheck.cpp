/*
 * Checks a path of certificates for everything but revocation: usage, dates, names, signatures,
 * strength and length. The path must not be empty; it starts with the signer, and each certificate
 * is followed by its issuer. CheckChain passes the certificates to the helpers, which add what
 * they find to the codes of the certificate concerned and mostly go on, so that one certificate
 * can collect several codes. In strict mode the path must end in a self-signed root and the
 * demands on hashes, keys and usage are higher.
 */
#include "crypto/path/ChainCheck.h"

#include <openssl/objects.h>
#include <openssl/x509v3.h>

#include <algorithm>

namespace qox::Crypto {
namespace {

// By OpenSSL's count RSA with 1024 bits has 80 and with 2048 bits 112, so strict mode turns down
// the former.
constexpr int kMinBits = 80, kMinBitsIfStrict = 110;  // of security

// Certificates that are for signing documents say so by one of these.
constexpr char kAuthenticDocuments[] = "1.2.840.113583.1.1.5", kDocumentSigning[] = "1.3.6.1.4.1.311.10.3.12";

// The 1 makes OpenSSL verify the signature too, instead of just comparing names and key
// identifiers. An error counts as not self-signed.
bool IsSelfSigned(const X509Certificate& certificate) { return X509_self_signed(certificate.Get(), 1) == 1; }

bool IsAuthority(const X509Certificate& certificate) {
  constexpr int kByConstraints = 1, kSelfSignedOfVersion1 = 3;
  // OpenSSL has further kinds, such as 4 for a certificate that may sign others by its key usage
  // but has no basic constraints. They are not accepted.
  const int kind = X509_check_ca(certificate.Get());
  return kind == kByConstraints || kind == kSelfSignedOfVersion1;
}

// A certificate that doesn't list extended usages allows all of them.
bool AllowsOneOf(const X509Certificate& certificate, std::initializer_list<const char*> usages) {
  const Owner<EXTENDED_KEY_USAGE, EXTENDED_KEY_USAGE_free> listed(
      static_cast<EXTENDED_KEY_USAGE*>(X509_get_ext_d2i(certificate.Get(), NID_ext_key_usage, nullptr, nullptr)));
  // Null can also mean that the extension is there but can't be decoded or occurs twice. Only one
  // that is truly absent allows everything.
  if (!listed) return X509_get_ext_by_NID(certificate.Get(), NID_ext_key_usage, -1) < 0;
  for (int i = 0; i < sk_ASN1_OBJECT_num(listed.get()); ++i)
    for (const char* const usage : usages) {
      const Owner<ASN1_OBJECT, ASN1_OBJECT_free> wanted(OBJ_txt2obj(usage, 1));
      if (OBJ_cmp(sk_ASN1_OBJECT_value(listed.get(), i), wanted.get()) == 0) return true;
    }
  return false;
}

bool AllowsUsage(const X509Certificate& certificate, const PathOptions& options) {
  constexpr char kTimeStamping[] = "1.3.6.1.5.5.7.3.8";
  const uint32_t key_usage = X509_get_key_usage(certificate.Get());  // all when there is no such list
  // Either bit will do for time stamps, whereas strict signing below insists on the one for
  // digital signatures.
  if (options.usage == PathOptions::time_stamp)
    return key_usage & (KU_DIGITAL_SIGNATURE | KU_NON_REPUDIATION) && AllowsOneOf(certificate, {kTimeStamping});
  return !options.is_strict ||
         (key_usage & KU_DIGITAL_SIGNATURE && AllowsOneOf(certificate, {kAuthenticDocuments, kDocumentSigning}));
}

long CountCharacters(const ASN1_STRING* text) {
  unsigned char* utf8 = nullptr;
  const int size = ASN1_STRING_to_UTF8(&utf8, text);
  const Owner<unsigned char, [](unsigned char* bytes) { OPENSSL_free(bytes); }> owner(utf8);
  // Skips the bytes 10xxxxxx that continue a character: "Zoë" has the bytes 5A 6F C3 AB, of which
  // AB is skipped, so it counts 3. Text that can't be converted counts 0.
  return std::count_if(utf8, utf8 + std::max(size, 0), [](unsigned char byte) { return (byte & 0xC0) != 0x80; });
}

bool HasLongName(const X509_NAME* name) {
  for (int i = 0; i < X509_NAME_entry_count(name); ++i) {
    const X509_NAME_ENTRY* const entry = X509_NAME_get_entry(name, i);
    const ASN1_STRING_TABLE* const limits = ASN1_STRING_TABLE_get(OBJ_obj2nid(X509_NAME_ENTRY_get_object(entry)));
    // OpenSSL's table has limits for well-known attributes, such as 64 characters for a common
    // name. Others have no entry, or no maximum, and pass.
    if (limits && limits->maxsize > 0 && CountCharacters(X509_NAME_ENTRY_get_data(entry)) > limits->maxsize)
      return true;
  }
  return false;
}

void CheckOwnData(CheckedCertificate& checked, time_t time) {
  X509* const x509 = checked.certificate.Get();
  if (ASN1_STRING_type(X509_get0_serialNumber(x509)) == V_ASN1_NEG_INTEGER) checked.codes.insert(CERT_SERIAL_NEGATIVE);
  if (HasLongName(X509_get_subject_name(x509))) checked.codes.insert(DN_TOO_LONG);
  // X509_cmp_time gives 0 for a time it can't read, so an unreadable date gets the code here and
  // in the next line. For equal times it gives -1: a certificate is valid in the very second of
  // its start, but no longer in that of its end.
  if (X509_cmp_time(X509_get0_notBefore(x509), &time) >= 0) checked.codes.insert(CERT_NOT_YET_VALID);
  if (X509_cmp_time(X509_get0_notAfter(x509), &time) <= 0) checked.codes.insert(CERT_HAS_EXPIRED);

  if (X509_get_version(x509) < X509_VERSION_3 && X509_get_ext_count(x509) > 0) checked.codes.insert(EXT_IN_V1_V2_CERT);
  if (X509_get_extension_flags(x509) & EXFLAG_CRITICAL) checked.codes.insert(UNKNOWN_CRITICAL_EXTENSION);
  const std::vector<X509Extension> extensions = checked.certificate.GetExtensions();
  // Comparing neighbours is enough because GetExtensions sorts by identifier.
  for (size_t i = 1; i < extensions.size(); ++i)
    if (extensions[i - 1].identifier == extensions[i].identifier) checked.codes.insert(DUPLICATE_CERT_EXTENSION);
}

bool IsTrustedHash(int digest, bool is_strict) {
  switch (digest) {
    case NID_undef:  // signatures that need no digest
    case NID_sha224:
    case NID_sha256:
    case NID_sha384:
    case NID_sha512:
      return true;
    default:
      return digest == NID_sha1 && !is_strict;
  }
}

void CheckSignature(CheckedCertificate& checked, const X509Certificate& issuer, bool is_root, bool is_strict) {
  EVP_PKEY* const key = X509_get0_pubkey(issuer.Get());
  if (!key) {
    checked.codes.insert(CERT_PUBKEY_INVALID);
    return;
  }
  if (X509_verify(checked.certificate.Get(), key) != 1) checked.codes.insert(SIGNATURE_ERROR);
  // The strength is that of the issuer's key, though the code goes to the certificate that it
  // signed.
  if (EVP_PKEY_get_security_bits(key) < (is_strict ? kMinBitsIfStrict : kMinBits))
    checked.codes.insert(SIGNATURE_METHOD_TOO_WEAK);
  int digest = NID_undef;
  // The digest of the last certificate is not judged, since nothing above it vouches for it by a
  // signature.
  if (!is_root && (!X509_get_signature_info(checked.certificate.Get(), &digest, nullptr, nullptr, nullptr) ||
                   !IsTrustedHash(digest, is_strict)))
    checked.codes.insert(UNTRUSTED_HASH);
}

// An authority may be allowed to certify certain names only.
void CheckNames(std::vector<CheckedCertificate>& path, size_t authority) {
  const Owner<NAME_CONSTRAINTS, NAME_CONSTRAINTS_free> constraints(static_cast<NAME_CONSTRAINTS*>(
      X509_get_ext_d2i(path[authority].certificate.Get(), NID_name_constraints, nullptr, nullptr)));
  // Covers every certificate below the authority, not just the next one. CheckChain calls this for
  // each authority, so the constraints add up on the way down.
  for (size_t i = 0; constraints && i < authority; ++i)
    if (NAME_CONSTRAINTS_check(path[i].certificate.Get(), constraints.get()) != X509_V_OK)
      path[i].codes.insert(NAME_CONSTRAINT_ERROR);
}

// An authority may say how many others may stand below it.
void CheckLength(std::vector<CheckedCertificate>& path) {
  // Larger than the number of authorities, so it stands for no limit until one of them sets one.
  size_t left = path.size();
  for (size_t i = path.size(); i-- > 1;) {
    X509* const authority = path[i].certificate.Get();
    // Authorities that issued their own certificate don't count against the limit. Example: a root
    // with limit 0, an intermediate and a signer. The root sets left to 0, and the intermediate
    // then finds 0 and gets the code. With limit 1 it would pass and leave 0 for the next.
    if (X509_NAME_cmp(X509_get_subject_name(authority), X509_get_issuer_name(authority)) != 0) {
      if (left == 0) path[i].codes.insert(CERT_CHAIN_TOO_LONG);
      left -= left > 0;
    }
    const long limit = X509_get_pathlen(authority);
    // Applied after the authority itself was counted, as its limit is for those below. A limit can
    // lower what is left but never raise it.
    if (limit >= 0) left = std::min(left, static_cast<size_t>(limit));
  }
}

}  // namespace

void CheckChain(std::vector<CheckedCertificate>& path, const PathOptions& options) {
  const X509Certificate& signer = path[0].certificate;
  if (!AllowsUsage(signer, options)) path[0].codes.insert(INVALID_USAGE);
  const uint32_t key_usage = X509_get_key_usage(signer.Get());
  // UINT32_MAX stands for no key usage at all and has every bit set, so without this test such a
  // signer would seem to claim the right to sign certificates.
  if (!IsAuthority(signer) && key_usage != UINT32_MAX && key_usage & KU_KEY_CERT_SIGN)
    path[0].codes.insert(INVALID_USAGE);

  for (size_t i = 0; i < path.size(); ++i) {
    const bool is_root = i + 1 == path.size();
    // The last certificate is checked against itself.
    const X509Certificate& issuer = path[is_root ? i : i + 1].certificate;
    CheckedCertificate& checked = path[i];
    CheckOwnData(checked, options.reference_time);
    if (is_root && options.is_strict && !IsSelfSigned(issuer)) checked.codes.insert(CHAIN_LACKS_TRUST_ROOT);
    // Outside strict mode the path may end at an intermediate authority, whose issuer naturally
    // has another name.
    if ((!is_root || options.is_strict) &&
        X509_NAME_cmp(X509_get_issuer_name(checked.certificate.Get()), X509_get_subject_name(issuer.Get())) != 0)
      checked.codes.insert(CHAIN_NAME_MISMATCH);
    // A path of one is a signer that is trusted directly and needs not be an authority.
    if (path.size() > 1 && !IsAuthority(issuer)) checked.codes.insert(CA_CERT_NOT_FOR_CERT_ISSUER);
    if (X509_get_signature_nid(checked.certificate.Get()) == NID_undef) checked.codes.insert(SIGNATURE_ALGO_UNKNOWN);
    // Who trusts an authority below a root doesn't ask who else does.
    if (!is_root || options.is_strict || IsSelfSigned(issuer))
      CheckSignature(checked, issuer, is_root, options.is_strict);
    if (i > 0) CheckNames(path, i);
  }
  CheckLength(path);
}

}  // namespace qox::Crypto
