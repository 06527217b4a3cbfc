#include "pdf/field/FieldValue.h"

#include <strings.h>

#include "base/core/StringStream.h"
#include "io/streams/Filter.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/field/ChoiceOptions.h"
#include "pdf/field/FormRevision.h"
#include "pdf/field/XfaValues.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/save/SignatureManager.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;
using SDF::ObjHolder;

namespace {

bool IsOff(const char* state) { return strcasecmp(state, kOffState) == 0; }
bool IsToggle(Field::Type type) { return type == Field::e_check || type == Field::e_radio; }
bool HoldsText(Field::Type type) { return type == Field::e_text || type == Field::e_choice; }

// "Of" counts as a beginning of "Off".
bool IsBeginningOf(StringRef text, std::string_view word) {
  return text.size() <= word.size() && strncasecmp(text.DataOrEmpty(), word.data(), text.size()) == 0;
}

bool IsEmpty(const Obj* value) { return !value || value->IsNull() || (value->IsString() && value->Size() == 0); }

// Lines may end in CR, LF or both.
std::u16string GetLines(const Obj& value) {
  std::u16string lines;
  const UString text = value.GetAsPDFText();
  char16_t last = 0;
  for (const char16_t unit : text.Body()) {
    if (unit != u'\n' || last != u'\r') lines += unit == u'\r' ? u'\n' : unit;
    last = unit;
  }
  return lines;
}

bool IsSameValue(Field::Type type, const Obj* current, const Obj* value) {
  if (type == Field::e_signature || type == Field::e_null) return false;
  if (IsEmpty(current) || IsEmpty(value)) return IsEmpty(current) == IsEmpty(value);
  SDF::EqualityOptions options;
  if (current->IsEqualValue(value, true, options)) return true;
  return HoldsText(type) && current->IsString() && value->IsString() && GetLines(*current) == GetLines(*value);
}

// As the field will hold it; null for none. Buttons hold names.
ObjHolder CopyValue(Field field, const Obj* value) {
  const bool is_toggle = IsToggle(field.GetType());
  if (!value || (is_toggle && IsEmpty(value))) return nullptr;
  const bool is_off = value->IsName() && IsOff(value->GetName());  // also where a button is called "Off"
  if (!is_toggle || is_off || (!value->IsString() && !value->IsName())) return ObjHolder(value->Clone());
  const UString text =
      value->IsName() ? UString(value->GetName(), UString::e_src_escaped_bytes) : value->GetAsPDFText();
  const char* const called = HasState(field, text) ? nullptr : FindStateByText(field, text);
  if (called) return ObjHolder(new SDF::Name(SDF::Key(called)));
  if (value->IsName()) return ObjHolder(value->Clone());
  StdStringStream state;
  const std::string name = text.ConvertToName(state).ToStdString();
  return ObjHolder(new SDF::Name(SDF::Key(IsOff(name.c_str()) ? kOffState : name.c_str())));
}

// All widgets with this appearance show it, the others are off.
bool SwitchWidgets(Obj& field, const char* state) {
  bool changes = false;
  if (!field.FindObj(N::Subtype)) field.Erase(N::AS);
  for (Obj* widget : Field(&field).GetWidgets()) {
    const char* on = FindOnState(widget);
    const char* shown = std::strcmp(on ? on : kUsualOnState, state) == 0 ? state : kOffState;
    if (SDF::HasName(widget, N::AS, shown)) continue;
    widget->PutName(N::AS, shown);
    changes = true;
  }
  return changes;
}

// Writes which options of a list are marked.
void MarkOptions(Obj& field, const Obj* value) {
  field.Erase(N::I);
  const ChoiceOptions options{Field(&field)};
  if (!value || !options.Exist()) return;
  std::set<size_t> marked;
  if (value->IsArray())
    for (size_t i = 0; i < value->Size(); ++i) marked.insert(options.Find(*value->GetAt(i)));
  else
    marked.insert(options.Find(*value));
  marked.erase(ChoiceOptions::kNone);
  if (marked.empty()) return;
  Obj* indexes = field.PutArray(N::I);
  for (const size_t index : marked) indexes->PushBackNumber(static_cast<double>(index));
}

// What a choice field stores for an option, or for several of them, one a line; null when one isn't offered.
ObjHolder FindOptions(Field field, const UString& text) {
  const ChoiceOptions options(field);
  if (const size_t option = options.Find(SDF::Str(text)); option != ChoiceOptions::kNone)
    return ObjHolder(new SDF::Str(options.GetStoredText(option)));
  if (!field.GetFlag(Field::e_multiselect)) return nullptr;
  ObjHolder stored(new SDF::Array);
  const std::u16string_view lines = text.Body();
  for (size_t begin = 0, end; begin <= lines.size(); begin = end + 1) {
    end = std::min(lines.find(u'\n', begin), lines.size());
    const size_t option = options.Find(SDF::Str(UString(lines.data() + begin, static_cast<int>(end - begin))));
    if (option == ChoiceOptions::kNone) return nullptr;
    stored->PushBackText(options.GetStoredText(option));
  }
  return stored;
}

// A signature that waits for the next save waits no longer when its field loses it.
void CancelSignature(const Obj& field, const Obj* value) {
  const Obj* current = field.FindObj(N::V);
  SDF::Document* doc = field.GetDoc();
  if (!current || !doc || (value && value->IsEqual(current))) return;
  auto* signatures = doc->FindPart<SDF::SignatureManager>();
  if (signatures && signatures->GetPendingSignature() == current->GetIndirect()) signatures->CancelPendingSignature();
}

}  // namespace

