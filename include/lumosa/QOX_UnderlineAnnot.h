/* Lines under text. Their areas: see QOX_TextMarkupAnnot.h. */
#ifndef QOX_UNDERLINEANNOT_H
#define QOX_UNDERLINEANNOT_H

#include "lumosa/QOX_TextMarkupAnnot.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Red */
QOX_Exception QOX_UnderlineAnnotCreate(QOX_SDFDoc doc, const QOX_Rect* position, QOX_UnderlineAnnot* result);
/* Takes no document or rectangle, unlike the function above: the dictionary stands for an
   annotation that is there already. */
QOX_Exception QOX_UnderlineAnnotCreateFromObj(QOX_Obj dictionary, QOX_UnderlineAnnot* result);
/* The same, starting from a general annotation handle instead of a dictionary. */
QOX_Exception QOX_UnderlineAnnotCreateFromAnnot(QOX_Annot annot, QOX_UnderlineAnnot* result);

#ifdef __cplusplus
}
#endif

#endif
