/* Files that carry the data of a form, and comments, apart from their PDF document.
 *
 *   QOX_PDFDocFDFExtract(doc, QOX_PDFDocFDFForms, &fdf);
 *   QOX_FDFDocSave(fdf, path);
 *
 * An FDF document is one of objects, as a PDF document: its handle is a QOX_SDFDoc, too.
 */
#ifndef QOX_FDFDOC_H
#define QOX_FDFDOC_H

#include "lumosa/QOX_Iterator.h"
#include "lumosa/QOX_PageSet.h"
#include "lumosa/QOX_SDFDoc.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef QOX_SDFDoc QOX_FDFDoc;

/* A field belongs to its document, and is good as long as that one has it. */
typedef struct {
  QOX_Obj field;  /* its dictionary; null: none */
  QOX_Obj fields; /* the array in which its full name begins */
} QOX_FDFField;

QOX_Exception QOX_FDFDocCreate(QOX_FDFDoc* result); /* without data */
/* Another reference to the same document. */
QOX_Exception QOX_FDFDocCreateFromSDFDoc(QOX_SDFDoc doc, QOX_FDFDoc* result);
/* These open an FDF file. */
QOX_Exception QOX_FDFDocCreateFromFilePath(const char* path, QOX_FDFDoc* result);
QOX_Exception QOX_FDFDocCreateFromUFilePath(QOX_UString path, QOX_FDFDoc* result);
/* The library takes the filter over, also when the call fails. */
QOX_Exception QOX_FDFDocCreateFromStream(QOX_Filter file, QOX_FDFDoc* result);
QOX_Exception QOX_FDFDocCreateFromMemoryBuffer(const uint8_t* data, uint64_t size, QOX_FDFDoc* result);
QOX_Exception QOX_FDFDocDestroy(QOX_FDFDoc doc); /* drops a reference; null is allowed */

QOX_Exception QOX_FDFDocIsModified(QOX_FDFDoc doc, bool* result);
QOX_Exception QOX_FDFDocSave(QOX_FDFDoc doc, QOX_UString path);
/* The bytes belong to the document, and are good until it is saved again. */
QOX_Exception QOX_FDFDocSaveMemoryBuffer(QOX_FDFDoc doc, const uint8_t** data, uint64_t* size);

QOX_Exception QOX_FDFDocGetTrailer(QOX_FDFDoc doc, QOX_Obj* result);
QOX_Exception QOX_FDFDocGetRoot(QOX_FDFDoc doc, QOX_Obj* result);
QOX_Exception QOX_FDFDocGetFDF(QOX_FDFDoc doc, QOX_Obj* result); /* an error in a document of another kind */
QOX_Exception QOX_FDFDocGetSDFDoc(QOX_FDFDoc doc, QOX_SDFDoc* result);
/* The PDF file that the data belong to: its name, a new string, and its identifier, or null. */
QOX_Exception QOX_FDFDocGetPDFFileName(QOX_FDFDoc doc, QOX_UString* result);
QOX_Exception QOX_FDFDocSetPDFFileName(QOX_FDFDoc doc, QOX_UString name);
QOX_Exception QOX_FDFDocGetID(QOX_FDFDoc doc, QOX_Obj* result);
QOX_Exception QOX_FDFDocSetID(QOX_FDFDoc doc, QOX_Obj id);

/* Fields. Names are full ones, such as "person.name". The items of the iterators are QOX_FDFField records, good until
 * the next step; the caller frees an iterator with QOX_IteratorDestroy. */
QOX_Exception QOX_FDFDocGetFieldIteratorBegin(QOX_FDFDoc doc, QOX_Iterator* result);
QOX_Exception QOX_FDFDocGetFieldIterator(QOX_FDFDoc doc, QOX_UString name, QOX_Iterator* result);
QOX_Exception QOX_FDFDocGetField(QOX_FDFDoc doc, QOX_UString name, QOX_FDFField* result);
/* A new field, also when there is one of this name. The value may be null. */
QOX_Exception QOX_FDFDocFieldCreate(QOX_FDFDoc doc, QOX_UString name, uint32_t type, QOX_Obj value,
                                    QOX_FDFField* result);
/* The type is one of QOX_FieldType: check boxes and radio buttons get a name, texts and choices a string. */
QOX_Exception QOX_FDFDocFieldCreateFromString(QOX_FDFDoc doc, QOX_UString name, uint32_t type, QOX_UString value,
                                              QOX_FDFField* result);

QOX_Exception QOX_FDFFieldCreate(QOX_Obj field, QOX_Obj fields, QOX_FDFField* result);
QOX_Exception QOX_FDFFieldAssign(QOX_FDFField* target, const QOX_FDFField* source);
QOX_Exception QOX_FDFFieldGetValue(const QOX_FDFField* field, QOX_Obj* result); /* null: none */
QOX_Exception QOX_FDFFieldSetValue(const QOX_FDFField* field, QOX_Obj value);
QOX_Exception QOX_FDFFieldGetName(const QOX_FDFField* field, QOX_UString* result); /* a new string */
QOX_Exception QOX_FDFFieldGetPartialName(const QOX_FDFField* field, QOX_UString* result);
QOX_Exception QOX_FDFFieldGetSDFObj(const QOX_FDFField* field, QOX_Obj* result);
QOX_Exception QOX_FDFFieldFindAttribute(const QOX_FDFField* field, const char* key, QOX_Obj* result);

