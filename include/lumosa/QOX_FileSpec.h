/* File specifications: files and addresses that a document refers to, and files that it carries.
 *
 * A file specification is an object of its document and is never freed. It is a dictionary, or just a string with the
 * path.
 */
#ifndef QOX_FILESPEC_H
#define QOX_FILESPEC_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Names a file. With `embed`, the document also gets a copy of its content; that fails when the file can't be read. */
QOX_Exception QOX_FileSpecCreate(QOX_PDFDoc doc, QOX_UString path, bool embed, QOX_FileSpec* result);

/* Names an address on the web. */
QOX_Exception QOX_FileSpecCreateURL(QOX_PDFDoc doc, const char* url, QOX_FileSpec* result);

/* These return what they are given. */
QOX_Exception QOX_FileSpecCreateFromObj(QOX_Obj obj, QOX_FileSpec* result);
QOX_Exception QOX_FileSpecCopy(QOX_FileSpec file_spec, QOX_FileSpec* result);
QOX_Exception QOX_FileSpecGetSDFObj(QOX_FileSpec file_spec, QOX_Obj* result);

/* Whether both are the same object. */
QOX_Exception QOX_FileSpecCompare(QOX_FileSpec first, QOX_FileSpec second, bool* result);

/* False for null, and for an object that was removed from its document. */
QOX_Exception QOX_FileSpecIsValid(QOX_FileSpec file_spec, bool* result);

/* Writes the content to a file. When the path is empty, the file gets the name that the document gives it, in the
 * current folder. False when that fails. */
QOX_Exception QOX_FileSpecExport(QOX_FileSpec file_spec, QOX_UString path, bool* result);

/* The content that the document carries, or else the file that it names: an input filter, which the caller frees. Null
 * when there is neither. */
QOX_Exception QOX_FileSpecGetFileData(QOX_FileSpec file_spec, QOX_Filter* result);

/* The path or address, a string that the caller frees; empty when there is none. */
QOX_Exception QOX_FileSpecGetFilePath(QOX_FileSpec file_spec, QOX_UString* result);

/* What a viewer tells about the file. Does nothing for null. */
QOX_Exception QOX_FileSpecSetDesc(QOX_FileSpec file_spec, QOX_UString description);

#ifdef __cplusplus
}
#endif

#endif
