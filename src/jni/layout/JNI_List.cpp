/*
 * Lets Java number, extend and inspect a list of a flowing document through its handle. AddItem
 * returns the handle that the functions in JNI_ListItem.cpp work on.
 */
#include "com_kavello_layout_List.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(void, layout_List_SetNumberFormat, jlong list, jint format, jstring text, jboolean cascade) {
  Call<QOX_ListSetNumberFormat>(env, list, format, text, cascade);
}
NATIVE(void, layout_List_SetStartIndex, jlong list, jint start) { Call<QOX_ListSetStartIndex>(env, list, start); }
NATIVE(jlong, layout_List_AddItem, jlong list) { return Call<QOX_ListAddItem>(env, list); }
// Returns nothing, so Java goes on with the same list handle.
NATIVE(void, layout_List_ContinueList, jlong list) { Call<QOX_ListContinueList>(env, list); }
// The short Java names Level and Id stand for the indentation level and the list identifier in the
// library.
NATIVE(jint, layout_List_Level, jlong list) { return Call<QOX_ListGetIndentationLevel>(env, list); }
NATIVE(jint, layout_List_Id, jlong list) { return Call<QOX_ListGetListIdentifier>(env, list); }
NATIVE(jlong, layout_List_AsContentElement, jlong list) { return Call<QOX_ListAsContentElement>(env, list); }
