/* Documents with pages: opening, changing and saving them.
 *
 * Each function that creates a document gives the caller one reference, and QOX_PDFDocDestroy drops one; the document
 * ends with its last reference. Its pages and objects belong to it. A QOX_SDFDoc is the same document: the functions of
 * QOX_SDFDoc.h reach its objects, and its lock for threads that share it. No function locks it by itself. A null
 * document is an error, except where a function says otherwise.
 *
 * Paths are UTF-8. Page numbers begin with 1.
 */
#ifndef QOX_PDFDOC_H
#define QOX_PDFDOC_H

#include "lumosa/QOX_DigitalSignatureField.h"
#include "lumosa/QOX_Iterator.h"
#include "lumosa/QOX_PageLabel.h"
#include "lumosa/QOX_PageSet.h"
#include "lumosa/QOX_Rect.h"
#include "lumosa/QOX_SDFDoc.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Creating and freeing */

/* A new document without pages. */
QOX_Exception QOX_PDFDocCreate(QOX_PDFDoc* result);
/* These open a PDF file. An encrypted one opens as well, but needs its password before it is read: see below. */
QOX_Exception QOX_PDFDocCreateFromUFilePath(QOX_UString path, QOX_PDFDoc* result);
QOX_Exception QOX_PDFDocCreateFromFilePath(const char* path, QOX_PDFDoc* result);
/* The library takes the filter over, also when the call fails. */
QOX_Exception QOX_PDFDocCreateFromFilter(QOX_Filter file, QOX_PDFDoc* result);
/* Copies the data. */
QOX_Exception QOX_PDFDocCreateFromBuffer(const uint8_t* data, uint64_t size, QOX_PDFDoc* result);
/* A new document with the pages that these bytes draw: recorded drawings in blocks packed by LZ4. They are only read
 * during the call. The first damaged one ends the drawing, and the document has what came before it. */
QOX_Exception QOX_PDFDocCreateFromLayoutEls(const uint8_t* data, uint64_t size, QOX_PDFDoc* result);
/* Another reference to the same document. For the second one, null gives null. */
QOX_Exception QOX_PDFDocCreateFromSDFDoc(QOX_SDFDoc doc, QOX_PDFDoc* result);
QOX_Exception QOX_PDFDocCreateShallowCopy(QOX_PDFDoc doc, QOX_PDFDoc* result);
/* The same document, without a reference of its own. */
QOX_Exception QOX_PDFDocGetSDFDoc(QOX_PDFDoc doc, QOX_SDFDoc* result);
/* Drops a reference; null is allowed. */
QOX_Exception QOX_PDFDocDestroy(QOX_PDFDoc doc);

/* The document as a whole */

QOX_Exception QOX_PDFDocGetTrailer(QOX_PDFDoc doc, QOX_Obj* result);
/* The catalog. */
QOX_Exception QOX_PDFDocGetRoot(QOX_PDFDoc doc, QOX_Obj* result);
/* The root of the page tree. */
QOX_Exception QOX_PDFDocGetPages(QOX_PDFDoc doc, QOX_Obj* result);
/* What the functions of QOX_PDFDocInfo.h work on. */
QOX_Exception QOX_PDFDocGetDocInfo(QOX_PDFDoc doc, QOX_Obj* result);
/* True when the file was damaged and its cross-reference table had to be made anew. Save such a document in full. */
QOX_Exception QOX_PDFDocHasRepairedXRef(QOX_PDFDoc doc, bool* result);

/* True when the document was changed since it was opened or last saved. */
QOX_Exception QOX_PDFDocIsModified(QOX_PDFDoc doc, bool* result);
/* True for a file that shows its first page before the rest has arrived. */
QOX_Exception QOX_PDFDocIsLinearized(QOX_PDFDoc doc, bool* result);
/* Whether the document is shown while it still arrives. Files, buffers and streams are there as a whole: for them, the
 * numbers of bytes are an error. */
