#include "lumosa/QOX_Page.h"

#include "api/frame/Frame.h"
#include "api/frame/OptionRecord.h"
#include "api/values/Matrix.h"
#include "api/values/RectHandle.h"
#include "forms/pages/Flatten.h"
#include "pdf/doc/Action.h"
#include "pdf/doc/Page.h"
#include "sdf/objects/Obj.h"

using namespace qox;
using namespace qox::api;
using PDF::Page;
using PDF::PageBox;
using PDF::PageRotate;

namespace {

Page Read(QOX_Page handle) { return ObjectOf(handle); }
Page Change(QOX_Page handle) { return &Unwrap<SDF::Obj>(handle); }

}  // namespace

QOX_Exception QOX_PageCreate(QOX_Obj page_dict, QOX_Page* result) { return QOX_PageCopy(page_dict, result); }
QOX_Exception QOX_PageGetSDFObj(QOX_Page page, QOX_Obj* result) { return QOX_PageCopy(page, result); }
QOX_Exception QOX_PageCopy(QOX_Page page, QOX_Page* result) {
  return Guard([&] { *result = page; });
}
QOX_Exception QOX_PageIsValid(QOX_Page page, bool* result) {
  return Guard([&] { *result = Read(page).IsValid(); });
}
QOX_Exception QOX_PageGetIndex(QOX_Page page, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Read(page).GetIndex()); });
}

QOX_Exception QOX_PageGetBox(QOX_Page page, int32_t box, QOX_Rect* result) {
  return Guard([&] { Value(result) = Read(page).GetBox(PageBox(box)); });
}
QOX_Exception QOX_PageSetBox(QOX_Page page, int32_t box, const QOX_Rect* rect) {
  return Guard([&] { Change(page).SetBox(PageBox(box), Value(rect)); });
}
QOX_Exception QOX_PageGetMediaBox(QOX_Page page, QOX_Rect* result) {
  return Guard([&] { Value(result) = Read(page).GetMediaBox(); });
}
QOX_Exception QOX_PageSetMediaBox(QOX_Page page, const QOX_Rect* rect) {
  return QOX_PageSetBox(page, QOX_PageMediaBox, rect);
}
QOX_Exception QOX_PageGetCropBox(QOX_Page page, QOX_Rect* result) {
  return QOX_PageGetBox(page, QOX_PageCropBox, result);
}
QOX_Exception QOX_PageSetCropBox(QOX_Page page, const QOX_Rect* rect) {
  return QOX_PageSetBox(page, QOX_PageCropBox, rect);
}

QOX_Exception QOX_PageGetRotation(QOX_Page page, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Read(page).GetRotation()); });
}
QOX_Exception QOX_PageSetRotation(QOX_Page page, int32_t angle) {
  return Guard([&] { Change(page).SetRotation(PageRotate(angle)); });
}
QOX_Exception QOX_PageAddRotations(int32_t r0, int32_t r1, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(PDF::AddRotations(PageRotate(r0), PageRotate(r1))); });
}
QOX_Exception QOX_PageSubtractRotations(int32_t r0, int32_t r1, int32_t* result) {
  return Guard([&] {
    const int64_t difference = int64_t{r0} - r1;
    *result = static_cast<int32_t>(difference < 0 ? difference + 4 : difference);
  });
}
QOX_Exception QOX_PageRotationToDegree(int32_t r, int32_t* result) {
  return Guard([&] { *result = r > 0 && r < 4 ? r * 90 : 0; });
}
QOX_Exception QOX_PageDegreeToRotation(int32_t degree, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(PDF::RotationFromDegrees(degree)); });
}

QOX_Exception QOX_PageGetPageWidth(QOX_Page page, int32_t box, double* result) {
  return Guard([&] { *result = Read(page).GetPageWidth(PageBox(box)); });
}
QOX_Exception QOX_PageGetPageHeight(QOX_Page page, int32_t box, double* result) {
  return Guard([&] { *result = Read(page).GetPageHeight(PageBox(box)); });
}
QOX_Exception QOX_PageGetDefaultMatrix(QOX_Page page, bool flip_y, int32_t box, int32_t angle, QOX_Matrix2D* result) {
  return Guard([&] { *result = FromMatrix(Read(page).GetDefaultMatrix(flip_y, PageBox(box), PageRotate(angle))); });
}
QOX_Exception QOX_PageGetPageInfo(QOX_Page page, bool flip_y, int32_t box, int32_t angle, double* width, double* height,
                                  QOX_Matrix2D* matrix, int32_t* rotation, uint32_t* link_count,
                                  uint32_t* annot_count) {
  return Guard([&] {
    const PDF::PageInfo info = Read(page).GetInfo(flip_y, PageBox(box), PageRotate(angle));
    *width = info.width;
    *height = info.height;
    Unwrap<QOX_Matrix2D>(matrix) = FromMatrix(info.matrix);
    *rotation = static_cast<int32_t>(info.rotation);
    *link_count = info.link_count;
    *annot_count = info.annot_count;
  });
}

