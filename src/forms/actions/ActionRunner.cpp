/*
 * Applies one action to its document and collects changes to annotations and fields for the
 * caller. Execute first checks that the action belongs to a document, on which the functions
 * behind it rely, and then chooses one by type; other types do nothing. It runs just the given
 * action: a caller follows a chain through GetNext, which passes the target on. Scripts run in a
 * js::ScriptEvent, from which updated fields are taken over afterwards.
 */
#include "forms/actions/ActionRunner.h"

#include "base/core/Exception.h"
#include "forms/fdf/merge/FDFMerge.h"
#include "forms/script/FormDescription.h"
#include "forms/script/ResetForm.h"
#include "forms/script/UpdatedFields.h"
#include "pdf/annot/Annot.h"
#include "pdf/doc/FileSpec.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/doc/PageIndex.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/ocg/Context.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

PDFDoc DocOf(const Obj& action) { return PDFDoc(RefPtr<SDF::Document>(action.GetDoc())); }

// Calls it for the elements of an array, or for the one object that stands for them.
template <class Use>
void ForEach(Obj* objects, Use use) {
  if (!objects || !objects->IsArray()) return objects ? use(*objects) : void();
  for (size_t i = 0; i < objects->Size(); ++i) use(*objects->GetAt(i));
}

// Page 0 is noted when the annotation is on no page. Showing clears e_no_view, too, as that flag
// alone would keep it off the screen; hiding leaves that flag as it is.
void ShowAnnot(Obj& dict, bool hides, ViewChangeCollection& changes) {
  Annot annot(&dict);
  changes.annots.push_back({&dict, annot.GetPage().IsValid() ? annot.GetPage().GetIndex() : 0});
  annot.SetFlag(Annot::e_hidden, hides);
  if (!hides) annot.SetFlag(Annot::e_no_view, false);
}

void ExecuteHide(const Obj& action, ViewChangeCollection& changes) {
  const Obj* flag = SDF::FindLive(&action, N::H);
  // Without a boolean H the action hides, which is the default in PDF.
  const bool hides = !flag || !flag->IsBool() || flag->GetBool();
  ForEach(SDF::FindLive(&action, N::T), [&](Obj& target) {
    if (target.IsDict()) return ShowAnnot(target, hides, changes);
    if (!target.IsString()) return;
    // A string names a field, and all its widgets change, so one name may add several annotations.
    const Field field = FindField(DocOf(action).GetAcroForm(), target.GetAsPDFText()).Current();
    for (Obj* widget : field.GetWidgets()) ShowAnnot(*widget, hides, changes);
  });
}

void ExecuteResetForm(const Obj& action, ViewChangeCollection& changes) {
  js::FieldSelection selection;
  const Obj* flags = SDF::FindNumber(&action, N::Flags);
  // With a number above 0.1, such as 1, the list has the fields that keep their values; otherwise,
  // those to reset.
  selection.excludes = flags && flags->GetNumber() > 0.1;
  if (Obj* fields = SDF::FindArray(&action, N::Fields))
    ForEach(fields, [&](Obj& field) {
      if (field.IsString()) selection.names.insert(field.GetAsPDFText());
      if (field.IsDict()) selection.names.insert(Field(&field).GetName());
    });
  js::ResetForm(action.RequireDoc(), selection, changes);
}

void ExecuteImportData(const Obj& action) {
  auto data = FileSpec::GetFileData(SDF::FindLive(&action, N::F), false, true);
  QOX_REQUIRE(data, "The file with the form data can't be opened");
  PDFDoc doc = DocOf(action);
  MergeFDF(doc, FDF::FDFDoc(MakeRef<SDF::Document>(std::move(data))));
}

