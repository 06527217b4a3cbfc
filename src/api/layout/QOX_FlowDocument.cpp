#include "lumosa/QOX_FlowDocument.h"

#include "api/frame/PolyIterator.h"
#include "api/layout/Elements.h"
#include "base/values/JSONOptionsBase.h"
#include "convert/flow/FlowConversion.h"
#include "lumosa/QOX_ContentElement.h"

using namespace qox;
using namespace qox::api;
using namespace qox::Layout;

namespace {

// A conversion may outlive the handle.
using SharedDocument = std::shared_ptr<FlowDocument>;
FlowDocument& Get(QOX_FlowDocument handle) { return *Unwrap<SharedDocument>(handle); }

class PolyContentNodeIterator final : public PolyIterator {
public:
  explicit PolyContentNodeIterator(Element* first) : m_current(ToHandle(first)) {}

  void Next() override { m_current = ToHandle(ToElement(m_current)->Next()); }
  bool HasNext() const override { return m_current; }
  void* Current() override { return &m_current; }
  void Assign(const PolyIterator& source) override {
    *this = SameKind<PolyContentNodeIterator>(source, "qox::PolyContentNodeIterator::Assign");
  }
  std::unique_ptr<PolyIterator> Clone() const override { return std::make_unique<PolyContentNodeIterator>(*this); }

private:
  QOX_ContentElement m_current;
};

}  // namespace

QOX_Exception QOX_FlowDocumentCreate(QOX_FlowDocument* result) {
  return Guard(
      [&] { *result = reinterpret_cast<QOX_FlowDocument>(new SharedDocument(std::make_shared<FlowDocument>())); });
}
QOX_Exception QOX_FlowDocumentDestroy(QOX_FlowDocument doc) {
  return Guard([&] { delete reinterpret_cast<SharedDocument*>(doc); });
}

QOX_Exception QOX_FlowDocumentSetDefaultPageSize(QOX_FlowDocument doc, double width, double height) {
  return Guard([&] {
    PageFormat& page = Get(doc).GetBody().page;
    page.width = ToUnits({width});
    page.height = ToUnits({height});
  });
}
QOX_Exception QOX_FlowDocumentSetDefaultMargins(QOX_FlowDocument doc, double left, double top, double right,
                                                double bottom) {
  return Guard([&] {
    Get(doc).GetBody().page.margins = {{ToUnits({left}), ToUnits({top}), ToUnits({right}), ToUnits({bottom})}};
  });
}

QOX_Exception QOX_FlowDocumentAddParagraph(QOX_FlowDocument doc, QOX_Paragraph* result) {
  return Guard([&] { *result = ToHandle(&Get(doc).GetBody().Add<Paragraph>(Get(doc).style)); });
}
QOX_Exception QOX_FlowDocumentAddParagraphWithText(QOX_FlowDocument doc, QOX_UString text, QOX_Paragraph* result) {
  return Guard([&] {
    std::string utf8 = ToDocumentText(text);
    Paragraph& paragraph = Get(doc).GetBody().Add<Paragraph>(Get(doc).style);
    paragraph.Add<TextRun>(std::move(utf8), paragraph.style);
    *result = ToHandle(&paragraph);
  });
}
QOX_Exception QOX_FlowDocumentGetBody(QOX_FlowDocument doc, QOX_ContentNode* result) {
  return Guard([&] { *result = ToHandle(&Get(doc).GetBody()); });
}

QOX_Exception QOX_FlowDocumentPaginateToPDF(QOX_FlowDocument doc, QOX_PDFDoc* result) {
  return Guard([&] {
    JSONOptionsBase options;
    const SharedDocument source = Unwrap<SharedDocument>(doc);
    const auto conversion = MakeRef<PDF::FlowConversion>(PDF::PDFDoc(), options, [=] { return source; });
    conversion->Convert();
    *result = NewHandle(conversion->GetDoc().GetHandle());
  });
}

// Elements

QOX_Exception QOX_ContentElementAsContentNode(QOX_ContentElement element, QOX_ContentNode* result) {
  return Guard([&] { *result = ToHandle(AsNode(ToElement(element))); });
}
QOX_Exception QOX_ContentElementAsParagraph(QOX_ContentElement element, QOX_Paragraph* result) {
  return Guard([&] { *result = ToHandle(As<Paragraph>(ToElement(element))); });
}
QOX_Exception QOX_ContentElementAsTextRun(QOX_ContentElement element, QOX_TextRun* result) {
  return Guard([&] { *result = ToHandle(As<TextRun>(ToElement(element))); });
}
QOX_Exception QOX_ContentElementGetTextStyledElement(QOX_ContentElement element, QOX_TextStyledElement* result) {
  return Guard([&] { *result = element; });
}
QOX_Exception QOX_ContentNodeGetContentNodeIterator(QOX_ContentNode node, QOX_Iterator* result) {
  return Guard([&] {
    const ContentNode* content_node = AsNode(ToElement(node));
    QOX_REQUIRE(content_node, "self is not a content node");
    *result = NewHandle(std::make_unique<PolyContentNodeIterator>(content_node->First()));
  });
}
