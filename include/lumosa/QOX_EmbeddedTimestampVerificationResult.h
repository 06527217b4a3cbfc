/* What came out when a time stamp was checked. The authority has signed a digest of what it stamped: its own signature
 * and that digest must be right, and the authority trusted.
 *
 * The caller frees all handles that he gets.
 */
#ifndef QOX_EMBEDDEDTIMESTAMPVERIFICATIONRESULT_H
#define QOX_EMBEDDEDTIMESTAMPVERIFICATIONRESULT_H

#include "lumosa/QOX_VerificationResult.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_EmbeddedTimestampVerificationResultGetVerificationStatus(
    QOX_EmbeddedTimestampVerificationResult result, bool* value);
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetCMSDigestStatus(QOX_EmbeddedTimestampVerificationResult result,
                                                                        QOX_SignatureDigestStatus* value);
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetMessageImprintDigestStatus(
    QOX_EmbeddedTimestampVerificationResult result, QOX_SignatureDigestStatus* value);
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetTrustStatus(QOX_EmbeddedTimestampVerificationResult result,
                                                                    QOX_SignatureTrustStatus* value);
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetCMSDigestStatusAsString(
    QOX_EmbeddedTimestampVerificationResult result, QOX_UString* value);
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetMessageImprintDigestStatusAsString(
    QOX_EmbeddedTimestampVerificationResult result, QOX_UString* value);
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetTrustStatusAsString(
    QOX_EmbeddedTimestampVerificationResult result, QOX_UString* value);
QOX_Exception QOX_EmbeddedTimestampVerificationResultHasTrustVerificationResult(
    QOX_EmbeddedTimestampVerificationResult result, bool* value);
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetTrustVerificationResult(
    QOX_EmbeddedTimestampVerificationResult result, QOX_TrustVerificationResult* value);
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetCMSSignatureDigestAlgorithm(
    QOX_EmbeddedTimestampVerificationResult result, QOX_DigestAlgorithmType* value);
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetMessageImprintDigestAlgorithm(
    QOX_EmbeddedTimestampVerificationResult result, QOX_DigestAlgorithmType* value);
QOX_Exception QOX_EmbeddedTimestampVerificationResultGetUnsupportedFeatures(
    QOX_EmbeddedTimestampVerificationResult result, QOX_Vector* value);

/* Another handle of the same result; null for null. */
QOX_Exception QOX_EmbeddedTimestampVerificationResultCopyCtor(QOX_EmbeddedTimestampVerificationResult result,
                                                              QOX_EmbeddedTimestampVerificationResult* copy);
/* Frees the target's handle and makes it one of the source's result. */
QOX_Exception QOX_EmbeddedTimestampVerificationResultAssign(QOX_EmbeddedTimestampVerificationResult source,
                                                            QOX_EmbeddedTimestampVerificationResult* target);
/* Null is allowed. */
QOX_Exception QOX_EmbeddedTimestampVerificationResultDestroy(QOX_EmbeddedTimestampVerificationResult result);

#ifdef __cplusplus
}
#endif

#endif
