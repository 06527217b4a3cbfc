/*
 * Lets Java build a table row by row and set its defaults and border. AddTableRow returns a row
 * handle, and the cells are added to that row through JNI_TableRow.cpp; GetTableCell then finds a
 * cell by its place in the table.
 */
#include "com_kavello_layout_Table.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, layout_Table_AddTableRow, jlong table) { return Call<QOX_TableAddTableRow>(env, table); }
// The column comes before the row: 2, 0 asks for column 2 in row 0. Both are ints, so a swap
// compiles and asks for another cell.
NATIVE(jlong, layout_Table_GetTableCell, jlong table, jint column, jint row) {
  return Call<QOX_TableGetTableCell>(env, table, column, row);
}
NATIVE(jint, layout_Table_GetNumRows, jlong table) { return Call<QOX_TableGetNumRows>(env, table); }
NATIVE(jint, layout_Table_GetNumColumns, jlong table) { return Call<QOX_TableGetNumColumns>(env, table); }
// There is no getter for the column width here, while the row height below has one.
NATIVE(void, layout_Table_SetDefaultColumnWidth, jlong table, jdouble width) {
  Call<QOX_TableSetDefaultColumnWidth>(env, table, width);
}
NATIVE(void, layout_Table_SetDefaultRowHeight, jlong table, jdouble height) {
  Call<QOX_TableSetDefaultRowHeight>(env, table, height);
}
NATIVE(jdouble, layout_Table_GetDefaultRowHeight, jlong table) {
  return Call<QOX_TableGetDefaultRowHeight>(env, table);
}
NATIVE(void, layout_Table_SetBorder, jlong table, jdouble width, jint red, jint green, jint blue) {
  Call<QOX_TableSetBorder>(env, table, width, red, green, blue);
}
NATIVE(jdouble, layout_Table_GetBorderThickness, jlong table) { return Call<QOX_TableGetBorderThickness>(env, table); }
