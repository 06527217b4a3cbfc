/* Actions: what happens when a link is followed, a page opens or a button is pressed. An action belongs to its document
 * and is never freed. A destination where an action is expected stands for going there.
 */
#ifndef QOX_ACTION_H
#define QOX_ACTION_H

#include "lumosa/QOX_KeyStrokeActionResult.h"
#include "lumosa/QOX_KeyStrokeEventData.h"
#include "lumosa/QOX_Obj.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef enum QOX_ActionType {
  QOX_ActionGoTo,
  QOX_ActionGoToR,
  QOX_ActionGoToE,
  QOX_ActionLaunch,
  QOX_ActionThread,
  QOX_ActionURI,
  QOX_ActionSound,
  QOX_ActionMovie,
  QOX_ActionHide,
  QOX_ActionNamed,
  QOX_ActionSubmitForm,
  QOX_ActionResetForm,
  QOX_ActionImportData,
  QOX_ActionJavaScript,
  QOX_ActionSetOCGState,
  QOX_ActionRendition,
  QOX_ActionTrans,
  QOX_ActionGoTo3DView,
  QOX_ActionRichMediaExecute,
  QOX_ActionGoToDp,
  QOX_ActionUnknown
} QOX_ActionType;

/* The flags of an action that submits or resets a form. */
typedef enum QOX_ActionFormActionFlag {
  QOX_ActionExclude, /* the fields that it names are left out */
  QOX_ActionIncludeNoValueFields,
  QOX_ActionExportFormat, /* as an HTML form */
  QOX_ActionGetMethod,
  QOX_ActionSubmitCoordinates,
  QOX_ActionXFDF,
  QOX_ActionIncludeAppendSaves,
  QOX_ActionIncludeAnnotations,
  QOX_ActionSubmitPDF, /* the whole document */
  QOX_ActionCanonicalFormat,
  QOX_ActionExclNonUserAnnots,
  QOX_ActionExclFKey,
  QOX_ActionEmbedForm = 13
} QOX_ActionFormActionFlag;

/* New actions */

QOX_Exception QOX_ActionCreateGoto(QOX_Destination destination, QOX_Action* result);
/* The document learns the key as the name of the destination. */
QOX_Exception QOX_ActionCreateGotoWithKey(QOX_ByteString key, QOX_Destination destination, QOX_Action* result);
/* To a page of another document; pages count from 0 here. */
QOX_Exception QOX_ActionCreateGotoRemote(QOX_FileSpec file, int32_t page_number, QOX_Action* result);
QOX_Exception QOX_ActionCreateGotoRemoteSetNewWindow(QOX_FileSpec file, int32_t page_number, bool new_window,
                                                     QOX_Action* result);
QOX_Exception QOX_ActionCreateURI(QOX_SDFDoc doc, const char* uri, QOX_Action* result);
QOX_Exception QOX_ActionCreateURIWithUString(QOX_SDFDoc doc, QOX_UString uri, QOX_Action* result);
QOX_Exception QOX_ActionCreateSubmitForm(QOX_FileSpec url, QOX_Action* result);
QOX_Exception QOX_ActionCreateLaunch(QOX_SDFDoc doc, const char* path, QOX_Action* result);
QOX_Exception QOX_ActionCreateHideField(QOX_SDFDoc doc, const char* const* field_names, int32_t count,
                                        QOX_Action* result);
QOX_Exception QOX_ActionCreateImportData(QOX_SDFDoc doc, const char* path, QOX_Action* result);
QOX_Exception QOX_ActionCreateResetForm(QOX_SDFDoc doc, QOX_Action* result);
QOX_Exception QOX_ActionCreateJavaScript(QOX_SDFDoc doc, const char* script, QOX_Action* result);

QOX_Exception QOX_ActionCreate(QOX_Obj object, QOX_Action* result);
QOX_Exception QOX_ActionCopy(QOX_Action action, QOX_Action* result);                /* the same one */
QOX_Exception QOX_ActionCompare(QOX_Action action, QOX_Action other, bool* result); /* true for the same one */
QOX_Exception QOX_ActionIsValid(QOX_Action action, bool* result);
QOX_Exception QOX_ActionGetSDFObj(QOX_Action action, QOX_Obj* result);

QOX_Exception QOX_ActionGetType(QOX_Action action, QOX_ActionType* result);
/* Null when it leads to no place. */
QOX_Exception QOX_ActionGetDest(QOX_Action action, QOX_Destination* result);
/* The action that follows this one, or an array of them; null when it is the last. */
QOX_Exception QOX_ActionGetNext(QOX_Action action, QOX_Action* result);
/* The action, and those that follow it, as elements of XFDF; the caller frees the text. */
QOX_Exception QOX_ActionGetXFDF(QOX_Action action, QOX_UString* result);
QOX_Exception QOX_Action_GetFormActionFlag(QOX_Action action, QOX_ActionFormActionFlag flag, bool* result);
QOX_Exception QOX_Action_SetFormActionFlag(QOX_Action action, QOX_ActionFormActionFlag flag, bool value);
/* Whether the action, or one that follows it, changes the document. */
QOX_Exception QOX_ActionNeedsWriteLock(QOX_Action action, bool* result);

/* Hides or resets fields, imports form data or runs a script, when the action is for that. Others do nothing: where
 * they lead to is for the program to see. What follows the action isn't run. Scripts run once they are allowed, see
 * QOX_LumosaEnableJavaScript. */
QOX_Exception QOX_Action_Execute(QOX_Action action);
/* Asks the scripts of a field about a change of its text. The caller frees the result. */
QOX_Exception QOX_ActionExecuteKeyStrokeAction(QOX_Action action, QOX_KeyStrokeEventData data,
                                               QOX_KeyStrokeActionResult* result);

#ifdef __cplusplus
}
#endif

#endif