const char* FindOnState(const Obj* widget) {
  const Obj* appearances = SDF::FindDict(SDF::FindDict(widget, N::AP), N::N);
  if (appearances)
    for (SDF::DictEntry appearance : appearances->Entries())
      if (!IsOff(appearance.key->c_str()) && appearance.value->IsStream()) return appearance.key->c_str();
  return nullptr;
}

const char* FindStateByText(Field field, const UString& text) {
  const ChoiceOptions texts(field);
  if (texts.FindShown(text) == ChoiceOptions::kNone) return nullptr;
  const std::vector<Obj*> widgets = field.GetWidgets();
  const char* found = nullptr;
  for (size_t i = 0; i < std::min(widgets.size(), texts.Count()); ++i) {
    const char* const state = texts.GetText(i) == text ? FindOnState(widgets[i]) : nullptr;
    if (state && (!found || SDF::HasName(widgets[i], N::AS, state))) found = state;
  }
  return found;
}

bool HasState(Field field, const UString& state) {
  for (const Obj* widget : field.GetWidgets())
    if (const char* on = FindOnState(widget); on && UString(StringRef(on), UString::e_src_escaped_bytes) == state)
      return true;
  return false;
}

void ChooseAppearance(Obj& widget) {
  if (SDF::FindName(&widget, N::AS) || !SDF::FindDict(SDF::FindDict(&widget, N::AP), N::N)) return;
  const char* const on = FindOnState(&widget);
  const Obj* const value = on ? GetFieldValue(Field(&widget)) : nullptr;
  widget.PutName(N::AS, value && value->IsName(on) ? on : kOffState);
}

void RenameOnState(Obj& widget, StringRef name) {
  const char* const state = FindOnState(&widget);
  if (!state || name == state) return;
  const std::string old = state;
  for (const N key : {N::N, N::R, N::D})
    if (Obj* const appearances = SDF::FindDict(SDF::FindDict(&widget, N::AP), key)) appearances->Rename(old, name);
  Field field(&widget);
  const Obj* value = GetFieldValue(field);
  const auto has_old = [&](const Obj* other) {
    const char* const on = FindOnState(other);
    return on && old == on;
  };
  const bool goes_along = value && value->IsName(old) && std::ranges::none_of(field.GetWidgets(), has_old);
  if (goes_along) field.TakeFromWidgets(N::V).PutName(N::V, name);
  value = GetFieldValue(field);
  widget.PutName(N::AS, value && value->IsName(name) ? name : kOffState);
}

Obj* GetFieldValue(Field field) {
  Obj* value = FindXfaValue(field);
  return value ? value : field.FindAttribute(N::V);
}

