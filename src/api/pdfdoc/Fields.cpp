// The fields of a document's form.
#include "api/frame/PolyIterator.h"
#include "api/pdfdoc/Doc.h"
#include "forms/fields/FormRefresh.h"
#include "lumosa/QOX_Field.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldTree.h"
#include "pdf/field/FieldValue.h"
#include "sdf/security/DocSecurity.h"

using namespace qox;
using namespace qox::api;
using PDF::FieldIterator;

namespace qox {

// Walks the fields of a form and shows each as a QOX_Field kept inside the iterator. The pointer
// from Current() therefore stays good only while the iterator lives, and its content changes once
// the iterator has moved and Current() is called again.
class PolyFieldIterator final : public PolyIterator {
public:
  explicit PolyFieldIterator(FieldIterator at) noexcept : m_at(std::move(at)) {}
  ~PolyFieldIterator() override { QOX_FieldDestroy(&m_field); }

  void Next() override { m_at.Next(); }
  bool HasNext() const override { return !m_at.AtEnd(); }
  void* Current() override {
    const QOX_Obj node = Lend(m_at.Current().GetSDFObj());
    // The record is rebuilt only when the position has reached another field. Repeated calls at
    // one field thus keep whatever the record holds, and on a change the old content is released
    // first.
    if (node != m_field.mp_leaf_node) {
      QOX_FieldDestroy(&m_field);
      m_field = {node, nullptr};
    }
    return &m_field;
  }
  // Copies the position alone. Copying m_field as well would leave two iterators destroying the
  // same content. The next Current() brings the record into line.
  void Assign(const PolyIterator& source) override {
    m_at = SameKind<PolyFieldIterator>(source, "qox::PolyFieldIterator::Assign").m_at;
  }
  // The clone starts with an empty record for the same reason.
  std::unique_ptr<PolyIterator> Clone() const override { return std::make_unique<PolyFieldIterator>(m_at); }

private:
  FieldIterator m_at;
  QOX_Field m_field{};  // what the caller sees
};

}  // namespace qox

// The check on the form's texts comes before the search, which has to compare names.
static FieldIterator FindField(QOX_PDFDoc doc, QOX_UString name) {
  SDF::Obj* const form = Doc(doc).GetAcroForm();
  SDF::RequireTexts(form);
  return PDF::FindField(form, Text(name));
}

QOX_Exception QOX_PDFDocGetFieldIteratorBegin(QOX_PDFDoc doc, QOX_Iterator* result) {
  return Guard(
      [&] { *result = NewHandle(std::make_unique<PolyFieldIterator>(FieldIterator(Doc(doc).GetAcroForm()))); });
}
QOX_Exception QOX_PDFDocGetFieldIterator(QOX_PDFDoc doc, QOX_UString name, QOX_Iterator* result) {
  return Guard([&] { *result = NewHandle(std::make_unique<PolyFieldIterator>(FindField(doc, name))); });
}
QOX_Exception QOX_PDFDocGetField(QOX_PDFDoc doc, QOX_UString name, QOX_Field* result) {
  return Guard([&] { *result = {Lend(FindField(doc, name).Current().GetSDFObj()), nullptr}; });
}
// `type` is cast without a check, so it must be a value of PDF::Field::Type.
QOX_Exception QOX_PDFDocFieldCreate(QOX_PDFDoc doc, QOX_UString name, uint32_t type, QOX_Obj value,
                                    QOX_Obj default_value, QOX_Field* result) {
  return Guard([&] {
    const PDF::Field field =
        PDF::acroforms::CreateField(Doc(doc).GetDocument(), Text(name), static_cast<PDF::Field::Type>(type));
    // A null handle means that no value was given, and the new field is left without one. The same
    // holds for the default value.
    if (value) PDF::SetFieldValue(field, ObjectOf(value));
    if (default_value) PDF::SetDefaultValue(field, *ObjectOf(default_value));
    *result = {Lend(field.GetSDFObj()), nullptr};
  });
}
QOX_Exception QOX_PDFDocFieldCreateFromStrings(QOX_PDFDoc doc, QOX_UString name, uint32_t type, QOX_UString value,
                                               QOX_UString default_value, QOX_Field* result) {
  return Guard([&] {
    const PDF::Field field =
        PDF::acroforms::CreateField(Doc(doc).GetDocument(), Text(name), static_cast<PDF::Field::Type>(type));
    // Here an empty string takes the part of the null handle: it sets nothing.
    if (!Text(value).Empty()) PDF::SetFieldValue(field, Text(value));
    // The default value is stored as an object, so the text is wrapped in a string object first.
    if (!Text(default_value).Empty()) PDF::SetDefaultValue(field, SDF::Str(Text(default_value)));
    *result = {Lend(field.GetSDFObj()), nullptr};
  });
}
QOX_Exception QOX_PDFDocRefreshFieldAppearances(QOX_PDFDoc doc) {
  return Guard([&] { PDF::RefreshFieldAppearances(Doc(doc)); });
}
