/* What a document says about itself: title, author and the like.
 *
 * The handle is the document's trailer; it belongs to the document, and there is nothing to free. Getters take a null
 * one, too, and answer as for a document that says nothing.
 */
#ifndef QOX_PDFDOCINFO_H
#define QOX_PDFDOCINFO_H

#include "lumosa/QOX_Date.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef QOX_Obj QOX_PDFDocInfo;

/* From the trailer (QOX_SDFDocGetTrailer), and back. */
QOX_Exception QOX_PDFDocInfoCreate(QOX_Obj trailer, QOX_PDFDocInfo* result);
QOX_Exception QOX_PDFDocInfoCopy(QOX_PDFDocInfo info, QOX_PDFDocInfo* result);
QOX_Exception QOX_PDFDocInfoGetSDFObj(QOX_PDFDocInfo info, QOX_Obj* result);

/* A new string, which the caller frees. It is empty when the document doesn't tell. */
QOX_Exception QOX_PDFDocInfoGetTitle(QOX_PDFDocInfo info, QOX_UString* result);
QOX_Exception QOX_PDFDocInfoGetAuthor(QOX_PDFDocInfo info, QOX_UString* result);
QOX_Exception QOX_PDFDocInfoGetSubject(QOX_PDFDocInfo info, QOX_UString* result);
QOX_Exception QOX_PDFDocInfoGetKeywords(QOX_PDFDocInfo info, QOX_UString* result);
QOX_Exception QOX_PDFDocInfoGetCreator(QOX_PDFDocInfo info, QOX_UString* result);
QOX_Exception QOX_PDFDocInfoGetProducer(QOX_PDFDocInfo info, QOX_UString* result);

/* The object that has the text, or null. */
QOX_Exception QOX_PDFDocInfoGetTitleObj(QOX_PDFDocInfo info, QOX_Obj* result);
QOX_Exception QOX_PDFDocInfoGetAuthorObj(QOX_PDFDocInfo info, QOX_Obj* result);
QOX_Exception QOX_PDFDocInfoGetSubjectObj(QOX_PDFDocInfo info, QOX_Obj* result);
QOX_Exception QOX_PDFDocInfoGetKeywordsObj(QOX_PDFDocInfo info, QOX_Obj* result);
QOX_Exception QOX_PDFDocInfoGetCreatorObj(QOX_PDFDocInfo info, QOX_Obj* result);
QOX_Exception QOX_PDFDocInfoGetProducerObj(QOX_PDFDocInfo info, QOX_Obj* result);

QOX_Exception QOX_PDFDocInfoSetTitle(QOX_PDFDocInfo info, QOX_UString text);
QOX_Exception QOX_PDFDocInfoSetAuthor(QOX_PDFDocInfo info, QOX_UString text);
QOX_Exception QOX_PDFDocInfoSetSubject(QOX_PDFDocInfo info, QOX_UString text);
QOX_Exception QOX_PDFDocInfoSetKeywords(QOX_PDFDocInfo info, QOX_UString text);
QOX_Exception QOX_PDFDocInfoSetCreator(QOX_PDFDocInfo info, QOX_UString text);
QOX_Exception QOX_PDFDocInfoSetProducer(QOX_PDFDocInfo info, QOX_UString text);

/* When the document was made, and last changed. Year 0 when it doesn't tell. */
QOX_Exception QOX_PDFDocInfoGetCreationDate(QOX_PDFDocInfo info, QOX_Date* result);
QOX_Exception QOX_PDFDocInfoSetCreationDate(QOX_PDFDocInfo info, const QOX_Date* date);
QOX_Exception QOX_PDFDocInfoGetModDate(QOX_PDFDocInfo info, QOX_Date* result);
QOX_Exception QOX_PDFDocInfoSetModDate(QOX_PDFDocInfo info, const QOX_Date* date);

#ifdef __cplusplus
}
#endif

#endif