QOX_Exception QOX_PDFDocHasDownloader(QOX_PDFDoc doc, bool* result);
QOX_Exception QOX_PDFDocGetDownloadedByteCount(QOX_PDFDoc doc, uint64_t* result);
QOX_Exception QOX_PDFDocGetTotalRemoteByteCount(QOX_PDFDoc doc, uint64_t* result);

/* True when the document says that it tells its logical structure. */
QOX_Exception QOX_PDFDocIsTagged(QOX_PDFDoc doc, bool* result);
/* True for a form that only XFA readers can lay out: its one page is a notice for all others. False for null. */
QOX_Exception QOX_PDFDocIsXFA(QOX_PDFDoc doc, bool* result);
/* True when its form has a field for a signature, signed or not, or when it gives rights to certain readers. */
QOX_Exception QOX_PDFDocHasSignatures(QOX_PDFDoc doc, bool* result);

/* Encryption: as the functions of the same names in QOX_SDFDoc.h. A document that becomes readable so gives new
 * appearances to the fields of its form, when its file asks for them. */

QOX_Exception QOX_PDFDocIsEncrypted(QOX_PDFDoc doc, bool* result);
QOX_Exception QOX_PDFDocInitSecurityHandler(QOX_PDFDoc doc, void* custom_data, bool* result);
QOX_Exception QOX_PDFDocInitStdSecurityHandler(QOX_PDFDoc doc, const char* password, int32_t length, bool* result);
QOX_Exception QOX_PDFDocInitStdSecurityHandlerUString(QOX_PDFDoc doc, QOX_UString password, bool* result);
QOX_Exception QOX_PDFDocInitStdSecurityHandlerBuffer(QOX_PDFDoc doc, const uint8_t* password, uint64_t size,
                                                     bool* result);
QOX_Exception QOX_PDFDocGetSecurityHandler(QOX_PDFDoc doc, QOX_SecurityHandler* result);
QOX_Exception QOX_PDFDocSetSecurityHandler(QOX_PDFDoc doc, QOX_SecurityHandler handler);
QOX_Exception QOX_PDFDocRemoveSecurity(QOX_PDFDoc doc);

/* Saving. The flags are those of QOX_SDFDoc.h. The document reads from what was saved from then on. */

/* The old file stays as it is until the new one is complete. It may be the document's own. A pipe or a device gets a
 * copy; the document then goes on with the file that it has.
 *
 * Signatures stay valid only with QOX_SDFDocSaveIncremental. */
QOX_Exception QOX_PDFDocSave(QOX_PDFDoc doc, QOX_UString path, uint32_t flags);
/* The saved file belongs to the document and is valid until the next save or the document's end. */
QOX_Exception QOX_PDFDocSaveMemoryBuffer(QOX_PDFDoc doc, uint32_t flags, const uint8_t** data, uint64_t* size);
/* Writes the saved file to the filter, which stays the caller's. */
QOX_Exception QOX_PDFDocSaveStream(QOX_PDFDoc doc, QOX_Filter output, uint32_t flags);

/* What an object is called since the last save, by its number and generation before that. Linearized saves give new
 * numbers to all; 0 is for an object that has left the document. Other saves leave the numbers as they are. */
QOX_Exception QOX_PDFDocGetFinalObjRef(QOX_PDFDoc doc, uint32_t number, uint16_t generation, uint32_t* final_number,
                                       uint16_t* final_generation);

/* Saves for viewers that open the document over a network: linearized, without encryption, and with a thumbnail for
 * each page that takes long to draw. Fails when readers need a password. The document is changed, too.
 *
 * `options` is a dictionary, or null:
 *
 * - THUMB_SIZE: the longer side of a thumbnail in pixels; 1024
 *
 * - COMPLEXITY_THRESHOLD: 0 to 100, the higher, the fewer pages get one; 50
 *
 * - MINIMUM_INITIAL_THUMBNAILS: how many pages at the beginning always do; 1
 *
 * - OVERPRINT_MODE: OFF, ON or PDFX, a name or a string; PDFX */
