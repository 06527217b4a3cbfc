/*
 * Gives C callers access to SDF objects. Each call turns its handle into an SDF::Obj, runs the
 * matching method inside Guard and writes the outcome through a result pointer, while the
 * QOX_Exception returned tells of failure. If the method throws, the result has not been assigned
 * yet and keeps its old value. Objects that belong to a document or container go out through Lend,
 * whereas iterators, byte vectors and filters are made for the caller and go out through
 * NewHandle, which takes over their ownership.
 */
#include "lumosa/QOX_Obj.h"

#include "api/frame/Filters.h"
#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/frame/PolyVector.h"
#include "api/objects/PolyObjDictIterator.h"
#include "api/values/Matrix.h"
#include "io/streams/PartFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/security/DocSecurity.h"

using namespace qox;
using namespace qox::api;

namespace {

// Gives a reference, so it serves the object a call works on and the values that must be there.
// ObjectOf, used for the other side of a comparison, gives a pointer instead.
SDF::Obj& Object(QOX_Obj handle) { return Unwrap<SDF::Obj>(handle); }

// Pairs any position with the end of the same dictionary. A lookup that returns the end therefore
// still yields a proper iterator, one whose HasCurrent() is false from the start.
QOX_DictIterator IteratorAt(const SDF::Obj& dict, const SDF::DictIterator& position) {
  return NewHandle(std::make_unique<PolyObjDictIterator>(position, dict.DictEnd()));
}

}  // namespace

QOX_Exception QOX_ObjGetType(QOX_Obj obj, uint32_t* result) {
  return Guard([&] { *result = Object(obj).GetType(); });
}
QOX_Exception QOX_ObjIsNull(QOX_Obj obj, bool* result) {
  return Guard([&] { *result = Object(obj).IsNull(); });
}
QOX_Exception QOX_ObjIsBool(QOX_Obj obj, bool* result) {
  return Guard([&] { *result = Object(obj).IsBool(); });
}
QOX_Exception QOX_ObjIsNumber(QOX_Obj obj, bool* result) {
  return Guard([&] { *result = Object(obj).IsNumber(); });
}
QOX_Exception QOX_ObjIsName(QOX_Obj obj, bool* result) {
  return Guard([&] { *result = Object(obj).IsName(); });
}
QOX_Exception QOX_ObjIsString(QOX_Obj obj, bool* result) {
  return Guard([&] { *result = Object(obj).IsString(); });
}
QOX_Exception QOX_ObjIsDict(QOX_Obj obj, bool* result) {
  return Guard([&] { *result = Object(obj).IsDict(); });
}
QOX_Exception QOX_ObjIsArray(QOX_Obj obj, bool* result) {
  return Guard([&] { *result = Object(obj).IsArray(); });
}
QOX_Exception QOX_ObjIsStream(QOX_Obj obj, bool* result) {
  return Guard([&] { *result = Object(obj).IsStream(); });
}
QOX_Exception QOX_ObjIsContainer(QOX_Obj obj, bool* result) {
  return Guard([&] { *result = Object(obj).IsContainer(); });
}

// The document is lent like any object: no new owner is made with NewHandle here.
QOX_Exception QOX_ObjGetDoc(QOX_Obj obj, QOX_SDFDoc* result) {
  return Guard([&] { *result = Lend(Object(obj).GetDoc()); });
}
// WriteInto provides the FilterWriter behind the handle and calls the inner lambda with it. Both
// run within the same Guard, so an error from either one comes back as this call's exception.
QOX_Exception QOX_ObjWrite(QOX_Obj obj, QOX_FilterWriter writer) {
  return Guard([&] { WriteInto(writer, [&](Filters::FilterWriter& to) { Object(obj).Write(to); }); });
}
// Hands the other object over as a pointer and leaves the rule for equality to IsEqual.
// QOX_ObjIsEqualValue is the call that compares by value.
QOX_Exception QOX_ObjIsEqual(QOX_Obj obj, QOX_Obj other, bool* result) {
  return Guard([&] { *result = Object(obj).IsEqual(ObjectOf(other)); });
}
QOX_Exception QOX_ObjIsEqualValue(QOX_Obj obj, QOX_Obj other, bool* result) {
  return Guard([&] {
    // The options keep their defaults and the skip set below is empty, so callers of the C
    // interface have no way to leave objects out of the comparison.
    SDF::EqualityOptions options;
    *result = Object(obj).IsEqualValue(ObjectOf(other), SDF::ObjSkipSet(), true, options);
  });
}
QOX_Exception QOX_ObjSize(QOX_Obj obj, uint64_t* result) {
  return Guard([&] { *result = Object(obj).Size(); });
}

