/* The types that all functions of the C interface share.
 *
 * Every function returns a QOX_Exception: null means success, anything else is an error object that the library
 * keeps until it is stopped (see QOX_Error.h). Results come back through the last parameters and are written only
 * on success; unless a header allows it, none may be null. Handles are opaque; each header says who frees what.
 */
#ifndef QOX_TYPES_H
#define QOX_TYPES_H

#include <stdbool.h>
#include <stddef.h>
#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef const struct QOX_ExceptionBody* QOX_Exception;

/* A Unicode string: create it with QOX_UStringCreate..., free it with QOX_UStringDestroy. What a function writes to a
 * QOX_UString* is a new one, which the caller frees as well; only QOX_ObjGetAsPDFText fills one that is there. */
typedef struct QOX_ustring* QOX_UString;

typedef uint16_t QOX_Unicode; /* one UTF-16 code unit */

/* A PDF object: it belongs to its document. */
typedef struct QOX_ObjBody* QOX_Obj;

/* A document. The same object serves the low-level functions (QOX_SDFDoc...) and the high-level ones (QOX_PDFDoc...):
 * free it once, with QOX_SDFDocDestroy or QOX_PDFDocDestroy. */
typedef struct QOX_DocBody* QOX_SDFDoc;
typedef struct QOX_DocBody* QOX_PDFDoc;

/* Things that are a PDF object and nothing else: the handle is the object itself, so it belongs to its document. */
typedef QOX_Obj QOX_Page;
typedef QOX_Obj QOX_Annot;
typedef QOX_Obj QOX_Action;
typedef QOX_Obj QOX_Destination;
typedef QOX_Obj QOX_Bookmark;
typedef QOX_Obj QOX_FileSpec;
typedef QOX_Obj QOX_Image;
typedef QOX_Obj QOX_NameTree;
typedef QOX_Obj QOX_NumberTree;

/* An element of a document's logical structure: a record of the caller's with its dictionary and what that has below
 * it.
 */
typedef struct {
  QOX_Obj mp_element;
  QOX_Obj mp_kids;
} QOX_SElement;

/* A form field for a signature: a record of the caller's with the field's dictionary. */
typedef struct {
  QOX_Obj mp_field_dict;
} QOX_DigitalSignatureField;

/* A form field: a record of the caller's with the field's dictionary, and with what QOX_FieldGetDefaultAppearance
 * has made: null before that. */
typedef struct {
  QOX_Obj mp_leaf_node;
  void* mp_builder;
} QOX_Field;

/* What the colours of a page are made of: handles that the caller frees; the objects behind them are shared. */
typedef struct QOX_ColorSpaceBody* QOX_ColorSpace;
typedef struct QOX_FunctionBody* QOX_Function;
typedef struct QOX_ShadingBody* QOX_Shading;

/* Fonts, and text that they have shaped: handles that the caller frees; the objects behind them are shared. */
typedef struct QOX_FontBody* QOX_Font;
typedef struct QOX_ShapedTextBody* QOX_ShapedText;

/* What a page shows, piece by piece. An element and its graphics state belong to the reader or the builder that handed
 * them out. The other handles are the caller's. */
typedef struct QOX_ElementBody* QOX_Element;
typedef struct QOX_GStateBody* QOX_GState;
typedef struct QOX_ElementReaderBody* QOX_ElementReader;
typedef struct QOX_ElementBuilderBody* QOX_ElementBuilder;
typedef struct QOX_ElementWriterBody* QOX_ElementWriter;
typedef struct QOX_PatternColorBody* QOX_PatternColor;
typedef struct QOX_GeometryCollectionBody* QOX_GeometryCollection;
typedef struct {
  double x, y;
} QOX_Point;

/* A stream of bytes, read or written through a chain of codecs: see QOX_Filter.h. */
typedef struct QOX_FilterBody* QOX_Filter;
typedef struct QOX_FilterReaderBody* QOX_FilterReader;
typedef struct QOX_FilterWriterBody* QOX_FilterWriter;

/* What encrypts a document, and what signs it. */
typedef struct QOX_SecurityHandlerBody* QOX_SecurityHandler;
typedef struct QOX_SignatureHandlerBody* QOX_SignatureHandler;

/* What certificates are made of: see QOX_X509Certificate.h and QOX_AlgorithmIdentifier.h. Handles that the caller
 * frees. */
typedef struct QOX_ObjectIdentifierBody* QOX_ObjectIdentifier;
typedef struct QOX_AlgorithmIdentifierBody* QOX_AlgorithmIdentifier;
typedef struct QOX_AlgorithmParamsBody* QOX_AlgorithmParams;
typedef QOX_AlgorithmParams QOX_RSASSAPSSParams;
typedef struct QOX_X509CertificateBody* QOX_X509Certificate;
typedef struct QOX_X509ExtensionBody* QOX_X509Extension;
typedef struct QOX_X501DistinguishedNameBody* QOX_X501DistinguishedName;
typedef struct QOX_X501AttributeTypeAndValueBody* QOX_X501AttributeTypeAndValue;

/* How signatures are checked and stamped, and what came out. Handles that the caller frees. */
typedef struct QOX_VerificationOptionsBody* QOX_VerificationOptions;
typedef struct QOX_VerificationResultBody* QOX_VerificationResult;
typedef struct QOX_TrustVerificationResultBody* QOX_TrustVerificationResult;
typedef struct QOX_EmbeddedTimestampVerificationResultBody* QOX_EmbeddedTimestampVerificationResult;
typedef struct QOX_CertificateStatusBody* QOX_CertificateStatus;
typedef struct QOX_DisallowedChangeBody* QOX_DisallowedChange;
typedef struct QOX_TimestampingConfigurationBody* QOX_TimestampingConfiguration;
typedef struct QOX_TimestampingResultBody* QOX_TimestampingResult;
typedef struct QOX_CMSSignatureOptionsBody* QOX_CMSSignatureOptions;

/* A conversion of another file into pages: see QOX_DocumentConversion.h. */
typedef struct QOX_DocumentConversionBody* QOX_DocumentConversion;

/* A document that has no pages yet, and what is in it: see QOX_FlowDocument.h. An element has one handle, by whatever
 * name. */
typedef struct QOX_FlowDocumentBody* QOX_FlowDocument;
typedef struct QOX_ContentElementBody* QOX_ContentElement;
typedef QOX_ContentElement QOX_ContentNode;
typedef QOX_ContentElement QOX_Paragraph;
typedef QOX_ContentElement QOX_Table;
typedef QOX_ContentElement QOX_TableRow;
typedef QOX_ContentElement QOX_TableCell;
typedef QOX_ContentElement QOX_TextRun;
typedef QOX_ContentElement QOX_TextStyledElement;
typedef struct QOX_ListBody* QOX_List;
typedef struct QOX_ListItemBody* QOX_ListItem;

/* Named settings for one call: JSON text, or a dictionary that has them as its entries. They stay the caller's. */
enum { QOX_OptionJSON = 0, QOX_OptionDict = 1 };
typedef struct {
  const void* m_options; /* NUL-terminated UTF-8, or a QOX_Obj */
  uint32_t m_kind;
} QOX_OptionBase;

/* Lists that functions hand out: see QOX_Iterator.h and QOX_Vector.h. */
typedef struct QOX_IteratorBody* QOX_Iterator;
typedef struct QOX_DictIteratorBody* QOX_DictIterator;
typedef struct QOX_VectorBody* QOX_Vector;

#ifdef __cplusplus
}
#endif

#endif
