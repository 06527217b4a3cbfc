#include "lumosa/QOX_FDFDoc.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "api/frame/OptionRecord.h"
#include "api/frame/PolyIterator.h"
#include "forms/fdf/doc/FDFDoc.h"
#include "forms/fdf/xfdf/XFDF.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/save/Draft.h"

using namespace qox;
using namespace qox::api;
using FDF::FDFDoc;
using FDF::FDFField;
using FDF::FDFFieldIterator;

namespace qox {

class PolyFDFFieldIterator final : public PolyIterator {
public:
  explicit PolyFDFFieldIterator(FDFFieldIterator at) noexcept : m_at(std::move(at)) {}

  void Next() override { m_at.Next(); }
  bool HasNext() const override { return !m_at.AtEnd(); }
  void* Current() override {
    PolyIterator::RequireItem();
    m_field = {Lend(m_at.Current().field), Lend(m_at.Current().fields)};
    return &m_field;
  }
  void Assign(const PolyIterator& source) override {
    m_at = SameKind<PolyFDFFieldIterator>(source, "qox::PolyFDFFieldIterator::Assign").m_at;
  }
  void RequireItem() const override {}  // Next raises an error of its own
  std::unique_ptr<PolyIterator> Clone() const override { return std::make_unique<PolyFDFFieldIterator>(m_at); }

private:
  FDFFieldIterator m_at;
  QOX_FDFField m_field{};  // what the caller sees
};

}  // namespace qox

namespace {

FDFDoc Doc(QOX_FDFDoc doc) { return FDFDoc(RefPtr<SDF::Document>(&Unwrap<SDF::Document>(doc))); }

QOX_FDFField ToRecord(const FDFField& field) { return {Lend(field.field), Lend(field.fields)}; }
FDFField ToField(const QOX_FDFField* field) {
  QOX_REQUIRE(field && field->field, "The field is not valid");
  return {ObjectOf(field->field), ObjectOf(field->fields)};
}

std::string ToXFDF(QOX_FDFDoc doc, const QOX_OptionBase* options) {
  Filters::MemoryFilter text(1024, false);
  Filters::FilterWriter out(text);
  FDF::WriteXFDF(Doc(doc), out, FDF::XFDFExportOptions(*ReadOptions(options)));
  return {reinterpret_cast<const char*>(text.GetBuffer()), text.Count()};
}

}  // namespace

QOX_Exception QOX_FDFDocCreate(QOX_FDFDoc* result) {
  return Guard([&] { *result = NewHandle(RefPtr<SDF::Document>(FDFDoc().GetHandle())); });
}
QOX_Exception QOX_FDFDocCreateFromSDFDoc(QOX_SDFDoc doc, QOX_FDFDoc* result) {
  return QOX_SDFDocCreateShallowCopy(doc, result);
}
QOX_Exception QOX_FDFDocCreateFromFilePath(const char* path, QOX_FDFDoc* result) {
  return QOX_SDFDocCreateFromFileString(path, result);
}
QOX_Exception QOX_FDFDocCreateFromUFilePath(QOX_UString path, QOX_FDFDoc* result) {
  return QOX_SDFDocCreateFromFileUString(path, result);
}
QOX_Exception QOX_FDFDocCreateFromStream(QOX_Filter file, QOX_FDFDoc* result) {
  return QOX_SDFDocCreateFromFilter(file, result);
}
QOX_Exception QOX_FDFDocCreateFromMemoryBuffer(const uint8_t* data, uint64_t size, QOX_FDFDoc* result) {
  return QOX_SDFDocCreateFromMemoryBuffer(data, size, result);
}
QOX_Exception QOX_FDFDocDestroy(QOX_FDFDoc doc) { return QOX_SDFDocDestroy(doc); }
QOX_Exception QOX_FDFDocIsModified(QOX_FDFDoc doc, bool* result) { return QOX_SDFDocIsModified(doc, result); }
QOX_Exception QOX_FDFDocGetTrailer(QOX_FDFDoc doc, QOX_Obj* result) { return QOX_SDFDocGetTrailer(doc, result); }

QOX_Exception QOX_FDFDocSave(QOX_FDFDoc doc, QOX_UString path) {
  return Guard([&] { Doc(doc).Save(Text(path)); });
}
QOX_Exception QOX_FDFDocSaveMemoryBuffer(QOX_FDFDoc doc, const uint8_t** data, uint64_t* size) {
  return Guard([&] {
    const auto saved = Doc(doc).SaveToBuffer();
    *data = saved.data();
    *size = saved.size();
  });
}
QOX_Exception QOX_FDFDocGetRoot(QOX_FDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Doc(doc).GetDocument().GetRoot()); });
}
QOX_Exception QOX_FDFDocGetFDF(QOX_FDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(&Doc(doc).GetFDF()); });
}
QOX_Exception QOX_FDFDocGetSDFDoc(QOX_FDFDoc doc, QOX_SDFDoc* result) {
  return Guard([&] { *result = doc; });
}
QOX_Exception QOX_FDFDocGetPDFFileName(QOX_FDFDoc doc, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Doc(doc).GetPDFFileName()); });
}
QOX_Exception QOX_FDFDocSetPDFFileName(QOX_FDFDoc doc, QOX_UString name) {
  return Guard([&] { Doc(doc).SetPDFFileName(Text(name)); });
}
QOX_Exception QOX_FDFDocGetID(QOX_FDFDoc doc, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Doc(doc).GetFDF().FindObj(SDF::N::ID)); });
}
QOX_Exception QOX_FDFDocSetID(QOX_FDFDoc doc, QOX_Obj id) {
  return Guard([&] { Doc(doc).GetFDF().PutCopy(SDF::N::ID, Unwrap<SDF::Obj>(id)); });
}

