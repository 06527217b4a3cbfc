/* Lists of a flow document. A list is no node: its items are paragraphs among others, which are counted together. Lists
 * and items live as long as their document. */
#ifndef QOX_LIST_H
#define QOX_LIST_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

enum QOX_NumberFormat {
  QOX_NumberNone,
  QOX_NumberDecimal,
  QOX_NumberLowerRoman,
  QOX_NumberUpperRoman,
  QOX_NumberLowerLetter,
  QOX_NumberUpperLetter,
  QOX_NumberOrdinal,
  QOX_NumberOrdinalText,
  QOX_NumberChineseCounting,
  QOX_NumberChineseCountingThousand,
  QOX_NumberCardinalText,
  QOX_NumberDecimalZero
};

/* Items have no numbers until this is called. `text` stands behind the number. With `cascade`, the numbers of the lists
 * around this one stand in front of it. */
QOX_Exception QOX_ListSetNumberFormat(QOX_List list, int format, QOX_UString text, bool cascade);
QOX_Exception QOX_ListSetStartIndex(QOX_List list, uint32_t start);

QOX_Exception QOX_ListAddItem(QOX_List list, QOX_ListItem* result);
QOX_Exception QOX_ListContinueList(QOX_List list); /* the next item comes at the end of the document */
QOX_Exception QOX_ListGetIndentationLevel(QOX_List list, uint32_t* result);
QOX_Exception QOX_ListGetListIdentifier(QOX_List list, uint32_t* result);

/* Of its first paragraph. */
QOX_Exception QOX_ListAsContentElement(QOX_List list, QOX_ContentElement* result);
QOX_Exception QOX_ListGetTextStyledElement(QOX_List list, QOX_TextStyledElement* result);
QOX_Exception QOX_ListGetContentNodeIterator(QOX_List list, QOX_Iterator* result);

/* The first paragraph of an item has its number, the next ones stand below. */
QOX_Exception QOX_ListItemAddParagraph(QOX_ListItem item, QOX_Paragraph* result);
QOX_Exception QOX_ListItemAddParagraphWithText(QOX_ListItem item, QOX_UString text, QOX_Paragraph* result);
QOX_Exception QOX_ListItemAddList(QOX_ListItem item, QOX_List* result);
QOX_Exception QOX_ListItemGetIndentationLevel(QOX_ListItem item, uint32_t* result);
QOX_Exception QOX_ListItemGetListIdentifier(QOX_ListItem item, uint32_t* result);
QOX_Exception QOX_ListItemGetItemIndex(QOX_ListItem item, uint32_t* result); /* in its list, from 0 */

/* Of its first paragraph. */
QOX_Exception QOX_ListItemAsContentElement(QOX_ListItem item, QOX_ContentElement* result);
QOX_Exception QOX_ListItemGetTextStyledElement(QOX_ListItem item, QOX_TextStyledElement* result);
QOX_Exception QOX_ListItemGetContentNodeIterator(QOX_ListItem item, QOX_Iterator* result);

#ifdef __cplusplus
}
#endif

#endif
