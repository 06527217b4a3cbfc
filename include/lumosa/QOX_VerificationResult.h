/* What came out when a signature was checked, see QOX_DigitalSignatureFieldVerify. Results never change.
 *
 * The caller frees all handles that he gets, also those in vectors, but for strings, which QOX_VectorDestroy frees.
 */
#ifndef QOX_VERIFICATIONRESULT_H
#define QOX_VERIFICATIONRESULT_H

#include "lumosa/QOX_X509Certificate.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef enum QOX_SignatureDocumentStatus {
  QOX_SignatureDocumentNoError,
  QOX_SignatureDocumentCorrupt,
  QOX_SignatureDocumentNotSigned,
  QOX_SignatureDocumentByteRangesCorrupt,
  QOX_SignatureDocumentContentsCorrupt
} QOX_SignatureDocumentStatus;

/* Are the bytes those that were signed? */
typedef enum QOX_SignatureDigestStatus {
  QOX_SignatureDigestIncorrect,
  QOX_SignatureDigestCorrect,
  QOX_SignatureDigestCheckDisabled,
  QOX_SignatureDigestCorrectButWeak, /* by an algorithm that can be cheated */
  QOX_SignatureDigestNoStatus,
  QOX_SignatureDigestUnknownEncoding,
  QOX_SignatureDigestUnsupported
} QOX_SignatureDigestStatus;

/* Do we know who signed? */
typedef enum QOX_SignatureTrustStatus {
  QOX_SignatureTrustEstablished,
  QOX_SignatureTrustNotEstablished,
  QOX_SignatureTrustCheckDisabled,
  QOX_SignatureTrustNoStatus,
  QOX_SignatureTrustUnsupported
} QOX_SignatureTrustStatus;

/* Was the document changed since, and did the signature allow it? */
typedef enum QOX_SignatureChangesStatus {
  QOX_SignatureChangesDisallowed,
  QOX_SignatureChangesAllowed,
  QOX_SignatureChangesNone,
  QOX_SignatureChangesCheckDisabled,
  QOX_SignatureChangesNoStatus,
  QOX_SignatureChangesUnsupported
} QOX_SignatureChangesStatus;

/* Whether nothing is wrong. Also true for a field that nobody has signed. */
QOX_Exception QOX_VerificationResultGetVerificationStatus(QOX_VerificationResult result, bool* value);

QOX_Exception QOX_VerificationResultGetDocumentStatus(QOX_VerificationResult result,
                                                      QOX_SignatureDocumentStatus* value);
QOX_Exception QOX_VerificationResultGetDigestStatus(QOX_VerificationResult result, QOX_SignatureDigestStatus* value);
QOX_Exception QOX_VerificationResultGetTrustStatus(QOX_VerificationResult result, QOX_SignatureTrustStatus* value);
/* Speaks of later updates only. Ask for the digest first. */
QOX_Exception QOX_VerificationResultGetPermissionsStatus(QOX_VerificationResult result,
                                                         QOX_SignatureChangesStatus* value);
/* The same for people to read. */
QOX_Exception QOX_VerificationResultGetDocumentStatusAsString(QOX_VerificationResult result, QOX_UString* value);
QOX_Exception QOX_VerificationResultGetDigestStatusAsString(QOX_VerificationResult result, QOX_UString* value);
QOX_Exception QOX_VerificationResultGetTrustStatusAsString(QOX_VerificationResult result, QOX_UString* value);
QOX_Exception QOX_VerificationResultGetPermissionsStatusAsString(QOX_VerificationResult result, QOX_UString* value);

QOX_Exception QOX_VerificationResultGetDigitalSignatureField(QOX_VerificationResult result,
                                                             QOX_DigitalSignatureField* value);
