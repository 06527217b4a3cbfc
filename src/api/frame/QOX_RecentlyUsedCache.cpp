/*
 * Puts the cache of recently used documents behind C functions. Each call runs inside Guard, which
 * turns a thrown C++ error into the returned QOX_Exception and returns null on success, so no
 * exception crosses the C boundary.
 */
#include "lumosa/QOX_RecentlyUsedCache.h"

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "io/cache/RecentlyUsedCache.h"

using namespace qox::api;
namespace RecentlyUsedCache = qox::Common::RecentlyUsedCache;

QOX_Exception QOX_RecentlyUsedCacheInitializeRecentlyUsedCache(uint32_t max_documents, uint64_t max_bytes,
                                                               double max_fraction) {
  return Guard([&] { RecentlyUsedCache::InitializeRecentlyUsedCache(max_documents, max_bytes, max_fraction); });
}
QOX_Exception QOX_RecentlyUsedCacheAccessDocument(QOX_UString document) {
  return Guard([&] { RecentlyUsedCache::AccessDocument(Text(document)); });
}
QOX_Exception QOX_RecentlyUsedCacheRemoveDocument(QOX_UString document) {
  return Guard([&] { RecentlyUsedCache::RemoveDocument(Text(document)); });
}
// The path comes back as a new handle, which the caller has to destroy. If the lookup throws,
// *result is left unwritten.
QOX_Exception QOX_RecentlyUsedCacheGetBitmapPathIfExists(QOX_UString document, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(RecentlyUsedCache::GetBitmapPathIfExists(Text(document))); });
}
QOX_Exception QOX_RecentlyUsedCacheResetCache(void) { return Guard(RecentlyUsedCache::ResetCache); }
