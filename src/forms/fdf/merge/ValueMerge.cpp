/*
 * Carries values from FDF data into the form fields of the same full names. Pair matches the
 * fields of both sides, and MergeFields then walks the pairs: SetValue writes a value if it
 * differs, and TakeActionAndAppearances brings what else the data hold. Widgets of a changed field
 * that got no appearances are drawn anew, unless they are in `drawn` or are switches with an on
 * state of their own. Calculate follows once after the loop, if a value was set.
 */
#include "forms/fdf/merge/ValueMerge.h"

#include <unordered_map>

#include "base/text/Unicode.h"
#include "forms/fdf/extract/PageNumbers.h"
#include "forms/fdf/merge/AppearanceReferences.h"
#include "forms/fdf/merge/AppearanceTransfer.h"
#include "forms/fdf/xfdf/XFDFAttributes.h"
#include "forms/fields/ChangeField.h"
#include "forms/script/UpdatedFields.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/Scripts.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// The appearance that a value of a switch stands for. Other programs write it as a string, in one encoding or the
// other.
SDF::ObjHolder ToState(Field field, const Obj& value) {
  // The value is kept both as raw bytes and as decoded text, since a state name may equal it in
  // one form and not in the other. Bytes that aren't strict UTF-8 are read one by one as
  // characters.
  const StringRef bytes = value.IsName() ? StringRef(value.GetName()) : SDF::BytesOf(value);
  const UString text = value.IsString()           ? value.GetAsPDFText()
                       : Uni::IsStrictUTF8(bytes) ? UString(bytes)
                                                  : UString(bytes, UString::e_src_ascii);
  for (const Obj* const widget : field.GetWidgets()) {
    const char* const state = FindOnState(widget);
    if (!state) continue;
    const StringRef name(state);
    if (name == bytes || UString(name, UString::e_src_ascii) == text ||
        (Uni::IsStrictUTF8(name) && UString(name) == text))
      return SDF::ObjHolder(new SDF::Name(SDF::Key(state)));
  }
  // A value that equals no on state keeps its own bytes as a name, so Off stays Off.
  return SDF::ObjHolder(new SDF::Name(SDF::Key(bytes)));
}

// The texts of a value, several for a choice. XML has one kind of line ends.
std::vector<std::u16string> GetTexts(const Obj* value) {
  // Empty texts are dropped, so a missing value, an empty string and an array of empty strings
  // count as the same. Without this, data with an empty value would modify a field that has none.
  std::vector<std::u16string> texts;
  const auto add = [&texts](const Obj& object) {
    const SDF::Str long_text(object.IsStream() ? SDF::GetObjText(&object) : UString());
    const std::string text = FDF::WriteText(object.IsStream() ? long_text : object);
    if (!text.empty()) texts.push_back(UString(StringRef(text)).Body());
  };
  if (value && !value->IsArray()) add(*value);
  for (size_t i = 0; value && value->IsArray() && i < value->Size(); ++i) add(*value->GetAt(i));
  return texts;
}

// What a field says already is left alone, also where its widgets have lost their states.
bool SetValue(Field field, const Obj* value) {
  const Field::Type type = field.GetType();
  // Signatures and push buttons take no value here, and a stream as the new value is refused. A
  // null value passes: it is what empties a field.
  if (type == Field::e_signature || type == Field::e_button || (value && value->IsStream())) return false;
  const Obj* const old = GetFieldValue(field);
  if (type == Field::e_check || type == Field::e_radio) {
    // A missing value, or one that is neither string nor name, stands for Off.
    const auto find_state = [&field](const Obj* text) {
      const bool is_state = text && (text->IsString() || text->IsName());
      return is_state ? ToState(field, *text) : SDF::ObjHolder(new SDF::Name("Off"));
    };
    // Both values go through the same conversion, so an old string (a) and a new name /a are
    // equal.
    const SDF::ObjHolder state = find_state(value), known = find_state(old);
    const std::vector<Obj*> widgets = field.GetWidgets();
    // For a check box with one widget the state it shows counts before its value: with /V /Yes but
    // /AS /Off, the data value Yes is still set. Without /AS the value decides.
    const Obj* const shown = type == Field::e_check && widgets.size() == 1 ? SDF::FindName(widgets[0], N::AS) : nullptr;
    const char* const old_state = shown ? shown->GetName() : known->GetName();
    return StringRef(old_state) != StringRef(state->GetName()) && SetFieldValue(field, state.get());
  }
  return GetTexts(old) != GetTexts(value) && SetFieldValue(field, value);
}

