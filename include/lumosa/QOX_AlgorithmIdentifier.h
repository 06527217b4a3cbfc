/* Which algorithm made a digest or a signature, and with which parameters. An algorithm without parameters says so. */
#ifndef QOX_ALGORITHMIDENTIFIER_H
#define QOX_ALGORITHMIDENTIFIER_H

#include "lumosa/QOX_ObjectIdentifier.h"
#include "lumosa/QOX_RSASSAPSSParams.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Makes and frees records that name an algorithm, starting from a predefined value, an object
   identifier or a digest type. Each of these sources has one function without parameters and one
   that takes them. The new identifier comes back through the last argument, while the return value
   tells of failure, so check that before using the handle. QOX_AlgorithmIdentifierDestroy ends its
   life. */
QOX_Exception QOX_AlgorithmIdentifierCreateFromPredefined(QOX_ObjectIdentifierPredefined value,
                                                          QOX_AlgorithmIdentifier* result);
/* For an algorithm that the predefined values don't list. */
QOX_Exception QOX_AlgorithmIdentifierCreateFromObjectIdentifier(QOX_ObjectIdentifier identifier,
                                                                QOX_AlgorithmIdentifier* result);
QOX_Exception QOX_AlgorithmIdentifierCreateFromDigestAlgorithm(QOX_DigestAlgorithmType type,
                                                               QOX_AlgorithmIdentifier* result);

/* The parameters stay the caller's; later changes to them don't reach the identifier. */
QOX_Exception QOX_AlgorithmIdentifierCreateFromPredefinedAndParams(QOX_ObjectIdentifierPredefined value,
                                                                   QOX_AlgorithmParams parameters,
                                                                   QOX_AlgorithmIdentifier* result);
/* Needed where the identifier alone doesn't settle the computation: RSASSA-PSS, for one, also has
   a digest, a mask generation function and a salt length, and a verifier must use the same ones. */
QOX_Exception QOX_AlgorithmIdentifierCreateFromObjectIdentifierAndParams(QOX_ObjectIdentifier identifier,
                                                                         QOX_AlgorithmParams parameters,
                                                                         QOX_AlgorithmIdentifier* result);
QOX_Exception QOX_AlgorithmIdentifierCreateFromDigestAlgorithmAndParams(QOX_DigestAlgorithmType type,
                                                                        QOX_AlgorithmParams parameters,
                                                                        QOX_AlgorithmIdentifier* result);
/* Null is allowed. */
QOX_Exception QOX_AlgorithmIdentifierDestroy(QOX_AlgorithmIdentifier identifier);

#ifdef __cplusplus
}
#endif

#endif