QOX_Exception QOX_PDFDocSaveViewerOptimized(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);
/* The data are as those of QOX_PDFDocSaveMemoryBuffer. */
QOX_Exception QOX_PDFDocSaveViewerOptimizedBuffer(QOX_PDFDoc doc, const uint8_t** data, uint64_t* size,
                                                  QOX_Obj options);
/* Gives every page a small thumbnail, whose longer side is `size` pixels. */
QOX_Exception QOX_PDFDocGenerateThumbnails(QOX_PDFDoc doc, uint32_t size);

/* Signatures, see QOX_DigitalSignatureField.h */

/* Who can sign the document. The handler belongs to it from then on, also when this fails. The result, which may be
 * null, is what fields name the handler by. */
QOX_Exception QOX_PDFDocAddSignatureHandler(QOX_PDFDoc doc, QOX_SignatureHandler handler, uint64_t* result);
/* One that signs with the private key of a PKCS #12 file. */
QOX_Exception QOX_PDFDocAddStdSignatureHandlerFromFile(QOX_PDFDoc doc, QOX_UString key_file, QOX_UString password,
                                                       uint64_t* result);
QOX_Exception QOX_PDFDocAddStdSignatureHandlerFromBuffer(QOX_PDFDoc doc, const uint8_t* key_file, uint64_t size,
                                                         QOX_UString password, uint64_t* result);
/* Destroys the handler. One that isn't there changes nothing. */
QOX_Exception QOX_PDFDocRemoveSignatureHandler(QOX_PDFDoc doc, uint64_t handler);
/* The document's own; null when it isn't there. */
QOX_Exception QOX_PDFDocGetSignatureHandler(QOX_PDFDoc doc, uint64_t handler, QOX_SignatureHandler* result);

/* A new field for a signature. One without a name gets a free one. */
QOX_Exception QOX_PDFDocCreateDigitalSignatureField(QOX_PDFDoc doc, QOX_UString name,
                                                    QOX_DigitalSignatureField* result);
/* The fields for signatures, each a QOX_DigitalSignatureField*. The caller frees the iterator. */
QOX_Exception QOX_PDFDocGetDigitalSignatureFieldIteratorBegin(QOX_PDFDoc doc, QOX_Iterator* result);
/* All signatures of the document in one word. */
typedef enum QOX_SignaturesSummary {
  QOX_SignaturesNone,
  QOX_SignaturesFailure,     /* of at least one */
  QOX_SignaturesUntrusted,   /* none has failed, but not every signer is trusted */
  QOX_SignaturesUnsupported, /* the same, and one has what the library can't check */
  QOX_SignaturesVerified
} QOX_SignaturesSummary;
QOX_Exception QOX_PDFDocVerifySignedDigitalSignatures(QOX_PDFDoc doc, QOX_VerificationOptions options,
                                                      QOX_SignaturesSummary* result);
/* What the strictest signature allows. */
QOX_Exception QOX_PDFDocGetDigitalSignaturePermissions(QOX_PDFDoc doc, QOX_SignaturePermissions* result);

/* For a document that was prepared to be signed and saved so: these write the signature, which the caller made of
 * that file, into the place that its field keeps for it, and change nothing else. */
QOX_Exception QOX_PDFDocSaveCustomSignature(QOX_PDFDoc doc, const uint8_t* signature, uint64_t size,
                                            QOX_DigitalSignatureField field, QOX_UString path);
QOX_Exception QOX_PDFDocSaveCustomSignatureBuffer(QOX_PDFDoc doc, const uint8_t* signature, uint64_t signature_size,
                                                  QOX_DigitalSignatureField field, const uint8_t** data,
                                                  uint64_t* size);
QOX_Exception QOX_PDFDocSaveCustomSignatureStream(QOX_PDFDoc doc, const uint8_t* signature, uint64_t size,
                                                  QOX_DigitalSignatureField field, QOX_Filter output);

/* Pages */

