// New values for containers. The container's own operation places them, so all its rules hold; when it raises an
// error, the new value goes with it.
#include "base/text/UString.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Objects.h"

namespace qox::SDF {
namespace {

Obj* PutNew(Obj& dict, Key key, Obj* value) {
  ObjHolder holder(value);
  dict.Put(key, value);
  return holder.release();
}

Obj* InsertNew(Obj& array, size_t index, Obj* value) {
  ObjHolder holder(value);
  array.Insert(index, value);
  return holder.release();
}

Obj* PushNew(Obj& array, Obj* value) {
  ObjHolder holder(value);
  array.PushBack(value);
  return holder.release();
}

// The numbers come when the array is in its place.
Obj* Fill(Obj* array, std::initializer_list<double> numbers) {
  for (double number : numbers) array->PushBackNumber(number);
  return array;
}

Obj* NullFor(const Obj& container) {
  Document* doc = container.GetDoc();
  return doc ? doc->SharedNull() : new Null;
}

}  // namespace

Obj* Obj::PutName(Key key, Key value) { return PutNew(*this, key, new Name(value)); }
Obj* Obj::PutArray(Key key) { return PutNew(*this, key, new Array); }
Obj* Obj::PutBool(Key key, bool value) { return PutNew(*this, key, new Bool(value)); }
Obj* Obj::PutDict(Key key) { return PutNew(*this, key, new Dict); }
Obj* Obj::PutNumber(Key key, double value) { return PutNew(*this, key, new Number(value)); }
Obj* Obj::PutString(Key key, StringRef bytes) { return PutNew(*this, key, new Str(bytes)); }
Obj* Obj::PutText(Key key, const UString& text) { return PutNew(*this, key, new Str(text)); }

void Obj::PutNull(Key key) { Put(key, ObjHolder(NullFor(*this))); }

Obj* Obj::PutCopy(Key key, const Obj& value) {
  ObjHolder copy(value.Clone());
  Put(key, copy.get());
  return copy.release();
}

Obj* Obj::PutRect(Key key, double x1, double y1, double x2, double y2) {
  return Fill(PutNew(*this, key, new Array(4)), {x1, y1, x2, y2});
}

Obj* Obj::PutMatrix(Key key, const Matrix2D& m) {
  return Fill(PutNew(*this, key, new Array(6)), {m.m_a, m.m_b, m.m_c, m.m_d, m.m_h, m.m_v});
}

Obj* Obj::InsertName(size_t index, Key value) { return InsertNew(*this, index, new Name(value)); }
Obj* Obj::InsertArray(size_t index) { return InsertNew(*this, index, new Array); }
Obj* Obj::InsertBool(size_t index, bool value) { return InsertNew(*this, index, new Bool(value)); }
Obj* Obj::InsertDict(size_t index) { return InsertNew(*this, index, new Dict); }
Obj* Obj::InsertNumber(size_t index, double value) { return InsertNew(*this, index, new Number(value)); }
Obj* Obj::InsertString(size_t index, StringRef bytes) { return InsertNew(*this, index, new Str(bytes)); }
Obj* Obj::InsertText(size_t index, const UString& text) { return InsertNew(*this, index, new Str(text)); }

Obj* Obj::InsertNull(size_t index) {
  ObjHolder null(NullFor(*this));
  Insert(index, null.get());
  return null.release();
}

Obj* Obj::InsertCopy(size_t index, const Obj& value) {
  ObjHolder copy(value.Clone());
  Insert(index, copy.get());
  return copy.release();
}

Obj* Obj::InsertRect(size_t index, double x1, double y1, double x2, double y2) {
  return Fill(InsertNew(*this, index, new Array(4)), {x1, y1, x2, y2});
}

Obj* Obj::InsertMatrix(size_t index, const Matrix2D& m) {
  return Fill(InsertNew(*this, index, new Array(6)), {m.m_a, m.m_b, m.m_c, m.m_d, m.m_h, m.m_v});
}

Obj* Obj::PushBackName(Key value) { return PushNew(*this, new Name(value)); }
Obj* Obj::PushBackArray() { return PushNew(*this, new Array); }
Obj* Obj::PushBackBool(bool value) { return PushNew(*this, new Bool(value)); }
Obj* Obj::PushBackDict() { return PushNew(*this, new Dict); }
Obj* Obj::PushBackNumber(double value) { return PushNew(*this, new Number(value)); }
Obj* Obj::PushBackString(StringRef bytes) { return PushNew(*this, new Str(bytes)); }
Obj* Obj::PushBackText(const UString& text) { return PushNew(*this, new Str(text)); }

Obj* Obj::PushBackNull() { return PushBack(ObjHolder(NullFor(*this))); }

Obj* Obj::PushBackCopy(const Obj& value) { return PushBack(ObjHolder(value.Clone())); }

Obj* Obj::PushBackRect(double x1, double y1, double x2, double y2) {
  return Fill(PushNew(*this, new Array(4)), {x1, y1, x2, y2});
}

Obj* Obj::PushBackMatrix(const Matrix2D& m) {
  return Fill(PushNew(*this, new Array(6)), {m.m_a, m.m_b, m.m_c, m.m_d, m.m_h, m.m_v});
}

}  // namespace qox::SDF
