/* The parameters of RSA signatures with random salt. Their handle is also a QOX_AlgorithmParams, which an algorithm
 * identifier takes. The functions copy what they are given.
 */
#ifndef QOX_RSASSAPSSPARAMS_H
#define QOX_RSASSAPSSPARAMS_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* SHA-1 for digests and masks, a salt of 20 bytes, and 1 in the trailer. */
QOX_Exception QOX_RSASSAPSSParamsCreate(QOX_RSASSAPSSParams* result);
/* The same digest for masks. */
QOX_Exception QOX_RSASSAPSSParamsCreateFromAlgoIdAndSaltLen(QOX_AlgorithmIdentifier digest_algorithm,
                                                            uint32_t salt_length, QOX_RSASSAPSSParams* result);
/* Null is allowed. */
QOX_Exception QOX_AlgorithmParamsDestroy(QOX_AlgorithmParams parameters);

/* The caller frees the identifiers that he gets. A new digest doesn't change that of the masks. */
QOX_Exception QOX_RSASSAPSSParamsGetDigestAlgorithm(QOX_RSASSAPSSParams parameters, QOX_AlgorithmIdentifier* result);
QOX_Exception QOX_RSASSAPSSParamsSetDigestAlgorithm(QOX_RSASSAPSSParams parameters, QOX_AlgorithmIdentifier algorithm);
QOX_Exception QOX_RSASSAPSSParamsGetMaskGenAlgorithm(QOX_RSASSAPSSParams parameters, QOX_AlgorithmIdentifier* result);
QOX_Exception QOX_RSASSAPSSParamsSetMaskGenAlgorithm(QOX_RSASSAPSSParams parameters, QOX_AlgorithmIdentifier algorithm);
QOX_Exception QOX_RSASSAPSSParamsGetSaltLength(QOX_RSASSAPSSParams parameters, uint32_t* result);
QOX_Exception QOX_RSASSAPSSParamsSetSaltLength(QOX_RSASSAPSSParams parameters, uint32_t length);
QOX_Exception QOX_RSASSAPSSParamsGetTrailerField(QOX_RSASSAPSSParams parameters, uint32_t* result);
QOX_Exception QOX_RSASSAPSSParamsSetTrailerField(QOX_RSASSAPSSParams parameters, uint32_t value);

#ifdef __cplusplus
}
#endif

#endif
