/* The documents that were used last, each with a picture of its first page, kept on the disk for the next run.
 *
 * One process at a time can use the cache. Until QOX_RecentlyUsedCacheInitializeRecentlyUsedCache has been called the
 * other functions do nothing, and later they fail only for a null string: a document that can't be kept is just missing.
 * Names are strings of the caller and stay his.
 */
#ifndef QOX_RECENTLYUSEDCACHE_H
#define QOX_RECENTLYUSEDCACHE_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Opens the cache on the first call, and sets how many documents it keeps, how many bytes it takes and which part of
 * the free disk (0 to 1). What was not used for longest goes first. Fails when caching on the disk is switched off or
 * another process uses the cache. */
QOX_Exception QOX_RecentlyUsedCacheInitializeRecentlyUsedCache(uint32_t max_documents, uint64_t max_bytes,
                                                               double max_fraction);

/* Notes that the document was used now. */
QOX_Exception QOX_RecentlyUsedCacheAccessDocument(QOX_UString document);

/* Forgets the document and deletes its picture. */
QOX_Exception QOX_RecentlyUsedCacheRemoveDocument(QOX_UString document);

/* The path of the document's picture, a PNG file, or an empty string when there is none. The caller frees the result
 * with QOX_UStringDestroy. */
QOX_Exception QOX_RecentlyUsedCacheGetBitmapPathIfExists(QOX_UString document, QOX_UString* result);

/* Forgets all documents. */
QOX_Exception QOX_RecentlyUsedCacheResetCache(void);

#ifdef __cplusplus
}
#endif

#endif
