/* A recorded state of a document's history: see QOX_UndoManager.h. */
#ifndef QOX_DOCSNAPSHOT_H
#define QOX_DOCSNAPSHOT_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* New for the caller, who drops it with QOX_DocSnapshotDestroy. It needs neither its document nor what gave it. */
typedef struct QOX_DocSnapshotBody* QOX_DocSnapshot;

/* False for a snapshot that stands for no state. */
QOX_Exception QOX_DocSnapshotIsValid(QOX_DocSnapshot snapshot, bool* result);
QOX_Exception QOX_DocSnapshotGetHash(QOX_DocSnapshot snapshot, uint32_t* result);
/* Compares the hashes. */
QOX_Exception QOX_DocSnapshotEquals(QOX_DocSnapshot snapshot, QOX_DocSnapshot other, bool* result);
/* Null is allowed. */
QOX_Exception QOX_DocSnapshotDestroy(QOX_DocSnapshot snapshot);

#ifdef __cplusplus
}
#endif

#endif
