// Documents from their creation to saving. What the low-level functions do as well is in SameAsSDFDoc.cpp.
#include "api/pdfdoc/Doc.h"
#include "convert/records/RecordPlayer.h"
#include "io/streams/FilterRW.h"
#include "pdf/field/Field.h"
#include "sdf/doc/Document.h"
#include "sdf/save/CustomSignature.h"
#include "sdf/write/SaveState.h"

using namespace qox;
using namespace qox::api;
using PDF::PDFDoc;

namespace {

QOX_PDFDoc NewHandle(const PDFDoc& doc) { return api::NewHandle(doc.GetHandle()); }
const char* HeaderFor(uint32_t flags) { return flags & QOX_SDFDocSaveCompatible ? "%PDF-1.4" : "%PDF-1.7"; }

SDF::Obj* SignatureField(QOX_DigitalSignatureField field) {
  const PDF::Field checked(ObjectOf(field.mp_field_dict));
  QOX_REQUIRE(checked.IsValid() && checked.GetType() == PDF::Field::e_signature,
              "Field argument to DigitalSignatureField constructor is not valid or not a Signature field");
  return checked.GetSDFObj();
}

}  // namespace

QOX_Exception QOX_PDFDocCreate(QOX_PDFDoc* result) {
  return Guard([&] { *result = NewHandle(PDFDoc()); });
}
QOX_Exception QOX_PDFDocCreateFromUFilePath(QOX_UString path, QOX_PDFDoc* result) {
  return Guard([&] { *result = NewHandle(PDFDoc::CreateFromMappedFile(Text(path))); });
}
QOX_Exception QOX_PDFDocCreateFromFilePath(const char* path, QOX_PDFDoc* result) {
  return Guard([&] { *result = NewHandle(PDFDoc::CreateFromMappedFile(UString(StringRef(path)))); });
}
QOX_Exception QOX_PDFDocCreateFromFilter(QOX_Filter file, QOX_PDFDoc* result) {
  return Guard([&] { *result = NewHandle(PDFDoc::CreateFromFilter(Take<Filters::Filter>(file))); });
}
QOX_Exception QOX_PDFDocCreateFromBuffer(const uint8_t* data, uint64_t size, QOX_PDFDoc* result) {
  return Guard([&] { *result = NewHandle(PDFDoc::CreateFromBuffer(Values(data, size).data(), size)); });
}
QOX_Exception QOX_PDFDocCreateFromLayoutEls(const uint8_t* data, uint64_t size, QOX_PDFDoc* result) {
  return Guard([&] {
    const uint64_t used = size & UINT32_MAX;  // callers may have more in the upper half
    *result = NewHandle(PDF::CreateFromDrawingRecords({Values(data, used).data(), used}));
  });
}
QOX_Exception QOX_PDFDocCreateFromSDFDoc(QOX_SDFDoc doc, QOX_PDFDoc* result) {
  return Guard([&] { *result = NewHandle(Doc(doc)); });
}
QOX_Exception QOX_PDFDocGetSDFDoc(QOX_PDFDoc doc, QOX_SDFDoc* result) {
  return Guard([&] { *result = doc; });
}

QOX_Exception QOX_PDFDocGetRoot(QOX_PDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Doc(doc).GetRoot()); });
}
QOX_Exception QOX_PDFDocGetPages(QOX_PDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Doc(doc).GetPages()); });
}
QOX_Exception QOX_PDFDocIsTagged(QOX_PDFDoc doc, bool* result) {
  return Guard([&] { *result = Doc(doc).IsTagged(); });
}
QOX_Exception QOX_PDFDocIsXFA(QOX_PDFDoc doc, bool* result) {
  return Guard([&] { *result = doc && Doc(doc).IsXFA(); });
}
QOX_Exception QOX_PDFDocHasSignatures(QOX_PDFDoc doc, bool* result) {
  return Guard([&] {
    const bool has_signatures = Doc(doc).HasSignatures();
    if (result) *result = has_signatures;
  });
}

QOX_Exception QOX_PDFDocSave(QOX_PDFDoc doc, QOX_UString path, uint32_t flags) {
  return QOX_SDFDocSave(doc, path, flags, nullptr, HeaderFor(flags));
}
QOX_Exception QOX_PDFDocSaveMemoryBuffer(QOX_PDFDoc doc, uint32_t flags, const uint8_t** data, uint64_t* size) {
  return QOX_SDFDocSaveMemory(doc, data, size, flags, nullptr, HeaderFor(flags));
}
QOX_Exception QOX_PDFDocGetFinalObjRef(QOX_PDFDoc doc, uint32_t number, uint16_t generation, uint32_t* final_number,
                                       uint16_t* final_generation) {
  return Guard([&] {
    const SDF::ObjId id = SDF::GetFinalId(Doc(doc).GetDocument(), {number, generation});
    *final_number = id.number;
    *final_generation = id.generation;
  });
}
QOX_Exception QOX_PDFDocSaveStream(QOX_PDFDoc doc, QOX_Filter output, uint32_t flags) {
  return QOX_SDFDocSaveStream(doc, output, flags, HeaderFor(flags));
}
QOX_Exception QOX_PDFDocSaveCustomSignature(QOX_PDFDoc doc, const uint8_t* signature, uint64_t size,
                                            QOX_DigitalSignatureField field, QOX_UString path) {
  return Guard([&] {
    SDF::SaveCustomSignatureToPath(Doc(doc).GetDocument(), Values(signature, size), SignatureField(field), Text(path));
  });
}
QOX_Exception QOX_PDFDocSaveCustomSignatureBuffer(QOX_PDFDoc doc, const uint8_t* signature, uint64_t signature_size,
                                                  QOX_DigitalSignatureField field, const uint8_t** data,
                                                  uint64_t* size) {
  return Guard([&] {
    const auto saved = SDF::SaveCustomSignatureToBuffer(Doc(doc).GetDocument(), Values(signature, signature_size),
                                                        SignatureField(field));
    *data = saved.data();
    *size = saved.size();
  });
}
QOX_Exception QOX_PDFDocSaveCustomSignatureStream(QOX_PDFDoc doc, const uint8_t* signature, uint64_t size,
                                                  QOX_DigitalSignatureField field, QOX_Filter output) {
  return Guard([&] {
    auto& sink = Unwrap<Filters::Filter>(output);
    const auto saved =
        SDF::SaveCustomSignatureToBuffer(Doc(doc).GetDocument(), Values(signature, size), SignatureField(field));
    Filters::FilterWriter writer(sink);
    writer.WriteBuffer(saved.data(), saved.size());
    writer.FlushAll();
  });
}