QOX_Exception QOX_ObjIsIndirect(QOX_Obj obj, bool* result) {
  return Guard([&] { *result = Object(obj).IsIndirect(); });
}
QOX_Exception QOX_ObjGetObjNum(QOX_Obj obj, uint32_t* result) {
  return Guard([&] { *result = Object(obj).GetObjNum(); });
}
QOX_Exception QOX_ObjGetGenNum(QOX_Obj obj, uint16_t* result) {
  return Guard([&] { *result = Object(obj).GetGenNum(); });
}
QOX_Exception QOX_ObjGetOffset(QOX_Obj obj, uint64_t* result) {
  return Guard([&] { *result = Object(obj).GetOffset(); });
}
QOX_Exception QOX_ObjIsFree(QOX_Obj obj, bool* result) {
  return Guard([&] { *result = Object(obj).IsFree(); });
}
QOX_Exception QOX_ObjIsLoaded(QOX_Obj obj, bool* result) {
  return Guard([&] { *result = Object(obj).IsLoaded(); });
}
// The mark is set on the object and not on the handle, so whoever reaches the same object sees it
// through QOX_ObjIsMarked. Code that marks objects while walking a document has to clear the marks
// itself.
QOX_Exception QOX_ObjSetMark(QOX_Obj obj, bool mark) {
  return Guard([&] { Object(obj).SetMark(mark); });
}
QOX_Exception QOX_ObjIsMarked(QOX_Obj obj, bool* result) {
  return Guard([&] { *result = Object(obj).IsMarked(); });
}

QOX_Exception QOX_ObjGetBool(QOX_Obj obj, bool* result) {
  return Guard([&] { *result = Object(obj).GetBool(); });
}
QOX_Exception QOX_ObjSetBool(QOX_Obj obj, bool value) {
  return Guard([&] { Object(obj).SetBool(value); });
}
QOX_Exception QOX_ObjGetNumber(QOX_Obj obj, double* result) {
  return Guard([&] { *result = Object(obj).GetNumber(); });
}
QOX_Exception QOX_ObjSetNumber(QOX_Obj obj, double value) {
  return Guard([&] { Object(obj).SetNumber(value); });
}
// No copy is made here: the caller gets the very pointer GetName() returns. It must not be freed,
// and its text is best copied before the object is changed.
QOX_Exception QOX_ObjGetName(QOX_Obj obj, const char** result) {
  return Guard([&] { *result = Object(obj).GetName(); });
}
QOX_Exception QOX_ObjSetName(QOX_Obj obj, const char* name) {
  return Guard([&] { Object(obj).SetName(name); });
}

// Only the pointer is handed out, with no length beside it. QOX_ObjGetRawBuffer returns a vector,
// which carries its own size.
QOX_Exception QOX_ObjGetBuffer(QOX_Obj obj, const uint8_t** result) {
  return Guard([&] { *result = Object(obj).GetBuffer(); });
}
// The bytes are moved into a vector object of their own, and the new handle owns it. The caller
// has to release that handle, unlike the pointer from QOX_ObjGetBuffer.
QOX_Exception QOX_ObjGetRawBuffer(QOX_Obj obj, QOX_Vector* result) {
  return Guard([&] { *result = NewHandle(std::make_unique<PolyVectorByte>(Object(obj).GetRawBuffer())); });
}
// `*result` must already be the handle of a string, because the text is assigned to the
// std::u16string behind it and no new handle is made.
QOX_Exception QOX_ObjGetAsPDFText(QOX_Obj obj, QOX_UString* result) {
  return Guard([&] {
    // Comes before the assignment, so that the caller's string keeps its old content if this check
    // throws.
    SDF::RequireTexts(&Object(obj));
    Unwrap<std::u16string>(*result) = Object(obj).GetAsPDFText().Body();
  });
}
// The length is given along with the bytes and is not found from a terminating zero.
QOX_Exception QOX_ObjSetString(QOX_Obj obj, QOX_ByteString value) {
  return Guard([&] { Object(obj).SetString(Values(value.m_data, value.m_size).data(), value.m_size); });
}
// Uses the SetString overload for text, where QOX_ObjSetString hands over plain bytes and a size.
QOX_Exception QOX_ObjSetUString(QOX_Obj obj, QOX_UString value) {
  return Guard([&] { Object(obj).SetString(Text(value)); });
}

