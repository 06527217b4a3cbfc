/* How signatures are checked, and whose are trusted. What is done with options copies them: later changes don't reach
 * it.
 *
 * A certificate is trusted by its flags: signers below one with 0x61 are, and with 0x63 also those who certify
 * documents. Others only help to find out who vouches for whom. New options trust one authority for documents. Below a
 * trusted certificate, all others need proof that they weren't revoked, in the document or from a server; without any,
 * trust the signer's own certificate.
 */
#ifndef QOX_VERIFICATIONOPTIONS_H
#define QOX_VERIFICATIONOPTIONS_H

#include "lumosa/QOX_FDFDoc.h"
#include "lumosa/QOX_X509Certificate.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Level 0 believes the signer's clock and accepts SHA-1 and short keys. Level 1 doesn't, and takes warnings for errors.
 */
QOX_Exception QOX_VerificationOptionsCreate(int32_t security_level, QOX_VerificationOptions* result);
/* Null is allowed. */
QOX_Exception QOX_VerificationOptionsDestroy(QOX_VerificationOptions options);

/* One certificate in DER or PEM. Data that are none change nothing. */
QOX_Exception QOX_VerificationOptionsAddTrustedCertificate(QOX_VerificationOptions options, const uint8_t* data,
                                                           uint64_t size, uint16_t flags);
QOX_Exception QOX_VerificationOptionsAddTrustedCertificateUString(QOX_VerificationOptions options, QOX_UString path,
                                                                  uint16_t flags);
/* All certificates of a PKCS #7 file. They have no flags. */
QOX_Exception QOX_VerificationOptionsAddTrustedCertificates(QOX_VerificationOptions options, const uint8_t* data,
                                                            uint64_t size);
/* The contacts of an FDF document, as viewers export them, with the flags that it gives. */
QOX_Exception QOX_VerificationOptionsLoadTrustList(QOX_VerificationOptions options, QOX_FDFDoc fdf);
QOX_Exception QOX_VerificationOptionsGetTrustedCertificateCount(QOX_VerificationOptions options, uint32_t* result);
/* The caller frees the certificate. */
QOX_Exception QOX_VerificationOptionsGetTrustedCertificate(QOX_VerificationOptions options, uint32_t index,
                                                           QOX_X509Certificate* result);

/* What is checked: what was changed later, whether the bytes are those that were signed, and who signed them. All are
 * on at first. */
QOX_Exception QOX_VerificationOptionsEnableModificationVerification(QOX_VerificationOptions options, bool on);
QOX_Exception QOX_VerificationOptionsEnableDigestVerification(QOX_VerificationOptions options, bool on);
QOX_Exception QOX_VerificationOptionsEnableTrustVerification(QOX_VerificationOptions options, bool on);

/* Whether servers are asked if a certificate was revoked, when neither the signature nor the document tells. At first
 * only those are that answer about single certificates (OCSP), not those that have lists (CRL). */
QOX_Exception QOX_VerificationOptionsEnableOnlineCRLRevocationChecking(QOX_VerificationOptions options, bool on);
QOX_Exception QOX_VerificationOptionsEnableOnlineOCSPRevocationChecking(QOX_VerificationOptions options, bool on);
QOX_Exception QOX_VerificationOptionsEnableOnlineRevocationChecking(QOX_VerificationOptions options, bool on);
/* How long each of them may take, in milliseconds. */
QOX_Exception QOX_VerificationOptionsSetRevocationTimeout(QOX_VerificationOptions options, uint32_t milliseconds);
/* For programs that may not ask these servers themselves: the beginning of an address to which that of the server is
 * added, encoded as a parameter. Empty at first. */
QOX_Exception QOX_VerificationOptionsSetRevocationProxyPrefix(QOX_VerificationOptions options, QOX_UString prefix);

#ifdef __cplusplus
}
#endif

#endif
