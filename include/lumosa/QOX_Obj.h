/* PDF objects: what a document is made of.
 *
 * An object belongs to its document, to the set that made it (QOX_ObjSet.h) or to the container that holds it: the
 * caller never frees one. A direct value goes with its container, and when it is replaced or erased there. A null
 * QOX_Obj in a result stands for "no object"; as an argument it is an error, except where a function says otherwise.
 *
 * An indirect object (a reference) answers every question for the object that it refers to, except QOX_ObjIsIndirect,
 * QOX_ObjIsEqual and the questions for its number. A function that an object's kind doesn't support fails with
 * "...() can't be invoked on Obj of this type.".
 *
 * Nothing here locks: one thread at a time works with a document, or its lock is held (QOX_SDFDoc.h).
 */
#ifndef QOX_OBJ_H
#define QOX_OBJ_H

#include "lumosa/QOX_Matrix2D.h"
#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Bytes of the caller, any of which may be zero. */
typedef struct {
  const uint8_t* m_data;
  uint32_t m_size;
} QOX_ByteString;

/* The kinds of objects. */
enum {
  QOX_ObjKindNull = 0,
  QOX_ObjKindBool = 1,
  QOX_ObjKindNumber = 2,
  QOX_ObjKindName = 3,
  QOX_ObjKindString = 4,
  QOX_ObjKindDict = 5,
  QOX_ObjKindArray = 6,
  QOX_ObjKindStream = 7
};

/* Every object */

QOX_Exception QOX_ObjGetType(QOX_Obj obj, uint32_t* result);
QOX_Exception QOX_ObjIsNull(QOX_Obj obj, bool* result);
QOX_Exception QOX_ObjIsBool(QOX_Obj obj, bool* result);
QOX_Exception QOX_ObjIsNumber(QOX_Obj obj, bool* result);
QOX_Exception QOX_ObjIsName(QOX_Obj obj, bool* result);
QOX_Exception QOX_ObjIsString(QOX_Obj obj, bool* result);
QOX_Exception QOX_ObjIsDict(QOX_Obj obj, bool* result);
QOX_Exception QOX_ObjIsArray(QOX_Obj obj, bool* result);
QOX_Exception QOX_ObjIsStream(QOX_Obj obj, bool* result);
/* True for dictionaries, arrays and streams. */
QOX_Exception QOX_ObjIsContainer(QOX_Obj obj, bool* result);

/* The document that the object belongs to, without a reference of its own; null when there is none. */
QOX_Exception QOX_ObjGetDoc(QOX_Obj obj, QOX_SDFDoc* result);
/* Writes the object in PDF syntax; of an indirect one only its reference, such as "12 0 R". */
QOX_Exception QOX_ObjWrite(QOX_Obj obj, QOX_FilterWriter writer);
/* True for the same object, and for an indirect object and its own value. */
QOX_Exception QOX_ObjIsEqual(QOX_Obj obj, QOX_Obj other, bool* result);
/* True when both have the same content, references followed. Numbers may differ by less than 0.006; texts are equal
 * in any encoding. Nothing equals a null `other`. */
QOX_Exception QOX_ObjIsEqualValue(QOX_Obj obj, QOX_Obj other, bool* result);
/* The entries of a dictionary or a stream, the elements of an array, the bytes of a string; otherwise 1. */
QOX_Exception QOX_ObjSize(QOX_Obj obj, uint64_t* result);

/* Indirect objects. A direct object answers for the indirect one that it lies in; without one it has no number, and
 * the functions for it fail. */

QOX_Exception QOX_ObjIsIndirect(QOX_Obj obj, bool* result);
QOX_Exception QOX_ObjGetObjNum(QOX_Obj obj, uint32_t* result);
QOX_Exception QOX_ObjGetGenNum(QOX_Obj obj, uint16_t* result);
/* Where the object stands in the file; 0 when it was not saved yet. */
QOX_Exception QOX_ObjGetOffset(QOX_Obj obj, uint64_t* result);
/* True when the document no longer has the object. */
QOX_Exception QOX_ObjIsFree(QOX_Obj obj, bool* result);
/* False when the object was not read from the file yet. */
QOX_Exception QOX_ObjIsLoaded(QOX_Obj obj, bool* result);
/* A mark for the caller's own use. QOX_SDFDocClearMarks clears all of them. */
QOX_Exception QOX_ObjSetMark(QOX_Obj obj, bool mark);
QOX_Exception QOX_ObjIsMarked(QOX_Obj obj, bool* result);

/* Booleans, numbers, names */

