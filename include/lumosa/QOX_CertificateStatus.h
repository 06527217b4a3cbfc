/* The state of a certificate as an object. No function makes one: see QOX_VerificationResult.h for what is known of the
 * certificates of a signature. */
#ifndef QOX_CERTIFICATESTATUS_H
#define QOX_CERTIFICATESTATUS_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_CertificateStatusBody* QOX_CertificateStatus;

QOX_Exception QOX_CertificateStatusToString(QOX_CertificateStatus status, QOX_UString* result);
QOX_Exception QOX_CertificateStatusDestroy(QOX_CertificateStatus status);

#ifdef __cplusplus
}
#endif

#endif
