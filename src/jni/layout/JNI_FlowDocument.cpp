/*
 * Lets Java build a flowing document and turn it into PDF pages. Create gives the handle that the
 * other functions need, the Add functions return handles for the new parts, and PaginateToPDF
 * comes once the content is in place. Destroy ends the use of the document handle.
 */
#include "com_kavello_layout_FlowDocument.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jlong, layout_FlowDocument_Create) { return Call<QOX_FlowDocumentCreate>(env); }
NATIVE(void, layout_FlowDocument_Destroy, jlong doc) { Call<QOX_FlowDocumentDestroy>(env, doc); }
NATIVE(void, layout_FlowDocument_SetDefaultPageSize, jlong doc, jdouble width, jdouble height) {
  Call<QOX_FlowDocumentSetDefaultPageSize>(env, doc, width, height);
}
// The order is left, top, right, bottom. Four doubles in a row can be swapped without the compiler
// noticing.
NATIVE(void, layout_FlowDocument_SetDefaultMargins, jlong doc, jdouble left, jdouble top, jdouble right,
       jdouble bottom) {
  Call<QOX_FlowDocumentSetDefaultMargins>(env, doc, left, top, right, bottom);
}
NATIVE(jlong, layout_FlowDocument_AddParagraph, jlong doc) { return Call<QOX_FlowDocumentAddParagraph>(env, doc); }
NATIVE(jlong, layout_FlowDocument_AddList, jlong doc) { return Call<QOX_FlowDocumentAddList>(env, doc); }
NATIVE(jlong, layout_FlowDocument_AddTable, jlong doc) { return Call<QOX_FlowDocumentAddTable>(env, doc); }
NATIVE(jlong, layout_FlowDocument_GetBody, jlong doc) { return Call<QOX_FlowDocumentGetBody>(env, doc); }
// Returns a handle to Java rather than writing to a path.
NATIVE(jlong, layout_FlowDocument_PaginateToPDF, jlong doc) { return Call<QOX_FlowDocumentPaginateToPDF>(env, doc); }