QOX_Exception QOX_ObjGetBool(QOX_Obj obj, bool* result);
QOX_Exception QOX_ObjSetBool(QOX_Obj obj, bool value);
QOX_Exception QOX_ObjGetNumber(QOX_Obj obj, double* result);
QOX_Exception QOX_ObjSetNumber(QOX_Obj obj, double value);
/* The text belongs to the object. */
QOX_Exception QOX_ObjGetName(QOX_Obj obj, const char** result);
QOX_Exception QOX_ObjSetName(QOX_Obj obj, const char* name);

/* Strings */

/* The bytes, which belong to the object; null for an empty string. QOX_ObjSize tells how many. */
QOX_Exception QOX_ObjGetBuffer(QOX_Obj obj, const uint8_t** result);
/* The bytes as they stand in the file, so encrypted in an encrypted document: a new vector of uint8_t that the caller
 * frees. Fails for a string that lies in no indirect object. */
QOX_Exception QOX_ObjGetRawBuffer(QOX_Obj obj, QOX_Vector* result);
/* The text of the string. *result is a string that the caller made; its content is replaced. */
QOX_Exception QOX_ObjGetAsPDFText(QOX_Obj obj, QOX_UString* result);
/* Any bytes, as they are. */
QOX_Exception QOX_ObjSetString(QOX_Obj obj, QOX_ByteString value);
/* Text: PDFDocEncoding when that has all its characters, otherwise UTF-16 with a byte-order mark. */
QOX_Exception QOX_ObjSetUString(QOX_Obj obj, QOX_UString value);

/* Dictionaries, and those of streams
 *
 * An entry whose value is null counts as missing for QOX_ObjFind and QOX_ObjFindObj. Iterators go by the order of the
 * keys (see QOX_Iterator.h); the caller frees them. */

QOX_Exception QOX_ObjGetDictIterator(QOX_Obj obj, QOX_DictIterator* result);
/* An iterator at the entry, or at its end when the key is missing. */
QOX_Exception QOX_ObjFind(QOX_Obj obj, const char* key, QOX_DictIterator* result);
/* The value, or null when the key is missing. */
QOX_Exception QOX_ObjFindObj(QOX_Obj obj, const char* key, QOX_Obj* result);
/* An iterator at the entry; fails when the key is missing. */
QOX_Exception QOX_ObjGet(QOX_Obj obj, const char* key, QOX_DictIterator* result);

/* Each puts a new value under the key, in place of an earlier one, and gives it back. */
QOX_Exception QOX_ObjPutName(QOX_Obj obj, const char* key, const char* name, QOX_Obj* result);
QOX_Exception QOX_ObjPutArray(QOX_Obj obj, const char* key, QOX_Obj* result);
QOX_Exception QOX_ObjPutBool(QOX_Obj obj, const char* key, bool value, QOX_Obj* result);
QOX_Exception QOX_ObjPutDict(QOX_Obj obj, const char* key, QOX_Obj* result);
QOX_Exception QOX_ObjPutNumber(QOX_Obj obj, const char* key, double value, QOX_Obj* result);
QOX_Exception QOX_ObjPutString(QOX_Obj obj, const char* key, const char* bytes, QOX_Obj* result);
QOX_Exception QOX_ObjPutStringWithSize(QOX_Obj obj, const char* key, const char* bytes, uint32_t size, QOX_Obj* result);
QOX_Exception QOX_ObjPutText(QOX_Obj obj, const char* key, QOX_UString text, QOX_Obj* result);
QOX_Exception QOX_ObjPutNull(QOX_Obj obj, const char* key);
/* A copy of a direct value; the reference itself for an indirect one, which must be of the same document. */
QOX_Exception QOX_ObjPut(QOX_Obj obj, const char* key, QOX_Obj value, QOX_Obj* result);
/* An array of four, and one of six numbers. */
QOX_Exception QOX_ObjPutRect(QOX_Obj obj, const char* key, double x1, double y1, double x2, double y2, QOX_Obj* result);
QOX_Exception QOX_ObjPutMatrix(QOX_Obj obj, const char* key, QOX_Matrix2D matrix, QOX_Obj* result);

/* Does nothing when the key is missing. */
QOX_Exception QOX_ObjEraseFromKey(QOX_Obj obj, const char* key);
/* Erases the entry where the iterator stands, which is at its end then. */
QOX_Exception QOX_ObjErase(QOX_Obj obj, QOX_DictIterator position);
/* False, and nothing changes, when the old key is missing or the new one exists. */
QOX_Exception QOX_ObjRename(QOX_Obj obj, const char* old_key, const char* new_key, bool* result);

/* Arrays */