QOX_Exception QOX_PageGetVisibleContentBox(QOX_Page page, QOX_Rect* result) {
  return Guard([&] { Value(result) = Read(page).GetVisibleContentBox(); });
}

QOX_Exception QOX_PageGetAnnots(QOX_Page page, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Read(page).GetAnnots()); });
}
QOX_Exception QOX_PageGetNumAnnots(QOX_Page page, uint32_t* result) {
  return Guard([&] { *result = Read(page).GetNumAnnots(); });
}
QOX_Exception QOX_PageGetAnnot(QOX_Page page, uint32_t index, QOX_Annot* result) {
  return Guard([&] { *result = Lend(Read(page).GetAnnot(index)); });
}
QOX_Exception QOX_PageAnnotInsert(QOX_Page page, int32_t pos, QOX_Annot annot) {
  return Guard([&] { Change(page).AnnotInsert(pos, ObjectOf(annot)); });
}
QOX_Exception QOX_PageAnnotInsertWithTagging(QOX_Page page, int32_t pos, QOX_Annot annot, QOX_Obj parent,
                                             const QOX_OptionBase* options) {
  return Guard([&] {
    const auto settings = ReadOptions(options);
    Change(page).AnnotInsertWithTagging(pos, ObjectOf(annot), ObjectOf(parent), *settings);
  });
}
QOX_Exception QOX_PageAnnotPushBack(QOX_Page page, QOX_Annot annot) { return QOX_PageAnnotInsert(page, -1, annot); }
QOX_Exception QOX_PageAnnotPushFront(QOX_Page page, QOX_Annot annot) { return QOX_PageAnnotInsert(page, 0, annot); }
QOX_Exception QOX_PageAnnotRemove(QOX_Page page, QOX_Annot annot) {
  return Guard([&] { Change(page).AnnotRemove(ObjectOf(annot)); });
}
QOX_Exception QOX_PageAnnotRemoveByIndex(QOX_Page page, uint32_t index) {
  return Guard([&] { Change(page).AnnotRemove(index); });
}

QOX_Exception QOX_PageFlattenField(QOX_Page page, const QOX_Field* field) {
  return Guard([&] { PDF::Flatten(PDF::Field(ObjectOf(Unwrap<const QOX_Field>(field).mp_leaf_node)), Change(page)); });
}

QOX_Exception QOX_PageGetContents(QOX_Page page, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Read(page).GetContents()); });
}
QOX_Exception QOX_PageGetResourceDict(QOX_Page page, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Read(page).GetResourceDict()); });
}
QOX_Exception QOX_PageGetThumb(QOX_Page page, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Read(page).GetThumb()); });
}
QOX_Exception QOX_PageHasTransition(QOX_Page page, bool* result) {
  return Guard([&] { *result = Read(page).HasTransition(); });
}
QOX_Exception QOX_PageGetUserUnitSize(QOX_Page page, double* result) {
  return Guard([&] { *result = Read(page).GetUserUnitSize(); });
}
QOX_Exception QOX_PageSetUserUnitSize(QOX_Page page, double unit) {
  return Guard([&] { Change(page).GetSDFObj()->PutNumber(SDF::N::UserUnit, unit); });
}
QOX_Exception QOX_PageGetTriggerAction(QOX_Page page, int32_t trigger, QOX_Action* result) {
  return Guard([&] { *result = Lend(PDF::GetTriggerAction(ObjectOf(page), trigger)); });
}
QOX_Exception QOX_PageFindInheritedAttribute(QOX_Page page, const char* attrib, QOX_Obj* result) {
  return Guard([&] { *result = Lend(Read(page).FindInheritedAttribute(attrib)); });
}

QOX_Exception QOX_PageScale(QOX_Page page, double scale) {
  return Guard([&] { Change(page).Scale(scale); });
}
