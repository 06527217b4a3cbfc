/*
 * Lets Java fill, merge and style a table cell through its handle. Content is added as paragraphs
 * or as tables, so tables can nest inside cells. Sizes, alignments and the border thickness can be
 * read back, but the colours can only be set.
 */
#include "com_kavello_layout_TableCell.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, layout_TableCell_AddParagraph, jlong cell) { return Call<QOX_TableCellAddParagraph>(env, cell); }
NATIVE(jlong, layout_TableCell_AddTable, jlong cell) { return Call<QOX_TableCellAddTable>(env, cell); }
// Both merges return a handle, so Java should go on with that one rather than assume that the old
// handle stands for the merged cell.
NATIVE(jlong, layout_TableCell_MergeCellsRight, jlong cell, jint count) {
  return Call<QOX_TableCellMergeCellsRight>(env, cell, count);
}
NATIVE(jlong, layout_TableCell_MergeCellsDown, jlong cell, jint count) {
  return Call<QOX_TableCellMergeCellsDown>(env, cell, count);
}
// The colour is three separate ints in the order red, green, blue, passed on without a range check
// here.
NATIVE(void, layout_TableCell_SetBackgroundColor, jlong cell, jint red, jint green, jint blue) {
  Call<QOX_TableCellSetBackgroundColor>(env, cell, red, green, blue);
}
NATIVE(void, layout_TableCell_SetBorder, jlong cell, jdouble width, jint red, jint green, jint blue) {
  Call<QOX_TableCellSetBorder>(env, cell, width, red, green, blue);
}
NATIVE(jdouble, layout_TableCell_GetBorderThickness, jlong cell) {
  return Call<QOX_TableCellGetBorderThickness>(env, cell);
}
// Vertical and horizontal alignment are both plain ints, so the compiler cannot tell a value meant
// for one from a value meant for the other.
NATIVE(void, layout_TableCell_SetVerticalAlignment, jlong cell, jint alignment) {
  Call<QOX_TableCellSetVerticalAlignment>(env, cell, alignment);
}
NATIVE(jint, layout_TableCell_GetVerticalAlignment, jlong cell) {
  return Call<QOX_TableCellGetVerticalAlignment>(env, cell);
}
NATIVE(void, layout_TableCell_SetHorizontalAlignment, jlong cell, jint alignment) {
  Call<QOX_TableCellSetHorizontalAlignment>(env, cell, alignment);
}
NATIVE(jint, layout_TableCell_GetHorizontalAlignment, jlong cell) {
  return Call<QOX_TableCellGetHorizontalAlignment>(env, cell);
}
// Applies to this cell; the defaults for a whole table are set in JNI_Table.cpp.
NATIVE(void, layout_TableCell_SetHeight, jlong cell, jdouble height) {
  Call<QOX_TableCellSetHeight>(env, cell, height);
}
NATIVE(jdouble, layout_TableCell_GetHeight, jlong cell) { return Call<QOX_TableCellGetHeight>(env, cell); }
NATIVE(void, layout_TableCell_SetWidth, jlong cell, jdouble width) { Call<QOX_TableCellSetWidth>(env, cell, width); }
NATIVE(jdouble, layout_TableCell_GetWidth, jlong cell) { return Call<QOX_TableCellGetWidth>(env, cell); }