QOX_Exception QOX_PDFDocGetPageCount(QOX_PDFDoc doc, uint32_t* result);
/* Null when there is no page of this number. */
QOX_Exception QOX_PDFDocGetPage(QOX_PDFDoc doc, uint32_t page_number, QOX_Page* result);
/* What pointers can snap to on the page; an error when there is no page of this number. The caller frees the collection
 * with QOX_GeometryCollectionDestroy. */
QOX_Exception QOX_PDFDocGetGeometryCollectionForPage(QOX_PDFDoc doc, uint32_t page_number,
                                                     QOX_GeometryCollection* result);
/* The same with options, or null. "ShapeLimit" is a number: a page with more corners and lines than that is an error.
 */
QOX_Exception QOX_PDFDocGetGeometryCollectionForPageWithOptions(QOX_PDFDoc doc, uint32_t page_number,
                                                                const QOX_OptionBase* options,
                                                                QOX_GeometryCollection* result);
/* Walks from this page to the last one; at the end already when there is no page of this number. The caller frees the
 * iterator with QOX_IteratorDestroy. Its items are QOX_Page: QOX_IteratorCurrent gives the address of one. */
QOX_Exception QOX_PDFDocGetPageIterator(QOX_PDFDoc doc, uint32_t page_number, QOX_Iterator* result);

/* A new page, which is not among the pages of the document yet. */
QOX_Exception QOX_PDFDocPageCreate(QOX_PDFDoc doc, const QOX_Rect* media_box, QOX_Page* result);
/* Puts a page before the iterator's one, or behind all when the iterator is at the end. A page that the document has
 * already is then there twice, as two pages. The iterator stays at its page; from the end it goes to the page that was
 * the last one. */
QOX_Exception QOX_PDFDocPageInsert(QOX_PDFDoc doc, QOX_Iterator where, QOX_Page page);
QOX_Exception QOX_PDFDocPagePushFront(QOX_PDFDoc doc, QOX_Page page);
QOX_Exception QOX_PDFDocPagePushBack(QOX_PDFDoc doc, QOX_Page page);
/* Removes the iterator's page. Go on with a new iterator. */
QOX_Exception QOX_PDFDocPageRemove(QOX_PDFDoc doc, QOX_Iterator where);

/* Pages of other documents
 *
 * Copies come with what belongs to them: links, form fields, layers and, unless it is not wanted, logical structure.
 * QOX_PDFDocPageInsert and the two after it copy a page of another document, too; several pages that are copied in one
 * call share their fonts and images.
 *
 * Links between pages that are copied in one call go on working; those to other pages do nothing. Page labels are not
 * copied. Copied bookmarks are open.
 *
 * A form field joins the one of its name, and both have its value then. Where copies of one form were filled in
 * differently, QOX_PDFDocFlattenAnnotations keeps what each of them says; call it before. */

/* What else is copied; add up what applies. */
enum {
  QOX_PDFDocImportBookmarks = 1,     /* those that lead to the pages */
  QOX_PDFDocImportGotoBookmarks = 2, /* the same, but of bookmarks with an action only those that go to a page */
  QOX_PDFDocSkipStructure = 8
};

/* Copies pages, in this order, before a page of the document, or behind all for a number above the page count. Each
 * number must be one of a page of the source, which is another document. With `first` above `last`, nothing is copied.
 */
QOX_Exception QOX_PDFDocInsertPages(QOX_PDFDoc doc, uint32_t insert_before, QOX_PDFDoc source, uint32_t first,
                                    uint32_t last, uint32_t flags);
QOX_Exception QOX_PDFDocInsertPageSet(QOX_PDFDoc doc, uint32_t insert_before, QOX_PDFDoc source, QOX_PageSet pages,
                                      uint32_t flags);
/* The same for pages that leave the source, which may be the same document. Another one keeps a page at least. */
QOX_Exception QOX_PDFDocMovePages(QOX_PDFDoc doc, uint32_t move_before, QOX_PDFDoc source, uint32_t first,
                                  uint32_t last, uint32_t flags);
