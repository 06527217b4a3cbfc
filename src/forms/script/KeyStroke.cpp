/*
 * Sends an entry to a field's keystroke script and reads back whether it is accepted and what to
 * enter instead. Typing and committing share RunScripts; they differ in the willCommit flag and in
 * who owns the ScriptEvent.
 */
#include "forms/script/KeyStroke.h"

#include "base/values/JSON.h"
#include "sdf/doc/Document.h"

namespace qox::js {

using PDF::KeyStrokeActionResult;
using PDF::KeyStrokeEventData;

namespace {

KeyStrokeActionResult RunScripts(ScriptEvent& event, const KeyStrokeEventData& data, bool is_complete) {
  event->Set("name", data.field_name.ConvertToUtf8());
  event->Run("var field = annotationManager.fieldManager.getField(name);");
  event->Set("value", data.value.ConvertToUtf8());
  event->Set("change", data.change.ConvertToUtf8());
  event->Set("selStart", data.selection_start);
  event->Set("selEnd", data.selection_end);
  event->Run(
      "var k_event = window.Core.Annotations.Forms.PDFJS.Events.Field.create('Keystroke',field,{ 'value': value, "
      "'change': change,'selStart': selStart, 'selEnd': selEnd, 'willCommit' : " +
      std::string(is_complete ? "true" : "false") + " });");
  event->Run("field.triggerAction('K',k_event);");
  // Copies just the two members needed into a plain object, which is then turned into JSON.
  event->Run("var Acroforms_event = {}; Acroforms_event.change = k_event.change; Acroforms_event.rc = k_event.rc; ");
  JSONReader reply;
  reply.Parse(event->Run("obj_2_json(Acroforms_event)"));
  KeyStrokeActionResult result{true, data.change};  // if no answer comes
  reply.GetBoolMember("rc", &result.is_valid);
  StringRef change;
  if (reply.GetStringMember("change", &change)) result.text = UString(change);
  return result;
}

}  // namespace

KeyStrokeActionResult ExecuteKeyStroke(const SDF::Obj& action, const KeyStrokeEventData& data) {
  SDF::Document& doc = action.RequireDoc();
  // Also covers a script that is running on this thread, where a new ScriptEvent would lock the
  // context twice.
  if (!IsActive(doc)) return {true, data.change};
  ScriptEvent event(doc);
  return RunScripts(event, data, false);
}

// Works in the caller's event, because k_event and update_value live in the interpreter and are
// needed after the return. If the event has no value, update_value keeps what it held before.
bool CommitEntry(ScriptEvent& event, const KeyStrokeEventData& data) {
  if (!RunScripts(event, data, true).is_valid) return false;
  event->Run("if (k_event.value !== undefined) update_value = k_event.value;");
  return true;
}

}  // namespace qox::js
