#include "com_kavello_pdf_Bookmark.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, pdf_Bookmark_Create, jlong doc, jstring title) { return Call<QOX_BookmarkCreate>(env, doc, title); }
NATIVE(jboolean, pdf_Bookmark_IsValid, jlong bookmark) { return Call<QOX_BookmarkIsValid>(env, bookmark); }
NATIVE(jboolean, pdf_Bookmark_HasChildren, jlong bookmark) { return Call<QOX_BookmarkHasChildren>(env, bookmark); }
NATIVE(jlong, pdf_Bookmark_GetNext, jlong bookmark) { return Call<QOX_BookmarkGetNext>(env, bookmark); }
NATIVE(jlong, pdf_Bookmark_GetPrev, jlong bookmark) { return Call<QOX_BookmarkGetPrev>(env, bookmark); }
NATIVE(jlong, pdf_Bookmark_GetFirstChild, jlong bookmark) { return Call<QOX_BookmarkGetFirstChild>(env, bookmark); }
NATIVE(jlong, pdf_Bookmark_GetLastChild, jlong bookmark) { return Call<QOX_BookmarkGetLastChild>(env, bookmark); }
NATIVE(jlong, pdf_Bookmark_GetParent, jlong bookmark) { return Call<QOX_BookmarkGetParent>(env, bookmark); }
NATIVE(jint, pdf_Bookmark_GetIndent, jlong bookmark) { return Call<QOX_BookmarkGetIndent>(env, bookmark); }
NATIVE(jlong, pdf_Bookmark_Find, jlong start, jstring title) { return Call<QOX_BookmarkFind>(env, start, title); }
NATIVE(jlong, pdf_Bookmark_AddChild__JLjava_lang_String_2, jlong parent, jstring title) {
  return Call<QOX_BookmarkAddNewChild>(env, parent, title);
}
NATIVE(void, pdf_Bookmark_AddChild__JJ, jlong parent, jlong bookmark) {
  Call<QOX_BookmarkAddChild>(env, parent, bookmark);
}
NATIVE(jlong, pdf_Bookmark_AddNext__JLjava_lang_String_2, jlong bookmark, jstring title) {
  return Call<QOX_BookmarkAddNewNext>(env, bookmark, title);
}
NATIVE(void, pdf_Bookmark_AddNext__JJ, jlong bookmark, jlong next) { Call<QOX_BookmarkAddNext>(env, bookmark, next); }
NATIVE(jlong, pdf_Bookmark_AddPrev__JLjava_lang_String_2, jlong bookmark, jstring title) {
  return Call<QOX_BookmarkAddNewPrev>(env, bookmark, title);
}
NATIVE(void, pdf_Bookmark_AddPrev__JJ, jlong bookmark, jlong previous) {
  Call<QOX_BookmarkAddPrev>(env, bookmark, previous);
}
NATIVE(void, pdf_Bookmark_Delete, jlong bookmark) { Call<QOX_BookmarkDelete>(env, bookmark); }
NATIVE(void, pdf_Bookmark_Unlink, jlong bookmark) { Call<QOX_BookmarkUnlink>(env, bookmark); }
NATIVE(jboolean, pdf_Bookmark_IsOpen, jlong bookmark) { return Call<QOX_BookmarkIsOpen>(env, bookmark); }
NATIVE(void, pdf_Bookmark_SetOpen, jlong bookmark, jboolean open) { Call<QOX_BookmarkSetOpen>(env, bookmark, open); }
NATIVE(jint, pdf_Bookmark_GetOpenCount, jlong bookmark) { return Call<QOX_BookmarkGetOpenCount>(env, bookmark); }
NATIVE(jstring, pdf_Bookmark_GetTitle, jlong bookmark) { return Call<QOX_BookmarkGetTitle>(env, bookmark); }
NATIVE(jlong, pdf_Bookmark_GetTitleObj, jlong bookmark) { return Call<QOX_BookmarkGetTitleObj>(env, bookmark); }
NATIVE(void, pdf_Bookmark_SetTitle, jlong bookmark, jstring title) { Call<QOX_BookmarkSetTitle>(env, bookmark, title); }
NATIVE(jlong, pdf_Bookmark_GetAction, jlong bookmark) { return Call<QOX_BookmarkGetAction>(env, bookmark); }
NATIVE(void, pdf_Bookmark_SetAction, jlong bookmark, jlong action) {
  Call<QOX_BookmarkSetAction>(env, bookmark, action);
}
NATIVE(void, pdf_Bookmark_RemoveAction, jlong bookmark) { Call<QOX_BookmarkRemoveAction>(env, bookmark); }
NATIVE(jint, pdf_Bookmark_GetFlags, jlong bookmark) { return Call<QOX_BookmarkGetFlags>(env, bookmark); }
NATIVE(void, pdf_Bookmark_SetFlags, jlong bookmark, jint flags) { Call<QOX_BookmarkSetFlags>(env, bookmark, flags); }
NATIVE(jdoubleArray, pdf_Bookmark_GetColor, jlong bookmark) {
  return CallFor<jdoubleArray, QOX_BookmarkGetColor>(env, bookmark);
}
NATIVE(void, pdf_Bookmark_SetColor, jlong bookmark, jdouble red, jdouble green, jdouble blue) {
  Call<QOX_BookmarkSetColor>(env, bookmark, red, green, blue);
}
