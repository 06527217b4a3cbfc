/* PDF objects outside of any document: option dictionaries, parameters and the like.
 *
 * A set owns all objects that it makes. They live until its last reference is dropped, and are read and changed with
 * the functions of QOX_Obj.h. Each is an indirect object of its own.
 */
#ifndef QOX_OBJSET_H
#define QOX_OBJSET_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_ObjSetBody* QOX_ObjSet;

/* A new set with one reference, which the caller drops with QOX_ObjSetDestroy. */
QOX_Exception QOX_ObjSetCreate(QOX_ObjSet* result);
/* Drops a reference; null is allowed. */
QOX_Exception QOX_ObjSetDestroy(QOX_ObjSet set);
/* Another reference to the same set; null for null. */
QOX_Exception QOX_ObjSetCopyCtor(QOX_ObjSet set, QOX_ObjSet* result);
/* Makes *to another reference to the set `from` and drops the one that it held; either may be null. */
QOX_Exception QOX_ObjSetAssign(QOX_ObjSet from, QOX_ObjSet* to);

QOX_Exception QOX_ObjSetCreateName(QOX_ObjSet set, const char* name, QOX_Obj* result);
QOX_Exception QOX_ObjSetCreateArray(QOX_ObjSet set, QOX_Obj* result);
QOX_Exception QOX_ObjSetCreateBool(QOX_ObjSet set, bool value, QOX_Obj* result);
QOX_Exception QOX_ObjSetCreateDict(QOX_ObjSet set, QOX_Obj* result);
QOX_Exception QOX_ObjSetCreateNull(QOX_ObjSet set, QOX_Obj* result);
QOX_Exception QOX_ObjSetCreateNumber(QOX_ObjSet set, double value, QOX_Obj* result);
QOX_Exception QOX_ObjSetCreateString(QOX_ObjSet set, QOX_UString text, QOX_Obj* result);

/* A dictionary or an array from JSON text. Members that are null are left out. Fails for a text that is no JSON, is
 * nested more than 1000 levels deep, or holds neither an object nor an array. */
QOX_Exception QOX_ObjSetCreateFromJson(QOX_ObjSet set, QOX_UString json, QOX_Obj* result);

#ifdef __cplusplus
}
#endif

#endif
