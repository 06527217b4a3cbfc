/*
 * Lets C callers make SDF objects in a set, which is itself a reference-counted document. Creating
 * or copying a set gives the caller one reference, and destroying it gives that reference back.
 * The calls that make single objects hand the set to the matching document functions, which return
 * the exception, while JSON is parsed here and the outcome added to the document.
 */
#include "lumosa/QOX_ObjSet.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "lumosa/QOX_SDFDoc.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/ObjSet.h"

using namespace qox;
using namespace qox::api;
using SDF::Document;

namespace {

// A set is a document.
Document* ToDoc(QOX_ObjSet set) { return reinterpret_cast<Document*>(set); }
// release() gives up the pointer without dropping its reference, so the handle now owns that
// reference.
QOX_ObjSet ToSet(RefPtr<Document> doc) { return reinterpret_cast<QOX_ObjSet>(doc.release()); }

}  // namespace

QOX_Exception QOX_ObjSetCreate(QOX_ObjSet* result) {
  return Guard([&] { *result = ToSet(MakeRef<SDF::ObjSet>()); });
}
QOX_Exception QOX_ObjSetDestroy(QOX_ObjSet set) { return QOX_SDFDocDestroy(Lend(ToDoc(set))); }
// Copies no objects. Both handles name one document, so what is created through one is there for
// the other.
QOX_Exception QOX_ObjSetCopyCtor(QOX_ObjSet set, QOX_ObjSet* result) {
  return Guard([&] { *result = ToSet(RefPtr(ToDoc(set))); });
}
QOX_Exception QOX_ObjSetAssign(QOX_ObjSet from, QOX_ObjSet* to) {
  return Guard([&] {
    // The new reference is taken before the old one is dropped. If both handles name the same set
    // and hold its only reference, the count goes 1, 2, 1 and never reaches zero.
    RefPtr added(ToDoc(from));
    // Adopt takes over the reference the old handle held without adding one, so reset() drops
    // exactly that.
    RefPtr<Document>::Adopt(ToDoc(std::exchange(*to, ToSet(std::move(added))))).reset();
  });
}

QOX_Exception QOX_ObjSetCreateName(QOX_ObjSet set, const char* name, QOX_Obj* result) {
  return QOX_SDFDocCreateIndirectName(Lend(ToDoc(set)), name, result);
}
QOX_Exception QOX_ObjSetCreateArray(QOX_ObjSet set, QOX_Obj* result) {
  return QOX_SDFDocCreateIndirectArray(Lend(ToDoc(set)), result);
}
QOX_Exception QOX_ObjSetCreateBool(QOX_ObjSet set, bool value, QOX_Obj* result) {
  return QOX_SDFDocCreateIndirectBool(Lend(ToDoc(set)), value, result);
}
QOX_Exception QOX_ObjSetCreateDict(QOX_ObjSet set, QOX_Obj* result) {
  return QOX_SDFDocCreateIndirectDict(Lend(ToDoc(set)), result);
}
QOX_Exception QOX_ObjSetCreateNull(QOX_ObjSet set, QOX_Obj* result) {
  return QOX_SDFDocCreateIndirectNull(Lend(ToDoc(set)), result);
}
QOX_Exception QOX_ObjSetCreateNumber(QOX_ObjSet set, double value, QOX_Obj* result) {
  return QOX_SDFDocCreateIndirectNumber(Lend(ToDoc(set)), value, result);
}
QOX_Exception QOX_ObjSetCreateString(QOX_ObjSet set, QOX_UString text, QOX_Obj* result) {
  return QOX_SDFDocCreateIndirectStringFromUString(Lend(ToDoc(set)), text, result);
}

QOX_Exception QOX_ObjSetCreateFromJson(QOX_ObjSet set, QOX_UString json, QOX_Obj* result) {
  return Guard([&] {
    Document& doc = Unwrap<Document>(set);
    SDF::ObjHolder created = SDF::ObjSet::ParseJson(Text(json));
    // A text that yields no object stops here, before the document is changed.
    QOX_REQUIRE_AS("created != 0", created, "Unable to parse json string");
    *result = Lend(doc.AddObj(created.release()));
  });
}
