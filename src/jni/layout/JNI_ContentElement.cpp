/*
 * Offers Java the conversions from a general content element to a specific kind, such as a
 * paragraph or a table. Each function passes the element's handle to the library's conversion for
 * that kind. What comes back for an element of another kind is decided there, as no kind is
 * checked here.
 */
#include "com_kavello_layout_ContentElement.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, layout_ContentElement_AsContentNode, jlong element) {
  return Call<QOX_ContentElementAsContentNode>(env, element);
}
NATIVE(jlong, layout_ContentElement_AsParagraph, jlong element) {
  return Call<QOX_ContentElementAsParagraph>(env, element);
}
NATIVE(jlong, layout_ContentElement_AsTable, jlong element) { return Call<QOX_ContentElementAsTable>(env, element); }
NATIVE(jlong, layout_ContentElement_AsTableRow, jlong element) {
  return Call<QOX_ContentElementAsTableRow>(env, element);
}
NATIVE(jlong, layout_ContentElement_AsTableCell, jlong element) {
  return Call<QOX_ContentElementAsTableCell>(env, element);
}
// The way back from a list is AsContentElement in JNI_List.cpp; list items have one too.
NATIVE(jlong, layout_ContentElement_AsList, jlong element) { return Call<QOX_ContentElementAsList>(env, element); }
NATIVE(jlong, layout_ContentElement_AsListItem, jlong element) {
  return Call<QOX_ContentElementAsListItem>(env, element);
}
NATIVE(jlong, layout_ContentElement_AsTextRun, jlong element) {
  return Call<QOX_ContentElementAsTextRun>(env, element);
}
