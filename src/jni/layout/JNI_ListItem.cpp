/*
 * Lets Java fill a list item and ask for its place. AddList puts a further list inside the item,
 * and its handle goes to the functions in JNI_List.cpp, so lists can nest.
 */
#include "com_kavello_layout_ListItem.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, layout_ListItem_AddParagraph, jlong item) { return Call<QOX_ListItemAddParagraph>(env, item); }
NATIVE(jlong, layout_ListItem_AddList, jlong item) { return Call<QOX_ListItemAddList>(env, item); }
NATIVE(jint, layout_ListItem_Level, jlong item) { return Call<QOX_ListItemGetIndentationLevel>(env, item); }
NATIVE(jint, layout_ListItem_Id, jlong item) { return Call<QOX_ListItemGetListIdentifier>(env, item); }
NATIVE(jint, layout_ListItem_Index, jlong item) { return Call<QOX_ListItemGetItemIndex>(env, item); }
NATIVE(jlong, layout_ListItem_AsContentElement, jlong item) { return Call<QOX_ListItemAsContentElement>(env, item); }
