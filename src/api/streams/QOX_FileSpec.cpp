/*
 * Gives C callers access to PDF file specifications, where the handle is the SDF object itself and
 * not a wrapper around it. Creating, copying and converting therefore pass on the same object,
 * which the document owns, and no Destroy function is needed. File data and paths, by contrast,
 * come back as new handles.
 */
#include "lumosa/QOX_FileSpec.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "io/streams/Filter.h"
#include "pdf/doc/FileSpec.h"
#include "sdf/security/DocSecurity.h"

using namespace qox;
using namespace qox::api;
using PDF::FileSpec;
using SDF::Document;

QOX_Exception QOX_FileSpecCreate(QOX_PDFDoc doc, QOX_UString path, bool embed, QOX_FileSpec* result) {
  return Guard([&] { *result = Lend(FileSpec::Create(Unwrap<Document>(doc), Text(path), embed)); });
}
QOX_Exception QOX_FileSpecCreateURL(QOX_PDFDoc doc, const char* url, QOX_FileSpec* result) {
  return Guard([&] { *result = Lend(FileSpec::CreateURL(Unwrap<Document>(doc), url)); });
}
QOX_Exception QOX_FileSpecCreateFromObj(QOX_Obj obj, QOX_FileSpec* result) {
  // No object is made and nothing is checked; the handle is merely taken as a file specification.
  return Guard([&] { *result = obj; });
}
QOX_Exception QOX_FileSpecCopy(QOX_FileSpec file_spec, QOX_FileSpec* result) {
  return Guard([&] { *result = file_spec; });
}
QOX_Exception QOX_FileSpecGetSDFObj(QOX_FileSpec file_spec, QOX_Obj* result) {
  return Guard([&] { *result = file_spec; });
}
QOX_Exception QOX_FileSpecCompare(QOX_FileSpec first, QOX_FileSpec second, bool* result) {
  // Compares identity and not content: two specifications with the same path are unequal if they
  // are separate objects.
  return Guard([&] { *result = first == second; });
}
QOX_Exception QOX_FileSpecIsValid(QOX_FileSpec file_spec, bool* result) {
  // The null test comes first so that ObjectOf is not used on a null handle. An object that has
  // been freed in the document counts as invalid too.
  return Guard([&] { *result = file_spec && !ObjectOf(file_spec)->IsFree(); });
}
QOX_Exception QOX_FileSpecExport(QOX_FileSpec file_spec, QOX_UString path, bool* result) {
  return Guard([&] { *result = FileSpec::Export(ObjectOf(file_spec), Text(path)); });
}
QOX_Exception QOX_FileSpecGetFileData(QOX_FileSpec file_spec, QOX_Filter* result) {
  return Guard([&] { *result = NewHandle(PDF::FileSpec::GetFileData(ObjectOf(file_spec), false, true)); });
}
QOX_Exception QOX_FileSpecGetFilePath(QOX_FileSpec file_spec, QOX_UString* result) {
  return Guard([&] {
    // Runs before the path is read, so a failure here leaves *result unset.
    SDF::RequireTexts(ObjectOf(file_spec));
    *result = NewHandle(PDF::FileSpec::GetFilePath(ObjectOf(file_spec)));
  });
}
QOX_Exception QOX_FileSpecSetDesc(QOX_FileSpec file_spec, QOX_UString description) {
  return Guard([&] {
    // A null handle is passed over without an error, and no description is stored.
    if (file_spec) ObjectOf(file_spec)->PutText("Desc", Text(description));
  });
}
