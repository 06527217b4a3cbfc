/* Several people annotate their copies of a document. Each viewer tells what was changed in it, as XFDF, and merges
 * what the program has received from the others.
 *
 *   QOX_PDFViewGetExternalAnnotManager(view, author, &manager, QOX_ReviewAuthored);
 *   QOX_ExternalAnnotManagerTakeSnapshot(manager, label, &changes);   after each change; send it to the others
 *   QOX_ExternalAnnotManagerMergeXFDF(manager, received);
 *
 * Texts that come back are new ones, which the caller frees with QOX_UStringDestroy. The manager has the document for
 * itself while it works, and is used by one thread.
 */
#ifndef QOX_EXTERNALANNOTMANAGER_H
#define QOX_EXTERNALANNOTMANAGER_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_ExternalAnnotManagerBody* QOX_ExternalAnnotManager;

enum {
  QOX_ReviewAuthored, /* comments of the others show, but are no part of the document */
  QOX_ReviewTeacher,  /* all change the same comments */
  QOX_ReviewStudent   /* the same, but an undo takes back no change of the others. Updates can't be saved. */
};

/* Drops the handle in the variable, which may be null. */
QOX_Exception QOX_ExternalAnnotManagerDestroy(QOX_ExternalAnnotManager* manager);

/* Own changes that come back are left out. */
QOX_Exception QOX_ExternalAnnotManagerMergeXFDF(QOX_ExternalAnnotManager manager, QOX_UString xfdf);
/* Records a step, see QOX_PDFViewTakeSnapshot. The result is {'xfdf':'...'}, with the XFDF as it is. */
QOX_Exception QOX_ExternalAnnotManagerTakeSnapshot(QOX_ExternalAnnotManager manager, QOX_UString info,
                                                   QOX_UString* result);
/* The results are the label of the step; one that is an object gets the member 'xfdf', with what has changed by this.
 */
QOX_Exception QOX_ExternalAnnotManagerUndo(QOX_ExternalAnnotManager manager, QOX_UString* result);
QOX_Exception QOX_ExternalAnnotManagerRedo(QOX_ExternalAnnotManager manager, QOX_UString* result);
QOX_Exception QOX_ExternalAnnotManagerGetNextUndoInfo(QOX_ExternalAnnotManager manager, QOX_UString* result);
QOX_Exception QOX_ExternalAnnotManagerGetNextRedoInfo(QOX_ExternalAnnotManager manager, QOX_UString* result);
/* What the last snapshot, undo or redo has changed */
QOX_Exception QOX_ExternalAnnotManagerGetLastXFDF(QOX_ExternalAnnotManager manager, QOX_UString* result);
/* {"annots": [{"op": "add", "id": ..., "parent_id": ..., "author": ..., "xfdf": ...}, ...]}; also "modify", "remove" */
QOX_Exception QOX_ExternalAnnotManagerGetLastJSON(QOX_ExternalAnnotManager manager, QOX_UString* result);

#ifdef __cplusplus
}
#endif

#endif
