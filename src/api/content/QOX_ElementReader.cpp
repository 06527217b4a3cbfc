#include "lumosa/QOX_ElementReader.h"

#include <bit>
#include <vector>

#include "api/content/Content.h"
#include "api/frame/Frame.h"
#include "api/frame/PolyIterator.h"
#include "pdf/content/ElementReader.h"

namespace qox {
namespace {

// The attributes that a graphics state has changed
class PolyGSChangesIterator final : public PolyIterator {
public:
  explicit PolyGSChangesIterator(const PDF::ChangeList& changes) : m_changes(changes.begin(), changes.end()) {}

  void Next() override { ++m_at; }
  bool HasNext() const override { return m_at < m_changes.size(); }
  void* Current() override { return &m_changes[m_at]; }
  void Assign(const PolyIterator& source) override {
    *this = SameKind<PolyGSChangesIterator>(source, "qox::PolyGSChangesIterator::Assign");
  }
  std::unique_ptr<PolyIterator> Clone() const override { return std::make_unique<PolyGSChangesIterator>(*this); }

private:
  std::vector<int32_t> m_changes;
  size_t m_at = 0;
};

}  // namespace
}  // namespace qox

using namespace qox;
using namespace qox::api;
using PDF::ElementReader;

namespace {

ElementReader& Reader(QOX_ElementReader handle) { return Unwrap<ElementReader>(handle); }
PDF::OCG::Context* Layers(QOX_OCGContext handle) { return reinterpret_cast<PDF::OCG::Context*>(handle); }

QOX_Exception FindResource(QOX_ElementReader reader, SDF::N category, const char* name, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Reader(reader).FindResource(category, &Unwrap<const char>(name))); });
}

}  // namespace

QOX_Exception QOX_ElementReaderCreate(QOX_ElementReader* result) {
  return Guard([&] { *result = reinterpret_cast<QOX_ElementReader>(new ElementReader); });
}
QOX_Exception QOX_ElementReaderDestroy(QOX_ElementReader reader) {
  return Guard([&] { Take<ElementReader>(reader); });
}

QOX_Exception QOX_ElementReaderBeginOnPage(QOX_ElementReader reader, QOX_Page page, QOX_OCGContext context) {
  return Guard([&] { Reader(reader).Begin(PDF::Page(ObjectOf(page)), Layers(context)); });
}
QOX_Exception QOX_ElementReaderBegin(QOX_ElementReader reader, QOX_Obj stream, QOX_Obj resources,
                                     QOX_OCGContext context) {
  return Guard([&] { Reader(reader).Begin(Unwrap<SDF::Obj>(stream), ObjectOf(resources), Layers(context), true); });
}
QOX_Exception QOX_ElementReaderAppendResource(QOX_ElementReader reader, QOX_Obj resources) {
  return Guard([&] {
    if (resources) Reader(reader).AppendResources(*ObjectOf(resources));
  });
}

QOX_Exception QOX_ElementReaderNext(QOX_ElementReader reader, QOX_Element* result) {
  return Guard([&] { *result = Lend(Reader(reader).Next()); });
}
QOX_Exception QOX_ElementReaderCurrent(QOX_ElementReader reader, QOX_Element* result) {
  return Guard([&] { *result = Lend(Reader(reader).Current()); });
}
QOX_Exception QOX_ElementReaderEnd(QOX_ElementReader reader, bool* result) {
  return Guard([&] { *result = Reader(reader).End(); });
}

QOX_Exception QOX_ElementReaderFormBegin(QOX_ElementReader reader) {
  return Guard([&] { Reader(reader).FormBegin(); });
}
QOX_Exception QOX_ElementReaderPatternBegin(QOX_ElementReader reader, bool fill_pattern, bool reset_ctm) {
  return Guard([&] {
    const PDF::Element* const element = Reader(reader).Current();
    QOX_REQUIRE(element, "There is no element whose pattern could be read");
    Reader(reader).PatternBegin(element->GetGState(), fill_pattern, reset_ctm);
  });
}
QOX_Exception QOX_ElementReaderType3FontBegin(QOX_ElementReader reader, const QOX_CharData* character,
                                              QOX_Obj resources) {
  return Guard([&] {
    const auto data = std::bit_cast<PDF::CharData>(Unwrap<const QOX_CharData>(character));
    Reader(reader).Type3FontBegin(data, ObjectOf(resources));
  });
}

QOX_Exception QOX_ElementReaderGetChangesIterator(QOX_ElementReader reader, QOX_Iterator* result) {
  return Guard([&] { *result = NewHandle(std::make_unique<PolyGSChangesIterator>(Reader(reader).GetChanges())); });
}
QOX_Exception QOX_ElementReaderIsChanged(QOX_ElementReader reader, int32_t attribute, bool* result) {
  return Guard([&] {
    QOX_REQUIRE(attribute >= 0 && attribute < PDF::GState::e_end, "There is no such attribute");
    *result = Reader(reader).IsChanged(static_cast<PDF::GState::Attribute>(attribute));
  });
}
QOX_Exception QOX_ElementReaderClearChangeList(QOX_ElementReader reader) {
  return Guard([&] { Reader(reader).ClearChangeList(); });
}

QOX_Exception QOX_ElementReaderGetFont(QOX_ElementReader reader, const char* name, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Reader(reader).FindFont(&Unwrap<const char>(name))); });
}
QOX_Exception QOX_ElementReaderGetXObject(QOX_ElementReader reader, const char* name, QOX_Obj* result) {
  return FindResource(reader, SDF::N::XObject, name, result);
}
QOX_Exception QOX_ElementReaderGetShading(QOX_ElementReader reader, const char* name, QOX_Obj* result) {
  return FindResource(reader, SDF::N::Shading, name, result);
}
QOX_Exception QOX_ElementReaderGetColorSpace(QOX_ElementReader reader, const char* name, QOX_Obj* result) {
  return FindResource(reader, SDF::N::ColorSpace, name, result);
}
QOX_Exception QOX_ElementReaderGetPattern(QOX_ElementReader reader, const char* name, QOX_Obj* result) {
  return FindResource(reader, SDF::N::Pattern, name, result);
}
QOX_Exception QOX_ElementReaderGetExtGState(QOX_ElementReader reader, const char* name, QOX_Obj* result) {
  return FindResource(reader, SDF::N::ExtGState, name, result);
}
