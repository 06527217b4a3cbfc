/* Undo and redo: the states of a document that its user goes back to, and forward again.
 *
 * Take a snapshot after each change that the user may want to undo. The history belongs to the document, and every undo
 * manager of that works on the same one. A step that can't be made is no error, but changes nothing.
 */
#ifndef QOX_UNDOMANAGER_H
#define QOX_UNDOMANAGER_H

#include "lumosa/QOX_ResultSnapshot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Keeps its document alive. The caller drops it with QOX_UndoManagerDestroy. */
typedef struct QOX_UndoManagerBody* QOX_UndoManager;

/* A new undo manager of the document, whose history begins now if it had none. */
QOX_Exception QOX_PDFDocGetUndoManager(QOX_PDFDoc doc, QOX_UndoManager* result);
/* Null is allowed. */
QOX_Exception QOX_UndoManagerDestroy(QOX_UndoManager manager);

/* Records what changed since the last state as a new one. States that were undone can't be redone then. */
QOX_Exception QOX_UndoManagerTakeSnapshot(QOX_UndoManager manager, QOX_ResultSnapshot* result);

/* Back to the state before. Changes that were not recorded are lost. */
QOX_Exception QOX_UndoManagerUndo(QOX_UndoManager manager, QOX_ResultSnapshot* result);
QOX_Exception QOX_UndoManagerCanUndo(QOX_UndoManager manager, bool* result);
/* The state that this would lead to. */
QOX_Exception QOX_UndoManagerGetNextUndoSnapshot(QOX_UndoManager manager, QOX_DocSnapshot* result);

/* Forward to the next state; not with changes that were not recorded. */
QOX_Exception QOX_UndoManagerRedo(QOX_UndoManager manager, QOX_ResultSnapshot* result);
QOX_Exception QOX_UndoManagerCanRedo(QOX_UndoManager manager, bool* result);
QOX_Exception QOX_UndoManagerGetNextRedoSnapshot(QOX_UndoManager manager, QOX_DocSnapshot* result);

/* A snapshot that stands for no state. The history stays as it is. */
QOX_Exception QOX_UndoManagerDiscardAllSnapshots(QOX_UndoManager manager, QOX_DocSnapshot* result);

#ifdef __cplusplus
}
#endif

#endif
