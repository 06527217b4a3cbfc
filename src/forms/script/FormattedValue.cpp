/*
 * Works out the text a field shows by sending its value through its format script. The value is
 * the starting point, and the script's answer replaces it only if the runtime knows the field and
 * returns a value.
 */
#include "forms/script/FormattedValue.h"

#include "base/values/JSON.h"
#include "forms/script/DocJSContext.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::js {

namespace {

constexpr uint32_t kFormat = 14;  // see pdf/doc/Action.h

// False when the runtime doesn't know the field, or gives no answer.
bool RunFormatScripts(PDF::Field field, UString& text) {
  ScriptEvent event(field.GetSDFObj()->RequireDoc());
  // Passing the value as a variable, not as part of the script's source, means that quotes or line
  // breaks in it need no escaping.
  event->Set("val", text.ConvertToUtf8());
  event->Set("name", field.GetName().ConvertToUtf8());
  event->Run("var field = annotationManager.fieldManager.getField(name); var has_field = Boolean(field);");
  if (event->Run("has_field") != "true") return false;
  event->Run("var f_event = window.Core.Annotations.Forms.PDFJS.Events.Field.create('Format',field,{'value': val});");
  event->Run("field.triggerAction('F',f_event);");
  event->Run("var Acroforms_event = {}; Acroforms_event.value = f_event.value;");
  JSONReader reply;
  reply.Parse(event->Run("obj_2_json(Acroforms_event)"));
  if (!reply.HasMember("value")) return false;
  StringRef value;
  reply.GetStringMember("value", &value);
  text = UString(value);
  return true;
}

}  // namespace

UString GetFormattedValue(PDF::Field field) {
  UString text = PDF::GetValueText(field, PDF::GetFieldValue(field));
  const SDF::Obj* action = field.GetTriggerAction(kFormat);
  // The result can be ignored, since `text` is unchanged when the function returns false.
  if (SDF::FindLive(action, SDF::N::JS)) RunFormatScripts(field, text);
  return text;
}

}  // namespace qox::js
