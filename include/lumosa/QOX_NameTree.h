/* Name trees: sorted maps from byte strings to objects, such as the named destinations of a document.
 *
 * A tree is its root dictionary, and belongs to its document as that does. Iterators go by the order of the keys (see
 * QOX_Iterator.h) and belong to the caller; after any other change of the tree they may only be freed.
 */
#ifndef QOX_NAMETREE_H
#define QOX_NAMETREE_H

#include "lumosa/QOX_Obj.h"

#ifdef __cplusplus
extern "C" {
#endif

/* The tree of this name, such as "Dests", in the document's /Names dictionary. It is made when it is missing. */
QOX_Exception QOX_NameTreeCreate(QOX_SDFDoc doc, const char* name, QOX_NameTree* result);
/* The same, but null when it is missing. */
QOX_Exception QOX_NameTreeFind(QOX_SDFDoc doc, const char* name, QOX_NameTree* result);
/* A dictionary as the tree that it is, and back. */
QOX_Exception QOX_NameTreeCreateFromObj(QOX_Obj dict, QOX_NameTree* result);
QOX_Exception QOX_NameTreeCopy(QOX_NameTree tree, QOX_NameTree* result);
QOX_Exception QOX_NameTreeGetSDFObj(QOX_NameTree tree, QOX_Obj* result);
/* False only for null. */
QOX_Exception QOX_NameTreeIsValid(QOX_NameTree tree, bool* result);

/* The value, or null when the key is missing. */
QOX_Exception QOX_NameTreeGetValue(QOX_NameTree tree, QOX_ByteString key, QOX_Obj* result);
/* An iterator at the key, or at its end when the key is missing. */
QOX_Exception QOX_NameTreeGetIterator(QOX_NameTree tree, QOX_ByteString key, QOX_DictIterator* result);
QOX_Exception QOX_NameTreeGetIteratorBegin(QOX_NameTree tree, QOX_DictIterator* result);

/* Takes the place of an earlier value. Of a direct value the tree gets a copy. */
QOX_Exception QOX_NameTreePut(QOX_NameTree tree, QOX_ByteString key, QOX_Obj value);
/* Does nothing when the key is missing. */
QOX_Exception QOX_NameTreeEraseKey(QOX_NameTree tree, QOX_ByteString key);
/* Erases the pair where the iterator stands, which is at its end then. */
QOX_Exception QOX_NameTreeErase(QOX_NameTree tree, QOX_DictIterator position);

#ifdef __cplusplus
}
#endif

#endif
