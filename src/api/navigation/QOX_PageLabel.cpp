#include "lumosa/QOX_PageLabel.h"

#include "api/frame/SameValues.h"
#include "api/navigation/Navigation.h"
#include "api/navigation/PageLabels.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"
#include "sdf/security/DocSecurity.h"

using namespace qox;
using namespace qox::api;
using PDF::PageLabel;

static_assert(SameValues({QOX_PageLabelNone}, {PDF::PageLabel::e_none}));

QOX_Exception QOX_PageLabelCreate(QOX_SDFDoc doc, QOX_PageLabelStyle style, QOX_UString prefix, int32_t start_at,
                                  QOX_PageLabel* result) {
  return Guard([&] { *result = Lend(PageLabel(Unwrap<SDF::Document>(doc), style, Text(prefix), start_at)); });
}
QOX_Exception QOX_PageLabelCreateFromObj(QOX_Obj label, int32_t first_page, int32_t last_page, QOX_PageLabel* result) {
  return Guard([&] { *result = {label, first_page, last_page}; });
}
QOX_Exception QOX_PageLabelAssign(QOX_PageLabel* left, const QOX_PageLabel* right) {
  return Guard([&] { Unwrap<QOX_PageLabel>(left) = Unwrap<const QOX_PageLabel>(right); });
}
QOX_Exception QOX_PageLabelCompare(const QOX_PageLabel* label, const QOX_PageLabel* other, bool* result) {
  return Guard([&] { *result = Label(label) == Label(other); });
}
QOX_Exception QOX_PageLabelIsValid(const QOX_PageLabel* label, bool* result) {
  return Guard([&] { *result = Label(label).IsValid(); });
}

QOX_Exception QOX_PageLabelGetLabelTitle(const QOX_PageLabel* label, int32_t page_number, QOX_UString* result) {
  return Guard([&] {
    SDF::RequireTexts(Label(label).GetSDFObj());
    *result = NewHandle(Label(label).GetLabelTitle(page_number));
  });
}
QOX_Exception QOX_PageLabelSetStyle(QOX_PageLabel* label, QOX_PageLabelStyle style) {
  return Guard([&] { Label(label).SetStyle(style); });
}
QOX_Exception QOX_PageLabelGetStyle(const QOX_PageLabel* label, QOX_PageLabelStyle* result) {
  return Guard([&] { *result = static_cast<QOX_PageLabelStyle>(Label(label).GetStyle()); });
}
QOX_Exception QOX_PageLabelGetPrefix(const QOX_PageLabel* label, QOX_UString* result) {
  return Guard([&] {
    SDF::RequireTexts(Label(label).GetSDFObj());
    *result = NewHandle(Label(label).GetPrefix());
  });
}
QOX_Exception QOX_PageLabelSetPrefix(QOX_PageLabel* label, QOX_UString prefix) {
  return Guard([&] { Label(label).SetPrefix(Text(prefix)); });
}
QOX_Exception QOX_PageLabelGetStart(const QOX_PageLabel* label, int32_t* result) {
  return Guard([&] { *result = Label(label).GetStart(); });
}
QOX_Exception QOX_PageLabelSetStart(QOX_PageLabel* label, int32_t start_at) {
  return Guard([&] { Label(label).SetStart(start_at); });
}
QOX_Exception QOX_PageLabelGetFirstPageNum(const QOX_PageLabel* label, int32_t* result) {
  return Guard([&] { *result = Label(label).GetFirstPageNum(); });
}
QOX_Exception QOX_PageLabelGetLastPageNum(const QOX_PageLabel* label, int32_t* result) {
  return Guard([&] {
    const PageLabel range = Label(label);
    *result = range.GetLastPageNum();
    if (*result >= 0 || range.GetFirstPageNum() < 0 || !range.GetSDFObj()) return;
    const PDF::PDFDoc doc{RefPtr<SDF::Document>(range.GetSDFObj()->GetDoc())};
    *result = static_cast<int32_t>(doc.GetPageCount());
  });
}
QOX_Exception QOX_PageLabelGetSDFObj(const QOX_PageLabel* label, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Label(label).GetSDFObj()); });
}
