// What fields hold. A change reaches the states of the widgets and the marked options of a list, but neither their
// appearances nor scripts.
//
//   text: (string) or a stream     check box, radio button: /State, one of the appearances of its widgets, or /Off
//   choice: (string) or an array   signature: its dictionary
#pragma once

#include "pdf/field/Field.h"

namespace qox::PDF {

SDF::Obj* GetFieldValue(Field field);  // null when it is empty
// A value of the field as users read it: the options of a choice as they are shown, one a line. Null gives an empty
// text.
UString GetValueText(Field field, const SDF::Obj* value);
bool GetFieldValueAsBool(Field field);  // is it switched on, or says anything but "Off" and "False"?

// The value that a text or a switch stands for. Null for push buttons and signatures, which have none.
SDF::ObjHolder MakeFieldValue(Field field, const UString& text);
SDF::ObjHolder MakeFieldValue(Field field, bool on);

// True when the field, or a widget of it, is another than before. Null empties it. The value is copied.
bool SetFieldValue(Field field, const SDF::Obj* value);
// These change neither push buttons nor signatures.
bool SetFieldValue(Field field, const UString& text);
bool SetFieldValue(Field field, bool on);

void SetDefaultValue(Field field, const SDF::Obj& value);  // that it has when its form is reset

inline constexpr char kOffState[] = "Off";
inline constexpr char kUsualOnState[] = "Yes";  // of buttons without appearances
// The appearance that a check box or radio button has when it is on; null when it has none.
const char* FindOnState(const SDF::Obj* widget);
bool HasState(Field field, const UString& state);  // as the appearance of any of its widgets
// The appearance of the button that /Opt has this text for, as it may when appearances have numbers as names. Of
// several, the one that is on; null when there is none.
const char* FindStateByText(Field field, const UString& text);
// Has a button without a state show the value of its field: readers would draw none of its appearances.
void ChooseAppearance(SDF::Obj& widget);
// Calls it otherwise. A value that stands for this appearance alone goes along, and one that has the new name already
// switches the widget on.
void RenameOnState(SDF::Obj& widget, StringRef name);

}  // namespace qox::PDF
