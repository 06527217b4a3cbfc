/* The names in certificates: a list of attributes, such as the common name, each with its type and its text.
 *
 * The caller frees all handles that he gets, also those in vectors, but for strings, which QOX_VectorDestroy frees.
 */
#ifndef QOX_X501DISTINGUISHEDNAME_H
#define QOX_X501DISTINGUISHEDNAME_H

#include "lumosa/QOX_ObjectIdentifier.h"

#ifdef __cplusplus
extern "C" {
#endif

QOX_Exception QOX_X501DistinguishedNameHasAttribute(QOX_X501DistinguishedName name, QOX_ObjectIdentifier type,
                                                    bool* result);
/* A vector of QOX_UString, in the order of the name. */
QOX_Exception QOX_X501DistinguishedNameGetStringValuesForAttribute(QOX_X501DistinguishedName name,
                                                                   QOX_ObjectIdentifier type, QOX_Vector* result);
/* A vector of QOX_X501AttributeTypeAndValue. */
QOX_Exception QOX_X501DistinguishedNameGetAllAttributesAndValues(QOX_X501DistinguishedName name, QOX_Vector* result);
/* Null is allowed. */
QOX_Exception QOX_X501DistinguishedNameDestroy(QOX_X501DistinguishedName name);

QOX_Exception QOX_X501AttributeTypeAndValueGetAttributeTypeOID(QOX_X501AttributeTypeAndValue attribute,
                                                               QOX_ObjectIdentifier* result);
QOX_Exception QOX_X501AttributeTypeAndValueGetStringValue(QOX_X501AttributeTypeAndValue attribute, QOX_UString* result);
/* Null is allowed. */
QOX_Exception QOX_X501AttributeTypeAndValueDestroy(QOX_X501AttributeTypeAndValue attribute);

#ifdef __cplusplus
}
#endif

#endif
