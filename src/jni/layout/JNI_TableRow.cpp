/*
 * Lets Java add cells to a table row, set its height and count its columns. AddTableCell returns
 * the handle that JNI_TableCell.cpp works on.
 */
#include "com_kavello_layout_TableRow.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, layout_TableRow_AddTableCell, jlong row) { return Call<QOX_TableRowAddTableCell>(env, row); }
NATIVE(void, layout_TableRow_SetRowHeight, jlong row, jdouble height) {
  Call<QOX_TableRowSetRowHeight>(env, row, height);
}
NATIVE(jint, layout_TableRow_GetNumColumns, jlong row) { return Call<QOX_TableRowGetNumColumns>(env, row); }
