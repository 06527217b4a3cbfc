#include "lumosa/QOX_Action.h"

#include "api/frame/SameValues.h"
#include "api/navigation/Navigation.h"
#include "forms/actions/ActionRunner.h"
#include "forms/fdf/xfdf/XFDFActions.h"
#include "forms/fields/ChangeField.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::api;
using PDF::Action;

static_assert(SameValues({QOX_ActionUnknown}, {PDF::ActionType::Unknown}));
static_assert(SameValues({QOX_ActionEmbedForm}, {PDF::FormActionFlag::e_embed_form}));

namespace {

SDF::Document& Doc(QOX_SDFDoc handle) { return Unwrap<SDF::Document>(handle); }

}  // namespace

QOX_Exception QOX_ActionCreateGoto(QOX_Destination destination, QOX_Action* result) {
  return Guard(
      [&] { *result = Lend(Action::CreateGoto(*PDF::Destination(ObjectOf(destination)).GetExplicitDestObj())); });
}
QOX_Exception QOX_ActionCreateGotoWithKey(QOX_ByteString key, QOX_Destination destination, QOX_Action* result) {
  return Guard([&] {
    *result = Lend(Action::CreateGoto(Bytes(key.m_data, key.m_size), PDF::Destination(ObjectOf(destination))));
  });
}
QOX_Exception QOX_ActionCreateGotoRemote(QOX_FileSpec file, int32_t page_number, QOX_Action* result) {
  return Guard([&] { *result = Lend(Action::CreateGotoRemote(&Unwrap<SDF::Obj>(file), page_number)); });
}
QOX_Exception QOX_ActionCreateGotoRemoteSetNewWindow(QOX_FileSpec file, int32_t page_number, bool new_window,
                                                     QOX_Action* result) {
  return Guard([&] { *result = Lend(Action::CreateGotoRemote(&Unwrap<SDF::Obj>(file), page_number, new_window)); });
}
QOX_Exception QOX_ActionCreateURI(QOX_SDFDoc doc, const char* uri, QOX_Action* result) {
  return Guard([&] { *result = Lend(Action::CreateURI(Doc(doc), StringRef(uri))); });
}
QOX_Exception QOX_ActionCreateURIWithUString(QOX_SDFDoc doc, QOX_UString uri, QOX_Action* result) {
  return Guard([&] { *result = Lend(Action::CreateURI(Doc(doc), Text(uri).ConvertToUtf8())); });
}
QOX_Exception QOX_ActionCreateSubmitForm(QOX_FileSpec url, QOX_Action* result) {
  return Guard([&] { *result = Lend(Action::CreateSubmitForm(&Unwrap<SDF::Obj>(url))); });
}
QOX_Exception QOX_ActionCreateLaunch(QOX_SDFDoc doc, const char* path, QOX_Action* result) {
  return Guard([&] { *result = Lend(Action::CreateLaunch(Doc(doc), StringRef(path))); });
}
QOX_Exception QOX_ActionCreateHideField(QOX_SDFDoc doc, const char* const* field_names, int32_t count,
                                        QOX_Action* result) {
  return Guard([&] {
    std::vector<std::string> names;
    for (const char* name : Values(field_names, std::max(count, 0))) {
      QOX_REQUIRE(name, "The given text is null");
      names.emplace_back(name);
    }
    *result = Lend(Action::CreateHideField(Doc(doc), names));
  });
}
QOX_Exception QOX_ActionCreateImportData(QOX_SDFDoc doc, const char* path, QOX_Action* result) {
  return Guard([&] { *result = Lend(Action::CreateImportData(Doc(doc), StringRef(path))); });
}
QOX_Exception QOX_ActionCreateResetForm(QOX_SDFDoc doc, QOX_Action* result) {
  return Guard([&] { *result = Lend(Action::CreateResetForm(Doc(doc))); });
}
QOX_Exception QOX_ActionCreateJavaScript(QOX_SDFDoc doc, const char* script, QOX_Action* result) {
  return Guard([&] { *result = Lend(Action::CreateJavaScript(Doc(doc), UString(StringRef(script)))); });
}

QOX_Exception QOX_ActionCreate(QOX_Obj object, QOX_Action* result) {
  return Guard([&] { *result = object; });
}
QOX_Exception QOX_ActionCopy(QOX_Action action, QOX_Action* result) {
  return Guard([&] { *result = action; });
}
QOX_Exception QOX_ActionCompare(QOX_Action action, QOX_Action other, bool* result) {
  return Guard([&] { *result = action == other; });
}
QOX_Exception QOX_ActionIsValid(QOX_Action action, bool* result) {
  return Guard([&] { *result = action && !ObjectOf(action)->IsFree(); });
}
QOX_Exception QOX_ActionGetSDFObj(QOX_Action action, QOX_Obj* result) {
  return Guard([&] { *result = action; });
}

QOX_Exception QOX_ActionGetType(QOX_Action action, QOX_ActionType* result) {
  return Guard([&] { *result = static_cast<QOX_ActionType>(Action(ObjectOf(action)).GetType()); });
}
QOX_Exception QOX_ActionGetDest(QOX_Action action, QOX_Destination* result) {
  return Guard([&] { *result = Lend(Action(ObjectOf(action)).GetDest()); });
}
QOX_Exception QOX_ActionGetNext(QOX_Action action, QOX_Action* result) {
  return Guard([&] { *result = Lend(Action(ObjectOf(action)).GetNext()); });
}
QOX_Exception QOX_ActionGetXFDF(QOX_Action action, QOX_UString* result) {
  return Guard([&] {
    const SDF::Obj* const dict = ObjectOf(action);
    *result = NewHandle(dict ? UString(StringRef(FDF::GetActionXFDF(*dict))) : UString());
  });
}
QOX_Exception QOX_Action_GetFormActionFlag(QOX_Action action, QOX_ActionFormActionFlag flag, bool* result) {
  return Guard([&] { *result = Action(ObjectOf(action)).GetFormActionFlag(static_cast<PDF::FormActionFlag>(flag)); });
}
QOX_Exception QOX_Action_SetFormActionFlag(QOX_Action action, QOX_ActionFormActionFlag flag, bool value) {
  return Guard([&] { Action(ObjectOf(action)).SetFormActionFlag(static_cast<PDF::FormActionFlag>(flag), value); });
}
QOX_Exception QOX_ActionNeedsWriteLock(QOX_Action action, bool* result) {
  return Guard([&] { *result = Action(ObjectOf(action)).NeedsWriteLock(); });
}

QOX_Exception QOX_Action_Execute(QOX_Action action) {
  return Guard([&] {
    PDF::ViewChangeCollection changes;
    PDF::Execute({Action(ObjectOf(action))}, changes);
    PDF::ShowNewValues(changes);
  });
}
QOX_Exception QOX_ActionExecuteKeyStrokeAction(QOX_Action action, QOX_KeyStrokeEventData data,
                                               QOX_KeyStrokeActionResult* result) {
  return Guard([&] {
    const auto& event = Unwrap<PDF::KeyStrokeEventData>(data);
    auto reply =
        std::make_unique<PDF::KeyStrokeActionResult>(PDF::ExecuteKeyStrokeAction(Action(ObjectOf(action)), event));
    *result = reinterpret_cast<QOX_KeyStrokeActionResult>(reply.release());
  });
}