QOX_Exception QOX_PDFDocMovePageSet(QOX_PDFDoc doc, uint32_t move_before, QOX_PDFDoc source, QOX_PageSet pages,
                                    uint32_t flags);
/* Copies of pages that all belong to one other document. They are not among the pages of this one yet. `imported` has
 * room for as many. */
QOX_Exception QOX_PDFDocImportPages(QOX_PDFDoc doc, const QOX_Page* pages, int32_t count, bool import_bookmarks,
                                    QOX_Page* imported);
/* These two always fail. */
QOX_Exception QOX_PDFDocPageRemove2(QOX_PDFDoc doc, QOX_Iterator where);
QOX_Exception QOX_PDFDocInsertPageSet2(QOX_PDFDoc doc, uint32_t insert_before, QOX_PDFDoc source, QOX_PageSet pages,
                                       uint32_t flags);

/* Annotations and the form */

/* Gives appearances to the annotations that have none. The options, which may be null, are those of
 * QOX_AnnotRefreshAppearanceRefreshOptions; with "RefreshExisting" the others get new ones. */
QOX_Exception QOX_PDFDocRefreshAnnotAppearances(QOX_PDFDoc doc, const QOX_OptionBase* options);
/* Which annotations become a part of the content of their pages; add up what applies. */
enum {
  QOX_PDFDocFlattenForms = 1, /* form fields; the form is gone afterwards */
  QOX_PDFDocFlattenMarkups = 2,
  QOX_PDFDocFlattenLinks = 4,
  QOX_PDFDocFlattenAll = 8
};
QOX_Exception QOX_PDFDocFlattenAnnotationsAdvanced(QOX_PDFDoc doc, uint32_t flags);
QOX_Exception QOX_PDFDocFlattenAnnotations(QOX_PDFDoc doc, bool forms_only);
/* The dictionary of the form; null when there is none. */
QOX_Exception QOX_PDFDocGetAcroForm(QOX_PDFDoc doc, QOX_Obj* result);
/* The fields of the form; a field that shows at several places comes once for each. The items are QOX_Field records,
 * good until the next step. The caller frees the iterator with QOX_IteratorDestroy. */
QOX_Exception QOX_PDFDocGetFieldIteratorBegin(QOX_PDFDoc doc, QOX_Iterator* result);
/* The same from the first field with this full name, such as "person.name"; at its end when there is none. */
QOX_Exception QOX_PDFDocGetFieldIterator(QOX_PDFDoc doc, QOX_UString name, QOX_Iterator* result);
/* That field; a record of nulls when there is none. */
QOX_Exception QOX_PDFDocGetField(QOX_PDFDoc doc, QOX_UString name, QOX_Field* result);
/* A new field, whose type is a QOX_FieldType. The fields above it in a name like "person.name" are made, too. It shows
 * nowhere until it gets a widget: see QOX_WidgetAnnotCreate. Values, which may be null or empty, are those of the field
 * and the one that it has when the form is reset. */
QOX_Exception QOX_PDFDocFieldCreate(QOX_PDFDoc doc, QOX_UString name, uint32_t type, QOX_Obj value,
                                    QOX_Obj default_value, QOX_Field* result);
QOX_Exception QOX_PDFDocFieldCreateFromStrings(QOX_PDFDoc doc, QOX_UString name, uint32_t type, QOX_UString value,
                                               QOX_UString default_value, QOX_Field* result);
/* Makes all pages show the values of all fields. Fields with the same name and type become one. */
QOX_Exception QOX_PDFDocRefreshFieldAppearances(QOX_PDFDoc doc);

/* An annotation over each line of highlighted text. The highlights are a file or a text, as QOX_HighlightsLoad takes
 * them. */
QOX_Exception QOX_PDFDocAddHighlights(QOX_PDFDoc doc, QOX_UString file_or_text);