QOX_Exception QOX_VerificationResultGetDigestAlgorithm(QOX_VerificationResult result, QOX_DigestAlgorithmType* value);
/* A vector of QOX_DisallowedChange. */
QOX_Exception QOX_VerificationResultGetDisallowedChanges(QOX_VerificationResult result, QOX_Vector* value);
/* A vector of QOX_UString: what the signature has that the library can't check. */
QOX_Exception QOX_VerificationResultGetUnsupportedFeatures(QOX_VerificationResult result, QOX_Vector* value);
/* There is one when trust was checked; otherwise it is an error to ask for it. */
QOX_Exception QOX_VerificationResultHasTrustVerificationResult(QOX_VerificationResult result, bool* value);
QOX_Exception QOX_VerificationResultGetTrustVerificationResult(QOX_VerificationResult result,
                                                               QOX_TrustVerificationResult* value);
/* Null is allowed. */
QOX_Exception QOX_VerificationResultDestroy(QOX_VerificationResult result);

/* Whether the signer can be trusted */

/* Which time a signer must have been trusted at. */
typedef enum QOX_TrustTime {
  QOX_TrustTimeOfSigning,   /* by the signer's clock */
  QOX_TrustTimeOfTimestamp, /* by a time stamp in the signature */
  QOX_TrustTimeNow
} QOX_TrustTime;

QOX_Exception QOX_TrustVerificationResultWasSuccessful(QOX_TrustVerificationResult result, bool* value);
/* All that was checked, for people to read. */
QOX_Exception QOX_TrustVerificationResultGetResultString(QOX_TrustVerificationResult result, QOX_UString* value);
/* Seconds since the beginning of 1970 in universal time. */
QOX_Exception QOX_TrustVerificationResultGetTimeOfTrustVerification(QOX_TrustVerificationResult result, int64_t* value);
QOX_Exception QOX_TrustVerificationResultGetTimeOfTrustVerificationEnum(QOX_TrustVerificationResult result,
                                                                        QOX_TrustTime* value);
/* A vector of QOX_X509Certificate, from the signer to the one that is trusted. */
QOX_Exception QOX_TrustVerificationResultGetCertPath(QOX_TrustVerificationResult result, QOX_Vector* value);
/* Of the time stamp in the signature. It is an error to ask for it when there is none. */
QOX_Exception QOX_TrustVerificationResultHasEmbeddedTimestampVerificationResult(QOX_TrustVerificationResult result,
                                                                                bool* value);
QOX_Exception QOX_TrustVerificationResultGetEmbeddedTimestampVerificationResult(
    QOX_TrustVerificationResult result, QOX_EmbeddedTimestampVerificationResult* value);
/* Null is allowed. */
QOX_Exception QOX_TrustVerificationResultDestroy(QOX_TrustVerificationResult result);

/* A change of the document that a signature doesn't allow */

typedef enum QOX_DisallowedChangeType {
  QOX_DisallowedChangeFormFilled,
  QOX_DisallowedChangeSigned,
  QOX_DisallowedChangePageTemplateInstantiated,
  QOX_DisallowedChangeAnnotation, /* created, updated or deleted */
  QOX_DisallowedChangeOther,
  QOX_DisallowedChangeUnknown
} QOX_DisallowedChangeType;

QOX_Exception QOX_DisallowedChangeGetObjNum(QOX_DisallowedChange change, uint32_t* result);
QOX_Exception QOX_DisallowedChangeGetType(QOX_DisallowedChange change, QOX_DisallowedChangeType* result);
QOX_Exception QOX_DisallowedChangeGetTypeAsString(QOX_DisallowedChange change, QOX_UString* result);
/* Null is allowed. */
QOX_Exception QOX_DisallowedChangeDestroy(QOX_DisallowedChange change);

/* For programs that link to these: no function gives such a handle. Null can be destroyed. */
QOX_Exception QOX_CertificateStatusToString(QOX_CertificateStatus status, QOX_UString* result);
QOX_Exception QOX_CertificateStatusDestroy(QOX_CertificateStatus status);

#ifdef __cplusplus
}
#endif

#endif
