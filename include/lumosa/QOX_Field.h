/* Fields of a form: what they are called, hold and allow.
 *
 * A QOX_Field is a record of the caller's that refers to a dictionary of the document: the field itself, or one of its
 * widgets, the places on pages where it shows. Both answer alike. A new value reaches the states of check boxes and
 * radio buttons; pages show new texts after QOX_FieldRefreshAppearance, and at once those that scripts calculate from
 * it. Values that a form keeps as XFA data go into its fields with the first change.
 */
#ifndef QOX_FIELD_H
#define QOX_FIELD_H

#include "lumosa/QOX_Rect.h"
#include "lumosa/QOX_ViewChangeCollection.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef enum QOX_FieldType {
  QOX_FieldButton,
  QOX_FieldCheck,
  QOX_FieldRadio,
  QOX_FieldText,
  QOX_FieldChoice,
  QOX_FieldSignature,
  QOX_FieldNull /* none of these */
} QOX_FieldType;

typedef enum QOX_FieldFlag {
  QOX_FieldReadOnly,
  QOX_FieldRequired,
  QOX_FieldNoExport,
  QOX_FieldPushbuttonFlag,
  QOX_FieldRadioFlag,
  QOX_FieldToggleToOff, /* a click on the chosen radio button switches it off */
  QOX_FieldRadiosInUnison,
  QOX_FieldMultiline,
  QOX_FieldPassword,
  QOX_FieldFileSelect,
  QOX_FieldNoSpellcheck,
  QOX_FieldNoScroll,
  QOX_FieldComb,
  QOX_FieldRichText,
  QOX_FieldCombo,
  QOX_FieldEdit,
  QOX_FieldSort,
  QOX_FieldMultiselect,
  QOX_FieldCommitOnSelChange
} QOX_FieldFlag;

typedef enum QOX_FieldTextJustification {
  QOX_FieldLeftJustified,
  QOX_FieldCentered,
  QOX_FieldRightJustified
} QOX_FieldTextJustification;

QOX_Exception QOX_FieldCreate(QOX_Obj field_dict, QOX_Field* result);
QOX_Exception QOX_FieldAssign(QOX_Field* left, const QOX_Field* right);
/* Frees what the record keeps; the field stays in its document. */
QOX_Exception QOX_FieldDestroy(QOX_Field* field);
QOX_Exception QOX_FieldIsValid(const QOX_Field* field, bool* result);
QOX_Exception QOX_FieldGetType(const QOX_Field* field, QOX_FieldType* result);
QOX_Exception QOX_FieldGetSDFObj(const QOX_Field* field, QOX_Obj* result);
/* Is the dictionary a widget, be it the field's as well? */
QOX_Exception QOX_FieldIsAnnot(const QOX_Field* field, bool* result);
/* With the names of the fields above it, such as "person.name"; the partial name is "name". The caller frees texts. */
QOX_Exception QOX_FieldGetName(const QOX_Field* field, QOX_UString* result);
QOX_Exception QOX_FieldGetPartialName(const QOX_Field* field, QOX_UString* result);
/* Gives it another full name. Fields above it are made when they are missing, and those that become empty go. Where a
 * field of this name and type exists, this one becomes a part of it, and its value that of both. */
QOX_Exception QOX_FieldRename(QOX_Field* field, QOX_UString new_name);

/* Values. Objects belong to the document and may be null. */

QOX_Exception QOX_FieldGetValue(const QOX_Field* field, QOX_Obj* result);
/* The state of a button, a text, or the chosen options as they are shown, one a line. */
QOX_Exception QOX_FieldGetValueAsString(const QOX_Field* field, QOX_UString* result);
QOX_Exception QOX_FieldGetValueAsBool(const QOX_Field* field, bool* result);
QOX_Exception QOX_FieldGetDefaultValue(const QOX_Field* field, QOX_Obj* result);
QOX_Exception QOX_FieldGetDefaultValueAsString(const QOX_Field* field, QOX_UString* result);
/* The result, which the caller frees, names the field when it has changed. A null value empties the field. */
QOX_Exception QOX_FieldSetValue(QOX_Field* field, QOX_Obj value, QOX_ViewChangeCollection* result);
/* These two leave push buttons and signatures as they are. The text names a state of a button, or options as they are
 * shown, one a line. Any other text is stored, and no button is on: QOX_FieldSetValueAsBool ticks a check box whatever
 * its state is called. Texts above the greatest length are kept whole, but comb fields show only their beginning. */
QOX_Exception QOX_FieldSetValueAsString(QOX_Field* field, QOX_UString value, QOX_ViewChangeCollection* result);
QOX_Exception QOX_FieldSetValueAsBool(QOX_Field* field, bool value, QOX_ViewChangeCollection* result);
/* The action for an event: 0 is the field's activation, the others are numbered as in QOX_AnnotGetTriggerAction. */
QOX_Exception QOX_FieldGetTriggerAction(const QOX_Field* field, int32_t trigger, QOX_Obj* result);

/* Signatures, see QOX_DigitalSignatureField.h */

/* Has a handler of the document sign the field with the next save. Returns the signature; null when there is no such
 * handler. */
QOX_Exception QOX_FieldUseSignatureHandler(QOX_Field* field, uint64_t handler, QOX_Obj* result);
/* Does a signature forbid to change the field? */
QOX_Exception QOX_FieldIsLockedByDigitalSignature(const QOX_Field* field, bool* result);

/* Attributes */

QOX_Exception QOX_FieldGetFlag(const QOX_Field* field, QOX_FieldFlag flag, bool* result);
QOX_Exception QOX_FieldSetFlag(QOX_Field* field, QOX_FieldFlag flag, bool value);
QOX_Exception QOX_FieldGetJustification(const QOX_Field* field, QOX_FieldTextJustification* result);
QOX_Exception QOX_FieldSetJustification(QOX_Field* field, QOX_FieldTextJustification justification);
/* -1: a text of any length */
QOX_Exception QOX_FieldGetMaxLen(const QOX_Field* field, int32_t* result);
QOX_Exception QOX_FieldSetMaxLen(QOX_Field* field, int32_t max_len);
/* The options of a choice, as they are shown. There is an empty text where there is no option. */
QOX_Exception QOX_FieldGetOptCount(const QOX_Field* field, int32_t* result);
QOX_Exception QOX_FieldGetOpt(const QOX_Field* field, int32_t index, QOX_UString* result);
/* An entry of the field or the nearest one above that has it */
QOX_Exception QOX_FieldFindInheritedAttribute(const QOX_Field* field, const char* attribute, QOX_Obj* result);

/* How the text of the field looks: its font, size and colour. The state belongs to the record, and lasts until
 * QOX_FieldDestroy. */
QOX_Exception QOX_FieldGetDefaultAppearance(QOX_Field* field, QOX_GState* result);

/* Widgets */

/* Makes all widgets of a text or choice field show its value. Buttons have a look for each of their states already. */
QOX_Exception QOX_FieldRefreshAppearance(QOX_Field* field);
QOX_Exception QOX_FieldEraseAppearance(QOX_Field* field);
QOX_Exception QOX_FieldGetUpdateRect(const QOX_Field* field, QOX_Rect* result); /* covers them all */
/* Makes the appearances that the field has on the page a part of its content; its widgets there leave page and form. */
QOX_Exception QOX_FieldFlatten(QOX_Field* field, QOX_Page page);

#ifdef __cplusplus
}
#endif

#endif
