/* Time stamps: an authority confirms that a signature or a document was there at a certain time (RFC 3161). The
 * configuration says which one, and how it is asked.
 *
 * The caller frees all handles that he gets.
 */
#ifndef QOX_TIMESTAMPINGCONFIGURATION_H
#define QOX_TIMESTAMPINGCONFIGURATION_H

#include "lumosa/QOX_EmbeddedTimestampVerificationResult.h"
#include "lumosa/QOX_VerificationOptions.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_TimestampingConfigurationCreateFromURL(QOX_UString url, QOX_TimestampingConfiguration* result);
QOX_Exception QOX_TimestampingConfigurationSetTimestampAuthorityServerURL(QOX_TimestampingConfiguration configuration,
                                                                          QOX_UString url);
/* Sent when there are both, in clear text unless the address begins with https. */
QOX_Exception QOX_TimestampingConfigurationSetTimestampAuthorityServerUsername(
    QOX_TimestampingConfiguration configuration, QOX_UString name);
QOX_Exception QOX_TimestampingConfigurationSetTimestampAuthorityServerPassword(
    QOX_TimestampingConfiguration configuration, QOX_UString password);
/* Whether a number goes along with the request that shows that the answer is to it. At first it does. */
QOX_Exception QOX_TimestampingConfigurationSetUseNonce(QOX_TimestampingConfiguration configuration, bool use_nonce);
/* Has the authority stamp a sample. The options say whether to trust it. */
QOX_Exception QOX_TimestampingConfigurationTestConfiguration(QOX_TimestampingConfiguration configuration,
                                                             QOX_VerificationOptions options,
                                                             QOX_TimestampingResult* result);
/* Another handle of the same configuration: what is set by one shows in both. Null for null. */
QOX_Exception QOX_TimestampingConfigurationCopyCtor(QOX_TimestampingConfiguration configuration,
                                                    QOX_TimestampingConfiguration* copy);
/* Frees the target's handle and makes it one of the source's configuration. */
QOX_Exception QOX_TimestampingConfigurationAssign(QOX_TimestampingConfiguration source,
                                                  QOX_TimestampingConfiguration* target);
/* Null is allowed. */
QOX_Exception QOX_TimestampingConfigurationDestroy(QOX_TimestampingConfiguration configuration);

/* What came of a request. A failure is a status and a message, not an error. */

QOX_Exception QOX_TimestampingResultGetStatus(QOX_TimestampingResult result, bool* value);
QOX_Exception QOX_TimestampingResultGetString(QOX_TimestampingResult result, QOX_UString* value);
/* There is one when a stamp came that could be read; otherwise it is an error to ask for it. */
QOX_Exception QOX_TimestampingResultHasResponseVerificationResult(QOX_TimestampingResult result, bool* value);
QOX_Exception QOX_TimestampingResultGetResponseVerificationResult(QOX_TimestampingResult result,
                                                                  QOX_EmbeddedTimestampVerificationResult* value);
/* A vector of bytes: the stamp, or the signature with it. An error when the status is false. */
QOX_Exception QOX_TimestampingResultGetData(QOX_TimestampingResult result, QOX_Vector* value);
/* As those of the configuration. */
QOX_Exception QOX_TimestampingResultCopyCtor(QOX_TimestampingResult result, QOX_TimestampingResult* copy);
QOX_Exception QOX_TimestampingResultAssign(QOX_TimestampingResult source, QOX_TimestampingResult* target);
QOX_Exception QOX_TimestampingResultDestroy(QOX_TimestampingResult result);

#ifdef __cplusplus
}
#endif

#endif
