/* Tables of a flow document: rows, which hold cells, which hold paragraphs and other tables. Lengths are in points.
 *
 * For a null handle all functions do nothing, and leave their results as they are. */
#ifndef QOX_TABLE_H
#define QOX_TABLE_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

enum QOX_CellAlignment { QOX_AlignBegin = 1, QOX_AlignMiddle, QOX_AlignEnd };

QOX_Exception QOX_TableAddTableRow(QOX_Table table, QOX_TableRow* result); /* at the end */
/* Counted from 0. A cell is found in each column and row that it covers. */
QOX_Exception QOX_TableGetTableCell(QOX_Table table, uint32_t column, uint32_t row, QOX_TableCell* result);
QOX_Exception QOX_TableGetNumRows(QOX_Table table, uint32_t* result);
QOX_Exception QOX_TableGetNumColumns(QOX_Table table, uint32_t* result);
/* Columns without any width share the room that is left. */
QOX_Exception QOX_TableSetDefaultColumnWidth(QOX_Table table, double width);
/* Rows get higher where their content needs it. */
QOX_Exception QOX_TableSetDefaultRowHeight(QOX_Table table, double height);
QOX_Exception QOX_TableGetDefaultRowHeight(QOX_Table table, double* result);
/* Around the table; the cells have their own. */
QOX_Exception QOX_TableSetBorder(QOX_Table table, double width, uint8_t red, uint8_t green, uint8_t blue);
QOX_Exception QOX_TableGetBorderThickness(QOX_Table table, double* result);

QOX_Exception QOX_TableRowAddTableCell(QOX_TableRow row, QOX_TableCell* result); /* in its first free column */
QOX_Exception QOX_TableRowSetRowHeight(QOX_TableRow row, double height);
QOX_Exception QOX_TableRowGetNumColumns(QOX_TableRow row, uint32_t* result);

QOX_Exception QOX_TableCellAddParagraph(QOX_TableCell cell, QOX_Paragraph* result);
QOX_Exception QOX_TableCellAddParagraphWithText(QOX_TableCell cell, QOX_UString text, QOX_Paragraph* result);
QOX_Exception QOX_TableCellAddTable(QOX_TableCell cell, QOX_Table* result);

/* Makes one cell of this one and so many next to it, whose content moves here. Together they must be a rectangle. The
 * result is this cell. */
QOX_Exception QOX_TableCellMergeCellsRight(QOX_TableCell cell, uint32_t count, QOX_TableCell* result);
QOX_Exception QOX_TableCellMergeCellsDown(QOX_TableCell cell, uint32_t count, QOX_TableCell* result);

QOX_Exception QOX_TableCellSetBackgroundColor(QOX_TableCell cell, uint8_t red, uint8_t green, uint8_t blue);
QOX_Exception QOX_TableCellSetBorder(QOX_TableCell cell, double width, uint8_t red, uint8_t green, uint8_t blue);
QOX_Exception QOX_TableCellGetBorderThickness(QOX_TableCell cell, double* result);
/* QOX_CellAlignment; 0 when the cell has none of these. */
QOX_Exception QOX_TableCellSetVerticalAlignment(QOX_TableCell cell, int alignment);
QOX_Exception QOX_TableCellGetVerticalAlignment(QOX_TableCell cell, int* result);
QOX_Exception QOX_TableCellSetHorizontalAlignment(QOX_TableCell cell, int alignment);
QOX_Exception QOX_TableCellGetHorizontalAlignment(QOX_TableCell cell, int* result);
/* The height is that of its row, the width that of its column, unless the cell covers several. */
QOX_Exception QOX_TableCellSetHeight(QOX_TableCell cell, double height);
QOX_Exception QOX_TableCellGetHeight(QOX_TableCell cell, double* result);
QOX_Exception QOX_TableCellSetWidth(QOX_TableCell cell, double width);
QOX_Exception QOX_TableCellGetWidth(QOX_TableCell cell, double* result);

#ifdef __cplusplus
}
#endif

#endif