UString GetValueText(Field field, const Obj* value) {
  if (!value) return {};
  const Field::Type type = field.GetType();
  if (IsToggle(type) && value->IsString() && HasState(field, value->GetAsPDFText())) return value->GetAsPDFText();
  if (IsToggle(type)) return UString(value->IsName() ? value->GetName() : kOffState, UString::e_src_escaped_bytes);
  if (type == Field::e_text && value->IsStream()) {
    const std::vector<unsigned char> bytes = Filters::ReadAll(*value->GetDecodedStream());
    return UString(StringRef(bytes.data(), bytes.size()), UString::e_src_pdftext);
  }
  if (type == Field::e_text) return value->IsString() ? value->GetAsPDFText() : UString();
  if (type != Field::e_choice) return {};
  const ChoiceOptions options(field);
  if (!value->IsArray()) return options.GetTextOf(*value);
  UString lines;
  for (size_t i = 0; i < value->Size(); ++i) {
    if (i > 0) lines.PushBack(u'\n');
    lines += options.GetTextOf(*value->GetAt(i));
  }
  return lines;
}

bool GetFieldValueAsBool(Field field) {
  const bool is_toggle = IsToggle(field.GetType());
  const Obj* value = is_toggle ? SDF::FindLive(field.GetSDFObj(), N::AS) : nullptr;
  if (!value) value = GetFieldValue(field);
  if (!value) return false;
  if (value->IsName()) return !IsOff(value->GetName()) && (is_toggle || strcasecmp(value->GetName(), "False") != 0);
  if (is_toggle) return false;
  if (!value->IsString()) return true;
  const StringRef text = SDF::BytesOf(*value);
  return !IsBeginningOf(text, "False") && !IsBeginningOf(text, kOffState);
}

bool SetFieldValue(Field field, const Obj* value) {
  const Field::Type type = field.GetType();
  ObjHolder copy = CopyValue(field, value);  // first, as the value may be one that goes with the XFA data
  SDF::Document* doc = field.GetSDFObj()->GetDoc();
  if (doc) CommitXfaValues(*doc);
  const bool is_same = IsSameValue(type, GetFieldValue(field), copy.get());
  Obj& node = field.TakeFromWidgets(N::V);
  if (type == Field::e_signature) CancelSignature(node, copy.get());
  const bool is_state = IsToggle(type) && (!copy || copy->IsName());
  const bool switches = is_state && SwitchWidgets(node, copy ? copy->GetName() : kOffState);
  if (is_same) return switches;
  if (doc) ++doc->Part<FormRevision>().changes;
  if (type == Field::e_choice) MarkOptions(node, copy.get());
  for (Obj* const widget : Field(&node).GetWidgets())  // some have values of their own, which others would read
    if (widget != &node) widget->Erase(N::V);
  if (type == Field::e_text) node.Erase(N::RV);  // the old text with its formats, which readers would prefer
  if (copy)
    node.Put(N::V, std::move(copy));
  else
    node.Erase(N::V);
  return true;
}

void SetDefaultValue(Field field, const Obj& value) {
  if (const ObjHolder copy = CopyValue(field, &value)) field.TakeFromWidgets(N::DV).PutCopy(N::DV, *copy);
}

ObjHolder MakeFieldValue(Field field, const UString& text) {
  const Field::Type type = field.GetType();
  if (!HoldsText(type) && !IsToggle(type)) return nullptr;
  ObjHolder options = type == Field::e_choice ? FindOptions(field, text) : nullptr;
  return options ? std::move(options) : ObjHolder(new SDF::Str(text));
}

ObjHolder MakeFieldValue(Field field, bool on) {
  if (!IsToggle(field.GetType())) return MakeFieldValue(field, UString(on ? u"Yes" : u"Off"));
  const char* state = on ? FindOnState(field.GetSDFObj()) : kOffState;
  if (!state)  // the handle is for the whole group
    for (const Obj* widget : field.GetWidgets())
      if ((state = FindOnState(widget))) break;
  return ObjHolder(new SDF::Name(SDF::Key(state ? state : kUsualOnState)));
}

bool SetFieldValue(Field field, const UString& text) {
  const ObjHolder value = MakeFieldValue(field, text);
  return value && SetFieldValue(field, value.get());
}

bool SetFieldValue(Field field, bool on) {
  const ObjHolder value = MakeFieldValue(field, on);
  return value && SetFieldValue(field, value.get());
}

}  // namespace qox::PDF
