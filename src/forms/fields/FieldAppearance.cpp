/*
 * Draws the widgets of text and choice fields so that they show the value of their field.
 * RefreshFieldAppearance goes over the widgets of a field, and RefreshTextWidget does the work for
 * one: it keeps what surrounds the text in an old appearance, or draws a new frame, and lets
 * DrawContent fill in the text or the list. GetShownText decides what is to be read there, and
 * ShowsValue compares the same text with what an appearance already has. Texts kept with a widget
 * can take precedence over the value, so ForgetShownText has to run before a redraw for a new
 * value.
 */
#include "forms/fields/FieldAppearance.h"

#include "annots/text/AnnotText.h"
#include "annots/text/AppearanceText.h"
#include "annots/text/MissingLetters.h"
#include "base/core/Exception.h"
#include "forms/fields/FieldTextLayout.h"
#include "forms/fields/FormatAction.h"
#include "forms/fields/ListBoxAppearance.h"
#include "forms/fields/OldAppearance.h"
#include "forms/fields/TextState.h"
#include "forms/script/FormattedValue.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/content/ElementReader.h"
#include "pdf/field/ChoiceOptions.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr char16_t kFormattedValue[] = u"qox-formatted-value";  // a text that a viewer keeps with a widget
constexpr double kWrappedLinesFactor = 1.05;                    // lines of a viewer may be a little wider than ours

bool IsListBox(const Field& field) { return field.GetType() == Field::e_choice && !field.GetFlag(Field::e_combo); }

// One star stands for each UTF-16 unit, so "abc" becomes "***".
UString Hide(const UString& text) {
  const std::u16string stars(text.GetLength(), u'*');
  return UString(stars.c_str());
}

// A text field, or a choice field with multiple selection, shows the string itself; otherwise the
// text belonging to it is looked up among the options.
UString GetPlainText(const Field& field, const Obj& value) {
  const bool is_plain = field.GetType() == Field::e_text || field.GetFlag(Field::e_multiselect);
  return is_plain ? value.GetAsPDFText() : ChoiceOptions(field).GetTextOf(value);
}

// The sources are tried in order: the result of active scripts, a text kept with the widget, the
// string with its format applied, and the text of a stream. If none applies, the shown text stays
// empty.
FieldText GetShownText(const Widget& widget, const Field& field) {
  FieldText shown;
  const Obj* const value = GetFieldValue(field);
  if (js::IsActive(field.GetSDFObj()->RequireDoc()) && (!value || value->IsString())) {
    shown.text = js::GetFormattedValue(field);  // may be empty: some forms show no zeros
  } else if (const UString kept = widget.GetCustomData(kFormattedValue); !kept.Empty()) {
    shown.text = kept;
  } else if (value && value->IsString()) {
    shown.text = GetWrappedText(widget, ApplyFormatAction(field, GetPlainText(field, *value)));
    if (!widget.GetCustomData(kWrappedLines).Empty()) shown.width_factor = kWrappedLinesFactor;
  } else if (value && value->IsStream()) {
    shown.text = GetValueText(field, value);
  }
  // This stands after all the sources, so that none of them gets past it with a password in clear.
  if (field.GetFlag(Field::e_password)) shown.text = Hide(shown.text);
  return shown;
}

std::u16string WithoutBlanks(const UString& text) {
  std::u16string letters = text.Body();
  std::erase_if(letters, [](char16_t unit) { return unit <= u' ' || unit == u'\u00A0'; });
  return letters;
}