// Starts at the first entry. In an empty dictionary the beginning is also the end, so HasCurrent()
// is false at once and has to be asked before the first Key() or Value().
QOX_Exception QOX_ObjGetDictIterator(QOX_Obj obj, QOX_DictIterator* result) {
  return Guard([&] { *result = IteratorAt(Object(obj), Object(obj).DictBegin()); });
}
// The caller receives an iterator handle even when the lookup ends at the dictionary's end, so
// success of this call does not mean that the key was found. Ask whether the iterator has a
// current entry.
QOX_Exception QOX_ObjFind(QOX_Obj obj, const char* key, QOX_DictIterator* result) {
  return Guard([&] { *result = IteratorAt(Object(obj), Object(obj).Find(key)); });
}
// Gives the value itself and makes no iterator, so there is no handle for the caller to release
// afterwards.
QOX_Exception QOX_ObjFindObj(QOX_Obj obj, const char* key, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).FindObj(key)); });
}
// Wraps its position just as QOX_ObjFind does, but takes it from Obj::Get, which decides what
// becomes of an absent key.
QOX_Exception QOX_ObjGet(QOX_Obj obj, const char* key, QOX_DictIterator* result) {
  return Guard([&] { *result = IteratorAt(Object(obj), Object(obj).Get(key)); });
}

// The put calls share one pattern: the method stores a value under the key and returns an object,
// which is lent to the caller. No handle has to be released for it.
QOX_Exception QOX_ObjPutName(QOX_Obj obj, const char* key, const char* name, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PutName(key, name)); });
}
QOX_Exception QOX_ObjPutArray(QOX_Obj obj, const char* key, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PutArray(key)); });
}
QOX_Exception QOX_ObjPutBool(QOX_Obj obj, const char* key, bool value, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PutBool(key, value)); });
}
// The result is the object to go on with when building nested data: put a dictionary under one
// key, then call the put functions on the result to fill it.
QOX_Exception QOX_ObjPutDict(QOX_Obj obj, const char* key, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PutDict(key)); });
}
QOX_Exception QOX_ObjPutNumber(QOX_Obj obj, const char* key, double value, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PutNumber(key, value)); });
}
// With no size given, the length can only come from the terminating zero. Bytes that contain a
// zero, such as 41 00 42, have to go through QOX_ObjPutStringWithSize with a size of 3.
QOX_Exception QOX_ObjPutString(QOX_Obj obj, const char* key, const char* bytes, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PutString(key, bytes)); });
}
QOX_Exception QOX_ObjPutStringWithSize(QOX_Obj obj, const char* key, const char* bytes, uint32_t size,
                                       QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PutString(key, Bytes(bytes, size))); });
}
// Takes a Unicode string and leaves its encoding to PutText. The two calls above take bytes that
// the caller has already encoded.
QOX_Exception QOX_ObjPutText(QOX_Obj obj, const char* key, QOX_UString text, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PutText(key, Text(text))); });
}
// The one put without a result. In PDF an entry whose value is null counts as absent, so there is
// no object for the caller to go on with.
QOX_Exception QOX_ObjPutNull(QOX_Obj obj, const char* key) {
  return Guard([&] { Object(obj).PutNull(key); });
}
// The result is what PutCopy returns, which need not be the object behind `value`. Make later
// changes through the result.
QOX_Exception QOX_ObjPut(QOX_Obj obj, const char* key, QOX_Obj value, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PutCopy(key, Object(value))); });
}
// The coordinates are passed on in the order given and are not sorted here: 10, 20, 5, 8 reaches
// PutRect as x1 = 10, y1 = 20, x2 = 5, y2 = 8.
QOX_Exception QOX_ObjPutRect(QOX_Obj obj, const char* key, double x1, double y1, double x2, double y2,
                             QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PutRect(key, x1, y1, x2, y2)); });
}
// The C record is first turned into the library's own matrix type, as in the insert and push back
// calls for matrices.
QOX_Exception QOX_ObjPutMatrix(QOX_Obj obj, const char* key, QOX_Matrix2D matrix, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PutMatrix(key, ToMatrix(matrix))); });
}

