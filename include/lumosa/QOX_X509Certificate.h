/* X.509 certificates: who has which public key, from when to when, and who vouches for it.
 *
 * The caller frees all handles that he gets, also those in vectors, but for strings, which QOX_VectorDestroy frees.
 * They don't need the certificate any more.
 */
#ifndef QOX_X509CERTIFICATE_H
#define QOX_X509CERTIFICATE_H

#include "lumosa/QOX_X501DistinguishedName.h"

#ifdef __cplusplus
extern "C" {
#endif

/* DER or PEM. */
QOX_Exception QOX_X509CertificateCreateFromBuffer(const uint8_t* data, uint64_t size, QOX_X509Certificate* result);
QOX_Exception QOX_X509CertificateCreateFromFile(QOX_UString path, QOX_X509Certificate* result);
/* Null is allowed. */
QOX_Exception QOX_X509CertificateDestroy(QOX_X509Certificate certificate);

/* Who vouches, and for whom. */
QOX_Exception QOX_X509CertificateGetIssuerField(QOX_X509Certificate certificate, QOX_X501DistinguishedName* result);
QOX_Exception QOX_X509CertificateGetSubjectField(QOX_X509Certificate certificate, QOX_X501DistinguishedName* result);
/* Seconds since the beginning of 1970 in universal time. */
QOX_Exception QOX_X509CertificateGetNotBeforeEpochTime(QOX_X509Certificate certificate, int64_t* result);
QOX_Exception QOX_X509CertificateGetNotAfterEpochTime(QOX_X509Certificate certificate, int64_t* result);
/* The number as certificates have it: 2 stands for version 3. */
QOX_Exception QOX_X509CertificateGetRawX509VersionNumber(QOX_X509Certificate certificate, uint32_t* result);
/* Bytes, the most significant one first. */
QOX_Exception QOX_X509CertificateGetSerialNumber(QOX_X509Certificate certificate, QOX_Vector* result);
/* A vector of QOX_X509Extension. */
QOX_Exception QOX_X509CertificateGetExtensions(QOX_X509Certificate certificate, QOX_Vector* result);
/* The bytes of the certificate in DER. */
QOX_Exception QOX_X509CertificateGetData(QOX_X509Certificate certificate, QOX_Vector* result);
/* All of it, for people to read. */
QOX_Exception QOX_X509CertificateToString(QOX_X509Certificate certificate, QOX_UString* result);
/* The digest of the certificate, such as "0A:FF:...", by SHA-1 or SHA-2. */
QOX_Exception QOX_X509CertificateGetFingerprint(QOX_X509Certificate certificate, QOX_DigestAlgorithmType type,
                                                QOX_UString* result);

/* What else a certificate says. Who doesn't understand a critical extension must refuse the certificate. */
QOX_Exception QOX_X509ExtensionIsCritical(QOX_X509Extension extension, bool* result);
QOX_Exception QOX_X509ExtensionGetObjectIdentifier(QOX_X509Extension extension, QOX_ObjectIdentifier* result);
QOX_Exception QOX_X509ExtensionGetData(QOX_X509Extension extension, QOX_Vector* result);
QOX_Exception QOX_X509ExtensionToString(QOX_X509Extension extension, QOX_UString* result);
/* Null is allowed. */
QOX_Exception QOX_X509ExtensionDestroy(QOX_X509Extension extension);

#ifdef __cplusplus
}
#endif

#endif
