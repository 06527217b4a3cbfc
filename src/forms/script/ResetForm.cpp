/*
 * Puts the chosen fields back to their defaults in up to two passes. Where the document's scripts
 * are active, a reset action written as script source goes first, and ApplyUpdatedFields brings
 * its results into the document. The loop over the form then sets what is left: just the fields
 * with array values after scripts, or the whole selection without them. The selection reaches
 * scripts as a list of names and the loop through Has.
 */
#include "forms/script/ResetForm.h"

#include "forms/script/UpdatedFields.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/Document.h"

namespace qox::js {

namespace {

std::string QuoteForScript(const UString& text) {
  std::string quoted = "'";
  for (const char16_t unit : text.Body()) {
    char escape[8];
    const bool is_plain = unit >= 0x20 && unit < 0x7F && unit != '\'' && unit != '\\';
    if (is_plain)
      quoted += static_cast<char>(unit);
    else
      quoted.append(escape, std::snprintf(escape, sizeof escape, "\\u%04x", unit));
  }
  return quoted + "'";
}

std::string ListForScript(const std::set<UString>& names) {
  if (names.empty()) return "null";
  std::string list;
  for (const UString& name : names) list += (list.empty() ? "[" : ",") + QuoteForScript(name);
  return list + "]";
}

bool IsArray(const SDF::Obj* value) { return value && value->IsArray(); }

void ResetByScripts(SDF::Document& doc, const FieldSelection& selection, PDF::ViewChangeCollection& changes) {
  ScriptEvent event(doc);
  event->Run(std::string("(new Actions.ResetForm({") + (selection.excludes ? "'exclude': true, " : "") +
             "'fields': " + ListForScript(selection.names) + "})).onTriggered(null, null, docViewer);");
  ApplyUpdatedFields(event, doc, changes);
}

}  // namespace

bool FieldSelection::Has(const UString& name) const {
  // Without names the whole form is chosen, even when excludes is set.
  if (names.empty()) return true;
  bool is_named = names.contains(name);
  // Goes up the name one dot at a time: for "a.b.c" it tries "a.b", then "a". A dot at the very
  // start ends the loop, as end - 1 would wrap around there.
  for (size_t end = name.Body().rfind(u'.'); !is_named && end != std::u16string::npos && end > 0;
       end = name.Body().rfind(u'.', end - 1))
    is_named = names.contains(name.SubStr(0, static_cast<int>(end)));
  return is_named != excludes;
}

void ResetForm(SDF::Document& doc, const FieldSelection& selection, PDF::ViewChangeCollection& changes) {
  const bool has_scripts = IsActive(doc) && HasFormScripts(doc);
  if (has_scripts) ResetByScripts(doc, selection, changes);
  SDF::Obj* form = PDF::PDFDoc(RefPtr<SDF::Document>(&doc)).GetAcroForm();
  for (PDF::FieldIterator field(form); !field.AtEnd(); field.Next()) {
    if (!field.Current().IsValid() || field.GetType() == PDF::Field::e_signature) continue;
    if (!selection.Has(field.Current().GetName())) continue;
    const SDF::Obj* const value = field.Current().FindAttribute(SDF::N::DV);
    // Scripts have reset what they see. Several options at once are no text for them.
    if (has_scripts && !IsArray(value) && !IsArray(PDF::GetFieldValue(field.Current()))) continue;
    if (PDF::SetFieldValue(field.Current(), value)) changes.fields.push_back(field.Current());
  }
}

}  // namespace qox::js
