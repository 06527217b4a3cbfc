// Documents for Java: opening, locking and saving them, and their pages.
#include "com_kavello_pdf_PDFDoc.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_PDFDoc_PDFDocCreate__) { return Call<QOX_PDFDocCreate>(env); }
NATIVE(jlong, pdf_PDFDoc_PDFDocCreate__Ljava_lang_String_2, jstring path) {
  return Call<QOX_PDFDocCreateFromUFilePath>(env, path);
}
NATIVE(jlong, pdf_PDFDoc_PDFDocCreate___3B, jbyteArray data) {
  return Enter(env, [&] {
    const std::vector<uint8_t> bytes = ReadBytes(env, data);
    QOX_PDFDoc doc = nullptr;
    Check([&] { return QOX_PDFDocCreateFromBuffer(bytes.data(), bytes.size(), &doc); });
    return ToJava(env, doc);
  });
}
NATIVE(void, pdf_PDFDoc_Close, jlong doc) { Call<QOX_PDFDocDestroy>(env, doc); }

NATIVE(jboolean, pdf_PDFDoc_IsEncrypted, jlong doc) { return Call<QOX_PDFDocIsEncrypted>(env, doc); }
NATIVE(jboolean, pdf_PDFDoc_InitSecurityHandler, jlong doc) {
  return Call<QOX_PDFDocInitSecurityHandler>(env, doc, jlong{0});
}
NATIVE(jboolean, pdf_PDFDoc_InitStdSecurityHandler, jlong doc, jstring password) {
  return Call<QOX_PDFDocInitStdSecurityHandlerUString>(env, doc, password);
}
NATIVE(jboolean, pdf_PDFDoc_InitStdSecurityHandlerBuffer, jlong doc, jbyteArray password) {
  return Enter(env, [&] {
    const std::vector<uint8_t> bytes = ReadBytes(env, password);
    bool opened = false;
    Check([&] {
      return QOX_PDFDocInitStdSecurityHandlerBuffer(reinterpret_cast<QOX_PDFDoc>(doc), bytes.data(), bytes.size(),
                                                    &opened);
    });
    return ToJava(env, opened);
  });
}
NATIVE(void, pdf_PDFDoc_RemoveSecurity, jlong doc) { Call<QOX_PDFDocRemoveSecurity>(env, doc); }

NATIVE(jboolean, pdf_PDFDoc_IsModified, jlong doc) { return Call<QOX_PDFDocIsModified>(env, doc); }
NATIVE(jboolean, pdf_PDFDoc_HasRepairedXRef, jlong doc) { return Call<QOX_PDFDocHasRepairedXRef>(env, doc); }
NATIVE(jboolean, pdf_PDFDoc_IsLinearized, jlong doc) { return Call<QOX_PDFDocIsLinearized>(env, doc); }

NATIVE(jlong, pdf_PDFDoc_GetDocInfo, jlong doc) { return Call<QOX_PDFDocGetDocInfo>(env, doc); }
NATIVE(jint, pdf_PDFDoc_GetPagesCount, jlong doc) { return Call<QOX_PDFDocGetPageCount>(env, doc); }
NATIVE(jlong, pdf_PDFDoc_GetPage, jlong doc, jint number) { return Call<QOX_PDFDocGetPage>(env, doc, number); }
NATIVE(jlong, pdf_PDFDoc_PageCreate, jlong doc, jlong media_box) {
  return Call<QOX_PDFDocPageCreate>(env, doc, media_box);
}
NATIVE(void, pdf_PDFDoc_PagePushFront, jlong doc, jlong page) { Call<QOX_PDFDocPagePushFront>(env, doc, page); }
NATIVE(void, pdf_PDFDoc_PagePushBack, jlong doc, jlong page) { Call<QOX_PDFDocPagePushBack>(env, doc, page); }
// The copies take the places of the pages in the caller's array.
NATIVE(jlongArray, pdf_PDFDoc_ImportPages, jlong doc, jlongArray pages, jboolean bookmarks) {
  return Enter(env, [&] {
    if (!pages) throw NothingToDo();
    const jsize count = env->GetArrayLength(pages);
    std::vector<QOX_Page> given(count), copies(count);
    env->GetLongArrayRegion(pages, 0, count, reinterpret_cast<jlong*>(given.data()));
    Check([&] {
      return QOX_PDFDocImportPages(reinterpret_cast<QOX_PDFDoc>(doc), given.data(), count, bookmarks, copies.data());
    });
    env->SetLongArrayRegion(pages, 0, count, reinterpret_cast<const jlong*>(copies.data()));
    return pages;
  });
}

NATIVE(void, pdf_PDFDoc_Save__JLjava_lang_String_2JLcom_kavello_pdf_ProgressMonitor_2, jlong doc, jstring path,
       jlong flags, jobject) {
  Call<QOX_PDFDocSave>(env, doc, path, flags);
}
NATIVE(jbyteArray, pdf_PDFDoc_Save__JJLcom_kavello_pdf_ProgressMonitor_2, jlong doc, jlong flags, jobject) {
  return Enter(env, [&] {
    const uint8_t* data = nullptr;
    uint64_t size = 0;
    Check([&] {
      return QOX_PDFDocSaveMemoryBuffer(reinterpret_cast<QOX_PDFDoc>(doc), static_cast<uint32_t>(flags), &data, &size);
    });
    return NewBytes(env, data, size);
  });
}
NATIVE(void, pdf_PDFDoc_SaveViewerOptimized, jlong doc, jstring path, jlong options) {
  Call<QOX_PDFDocSaveViewerOptimized>(env, doc, path, options);
}

NATIVE(void, pdf_PDFDoc_Lock, jlong doc) { Call<QOX_PDFDocLock>(env, doc); }
NATIVE(void, pdf_PDFDoc_Unlock, jlong doc) { Call<QOX_PDFDocUnlock>(env, doc); }
NATIVE(jboolean, pdf_PDFDoc_TryLock, jlong doc, jint milliseconds) {
  return Call<QOX_PDFDocTimedLock>(env, doc, milliseconds);
}
NATIVE(void, pdf_PDFDoc_LockRead, jlong doc) { Call<QOX_PDFDocLockRead>(env, doc); }
NATIVE(void, pdf_PDFDoc_UnlockRead, jlong doc) { Call<QOX_PDFDocUnlockRead>(env, doc); }
NATIVE(jboolean, pdf_PDFDoc_TryLockRead, jlong doc, jint milliseconds) {
  return Call<QOX_PDFDocTimedLockRead>(env, doc, milliseconds);
}