QOX_Exception QOX_ObjEraseFromKey(QOX_Obj obj, const char* key) {
  return Guard([&] { Object(obj).Erase(key); });
}
// Erases the entry an iterator stands on. The iterator is at the end afterwards, so a loop that
// erases several entries needs a fresh one, for example from QOX_ObjGetDictIterator, after each
// call.
QOX_Exception QOX_ObjErase(QOX_Obj obj, QOX_DictIterator position) {
  return Guard([&] {
    // The same handle type also serves the iterators of name trees and number trees. Those share
    // the base class but hold another kind of position, and for them the cast gives null.
    auto* t = dynamic_cast<PolyObjDictIterator*>(&Unwrap<DictPolyIterator>(position));
    QOX_REQUIRE_AS("t!=0", t, "Iterator Type is Incorrect");
    t->EraseFrom(Object(obj));
  });
}
// Reduces the position that Rename returns to a yes or no: the dictionary's end becomes false, any
// other position true.
QOX_Exception QOX_ObjRename(QOX_Obj obj, const char* old_key, const char* new_key, bool* result) {
  return Guard([&] { *result = Object(obj).Rename(old_key, new_key) != Object(obj).DictEnd(); });
}

// The index goes to GetAt as it is, with no range check on this level.
QOX_Exception QOX_ObjGetAt(QOX_Obj obj, uint64_t index, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).GetAt(index)); });
}
QOX_Exception QOX_ObjEraseAt(QOX_Obj obj, uint64_t index) {
  return Guard([&] { Object(obj).EraseAt(index); });
}

// The insert calls mirror the put calls, with an index into an array in place of a key. They too
// lend the object that the method returns.
QOX_Exception QOX_ObjInsertName(QOX_Obj obj, uint64_t index, const char* name, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).InsertName(index, name)); });
}
QOX_Exception QOX_ObjInsertArray(QOX_Obj obj, uint64_t index, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).InsertArray(index)); });
}
QOX_Exception QOX_ObjInsertBool(QOX_Obj obj, uint64_t index, bool value, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).InsertBool(index, value)); });
}
QOX_Exception QOX_ObjInsertDict(QOX_Obj obj, uint64_t index, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).InsertDict(index)); });
}
QOX_Exception QOX_ObjInsertNumber(QOX_Obj obj, uint64_t index, double value, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).InsertNumber(index, value)); });
}
// As with QOX_ObjPutString, the bytes have to end in a zero and cannot contain one. The variant
// with a size lifts that limit.
QOX_Exception QOX_ObjInsertString(QOX_Obj obj, uint64_t index, const char* bytes, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).InsertString(index, bytes)); });
}
QOX_Exception QOX_ObjInsertStringWithSize(QOX_Obj obj, uint64_t index, const char* bytes, uint32_t size,
                                          QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).InsertString(index, Bytes(bytes, size))); });
}
QOX_Exception QOX_ObjInsertText(QOX_Obj obj, uint64_t index, QOX_UString text, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).InsertText(index, Text(text))); });
}
// Has a result, unlike QOX_ObjPutNull, because a null in an array is a real element that takes up
// a place.
QOX_Exception QOX_ObjInsertNull(QOX_Obj obj, uint64_t index, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).InsertNull(index)); });
}
// Work on through the result, as after QOX_ObjPut, because `value` itself need not be what the
// array now holds.
QOX_Exception QOX_ObjInsert(QOX_Obj obj, uint64_t index, QOX_Obj value, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).InsertCopy(index, Object(value))); });
}
QOX_Exception QOX_ObjInsertRect(QOX_Obj obj, uint64_t index, double x1, double y1, double x2, double y2,
                                QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).InsertRect(index, x1, y1, x2, y2)); });
}
QOX_Exception QOX_ObjInsertMatrix(QOX_Obj obj, uint64_t index, QOX_Matrix2D matrix, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).InsertMatrix(index, ToMatrix(matrix))); });
}

