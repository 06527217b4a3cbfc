/*
 * Manages radio button groups and their button widgets for C callers. A group handle is a
 * RadioButtonGroup allocated on the heap by NewGroup, so it has to be given back through
 * QOX_RadioButtonGroupDestroy, whereas button widgets and field dictionaries are lent. A widget
 * reaches its group and its on state through its field.
 */
#include "lumosa/QOX_RadioButtonGroup.h"

#include "api/annots/Widgets.h"
#include "forms/fields/ChangeField.h"
#include "forms/widgets/RadioButtonGroup.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::RadioButtonGroup;

namespace {

RadioButtonGroup& Group(QOX_RadioButtonGroup handle) { return Unwrap<RadioButtonGroup>(handle); }
// Copies the group to the heap so that the handle outlives the temporary it was built from. The
// new object belongs to the caller from here on.
QOX_RadioButtonGroup NewGroup(const RadioButtonGroup& group) {
  return reinterpret_cast<QOX_RadioButtonGroup>(new RadioButtonGroup(group));
}

}  // namespace

QOX_Exception QOX_RadioButtonGroupCreateFromField(const QOX_Field* field, QOX_RadioButtonGroup* result) {
  return Guard([&] { *result = NewGroup(RadioButtonGroup(FieldOf(field))); });
}
QOX_Exception QOX_RadioButtonGroupCreate(QOX_PDFDoc doc, QOX_UString field_name, QOX_RadioButtonGroup* result) {
  return Guard([&] { *result = NewGroup(RadioButtonGroup::Create(Unwrap<SDF::Document>(doc), Text(field_name))); });
}
QOX_Exception QOX_RadioButtonGroupCopy(QOX_RadioButtonGroup group, QOX_RadioButtonGroup* result) {
  return Guard([&] { *result = NewGroup(Group(group)); });
}
// Overwrites the object behind the left handle and allocates nothing. Both handles stay separate,
// and each still needs its own destroy call.
QOX_Exception QOX_RadioButtonGroupAssign(QOX_RadioButtonGroup left, QOX_RadioButtonGroup right) {
  return Guard([&] { Group(left) = Group(right); });
}
// Counterpart of NewGroup: call it once for each handle from create, copy or GetGroup, and do not
// use the handle afterwards.
QOX_Exception QOX_RadioButtonGroupDestroy(QOX_RadioButtonGroup group) {
  return Guard([&] { Take<RadioButtonGroup>(group); });
}
QOX_Exception QOX_RadioButtonGroupAdd(QOX_RadioButtonGroup group, const QOX_Rect* position, const char* on_state,
                                      QOX_RadioButtonWidget* result) {
  return Guard([&] { *result = Lend(Group(group).Add(Value(position), StringRef(on_state))); });
}
QOX_Exception QOX_RadioButtonGroupGetNumButtons(QOX_RadioButtonGroup group, int32_t* result) {
  return Guard([&] { *result = static_cast<int32_t>(Group(group).GetNumButtons()); });
}
QOX_Exception QOX_RadioButtonGroupGetButton(QOX_RadioButtonGroup group, uint32_t index, QOX_RadioButtonWidget* result) {
  return Guard([&] { *result = Lend(Group(group).GetButton(index)); });
}
// A QOX_Field is filled from the lent field dictionary, with its second member left null.
QOX_Exception QOX_RadioButtonGroupGetField(QOX_RadioButtonGroup group, QOX_Field* result) {
  return Guard([&] { *result = {Lend(Group(group).GetField().GetSDFObj()), nullptr}; });
}
QOX_Exception QOX_RadioButtonGroupAddGroupButtonsToPage(QOX_RadioButtonGroup group, QOX_Page page) {
  // A page handle stands for the page's SDF object, so a PDF::Page is built around that object for
  // the duration of the call.
  return Guard([&] { Group(group).AddGroupButtonsToPage(PDF::Page(&Unwrap<SDF::Obj>(page))); });
}

QOX_Exception QOX_RadioButtonWidgetCreateFromObj(QOX_Obj dictionary, QOX_RadioButtonWidget* result) {
  return QOX_AnnotCreateFromObj(dictionary, result);
}
QOX_Exception QOX_RadioButtonWidgetCreateFromAnnot(QOX_Annot annot, QOX_RadioButtonWidget* result) {
  return QOX_AnnotCreateFromObj(annot, result);
}
QOX_Exception QOX_RadioButtonWidgetIsEnabled(QOX_RadioButtonWidget widget, bool* result) {
  return Guard([&] { *result = PDF::GetFieldValueAsBool(As<PDF::Widget>(widget).GetField()); });
}
// Switches on by changing the field behind the widget, the same field that
// QOX_RadioButtonWidgetIsEnabled reads.
QOX_Exception QOX_RadioButtonWidgetEnableButton(QOX_RadioButtonWidget widget) {
  return Guard([&] { PDF::ChangeField(As<PDF::Widget>(widget).GetField(), true); });
}
// Builds a new group from the widget's field on each call, so two calls give two handles and both
// must be destroyed.
QOX_Exception QOX_RadioButtonWidgetGetGroup(QOX_RadioButtonWidget widget, QOX_RadioButtonGroup* result) {
  return Guard([&] { *result = NewGroup(RadioButtonGroup(As<PDF::Widget>(widget).GetField())); });
}