// False when the old appearance has to stay, as it has letters that no new one could show.
bool DrawContent(const Widget& widget, const UprightBox& box, AppearanceStream& appearance) {
  const Field field = widget.GetField();
  const TextState state(field, appearance);
  if (IsListBox(field)) {
    ListBoxAppearance list(widget, box);
    list.SetFont(state.FindFont(list.GetText()), state.GetSize());
    // The bars are paths, which PDF doesn't allow within a text object, so they are drawn before
    // the text begins.
    list.DrawBars(appearance);
    state.Begin();
    list.WriteOptions(appearance);
  } else {
    FieldText shown = GetShownText(widget, field);
    shown.font = state.FindFont(shown.text);
    // Doubt arises where an appearance is being replaced and the font found isn't embedded. Then
    // the old one stays if it alone can show the text.
    const bool has_all = !appearance.ReplacesAppearance() || shown.font.IsEmbedded();
    if (!has_all && AloneShowsText(widget, shown.text, shown.font.GetName())) return false;
    shown.size = state.GetSize();
    shown.leading = state.GetLeading();
    state.Begin();
    WriteFieldText(shown, widget, box, appearance);
  }
  appearance.writer.WriteElement(appearance.builder.CreateTextEnd());
  return true;
}

}  // namespace

bool ShowsValue(const Widget& widget) try {
  const Field field = widget.GetField();
  Obj* const form = widget.GetAppearance();
  // False leads to a redraw at worst, so it is the answer for whatever can't be compared.
  if (!form || !form->IsStream() || IsListBox(field)) return false;  // the options of a list don't tell the chosen one
  ElementReaderImpl reader;
  reader.Begin(*form, SDF::FindDict(field.GetForm(), N::DR), nullptr, true);
  bool is_blank = true;
  UString text;
  while (const Element* const element = reader.Next()) {
    is_blank = false;
    if (element->GetType() == Element::e_text) text += element->GetTextString();
  }
  // Blanks are left out because line breaks and gaps may differ without a change of the text. The
  // expected text is put into drawn order, as the appearance has it. A form with no elements at
  // all doesn't count as showing even an empty value.
  return !is_blank && WithoutBlanks(text) == WithoutBlanks(ToDrawnOrder(GetShownText(widget, field).text));
} catch (const Common::Exception&) {  // what can't be read needs a new one
  return false;
}

void RefreshTextWidget(Widget widget, const RefreshOptions& options) {
  if (!SDF::FindArray(widget.GetSDFObj(), N::Rect)) return;
  const UprightBox box(widget);
  AppearanceStream appearance(widget, options);
  // With a target or for the background alone, no old appearance is looked for and the frame is
  // drawn anew.
  const bool is_new = options.target || options.background_only;
  const auto old =
      is_new ? nullptr : OldAppearance::Find(widget, box, SDF::FindDict(widget.GetField().GetForm(), N::DR));
  if (old) {
    old->WriteUpToText(appearance);
  } else {
    DrawFieldFrame(widget, box, options, appearance);
    appearance.writer.WriteElement(appearance.builder.CreateMarkedContentBegin(kTextTag));
  }
  // Returning before Install leaves the widget's present appearance in place.
  if (!options.background_only && !DrawContent(widget, box, appearance)) return;
  if (old)
    old->WriteRest(appearance);
  else
    appearance.writer.WriteElement(appearance.builder.CreateMarkedContentEnd());
  Obj& made = appearance.Install(widget.GetRect(), box.GetRect(), box.GetMatrix());
  // Marks what was drawn from scratch; an appearance that took over parts of an old one isn't
  // marked.
  if (!old) made.PutBool(kOwnAppearance, true);
}

void ForgetShownText(const Field& field) {
  for (Obj* const node : field.GetWidgets()) {
    Annot widget(node);
    widget.DeleteCustomData(kFormattedValue);
    widget.DeleteCustomData(kWrappedLines);
  }
}

void RefreshFieldAppearance(const Field& field) {
  const std::vector<Obj*> widgets = field.GetWidgets();
  if (widgets.empty()) return;  // as without a type
  const Field::Type type = field.GetType();
  // Buttons are left alone, as their value chooses among appearances that they already have.
  if (type == Field::e_button || type == Field::e_check || type == Field::e_radio) return;
  for (Obj* const widget : widgets) RefreshAppearance(Annot(widget));
}

}  // namespace qox::PDF
