/* Walking through what the library lists: items (QOX_Iterator), or keys with values (QOX_DictIterator).
 *
 *   for (QOX_IteratorHasNext(it, &more); more; QOX_IteratorNext(it), QOX_IteratorHasNext(it, &more)) {
 *     QOX_IteratorCurrent(it, &item);
 *     ...
 *   }
 *   QOX_IteratorDestroy(it);
 *
 * The caller owns an iterator and uses it from one thread at a time. It must not outlive what it walks through.
 * A null iterator is an error, except where a function says otherwise.
 */
#ifndef QOX_ITERATOR_H
#define QOX_ITERATOR_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* True while there is a current item. */
QOX_Exception QOX_IteratorHasNext(QOX_Iterator iterator, bool* result);

/* The address of the current item, whose type the function that made the iterator tells. It belongs to the iterator
 * and is valid until that moves, is assigned to or is destroyed. Fails when there is no current item. */
QOX_Exception QOX_IteratorCurrent(QOX_Iterator iterator, void** result);

/* Steps to the next item. Fails when there is no current item. */
QOX_Exception QOX_IteratorNext(QOX_Iterator iterator);

/* Sets *target to the place of source. A null *target becomes a new iterator that the caller owns; a null source
 * destroys *target and makes it null. Fails, and changes nothing, when the two walk through different kinds. */
QOX_Exception QOX_IteratorAssign(QOX_Iterator source, QOX_Iterator* target);

/* Frees the iterator; null is allowed. */
QOX_Exception QOX_IteratorDestroy(QOX_Iterator iterator);

/* True while there is a current pair. Both functions are the same. */
QOX_Exception QOX_DictIteratorHasCurrent(QOX_DictIterator iterator, bool* result);
QOX_Exception QOX_DictIteratorHasNext(QOX_DictIterator iterator, bool* result);

/* The current key or value; it belongs to the document. Fails when there is no current pair. */
QOX_Exception QOX_DictIteratorKey(QOX_DictIterator iterator, QOX_Obj* result);
QOX_Exception QOX_DictIteratorValue(QOX_DictIterator iterator, QOX_Obj* result);

/* Steps to the next pair. Fails when there is no current pair. */
QOX_Exception QOX_DictIteratorNext(QOX_DictIterator iterator);

/* As QOX_IteratorAssign. */
QOX_Exception QOX_DictIteratorAssign(QOX_DictIterator source, QOX_DictIterator* target);

/* Frees the iterator; null is allowed. */
QOX_Exception QOX_DictIteratorDestroy(QOX_DictIterator iterator);

#ifdef __cplusplus
}
#endif

#endif
