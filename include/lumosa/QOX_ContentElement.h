/* The elements of a flow document, whatever their kind. An element has the same handle everywhere. */
#ifndef QOX_CONTENTELEMENT_H
#define QOX_CONTENTELEMENT_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Null when the element is of another kind. */
QOX_Exception QOX_ContentElementAsContentNode(QOX_ContentElement element, QOX_ContentNode* result);
QOX_Exception QOX_ContentElementAsParagraph(QOX_ContentElement element, QOX_Paragraph* result);
QOX_Exception QOX_ContentElementAsTable(QOX_ContentElement element, QOX_Table* result);
QOX_Exception QOX_ContentElementAsTableRow(QOX_ContentElement element, QOX_TableRow* result);
QOX_Exception QOX_ContentElementAsTableCell(QOX_ContentElement element, QOX_TableCell* result);
/* Of the first paragraph of a list, and of the paragraph of an item. */
QOX_Exception QOX_ContentElementAsList(QOX_ContentElement element, QOX_List* result);
QOX_Exception QOX_ContentElementAsListItem(QOX_ContentElement element, QOX_ListItem* result);
QOX_Exception QOX_ContentElementAsTextRun(QOX_ContentElement element, QOX_TextRun* result);
QOX_Exception QOX_ContentElementGetTextStyledElement(QOX_ContentElement element, QOX_TextStyledElement* result);

/* Over the elements in a node. QOX_IteratorCurrent gives the address of a QOX_ContentElement. The caller frees the
 * iterator with QOX_IteratorDestroy. */
QOX_Exception QOX_ContentNodeGetContentNodeIterator(QOX_ContentNode node, QOX_Iterator* result);

#ifdef __cplusplus
}
#endif

#endif
