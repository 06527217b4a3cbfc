/* Object identifiers: the numbers by which standards name algorithms, attributes and extensions. 2.5.4.3, the common
 * name, is the numbers 2, 5, 4 and 3.
 */
#ifndef QOX_OBJECTIDENTIFIER_H
#define QOX_OBJECTIDENTIFIER_H

#include "lumosa/QOX_DigestAlgorithm.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef enum QOX_ObjectIdentifierPredefined {
  QOX_ObjectIdentifierCommonName,
  QOX_ObjectIdentifierSurname,
  QOX_ObjectIdentifierCountryName,
  QOX_ObjectIdentifierLocalityName,
  QOX_ObjectIdentifierStateOrProvinceName,
  QOX_ObjectIdentifierStreetAddress,
  QOX_ObjectIdentifierOrganizationName,
  QOX_ObjectIdentifierOrganizationalUnitName,
  QOX_ObjectIdentifierSHA1,
  QOX_ObjectIdentifierSHA256,
  QOX_ObjectIdentifierSHA384,
  QOX_ObjectIdentifierSHA512,
  QOX_ObjectIdentifierRIPEMD160,
  QOX_ObjectIdentifierRSAEncryption,
  QOX_ObjectIdentifierRSASSAPSS,
  QOX_ObjectIdentifierMGF1
} QOX_ObjectIdentifierPredefined;

QOX_Exception QOX_ObjectIdentifierCreateFromPredefined(QOX_ObjectIdentifierPredefined value,
                                                       QOX_ObjectIdentifier* result);
/* The numbers are taken as they are. */
QOX_Exception QOX_ObjectIdentifierCreateFromIntArray(const uint32_t* numbers, uint32_t count,
                                                     QOX_ObjectIdentifier* result);
QOX_Exception QOX_ObjectIdentifierCreateFromDigestAlgorithm(QOX_DigestAlgorithmType type, QOX_ObjectIdentifier* result);
/* Null is allowed. */
QOX_Exception QOX_ObjectIdentifierDestroy(QOX_ObjectIdentifier identifier);

/* A vector of uint32_t, which the caller frees. */
QOX_Exception QOX_ObjectIdentifierGetRawValue(QOX_ObjectIdentifier identifier, QOX_Vector* result);

#ifdef __cplusplus
}
#endif

#endif
