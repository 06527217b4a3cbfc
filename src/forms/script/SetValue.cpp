/*
 * Sends a new value either straight into the field or through the form's scripts. For scripts, the
 * field's name and the value become text variables, IsKnown looks the field up, a keystroke action
 * may turn the entry down, and SetByScripts sets it in the runtime. ApplyUpdatedFields then
 * carries the results into the document. The direct way also serves when scripts don't know the
 * field or the runtime doesn't answer.
 */
#include "forms/script/SetValue.h"

#include "forms/script/KeyStroke.h"
#include "forms/script/UpdatedFields.h"
#include "pdf/field/ChoiceOptions.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::js {

using PDF::Field;
using PDF::ViewChangeCollection;
using SDF::N;
using SDF::Obj;

namespace {

constexpr uint32_t kKeyStroke = 13, kValidate = 15;  // see pdf/doc/Action.h

ViewChangeCollection SetDirectly(Field field, const Obj* value) {
  ViewChangeCollection changes;
  if (PDF::SetFieldValue(field, value)) changes.fields.push_back(field);
  return changes;
}

bool NeedsScripts(Field field, const Obj* value) {
  SDF::Document* doc = field.GetSDFObj() ? field.GetSDFObj()->GetDoc() : nullptr;
  // An array, as for several chosen options, has no single text to give to scripts, so it is set
  // directly.
  if (!doc || !IsActive(*doc) || (value && value->IsArray())) return false;
  return HasFormScripts(*doc) || field.GetTriggerAction(kValidate);
}

// What scripts compare and calculate with: the state of a button, the stored value of an option.
UString GetTextForScripts(Field field, const Obj* value) {
  if (!value) return {};
  if (value->IsName()) return UString(value->GetName(), UString::e_src_escaped_bytes);
  if (!value->IsString()) return PDF::GetValueText(field, value);
  const PDF::ChoiceOptions options(field);
  const size_t option = options.Exist() ? options.Find(*value) : PDF::ChoiceOptions::kNone;
  return option == PDF::ChoiceOptions::kNone ? value->GetAsPDFText() : options.GetStoredText(option);
}

// Leaves the field in the library's variable `field`, which SetByScripts uses, so this has to run
// first. A script error gives an empty text and counts as unknown.
bool IsKnown(ScriptEvent& event) {
  event->Run("var field = annotationManager.fieldManager.getField(update_name); var has_field = Boolean(field);");
  return event->Run("has_field") == "true";
}

void SetByScripts(ScriptEvent& event, Field field) {
  if (!field.GetTriggerAction(kValidate)) {
    event->Run("field.setValue(update_value);");
    return;
  }
  event->Run(
      "var v_event = window.Core.Annotations.Forms.PDFJS.Events.Field.create('Validate',field, {'value': "
      "update_value}); ");
  // The field gets the value of the event, not the one passed in, so a validate script can replace
  // it. A false rc leaves the field alone.
  event->Run("field.triggerAction('V',v_event); if(v_event[\"rc\"]){field.setValue(v_event[\"value\"]);}");
}

}  // namespace

ViewChangeCollection SetValue(Field field, const Obj* value) {
  if (!NeedsScripts(field, value)) return SetDirectly(field, value);
  SDF::Document& doc = field.GetSDFObj()->RequireDoc();
  ScriptEvent event(doc);
  PDF::KeyStrokeEventData entry;
  entry.field_name = field.GetName();
  entry.value = GetTextForScripts(field, value);
  event->Set("update_name", entry.field_name.ConvertToUtf8());
  event->Set("update_value", entry.value.ConvertToUtf8());
  if (!IsKnown(event)) return SetDirectly(field, value);
  if (!field.GetTriggerAction(kKeyStroke) || CommitEntry(event, entry)) SetByScripts(event, field);
  ViewChangeCollection changes;
  // Empty changes are a result too: a value that scripts rejected must not be set directly after
  // all.
  return ApplyUpdatedFields(event, doc, changes, field) ? changes : SetDirectly(field, value);
}

ViewChangeCollection SetValue(Field field, const UString& text) {
  // A null object ends here, since null handed on would empty the field.
  const SDF::ObjHolder value = PDF::MakeFieldValue(field, text);
  return value ? SetValue(field, value.get()) : ViewChangeCollection();
}

ViewChangeCollection SetValue(Field field, bool on) {
  const SDF::ObjHolder value = PDF::MakeFieldValue(field, on);
  return value ? SetValue(field, value.get()) : ViewChangeCollection();
}

}  // namespace qox::js
