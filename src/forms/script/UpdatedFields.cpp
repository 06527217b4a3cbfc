/*
 * Carries what scripts have changed in the runtime over to the document. takeUpdates() gives a
 * JSON object whose members are named after fields, and Apply puts the value and display of each
 * into its field. Fields are looked up by name, except that the caller's own handle is used for
 * its field. A page that scripts asked for is taken last.
 */
#include "forms/script/UpdatedFields.h"

#include <charconv>

#include "base/values/JSON.h"
#include "pdf/annot/Annot.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/Document.h"

namespace qox::js {

namespace {

// With six decimals at most: calculations leave tiny errors behind.
UString GetNumberText(double number) {
  constexpr double kPrecision = 1e6;
  // 0.1 + 0.2 comes as 0.30000000000000004 and leaves as "0.3". From 1e9 on the number isn't
  // rounded.
  if (std::abs(number) < 1e9) number = std::round(number * kPrecision) / kPrecision;
  char digits[400];
  // Adding 0. turns the -0 that rounding leaves of, say, -1e-9 into 0, so no minus sign shows. The
  // array has room for the 309 digits of the largest double.
  const auto end = std::to_chars(digits, std::end(digits), number + 0., std::chars_format::fixed);
  return UString(StringRef(digits, end.ptr - digits));
}

void SetFieldValueFromScript(PDF::Field field, const OptionValue& value) {
  if (value.m_val_type == kJsonBool) PDF::SetFieldValue(field, value.m_bool);
  if (value.m_val_type == kJsonString) PDF::SetFieldValue(field, UString(value.m_text));
  if (value.m_val_type == kJsonNumber) PDF::SetFieldValue(field, GetNumberText(value.m_number));
}

// As scripts count: visible, hidden, shown but not printed, printed but not shown
struct Display {
  bool prints, hides_in_view;
};
constexpr Display kDisplays[] = {{true, false}, {false, true}, {false, false}, {true, true}};

void SetDisplay(PDF::Field field, double code) {
  // Compared before the cast, which is undefined for a double beyond the range of int. NaN fails
  // here too, and 1.7 counts as 1.
  if (!(code > -1 && code < static_cast<double>(std::size(kDisplays)))) return;
  const Display display = kDisplays[static_cast<int>(code)];
  for (SDF::Obj* widget : field.GetWidgets()) {
    PDF::Annot annot(widget);
    // The hidden flag would overrule the other two, so it is cleared even for the code that hides.
    annot.SetFlag(PDF::Annot::e_hidden, false);
    annot.SetFlag(PDF::Annot::e_print, display.prints);
    annot.SetFlag(PDF::Annot::e_no_view, display.hides_in_view);
  }
}

void Apply(PDF::Field field, const JSONReader& update, PDF::ViewChangeCollection& changes) {
  if (!field.IsValid()) return;
  SetFieldValueFromScript(field, update.GetValue("value"));
  const OptionValue display = update.GetValue("display");
  if (display.m_val_type == kJsonNumber) SetDisplay(field, display.m_number);
  changes.fields.push_back(field);
}

void TakePageRequest(ScriptEvent& event, PDF::ViewChangeCollection& changes) {
  const std::string text = event->Run("docViewer._pageNum; ");
  int32_t page = -1;
  // Text that is no number, such as the empty one after an error, leaves page at -1, which means
  // no request.
  std::from_chars(text.data(), text.data() + text.size(), page);
  if (page == -1) return;
  event->Run("docViewer._pageNum = -1");
  changes.page_number = page;
}

}  // namespace

bool ApplyUpdatedFields(ScriptEvent& event, SDF::Document& doc, PDF::ViewChangeCollection& changes,
                        PDF::Field current) {
  const std::string updates = event->Run("takeUpdates();");
  const UString current_name = current.IsValid() ? current.GetName() : UString();
  SDF::Obj* form = PDF::PDFDoc(RefPtr<SDF::Document>(&doc)).GetAcroForm();
  const ScriptEvent::KnownChanges known(event);
  JSONReader fields;
  fields.Parse(updates);
  for (uint32_t i = 0; i < fields.GetMemberCount(); ++i) {
    const OptionValue update = fields.GetMemberAt(i);
    if (update.m_val_type != kJsonObject) continue;
    const UString name(update.m_name);
    const bool is_current = current.IsValid() && name == current_name;
    Apply(is_current ? current : PDF::FindField(form, name).Current(), JSONReader(update), changes);
  }
  TakePageRequest(event, changes);
  // An object without members is an answer as well: nothing has changed.
  return fields.GetRootKind() == kJsonObject;
}

}  // namespace qox::js
