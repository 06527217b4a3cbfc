/*
 * Creates flow documents, fills their body and turns them into PDF, and narrows element handles to
 * more specific kinds. A document handle owns a shared_ptr, while element handles are bare
 * pointers into the document and have nothing to destroy. Content goes to the body in call order,
 * and QOX_FlowDocumentPaginateToPDF then reads the whole document.
 */
#include "lumosa/QOX_FlowDocument.h"

#include "api/layout/Elements.h"
#include "base/values/JSONOptionsBase.h"
#include "convert/flow/FlowConversion.h"
#include "layout/elements/tables/Table.h"
#include "lumosa/QOX_ContentElement.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using namespace qox::Layout;

QOX_Exception QOX_FlowDocumentCreate(QOX_FlowDocument* result) {
  return Guard(
      [&] { *result = reinterpret_cast<QOX_FlowDocument>(new SharedFlowDocument(std::make_shared<FlowDocument>())); });
}
// Deletes only the handle's shared_ptr. The document itself goes with the last shared_ptr to it,
// so a conversion that still holds one keeps it alive. Deleting a null handle does nothing.
QOX_Exception QOX_FlowDocumentDestroy(QOX_FlowDocument doc) {
  return Guard([&] { delete reinterpret_cast<SharedFlowDocument*>(doc); });
}

// Writes to the page format of the body itself, so it concerns content already added as well as
// what follows. Sizes come in points and are stored in layout units.
QOX_Exception QOX_FlowDocumentSetDefaultPageSize(QOX_FlowDocument doc, double width, double height) {
  return Guard([&] {
    PageFormat& page = GetFlowDocument(doc).GetBody().page;
    page.width = ToUnits({width});
    page.height = ToUnits({height});
  });
}
QOX_Exception QOX_FlowDocumentSetDefaultMargins(QOX_FlowDocument doc, double left, double top, double right,
                                                double bottom) {
  return Guard([&] {
    GetFlowDocument(doc).GetBody().page.margins = {
        {ToUnits({left}), ToUnits({top}), ToUnits({right}), ToUnits({bottom})}};
  });
}

QOX_Exception QOX_FlowDocumentAddParagraph(QOX_FlowDocument doc, QOX_Paragraph* result) {
  return Guard([&] { *result = ToHandle(&AddParagraph(GetFlowDocument(doc).GetBody())); });
}
QOX_Exception QOX_FlowDocumentAddParagraphWithText(QOX_FlowDocument doc, QOX_UString text, QOX_Paragraph* result) {
  return Guard([&] { *result = ToHandle(&AddParagraph(GetFlowDocument(doc).GetBody(), text)); });
}
QOX_Exception QOX_FlowDocumentAddTable(QOX_FlowDocument doc, QOX_Table* result) {
  return Guard([&] { *result = ToHandle(&GetFlowDocument(doc).GetBody().Add<Table>()); });
}
QOX_Exception QOX_FlowDocumentGetBody(QOX_FlowDocument doc, QOX_ContentNode* result) {
  return Guard([&] { *result = ToHandle(&GetFlowDocument(doc).GetBody()); });
}

QOX_Exception QOX_FlowDocumentPaginateToPDF(QOX_FlowDocument doc, QOX_PDFDoc* result) {
  return Guard([&] {
    JSONOptionsBase options;
    // A copy of the shared_ptr, which the lambda below captures by value. The conversion thus
    // shares ownership and does not depend on the caller's handle.
    const SharedFlowDocument source = Unwrap<SharedFlowDocument>(doc);
    const auto conversion =
        MakeRef<PDF::FlowConversion>(PDF::PDFDoc(), options, [=](RunInfo&) { return PDF::FlowPart{source}; });
    // Has to run before GetDoc is asked for the result.
    conversion->Convert();
    *result = NewHandle(conversion->GetDoc().GetHandle());
  });
}

// Elements

QOX_Exception QOX_ContentElementAsContentNode(QOX_ContentElement element, QOX_ContentNode* result) {
  // An element of another kind gives a null handle, not an error, so callers can probe for the
  // kind. The other As functions below do the same.
  return Guard([&] { *result = ToHandle(AsNode(ToElement(element))); });
}
QOX_Exception QOX_ContentElementAsParagraph(QOX_ContentElement element, QOX_Paragraph* result) {
  return Guard([&] { *result = ToHandle(As<Paragraph>(ToElement(element))); });
}
QOX_Exception QOX_ContentElementAsTable(QOX_ContentElement element, QOX_Table* result) {
  return Guard([&] { *result = ToHandle(As<Table>(ToElement(element))); });
}
QOX_Exception QOX_ContentElementAsTableRow(QOX_ContentElement element, QOX_TableRow* result) {
  return Guard([&] { *result = ToHandle(As<TableRow>(ToElement(element))); });
}
QOX_Exception QOX_ContentElementAsTableCell(QOX_ContentElement element, QOX_TableCell* result) {
  return Guard([&] { *result = ToHandle(As<TableCell>(ToElement(element))); });
}
QOX_Exception QOX_ContentElementAsTextRun(QOX_ContentElement element, QOX_TextRun* result) {
  return Guard([&] { *result = ToHandle(As<TextRun>(ToElement(element))); });
}
QOX_Exception QOX_ContentElementGetTextStyledElement(QOX_ContentElement element, QOX_TextStyledElement* result) {
  // Passes the handle on without a check; both handle types name the same element.
  return Guard([&] { *result = element; });
}
QOX_Exception QOX_ContentNodeGetContentNodeIterator(QOX_ContentNode node, QOX_Iterator* result) {
  return Guard([&] {
    const ContentNode* content_node = AsNode(ToElement(node));
    // Here a wrong kind is an error, since there are no children to walk.
    QOX_REQUIRE(content_node, "self is not a content node");
    *result = MakeChildIterator(*content_node);
  });
}