// The push back calls append to an array, so the caller needs neither its size nor an index.
// Otherwise they follow the insert calls.
QOX_Exception QOX_ObjPushBackName(QOX_Obj obj, const char* name, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PushBackName(name)); });
}
// The result is the new inner array and not `obj`, so a following push back on the result fills
// the inner one.
QOX_Exception QOX_ObjPushBackArray(QOX_Obj obj, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PushBackArray()); });
}
QOX_Exception QOX_ObjPushBackBool(QOX_Obj obj, bool value, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PushBackBool(value)); });
}
QOX_Exception QOX_ObjPushBackDict(QOX_Obj obj, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PushBackDict()); });
}
QOX_Exception QOX_ObjPushBackNumber(QOX_Obj obj, double value, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PushBackNumber(value)); });
}
QOX_Exception QOX_ObjPushBackString(QOX_Obj obj, const char* bytes, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PushBackString(bytes)); });
}
// Bytes ties pointer and size together, so zeros within the data do not cut it short.
QOX_Exception QOX_ObjPushBackStringWithSize(QOX_Obj obj, const char* bytes, uint32_t size, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PushBackString(Bytes(bytes, size))); });
}
QOX_Exception QOX_ObjPushBackText(QOX_Obj obj, QOX_UString text, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PushBackText(Text(text))); });
}
QOX_Exception QOX_ObjPushBackNull(QOX_Obj obj, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PushBackNull()); });
}
QOX_Exception QOX_ObjPushBack(QOX_Obj obj, QOX_Obj value, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PushBackCopy(Object(value))); });
}
QOX_Exception QOX_ObjPushBackRect(QOX_Obj obj, double x1, double y1, double x2, double y2, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PushBackRect(x1, y1, x2, y2)); });
}
QOX_Exception QOX_ObjPushBackMatrix(QOX_Obj obj, QOX_Matrix2D matrix, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Object(obj).PushBackMatrix(ToMatrix(matrix))); });
}

QOX_Exception QOX_ObjGetRawStreamLength(QOX_Obj obj, uint64_t* result) {
  return Guard([&] { *result = Object(obj).GetRawStreamLength(); });
}
// `decrypt` is passed on unchanged to GetRawStream. The filter and the raw length then go to
// TakePart together, and the caller owns the filter that comes out of it.
QOX_Exception QOX_ObjGetRawStream(QOX_Obj obj, bool decrypt, QOX_Filter* result) {
  return Guard([&] {
    // Fetched in a statement of its own, before the length is asked for. Within a single call the
    // order of the two would be left open.
    auto data = Object(obj).GetRawStream(decrypt);
    *result = NewHandle(Filters::TakePart(std::move(data), Object(obj).GetRawStreamLength()));
  });
}
QOX_Exception QOX_ObjGetDecodedStream(QOX_Obj obj, QOX_Filter* result) {
  return Guard([&] {
    auto data = Object(obj).GetDecodedStream();
    *result = NewHandle(Filters::TakePart(std::move(data), Object(obj).GetRawStreamLength()));
  });
}
// Stores the data with no encoders by passing a null filter. It needs no Guard, since the function
// it calls has one and returns the exception.
QOX_Exception QOX_ObjSetStreamData(QOX_Obj obj, const uint8_t* data, uint64_t size) {
  return QOX_ObjSetStreamDataWithFilter(obj, data, size, nullptr);
}
// Takes over `encoders`, so the caller must not use or destroy that filter afterwards. Null is
// allowed and stands for no encoders, as QOX_ObjSetStreamData shows.
QOX_Exception QOX_ObjSetStreamDataWithFilter(QOX_Obj obj, const uint8_t* data, uint64_t size, QOX_Filter encoders) {
  return Guard([&] {
    // Ownership is taken before anything else, so that the filter is freed by `chain` even when
    // SetStreamData throws.
    auto chain = Take<Filters::Filter>(encoders);
    Object(obj).SetStreamData(Values(data, size).data(), size, std::move(chain));
  });
}