void ExecuteSetOCGState(const Obj& action, OCG::Context& layers) {
  const char* mode = nullptr;
  const Obj* states = SDF::FindArray(&action, N::State);
  for (size_t i = 0; states && i < states->Size(); ++i) {
    const Obj* entry = states->GetAt(i);
    // A name sets the mode for the groups after it, up to the next name: [OFF a b Toggle c]
    // switches a and b off and turns c over. An unknown name ends the work, with the groups before
    // it already changed. Groups before the first name are skipped.
    if (entry->IsName()) {
      mode = entry->GetName();
      if (!entry->IsName("ON") && !entry->IsName("OFF") && !entry->IsName("Toggle")) return;
    } else if (mode && entry->IsDict() && layers.IsGroup(entry)) {
      // The first letter tells Toggle from the others, and the second one ON from OFF.
      layers.SetState(entry, mode[0] == 'T' ? !layers.GetState(entry) : mode[1] == 'N');
    }
  }
}

// The field whose script it is; none for pages and other annotations.
Field GetTarget(const ActionParameter& parameter) {
  // Annot is asked just for the kind e_annot, as the target of another kind needn't be an
  // annotation.
  const bool is_widget = parameter.kind == ActionParameter::e_annot && Annot(parameter.target).Is(Annot::e_widget);
  return Field(parameter.kind == ActionParameter::e_field || is_widget ? parameter.target : nullptr);
}

// Name and script go in as variables, so that quotes or line breaks in them need no escaping. The
// steps build on the globals of those before them (field, event, compiled), so their order is
// fixed.
void RunFieldScript(js::ScriptEvent& event, Field field, StringRef script) {
  event->Set("name", field.GetName().ConvertToUtf8());
  event->Set("javascript", script);
  event->Run("var field = annotationManager.fieldManager.getField(name);");
  event->Run(
      "var event = window.Core.Annotations.Forms.PDFJS.Events.Field.create('Blur',field,{'value': field['value']});");
  event->Run(
      "var jsImplementation = docViewer.getDocument().getJSImplementation(); var compiled = "
      "jsImplementation.compileScript(javascript,docViewer);");
  event->Run("jsImplementation.runScript(compiled,event,docViewer);");
}

void ExecuteJavaScript(const ActionParameter& parameter, ViewChangeCollection& changes) {
  const Obj& action = *parameter.action.GetSDFObj();
  SDF::Document& doc = action.RequireDoc();
  const std::string script = js::GetActionScript(&action);
  if (script.empty() || !js::IsActive(doc)) return;
  js::ScriptEvent event(doc);
  const Field target = GetTarget(parameter);
  if (target.IsValid())
    RunFieldScript(event, target, script);
  else
    event->RunInDocument(script);
  // Has to follow the script and use the same event, as it is this event that knows the updated
  // fields.
  js::ApplyUpdatedFields(event, doc, changes);
}

Obj& RequireAction(const Action& action) {
  Obj* mp_obj = action.GetSDFObj();
  SDF::Document* doc;
  QOX_REQUIRE_AS("mp_obj && (doc = mp_obj->GetDoc())", mp_obj && (doc = mp_obj->GetDoc()), "Invalid Action");
  return *mp_obj;
}

}  // namespace

ActionParameter ActionParameter::GetNext() const {
  Obj* next = SDF::FindDict(action.GetSDFObj(), N::Next);
  return next ? ActionParameter{Action(next), kind, target} : ActionParameter();
}

void Execute(const ActionParameter& parameter, ViewChangeCollection& changes, OCG::Context* layers) {
  // Comes before GetType, so that an empty action ends in an error and not in the default case.
  const Obj& action = RequireAction(parameter.action);
  switch (parameter.action.GetType()) {
    case ActionType::Hide:
      return ExecuteHide(action, changes);
    case ActionType::ResetForm:
      return ExecuteResetForm(action, changes);
    case ActionType::JavaScript:
      return ExecuteJavaScript(parameter, changes);
    case ActionType::SetOCGState:
      return layers ? ExecuteSetOCGState(action, *layers) : void();
    case ActionType::ImportData:
      return ExecuteImportData(action);
    default:
      return;
  }
}

KeyStrokeActionResult ExecuteKeyStrokeAction(const Action& action, const KeyStrokeEventData& data) {
  return js::ExecuteKeyStroke(RequireAction(action), data);
}

}  // namespace qox::PDF
