// New widgets. Each shows a field that is there already, or gets a new one. They are on no page yet.
#pragma once

#include "pdf/annot/Widget.h"

namespace qox::PDF {

// What kinds of widgets there are.
struct WidgetKind {
  Field::Type type;
  const char* name;              // of new fields, with a number behind it
  const char* wrong_type_error;  // when the field is of another one
  bool is_combo = false;         // of two kinds of choices
};
inline constexpr WidgetKind kPushButton{Field::e_button, "Button",
                                        "Can only create a PushButton from a field of e_button!"};
inline constexpr WidgetKind kCheckBox{Field::e_check, "Check", "Can only create a CheckBox from a field of e_check!"};
inline constexpr WidgetKind kRadioButton{Field::e_radio, "Radio",
                                         "Can only create a RadioButton from a field of e_radio!"};
inline constexpr WidgetKind kTextWidget{Field::e_text, "Text", "Can only create a TextWidget from a field of e_text!"};
inline constexpr char kNoChoice[] = "Can only create a Choice (Combo/ListBox) from a field of e_choice!";
inline constexpr WidgetKind kComboBox{Field::e_choice, "ComboBox", kNoChoice, true};
inline constexpr WidgetKind kListBox{Field::e_choice, "ListBox", kNoChoice};
inline constexpr WidgetKind kSignatureWidget{Field::e_signature, "Signature",
                                             "Can only create a SignatureWidget from a field of Type e_signature!"};

Widget CreateWidget(SDF::Document& doc, const Rect& rect, const Field& field);
Widget CreateWidget(SDF::Document& doc, const Rect& rect, const Field& field, const WidgetKind& kind);
// With a new field. An empty name stands for one that nobody has, such as "Text1".
Widget CreateWidget(SDF::Document& doc, const Rect& rect, const UString& name, const WidgetKind& kind);

UString MakeFieldName(SDF::Document& doc, const WidgetKind& kind);

}  // namespace qox::PDF