/* XFDF, the same as XML. The first argument is the text itself, or the name of a file. */
QOX_Exception QOX_FDFDocCreateFromXFDF(QOX_UString text_or_file, QOX_FDFDoc* result);
QOX_Exception QOX_FDFDocSaveAsXFDF(QOX_FDFDoc doc, QOX_UString path);
QOX_Exception QOX_FDFDocSaveAsXFDFAsString(QOX_FDFDoc doc, QOX_UString* result); /* a new string */
/* The options may be null, or have these as true:
 *   "WriteAnnotationAppearance"  appearances come along that somebody else has made
 *   "WriteImagedata"             stamps and signatures come along as pictures */
QOX_Exception QOX_FDFDocSaveAsXFDFWithOptions(QOX_FDFDoc doc, QOX_UString path, const QOX_OptionBase* options);
QOX_Exception QOX_FDFDocSaveAsXFDFAsStringWithOptions(QOX_FDFDoc doc, const QOX_OptionBase* options,
                                                      QOX_UString* result); /* a new string */
/* Adds, changes and deletes annotations of the FDF document as the commands in the XFDF say. With a user, only those
 * that this user has written; an empty name stands for all. */
QOX_Exception QOX_FDFDocMergeAnnots(QOX_FDFDoc doc, QOX_UString text_or_file, QOX_UString user);

/* What to take out of a document */
typedef enum QOX_PDFDocFDFContent {
  QOX_PDFDocFDFForms,  /* the fields and their values */
  QOX_PDFDocFDFAnnots, /* comments and links */
  QOX_PDFDocFDFAll,    /* all that a document without the form needs to get it, too */
  QOX_PDFDocFDFLinks,
  QOX_PDFDocFDFPageMatrices, /* from each page to its picture at 96 dpi */
  QOX_PDFDocFDFComments
} QOX_PDFDocFDFContent;

QOX_Exception QOX_PDFDocFDFExtract(QOX_PDFDoc doc, uint32_t content, QOX_FDFDoc* result);
/* From some pages only. Fields come with the first page. */
QOX_Exception QOX_PDFDocFDFExtractPageSet(QOX_PDFDoc doc, QOX_PageSet pages, uint32_t content, QOX_FDFDoc* result);
QOX_Exception QOX_PDFDocFDFExtractAnnots(QOX_PDFDoc doc, const QOX_Annot* annots, int32_t count, QOX_FDFDoc* result);
/* As commands for another copy of the document. */
QOX_Exception QOX_PDFDocFDFExtractCommand(QOX_PDFDoc doc, const QOX_Annot* added, int32_t added_count,
                                          const QOX_Annot* modified, int32_t modified_count, const QOX_Annot* deleted,
                                          int32_t deleted_count, QOX_FDFDoc* result);
/* Fields of the same names get the values; those without one get empty. Annotations come behind those of their pages,
 * unless the page has one of that name. Places of fields bring missing fields along. */
QOX_Exception QOX_PDFDocFDFMerge(QOX_PDFDoc doc, QOX_FDFDoc fdf);
/* Besides, annotations that are there already change, and those that the FDF document lacks go: links when it has any,
 * places of fields as well, and comments when it has one or an empty list. Signed fields stay. */
QOX_Exception QOX_PDFDocFDFUpdate(QOX_PDFDoc doc, QOX_FDFDoc fdf);
/* The same. Annotations without an appearance may refer to one in another document, by the name of its file. */
typedef struct {
  QOX_PDFDoc doc;
  QOX_UString name;
} QOX_AppearanceDoc;
typedef struct {
  uint32_t referenced;  /* the object that has the appearance */
  uint32_t annot;       /* the annotation that got it, or 0 */
  uint32_t generation;  /* of the annotation */
  uint32_t annot_index; /* its place on the page, or 0xFFFFFFFF */
  uint32_t is_dropped;  /* 1: the object isn't the one that was meant */
} QOX_AppearanceChange;
/* A new vector of QOX_AppearanceChange records, of references into the document itself. */
QOX_Exception QOX_PDFDocFDFUpdateAppearanceDocs(QOX_PDFDoc doc, QOX_FDFDoc fdf, const QOX_AppearanceDoc* appearances,
                                                int32_t count, QOX_Vector* result);
/* The same as the merge, from XFDF. Annotations that the document has already are changed, and deleted when it says so.
 * The options may be null, or have these as true:
 *   "Force"                   annotations may lack names, and names may come twice; an error otherwise
 *   "UseNonStandardRotation"  new appearances turn with their annotations, also by other angles than quarters
 * The library takes the filter over, also when the call fails. */
QOX_Exception QOX_PDFDocMergeXFDF(QOX_PDFDoc doc, QOX_Filter xfdf, const QOX_OptionBase* options);
QOX_Exception QOX_PDFDocMergeXFDFString(QOX_PDFDoc doc, QOX_UString text_or_file, const QOX_OptionBase* options);

/* A page as the appearance of an annotation. The page is known by its object number: nothing happens when it is none.
 * The kind is 0 for the normal appearance, 1 under the mouse, 2 when pressed; the state may be null. The first one
 * makes the text that XFDF has for appearances, a new string. */
QOX_Exception QOX_ConvertPageToAnnotAppearance(QOX_PDFDoc doc, uint32_t page, uint32_t kind, const char* state,
                                               QOX_UString* result);
QOX_Exception QOX_ConvertPageToAnnotAppearanceOnAnnot(QOX_PDFDoc doc, uint32_t page, uint32_t kind, const char* state,
                                                      QOX_Annot annot, QOX_PDFDoc annot_doc);

#ifdef __cplusplus
}
/* Only for C++, as its name in the library is one of that language: the same text for a picture, a data URI. It may
 * follow an object of JSON with the "rect" of the annotation, its "rotation" in degrees, and its "unrotatedRect". A new
 * string. */
QOX_Exception QOX_FDFDocConvertImagedataToAP(const char* picture, QOX_UString* result);
#endif
#endif
