#include "com_kavello_common_RecentlyUsedCache.h"
#include "io/cache/RecentlyUsedCache.h"
#include "jni/frame/Call.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::java;

NATIVE(void, common_RecentlyUsedCache_InitializeRecentlyUsedCache, jlong max_documents, jlong max_bytes,
       jdouble max_fraction) {
  Call<QOX_RecentlyUsedCacheInitializeRecentlyUsedCache>(env, max_documents, max_bytes, max_fraction);
}
NATIVE(void, common_RecentlyUsedCache_AccessDocument__Ljava_lang_String_2, jstring document) {
  Call<QOX_RecentlyUsedCacheAccessDocument>(env, document);
}
NATIVE(void, common_RecentlyUsedCache_AccessDocument__Ljava_lang_String_2J, jstring name, jlong document) {
  Enter(env, [&] {
    std::u16string text = ReadString(env, name);
    SDF::Document& doc = api::Unwrap<SDF::Document>(reinterpret_cast<QOX_SDFDoc>(document));
    Common::RecentlyUsedCache::AccessDocument(UString::Borrow(&text), doc.GetUUID());
  });
}
NATIVE(void, common_RecentlyUsedCache_RemoveDocument, jstring document) {
  Call<QOX_RecentlyUsedCacheRemoveDocument>(env, document);
}
NATIVE(jstring, common_RecentlyUsedCache_GetBitmapPathIfExists, jstring document) {
  return Call<QOX_RecentlyUsedCacheGetBitmapPathIfExists>(env, document);
}
NATIVE(void, common_RecentlyUsedCache_ResetCache) { Call<QOX_RecentlyUsedCacheResetCache>(env); }
NATIVE(void, common_RecentlyUsedCache_RenameDocument, jstring old_name, jstring new_name) {
  Enter(env, [&] {
    std::u16string from = ReadString(env, old_name), to = ReadString(env, new_name);
    Common::RecentlyUsedCache::RenameDocument(UString::Borrow(&from), UString::Borrow(&to));
  });
}
