/*
 * Lets C callers build up the options that a verification later reads, such as the one in
 * QOX_TimestampingConfigurationTestConfiguration. The handle holds a VerificationOptions directly,
 * and each setter changes that object in place. Certificates and trust lists go through its
 * methods, while the switches, the timeout and the proxy prefix are plain fields. Settings have to
 * be made before the options are handed to a verification that should respect them.
 */
#include "lumosa/QOX_VerificationOptions.h"

#include "api/signing/SignatureFields.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::VerificationOptions;

QOX_Exception QOX_VerificationOptionsCreate(int32_t security_level, QOX_VerificationOptions* result) {
  // The level goes to the constructor as it came, and the fields set by the functions below start
  // with whatever that constructor leaves in them.
  return Guard([&] { *result = NewObject<QOX_VerificationOptions>(VerificationOptions(security_level)); });
}
QOX_Exception QOX_VerificationOptionsDestroy(QOX_VerificationOptions options) {
  return Destroy<VerificationOptions>(options);
}
QOX_Exception QOX_VerificationOptionsAddTrustedCertificate(QOX_VerificationOptions options, const uint8_t* data,
                                                           uint64_t size, uint16_t flags) {
  // Values joins pointer and size into one argument, so size must be the number of bytes that data
  // points to.
  return Guard([&] { Value(options).AddTrustedCertificate(Values(data, size), flags); });
}
QOX_Exception QOX_VerificationOptionsAddTrustedCertificateUString(QOX_VerificationOptions options, QOX_UString path,
                                                                  uint16_t flags) {
  // The same method name as for bytes, but the text argument selects the overload that takes a
  // path.
  return Guard([&] { Value(options).AddTrustedCertificate(Text(path), flags); });
}
QOX_Exception QOX_VerificationOptionsAddTrustedCertificates(QOX_VerificationOptions options, const uint8_t* data,
                                                            uint64_t size) {
  // One block of bytes may bring several certificates, and there is no flags argument here to set
  // them apart.
  return Guard([&] { Value(options).AddTrustedCertificates(Values(data, size)); });
}
QOX_Exception QOX_VerificationOptionsLoadTrustList(QOX_VerificationOptions options, QOX_FDFDoc fdf) {
  // The FDF handle is unwrapped as an SDF::Document, the common form in which LoadTrustList reads
  // it.
  return Guard([&] { Value(options).LoadTrustList(Unwrap<SDF::Document>(fdf)); });
}
QOX_Exception QOX_VerificationOptionsGetTrustedCertificateCount(QOX_VerificationOptions options, uint32_t* result) {
  return Guard([&] { *result = Value(options).GetTrustedCertificateCount(); });
}
QOX_Exception QOX_VerificationOptionsGetTrustedCertificate(QOX_VerificationOptions options, uint32_t index,
                                                           QOX_X509Certificate* result) {
  // The index is passed on as given, so take the bound from
  // QOX_VerificationOptionsGetTrustedCertificateCount.
  return Guard([&] { *result = NewObject<QOX_X509Certificate>(Value(options).GetTrustedCertificate(index)); });
}
QOX_Exception QOX_VerificationOptionsEnableModificationVerification(QOX_VerificationOptions options, bool on) {
  // This and the switches below just store a flag. No check is run at this point.
  return Guard([&] { Value(options).checks_changes = on; });
}
QOX_Exception QOX_VerificationOptionsEnableDigestVerification(QOX_VerificationOptions options, bool on) {
  return Guard([&] { Value(options).checks_digest = on; });
}
QOX_Exception QOX_VerificationOptionsEnableTrustVerification(QOX_VerificationOptions options, bool on) {
  return Guard([&] { Value(options).checks_trust = on; });
}
QOX_Exception QOX_VerificationOptionsEnableOnlineCRLRevocationChecking(QOX_VerificationOptions options, bool on) {
  return Guard([&] { Value(options).checks_crls_online = on; });
}
QOX_Exception QOX_VerificationOptionsEnableOnlineOCSPRevocationChecking(QOX_VerificationOptions options, bool on) {
  return Guard([&] { Value(options).checks_ocsp_online = on; });
}
QOX_Exception QOX_VerificationOptionsEnableOnlineRevocationChecking(QOX_VerificationOptions options, bool on) {
  // The assignment runs from right to left, so both fields take the value of on and earlier single
  // choices are lost. For CRLs alone, call this with false first and then the CRL switch with
  // true, which leaves the pair at true and false.
  return Guard([&] { Value(options).checks_crls_online = Value(options).checks_ocsp_online = on; });
}
QOX_Exception QOX_VerificationOptionsSetRevocationTimeout(QOX_VerificationOptions options, uint32_t milliseconds) {
  return Guard([&] { Value(options).revocation_timeout = milliseconds; });
}
QOX_Exception QOX_VerificationOptionsSetRevocationProxyPrefix(QOX_VerificationOptions options, QOX_UString prefix) {
  // Stored as UTF-8, so the field does not hold a UString as the texts of a timestamping
  // configuration do.
  return Guard([&] { Value(options).revocation_proxy_prefix = Text(prefix).ConvertToUtf8(); });
}