QOX_Exception QOX_FDFDocGetFieldIteratorBegin(QOX_FDFDoc doc, QOX_Iterator* result) {
  return Guard(
      [&] { *result = NewHandle(std::make_unique<PolyFDFFieldIterator>(FDFFieldIterator(Doc(doc).FindFields()))); });
}
QOX_Exception QOX_FDFDocGetFieldIterator(QOX_FDFDoc doc, QOX_UString name, QOX_Iterator* result) {
  return Guard([&] { *result = NewHandle(std::make_unique<PolyFDFFieldIterator>(Doc(doc).FindField(Text(name)))); });
}
QOX_Exception QOX_FDFDocGetField(QOX_FDFDoc doc, QOX_UString name, QOX_FDFField* result) {
  return Guard([&] { *result = ToRecord(Doc(doc).FindField(Text(name)).Current()); });
}
QOX_Exception QOX_FDFDocFieldCreate(QOX_FDFDoc doc, QOX_UString name, uint32_t, QOX_Obj value, QOX_FDFField* result) {
  return Guard([&] {
    const FDFField field = Doc(doc).CreateField(Text(name));
    if (value) field.field->PutCopy(SDF::N::V, *ObjectOf(value));
    *result = ToRecord(field);
  });
}
QOX_Exception QOX_FDFDocFieldCreateFromString(QOX_FDFDoc doc, QOX_UString name, uint32_t type, QOX_UString value,
                                              QOX_FDFField* result) {
  return Guard([&] {
    const FDFField field = Doc(doc).CreateField(Text(name));
    field.SetText(static_cast<PDF::Field::Type>(type), Text(value));
    *result = ToRecord(field);
  });
}

QOX_Exception QOX_FDFDocCreateFromXFDF(QOX_UString text_or_file, QOX_FDFDoc* result) {
  return Guard([&] {
    *result = NewHandle(RefPtr<SDF::Document>(FDF::ReadXFDF(FDF::OpenXFDF(Text(text_or_file))).GetHandle()));
  });
}
QOX_Exception QOX_FDFDocSaveAsXFDF(QOX_FDFDoc doc, QOX_UString path) {
  return QOX_FDFDocSaveAsXFDFWithOptions(doc, path, nullptr);
}
QOX_Exception QOX_FDFDocSaveAsXFDFAsString(QOX_FDFDoc doc, QOX_UString* result) {
  return QOX_FDFDocSaveAsXFDFAsStringWithOptions(doc, nullptr, result);
}
QOX_Exception QOX_FDFDocSaveAsXFDFWithOptions(QOX_FDFDoc doc, QOX_UString path, const QOX_OptionBase* options) {
  return Guard([&] { SDF::SaveText(Text(path), ToXFDF(doc, options)); });
}
QOX_Exception QOX_FDFDocSaveAsXFDFAsStringWithOptions(QOX_FDFDoc doc, const QOX_OptionBase* options,
                                                      QOX_UString* result) {
  return Guard([&] { *result = NewHandle(UString(StringRef(ToXFDF(doc, options)))); });
}
QOX_Exception QOX_FDFDocMergeAnnots(QOX_FDFDoc doc, QOX_UString text_or_file, QOX_UString user) {
  return Guard([&] {
    FDFDoc fdf = Doc(doc);
    FDF::ApplyXFDFCommands(fdf, FDF::OpenXFDF(Text(text_or_file)), Text(user));
  });
}

QOX_Exception QOX_FDFFieldCreate(QOX_Obj field, QOX_Obj fields, QOX_FDFField* result) {
  return Guard([&] { *result = {field, fields}; });
}
QOX_Exception QOX_FDFFieldAssign(QOX_FDFField* target, const QOX_FDFField* source) {
  return Guard([&] { Unwrap<QOX_FDFField>(target) = Unwrap<const QOX_FDFField>(source); });
}
QOX_Exception QOX_FDFFieldGetValue(const QOX_FDFField* field, QOX_Obj* result) {
  return Guard([&] { *result = Lend(ToField(field).GetValue()); });
}
QOX_Exception QOX_FDFFieldSetValue(const QOX_FDFField* field, QOX_Obj value) {
  return Guard([&] { ToField(field).field->PutCopy(SDF::N::V, Unwrap<SDF::Obj>(value)); });
}
QOX_Exception QOX_FDFFieldGetName(const QOX_FDFField* field, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(ToField(field).GetName()); });
}
QOX_Exception QOX_FDFFieldGetPartialName(const QOX_FDFField* field, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(ToField(field).GetPartialName()); });
}
QOX_Exception QOX_FDFFieldGetSDFObj(const QOX_FDFField* field, QOX_Obj* result) {
  return Guard([&] { *result = Unwrap<const QOX_FDFField>(field).field; });
}
QOX_Exception QOX_FDFFieldFindAttribute(const QOX_FDFField* field, const char* key, QOX_Obj* result) {
  return Guard([&] { *result = Lend(ToField(field).field->FindObj(key)); });
}
