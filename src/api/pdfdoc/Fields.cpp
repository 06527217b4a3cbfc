// The fields of a document's form.
#include "api/frame/PolyIterator.h"
#include "api/pdfdoc/Doc.h"
#include "pdf/field/FieldIterator.h"

using namespace qox;
using namespace qox::api;
using PDF::FieldIterator;

namespace qox {

class PolyFieldIterator final : public PolyIterator {
public:
  explicit PolyFieldIterator(FieldIterator at) noexcept : m_at(std::move(at)) {}

  void Next() override { m_at.Next(); }
  bool HasNext() const override { return !m_at.AtEnd(); }
  void* Current() override {
    m_field = {Lend(m_at.Current().GetSDFObj()), nullptr};
    return &m_field;
  }
  void Assign(const PolyIterator& source) override {
    m_at = SameKind<PolyFieldIterator>(source, "qox::PolyFieldIterator::Assign").m_at;
  }
  std::unique_ptr<PolyIterator> Clone() const override { return std::make_unique<PolyFieldIterator>(m_at); }

private:
  FieldIterator m_at;
  QOX_Field m_field{};  // what the caller sees
};

}  // namespace qox

QOX_Exception QOX_PDFDocGetFieldIteratorBegin(QOX_PDFDoc doc, QOX_Iterator* result) {
  return Guard(
      [&] { *result = NewHandle(std::make_unique<PolyFieldIterator>(FieldIterator(Doc(doc).GetAcroForm()))); });
}
QOX_Exception QOX_PDFDocGetFieldIterator(QOX_PDFDoc doc, QOX_UString name, QOX_Iterator* result) {
  return Guard([&] {
    *result = NewHandle(std::make_unique<PolyFieldIterator>(PDF::FindField(Doc(doc).GetAcroForm(), Text(name))));
  });
}
QOX_Exception QOX_PDFDocGetField(QOX_PDFDoc doc, QOX_UString name, QOX_Field* result) {
  return Guard([&] {
    *result = {Lend(PDF::FindField(Doc(doc).GetAcroForm(), Text(name)).Current().GetSDFObj()), nullptr};
  });
}
