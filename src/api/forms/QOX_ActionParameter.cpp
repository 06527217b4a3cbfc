#include "lumosa/QOX_ActionParameter.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "forms/actions/ActionRunner.h"

using namespace qox;
using namespace qox::api;
using PDF::ActionParameter;

namespace {

QOX_ActionParameter New(QOX_Action action, ActionParameter::Kind kind, QOX_Obj target) {
  return reinterpret_cast<QOX_ActionParameter>(
      new ActionParameter{PDF::Action(ObjectOf(action)), kind, ObjectOf(target)});
}

}  // namespace

QOX_Exception QOX_ActionParameterCreate(QOX_Action action, QOX_ActionParameter* result) {
  return Guard([&] { *result = New(action, ActionParameter::e_none, nullptr); });
}
QOX_Exception QOX_ActionParameterCreateWithField(QOX_Action action, const QOX_Field* field,
                                                 QOX_ActionParameter* result) {
  return Guard([&] { *result = New(action, ActionParameter::e_field, Unwrap<const QOX_Field>(field).mp_leaf_node); });
}
QOX_Exception QOX_ActionParameterCreateWithAnnot(QOX_Action action, QOX_Annot annot, QOX_ActionParameter* result) {
  return Guard([&] { *result = New(action, ActionParameter::e_annot, annot); });
}
QOX_Exception QOX_ActionParameterCreateWithPage(QOX_Action action, QOX_Page page, QOX_ActionParameter* result) {
  return Guard([&] { *result = New(action, ActionParameter::e_page, page); });
}
QOX_Exception QOX_ActionParameterGetAction(QOX_ActionParameter parameter, QOX_Action* result) {
  return Guard([&] { *result = Lend(Unwrap<ActionParameter>(parameter).action.GetSDFObj()); });
}
QOX_Exception QOX_ActionParameterAssign(QOX_ActionParameter left, QOX_ActionParameter right) {
  return Guard([&] { Unwrap<ActionParameter>(left) = Unwrap<ActionParameter>(right); });
}
QOX_Exception QOX_ActionParameterDestroy(QOX_ActionParameter parameter) {
  return Guard([&] { Take<ActionParameter>(parameter); });
}