// Runs the scripts once, when all values are there: earlier, they would calculate with old ones.
void Calculate(SDF::Document& doc) {
  if (!js::IsActive(doc) || !js::HasFormScripts(doc)) return;
  ViewChangeCollection changes;
  {
    // The event ends with this block, before the collected changes are shown.
    js::ScriptEvent event(doc);
    event->Run("calculateNow();");
    js::ApplyUpdatedFields(event, doc, changes);
  }
  ShowNewValues(changes);
}

// `source` points into the FDF document, which must outlive the pairs.
struct NewData {
  Field field;
  Obj* source;
};

// Damaged forms have several fields of one name. They get as many values in their order, or all the same one.
std::vector<NewData> Pair(const PDFDoc& doc, FDF::FDFFieldIterator source) {
  struct Named {
    std::vector<Field> fields;
    std::vector<Obj*> sources;
  };
  std::unordered_map<std::u16string, Named> by_name;
  // Several widgets can lead to one named field. It is entered once as long as they follow each
  // other, since the comparison is with the last entry.
  for (FieldIterator field(doc.GetAcroForm()); !field.AtEnd(); field.Next()) {
    const Field named = field.GetNamedField().ResolveFieldDict();
    if (!named.IsValid()) continue;
    std::vector<Field>& fields = by_name[named.GetName().Body()].fields;
    if (fields.empty() || fields.back().GetSDFObj() != named.GetSDFObj()) fields.push_back(named);
  }
  // Keeps the order in which the data name the fields, which the hash map would lose. The pointers
  // stay valid because elements of an unordered_map don't move.
  std::vector<Named*> order;
  for (; !source.AtEnd(); source.Next()) {
    const auto found = by_name.find(source.GetName().Body());
    if (found == by_name.end()) continue;
    if (found->second.sources.empty()) order.push_back(&found->second);
    found->second.sources.push_back(source.Current().field);
  }
  std::vector<NewData> pairs;
  for (const Named* const named : order) {
    const std::vector<Obj*>& sources = named->sources;
    const auto has_value = [](const Obj* data) { return data->FindObj(N::V); };
    // If no source has a value, the last one is taken and the field gets empty.
    if (named->fields.size() == 1) {  // the last one that says something
      const auto last = std::find_if(sources.rbegin(), sources.rend(), has_value);
      pairs.push_back({named->fields[0], last == sources.rend() ? sources.back() : *last});
      continue;
    }
    // Three fields with two sources take the sources 0, 1 and 1. `sources` has at least one
    // element here, as a name gets into `order` with its first source, so size() - 1 can't wrap.
    for (size_t i = 0; i < named->fields.size(); ++i)
      pairs.push_back({named->fields[i], sources[std::min(i, sources.size() - 1)]});
  }
  return pairs;
}

}  // namespace

void MergeFields(const PDFDoc& doc, const FDF::FDFDoc& fdf, const std::unordered_set<const Obj*>& drawn) {
  FDF::FDFFieldIterator source(fdf.FindFields());
  if (source.AtEnd()) return;
  bool calculates = false;
  for (const auto& [field, data] : Pair(doc, std::move(source))) {
    // Nodes without a type and signature fields are passed over entirely, with their actions and
    // appearances.
    if (!field.FindAttribute(N::FT) || field.GetType() == Field::e_signature) continue;
    const bool has_changed = SetValue(field, data->FindObj(N::V));
    calculates |= has_changed;
    const bool has_appearances = TakeActionAndAppearances(field, *data);
    // An action from the data may speak of pages, so it is fitted to this document after it was
    // taken.
    if (data->FindObj(N::A))
      for (Obj* const widget : field.GetWidgets()) PointAtPages(doc, *widget);
    if (has_appearances || !has_changed) continue;
    const Field::Type type = field.GetType();
    const bool is_button =
        type == Field::e_check || type == Field::e_radio;  // whose value chooses among its appearances
    // A switch with an on state has appearances to choose from, and drawing would replace them.
    for (Obj* const widget : field.GetWidgets())
      if (!drawn.contains(widget) && !(is_button && FindOnState(widget))) DrawAppearance(Annot(widget));
  }
  if (calculates) Calculate(doc.GetDocument());
}

}  // namespace qox::PDF