/* Comparing
 *
 * The texts of two documents, or of two pages. Highlights show what differs, and the result is the number of
 * differences. The highlights of one difference have the same number as custom data "TextDiffID", from 0, and its kind
 * as "TextDiffType": insert, delete, edit, move or style. The options may be null:
 *   "ColorA", "ColorB", "ExtraMoveColor"        numbers, red * 65536 + green * 256 + blue
 *   "OpacityA", "OpacityB", "ExtraMoveOpacity"  from 0 to 1
 *   "ShowPlaceholders"    a bar where only the other text has something; true unless given
 *   "CompareStyles"       fonts, sizes and colours count, too
 *   "CompareUsingZOrder"  text in the order of the content, not in columns; true unless given
 *   "AIZonesFilePrefixA", "AIZonesFilePrefixB"  recognized zones, when the order of the content doesn't count: page 3
 *                         of the first document reads the file of the prefix and "_3.json"
 *   "ExtraMoveHighlight"  marks what lies between the old and the new place of a text
 *   "IgnoreZones"         for each page an array of rectangles [x1, y1, x2, y2], from its upper left corner; lines that
 *                         touch them don't count */

/* Appends copies of both pages, or of all pages in turn: the first of each document, the second of each, and so on. */
QOX_Exception QOX_PDFDocAppendTextDiffPage(QOX_PDFDoc doc, QOX_Page a, QOX_Page b, uint32_t* result);
QOX_Exception QOX_PDFDocAppendTextDiffDoc(QOX_PDFDoc doc, QOX_PDFDoc a, QOX_PDFDoc b, const QOX_OptionBase* options,
                                          uint32_t* result);
QOX_Exception QOX_PDFDocAppendTextDiffDocWithOptsObj(QOX_PDFDoc doc, QOX_PDFDoc a, QOX_PDFDoc b, QOX_Obj options,
                                                     uint32_t* result);
/* Marks the documents themselves. All of their annotations and form fields become a part of their pages first. */
QOX_Exception QOX_PDFDocHighlightTextDiff(QOX_PDFDoc a, QOX_PDFDoc b, const QOX_OptionBase* options, uint32_t* result);
QOX_Exception QOX_PDFDocHighlightTextDiffWithOptsObj(QOX_PDFDoc a, QOX_PDFDoc b, QOX_Obj options, uint32_t* result);

/* Appends a page that shows both pages on top of each other, each in its colour; one of them may be null. Options:
 *   "ColorA", "ColorB"       as above
 *   "BlendMode"              one of QOX_BlendMode; darken unless given
 *   "LuminosityCompression"  10 unless given; less makes light colours lighter
 *   "AddGroupAnnots"         squares around what only one page has */
QOX_Exception QOX_PDFDocAppendVisualDiff(QOX_PDFDoc doc, QOX_Page a, QOX_Page b, const QOX_OptionBase* options);
QOX_Exception QOX_PDFDocAppendVisualDiffWithOptsObj(QOX_PDFDoc doc, QOX_Page a, QOX_Page b, QOX_Obj options);

/* Finding one's way. Null stands for what the document doesn't have. */

QOX_Exception QOX_PDFDocGetFirstBookmark(QOX_PDFDoc doc, QOX_Bookmark* result);
/* Behind the last one at the top. */
QOX_Exception QOX_PDFDocAddRootBookmark(QOX_PDFDoc doc, QOX_Bookmark bookmark);
/* What happens when the document is opened: an action, or a destination. */
QOX_Exception QOX_PDFDocGetOpenAction(QOX_PDFDoc doc, QOX_Action* result);
QOX_Exception QOX_PDFDocSetOpenAction(QOX_PDFDoc doc, QOX_Action action);
/* What happens before the document is closed (17), saved (18), printed (20), and after that (19, 21). Null: nothing. */
QOX_Exception QOX_PDFDocGetTriggerAction(QOX_PDFDoc doc, int32_t trigger, QOX_Action* result);
/* Runs the scripts that the document has as a whole; otherwise they wait for the first event of a field. Nothing
 * happens unless QOX_LumosaEnableJavaScript allows scripts. */