/* Fails when index is not below the size. */
QOX_Exception QOX_ObjGetAt(QOX_Obj obj, uint64_t index, QOX_Obj* result);
/* Does nothing when index is not below the size. */
QOX_Exception QOX_ObjEraseAt(QOX_Obj obj, uint64_t index);

/* As the functions that put into a dictionary, but before the element at index; past the end they append. */
QOX_Exception QOX_ObjInsertName(QOX_Obj obj, uint64_t index, const char* name, QOX_Obj* result);
QOX_Exception QOX_ObjInsertArray(QOX_Obj obj, uint64_t index, QOX_Obj* result);
QOX_Exception QOX_ObjInsertBool(QOX_Obj obj, uint64_t index, bool value, QOX_Obj* result);
QOX_Exception QOX_ObjInsertDict(QOX_Obj obj, uint64_t index, QOX_Obj* result);
QOX_Exception QOX_ObjInsertNumber(QOX_Obj obj, uint64_t index, double value, QOX_Obj* result);
QOX_Exception QOX_ObjInsertString(QOX_Obj obj, uint64_t index, const char* bytes, QOX_Obj* result);
QOX_Exception QOX_ObjInsertStringWithSize(QOX_Obj obj, uint64_t index, const char* bytes, uint32_t size,
                                          QOX_Obj* result);
QOX_Exception QOX_ObjInsertText(QOX_Obj obj, uint64_t index, QOX_UString text, QOX_Obj* result);
QOX_Exception QOX_ObjInsertNull(QOX_Obj obj, uint64_t index, QOX_Obj* result);
QOX_Exception QOX_ObjInsert(QOX_Obj obj, uint64_t index, QOX_Obj value, QOX_Obj* result);
QOX_Exception QOX_ObjInsertRect(QOX_Obj obj, uint64_t index, double x1, double y1, double x2, double y2,
                                QOX_Obj* result);
QOX_Exception QOX_ObjInsertMatrix(QOX_Obj obj, uint64_t index, QOX_Matrix2D matrix, QOX_Obj* result);

/* The same at the end. */
QOX_Exception QOX_ObjPushBackName(QOX_Obj obj, const char* name, QOX_Obj* result);
QOX_Exception QOX_ObjPushBackArray(QOX_Obj obj, QOX_Obj* result);
QOX_Exception QOX_ObjPushBackBool(QOX_Obj obj, bool value, QOX_Obj* result);
QOX_Exception QOX_ObjPushBackDict(QOX_Obj obj, QOX_Obj* result);
QOX_Exception QOX_ObjPushBackNumber(QOX_Obj obj, double value, QOX_Obj* result);
QOX_Exception QOX_ObjPushBackString(QOX_Obj obj, const char* bytes, QOX_Obj* result);
QOX_Exception QOX_ObjPushBackStringWithSize(QOX_Obj obj, const char* bytes, uint32_t size, QOX_Obj* result);
QOX_Exception QOX_ObjPushBackText(QOX_Obj obj, QOX_UString text, QOX_Obj* result);
QOX_Exception QOX_ObjPushBackNull(QOX_Obj obj, QOX_Obj* result);
QOX_Exception QOX_ObjPushBack(QOX_Obj obj, QOX_Obj value, QOX_Obj* result);
QOX_Exception QOX_ObjPushBackRect(QOX_Obj obj, double x1, double y1, double x2, double y2, QOX_Obj* result);
QOX_Exception QOX_ObjPushBackMatrix(QOX_Obj obj, QOX_Matrix2D matrix, QOX_Obj* result);

/* Streams
 *
 * The filters that these give are new and read the data from their start; the caller frees them. */

/* The length of the data as they are stored. */
QOX_Exception QOX_ObjGetRawStreamLength(QOX_Obj obj, uint64_t* result);
/* The data as they are stored; in an encrypted document decrypted or not. */
QOX_Exception QOX_ObjGetRawStream(QOX_Obj obj, bool decrypt, QOX_Filter* result);
/* The data that the stream stands for. */
QOX_Exception QOX_ObjGetDecodedStream(QOX_Obj obj, QOX_Filter* result);
/* Copies new data, which are stored as they are. */
QOX_Exception QOX_ObjSetStreamData(QOX_Obj obj, const uint8_t* data, uint64_t size);
/* Stores the data through a chain of encoders, which the stream then names. The library takes the chain over, also
 * when the call fails. Null: as QOX_ObjSetStreamData. */
QOX_Exception QOX_ObjSetStreamDataWithFilter(QOX_Obj obj, const uint8_t* data, uint64_t size, QOX_Filter encoders);

#ifdef __cplusplus
}
#endif

#endif
