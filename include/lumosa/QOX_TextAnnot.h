/* Notes on pages: an icon, and a text that viewers show in a window. */
#ifndef QOX_TEXTANNOT_H
#define QOX_TEXTANNOT_H

#include "lumosa/QOX_MarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef enum QOX_TextIcon {
  QOX_TextIconComment,
  QOX_TextIconKey,
  QOX_TextIconHelp,
  QOX_TextIconNewParagraph,
  QOX_TextIconParagraph,
  QOX_TextIconInsert,
  QOX_TextIconNote,
  QOX_TextIconCheck,
  QOX_TextIconUnknown
} QOX_TextIcon;

/* It keeps its size and stays upright however the page is shown. */
QOX_Exception QOX_TextAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_TextAnnot* result);
QOX_Exception QOX_TextAnnotCreateFromObj(QOX_Obj dictionary, QOX_TextAnnot* result);
QOX_Exception QOX_TextAnnotCreateFromAnnot(QOX_Annot annot, QOX_TextAnnot* result);
/* With its lower left corner there. */
QOX_Exception QOX_TextAnnotCreateAtPoint(QOX_SDFDoc doc, const QOX_Point* corner, QOX_TextAnnot* result);

QOX_Exception QOX_TextAnnotIsOpen(QOX_TextAnnot annot, bool* result);
QOX_Exception QOX_TextAnnotSetOpen(QOX_TextAnnot annot, bool value);
QOX_Exception QOX_TextAnnotGetIcon(QOX_TextAnnot annot, QOX_TextIcon* result);
QOX_Exception QOX_TextAnnotSetIcon(QOX_TextAnnot annot, QOX_TextIcon icon);
QOX_Exception QOX_TextAnnotGetIconName(QOX_TextAnnot annot, const char** result);
QOX_Exception QOX_TextAnnotSetIconName(QOX_TextAnnot annot, const char* name);
/* What a reviewer has decided, as "Accepted" of the model "Review". An empty state is the first of its model. */
QOX_Exception QOX_TextAnnotGetState(QOX_TextAnnot annot, QOX_UString* result);
QOX_Exception QOX_TextAnnotSetState(QOX_TextAnnot annot, QOX_UString text);
QOX_Exception QOX_TextAnnotGetStateModel(QOX_TextAnnot annot, QOX_UString* result);
QOX_Exception QOX_TextAnnotSetStateModel(QOX_TextAnnot annot, QOX_UString text);
/* The point that stays where it is while the page is zoomed and turned: as shares of the rectangle, from its lower left
 * corner. */
QOX_Exception QOX_TextAnnotGetAnchorPosition(QOX_TextAnnot annot, QOX_Point* result);
QOX_Exception QOX_TextAnnotSetAnchorPosition(QOX_TextAnnot annot, const QOX_Point* point);
QOX_Exception QOX_TextAnnotSetIconDefault(QOX_TextAnnot annot); /* a note */

#ifdef __cplusplus
}
#endif

#endif
