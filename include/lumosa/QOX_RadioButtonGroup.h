/* Radio buttons: several widgets of one field, of which one is on. */
#ifndef QOX_RADIOBUTTONGROUP_H
#define QOX_RADIOBUTTONGROUP_H

#include "lumosa/QOX_WidgetAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Refers to the field of the buttons. The caller frees it; field and buttons stay in their document. */
typedef struct QOX_RadioButtonGroupBody* QOX_RadioButtonGroup;

/* From the field or one of its buttons. */
QOX_Exception QOX_RadioButtonGroupCreateFromField(const QOX_Field* field, QOX_RadioButtonGroup* result);
/* The field with this full name, or a new one. An empty name stands for one that no field has. */
QOX_Exception QOX_RadioButtonGroupCreate(QOX_PDFDoc doc, QOX_UString field_name, QOX_RadioButtonGroup* result);
QOX_Exception QOX_RadioButtonGroupCopy(QOX_RadioButtonGroup group, QOX_RadioButtonGroup* result);
QOX_Exception QOX_RadioButtonGroupAssign(QOX_RadioButtonGroup left, QOX_RadioButtonGroup right);
QOX_Exception QOX_RadioButtonGroupDestroy(QOX_RadioButtonGroup group);
/* The first button is on. The state is the field's value when the new button is on; an empty text stands for one that
 * no other button has. */
QOX_Exception QOX_RadioButtonGroupAdd(QOX_RadioButtonGroup group, const QOX_Rect* position, const char* on_state,
                                      QOX_RadioButtonWidget* result);
QOX_Exception QOX_RadioButtonGroupGetNumButtons(QOX_RadioButtonGroup group, int32_t* result);
QOX_Exception QOX_RadioButtonGroupGetButton(QOX_RadioButtonGroup group, uint32_t index, QOX_RadioButtonWidget* result);
QOX_Exception QOX_RadioButtonGroupGetField(QOX_RadioButtonGroup group, QOX_Field* result);
QOX_Exception QOX_RadioButtonGroupAddGroupButtonsToPage(QOX_RadioButtonGroup group, QOX_Page page);

QOX_Exception QOX_RadioButtonWidgetCreateFromObj(QOX_Obj dictionary, QOX_RadioButtonWidget* result);
QOX_Exception QOX_RadioButtonWidgetCreateFromAnnot(QOX_Annot annot, QOX_RadioButtonWidget* result);
QOX_Exception QOX_RadioButtonWidgetIsEnabled(QOX_RadioButtonWidget widget, bool* result);
/* Switches it on, and the others of its group off. */
QOX_Exception QOX_RadioButtonWidgetEnableButton(QOX_RadioButtonWidget widget);
QOX_Exception QOX_RadioButtonWidgetGetGroup(QOX_RadioButtonWidget widget, QOX_RadioButtonGroup* result);

#ifdef __cplusplus
}
#endif

#endif
