/* Number trees: sorted maps from integers to objects, such as the page labels of a document.
 *
 * A tree is its root dictionary, and belongs to its document as that does. Iterators go by the order of the keys (see
 * QOX_Iterator.h) and belong to the caller; after any other change of the tree they may only be freed.
 */
#ifndef QOX_NUMBERTREE_H
#define QOX_NUMBERTREE_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* A dictionary, which may be empty, as the tree that it is, and back. */
QOX_Exception QOX_NumberTreeCreate(QOX_Obj dict, QOX_NumberTree* result);
QOX_Exception QOX_NumberTreeCopy(QOX_NumberTree tree, QOX_NumberTree* result);
QOX_Exception QOX_NumberTreeGetSDFObj(QOX_NumberTree tree, QOX_Obj* result);
/* False only for null. */
QOX_Exception QOX_NumberTreeIsValid(QOX_NumberTree tree, bool* result);

/* The value, or null when the key is missing. */
QOX_Exception QOX_NumberTreeGetValue(QOX_NumberTree tree, int32_t key, QOX_Obj* result);
/* An iterator at the key, or at its end when the key is missing. */
QOX_Exception QOX_NumberTreeGetIterator(QOX_NumberTree tree, int32_t key, QOX_DictIterator* result);
QOX_Exception QOX_NumberTreeGetIteratorBegin(QOX_NumberTree tree, QOX_DictIterator* result);

/* Takes the place of an earlier value. Of a direct value the tree gets a copy. */
QOX_Exception QOX_NumberTreePut(QOX_NumberTree tree, int32_t key, QOX_Obj value);
/* Does nothing when the key is missing. */
QOX_Exception QOX_NumberTreeEraseKey(QOX_NumberTree tree, int32_t key);
/* Erases the pair where the iterator stands, which is at its end then. */
QOX_Exception QOX_NumberTreeErase(QOX_NumberTree tree, QOX_DictIterator position);

#ifdef __cplusplus
}
#endif

#endif
