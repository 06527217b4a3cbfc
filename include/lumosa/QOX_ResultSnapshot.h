/* What a step in a document's history did: see QOX_UndoManager.h. */
#ifndef QOX_RESULTSNAPSHOT_H
#define QOX_RESULTSNAPSHOT_H

#include "lumosa/QOX_DocSnapshot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* New for the caller, who drops it with QOX_ResultSnapshotDestroy. */
typedef struct QOX_ResultSnapshotBody* QOX_ResultSnapshot;

/* The states after and before the step. */
QOX_Exception QOX_ResultSnapshotCurrentState(QOX_ResultSnapshot step, QOX_DocSnapshot* result);
QOX_Exception QOX_ResultSnapshotPreviousState(QOX_ResultSnapshot step, QOX_DocSnapshot* result);
/* Whether the step worked. */
QOX_Exception QOX_ResultSnapshotIsOk(QOX_ResultSnapshot step, bool* result);
/* Whether it changed nothing. */
QOX_Exception QOX_ResultSnapshotIsNullTransition(QOX_ResultSnapshot step, bool* result);
/* Null is allowed. */
QOX_Exception QOX_ResultSnapshotDestroy(QOX_ResultSnapshot step);

#ifdef __cplusplus
}
#endif

#endif
