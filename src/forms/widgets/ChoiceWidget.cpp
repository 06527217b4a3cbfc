/*
 * Reads and edits the option list of a choice field and its selection. Options are found by the
 * text they show, but the field's value holds the stored text, so the functions translate through
 * ChoiceOptions in both directions. Edits of the list read the selection first, change Opt and
 * then select again what is left.
 */
#include "forms/widgets/ChoiceWidget.h"

#include <algorithm>
#include <set>

#include "forms/fields/ChangeField.h"
#include "pdf/field/ChoiceOptions.h"
#include "pdf/field/FieldValue.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// Without a named node, the widget's own dictionary takes the options.
Obj& GetFieldNode(const Widget& widget) {
  Obj* const node = widget.GetField().FindNamedNode();
  return node ? *node : *widget.GetSDFObj();
}

bool IsList(const Widget& widget) { return !widget.GetField().GetFlag(Field::e_combo); }

// Chooses again what was chosen. In a combo box, that may be a text that was never offered.
void Restore(Widget widget, const std::vector<UString>& chosen) {
  // Cleared first because SetSelectedOptions changes nothing when no text matches; the old value
  // would stay.
  ChangeField(widget.GetField(), UString());
  if (IsList(widget)) return SetSelectedOptions(widget, chosen);
  if (!chosen.empty()) SetSelectedOption(widget, chosen.front());
}

}  // namespace

std::vector<UString> GetOptions(const Widget& widget) {
  const ChoiceOptions options(widget.GetField());
  std::vector<UString> texts;
  for (size_t i = 0; i < options.Count(); ++i) texts.push_back(options.GetText(i));
  return texts;
}

void AddOptions(Widget widget, std::span<const UString> options) {
  if (options.empty()) return;
  Obj& list = SDF::GetOrCreateArray(GetFieldNode(widget), N::Opt);
  for (const UString& option : options) list.PushBackText(option);
}

void ReplaceOptions(Widget widget, std::span<const UString> options) {
  if (options.empty()) return;
  // Read before Opt is replaced, since the shown texts are looked up in the old options. An
  // unoffered text of a combo box is dropped here unless the new options contain it.
  std::vector<UString> chosen = GetSelectedOptions(widget);
  std::erase_if(chosen, [&](const UString& text) { return std::ranges::find(options, text) == options.end(); });
  GetFieldNode(widget).PutArray(N::Opt);
  AddOptions(widget, options);
  Restore(widget, chosen);
}

void RemoveOption(Widget widget, const UString& option) {
  const std::vector<UString> options = GetOptions(widget);
  const auto found = std::ranges::find(options, option);
  if (found == options.end()) return;
  std::vector<UString> chosen = GetSelectedOptions(widget);
  // GetOptions keeps the order of Opt, so the position found there serves here, too.
  GetFieldNode(widget).FindObj(N::Opt)->EraseAt(static_cast<size_t>(found - options.begin()));
  // Takes out one match only: if two equal options were chosen, one stays chosen.
  if (const auto gone = std::ranges::find(chosen, option); gone != chosen.end()) chosen.erase(gone);
  Restore(widget, chosen);
}

std::vector<UString> GetSelectedOptions(const Widget& widget) {
  const ChoiceOptions options(widget.GetField());
  const Obj* const value = GetFieldValue(widget.GetField());
  std::vector<UString> texts;
  if (value && value->IsString()) texts.push_back(options.GetTextOf(*value));
  if (value && value->IsArray())
    for (size_t i = 0; i < value->Size(); ++i) texts.push_back(options.GetTextOf(*value->GetAt(i)));
  return texts;
}

void SetSelectedOptions(Widget widget, std::span<const UString> wanted) {
  const ChoiceOptions options(widget.GetField());
  // The set sorts the positions and drops duplicates: of the options a, b, c, wanting c, a, a
  // gives a, c.
  std::set<size_t> chosen;
  for (const UString& text : wanted)
    if (const size_t index = options.FindShown(text); index != ChoiceOptions::kNone) chosen.insert(index);
  if (chosen.empty()) return;
  SDF::Array value;
  for (const size_t index : chosen) value.PushBackText(options.GetStoredText(index));
  ChangeField(widget.GetField(), &value);
}

UString GetSelectedOption(const Widget& widget) {
  const std::vector<UString> chosen = GetSelectedOptions(widget);
  // A field without options gives an empty text even if it has a value.
  return chosen.empty() || !ChoiceOptions(widget.GetField()).Exist() ? UString() : chosen.front();
}

void SetSelectedOption(Widget widget, const UString& option) {
  const ChoiceOptions options(widget.GetField());
  const size_t index = options.FindShown(option);
  // An offered text is saved in its stored form, any other one as it is.
  ChangeField(widget.GetField(), index == ChoiceOptions::kNone ? option : options.GetStoredText(index));
}

}  // namespace qox::PDF