QOX_Exception QOX_PDFDocJSContextInitialize(QOX_PDFDoc doc);
/* A key that is there already gets the new file. */
QOX_Exception QOX_PDFDocAddFileAttachment(QOX_PDFDoc doc, QOX_UString key, QOX_FileSpec file);
/* The label that holds for a page, with the range of pages that it holds for. */
QOX_Exception QOX_PDFDocGetPageLabel(QOX_PDFDoc doc, int32_t page_number, QOX_PageLabel* result);
/* From this page on, up to the next range. */
QOX_Exception QOX_PDFDocSetPageLabel(QOX_PDFDoc doc, int32_t page_number, const QOX_PageLabel* label);
/* Of the whole range that the page is in: the one before it goes on. */
QOX_Exception QOX_PDFDocRemovePageLabel(QOX_PDFDoc doc, int32_t page_number);
/* The root of the logical structure. */
QOX_Exception QOX_PDFDocGetStructTree(QOX_PDFDoc doc, QOX_Obj* result);
/* Layers: whether there are any, an array of them, and which are on. */
QOX_Exception QOX_PDFDocHasOC(QOX_PDFDoc doc, bool* result);
QOX_Exception QOX_PDFDocGetOCGs(QOX_PDFDoc doc, QOX_Obj* result);
QOX_Exception QOX_PDFDocGetOCGConfig(QOX_PDFDoc doc, QOX_Obj* result);

/* New indirect objects, and the document's lock: as the functions of the same names in QOX_SDFDoc.h */

QOX_Exception QOX_PDFDocCreateIndirectName(QOX_PDFDoc doc, const char* name, QOX_Obj* result);
QOX_Exception QOX_PDFDocCreateIndirectArray(QOX_PDFDoc doc, QOX_Obj* result);
QOX_Exception QOX_PDFDocCreateIndirectBool(QOX_PDFDoc doc, bool value, QOX_Obj* result);
QOX_Exception QOX_PDFDocCreateIndirectDict(QOX_PDFDoc doc, QOX_Obj* result);
QOX_Exception QOX_PDFDocCreateIndirectNull(QOX_PDFDoc doc, QOX_Obj* result);
QOX_Exception QOX_PDFDocCreateIndirectNumber(QOX_PDFDoc doc, double value, QOX_Obj* result);
QOX_Exception QOX_PDFDocCreateIndirectString(QOX_PDFDoc doc, const uint8_t* data, uint32_t size, QOX_Obj* result);
QOX_Exception QOX_PDFDocCreateIndirectStringFromUString(QOX_PDFDoc doc, QOX_UString text, QOX_Obj* result);
QOX_Exception QOX_PDFDocCreateIndirectStream(QOX_PDFDoc doc, const uint8_t* data, uint64_t size, QOX_Filter encoders,
                                             QOX_Obj* result);
QOX_Exception QOX_PDFDocCreateIndirectStreamFromFilter(QOX_PDFDoc doc, QOX_FilterReader data, QOX_Filter encoders,
                                                       QOX_Obj* result);
QOX_Exception QOX_PDFDocLock(QOX_PDFDoc doc);
QOX_Exception QOX_PDFDocUnlock(QOX_PDFDoc doc);
QOX_Exception QOX_PDFDocTryLock(QOX_PDFDoc doc, bool* result);
QOX_Exception QOX_PDFDocTimedLock(QOX_PDFDoc doc, int32_t milliseconds, bool* result);
QOX_Exception QOX_PDFDocLockRead(QOX_PDFDoc doc);
QOX_Exception QOX_PDFDocUnlockRead(QOX_PDFDoc doc);
QOX_Exception QOX_PDFDocTryLockRead(QOX_PDFDoc doc, bool* result);
QOX_Exception QOX_PDFDocTimedLockRead(QOX_PDFDoc doc, int32_t milliseconds, bool* result);

#ifdef __cplusplus
}
#endif

#endif
