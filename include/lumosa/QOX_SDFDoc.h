/* Documents as a store of objects: opening, walking, changing, encrypting and saving them.
 *
 * Each function that creates a document gives the caller one reference, and QOX_SDFDocDestroy drops one; the document
 * ends with its last reference. Its objects belong to it. A QOX_PDFDoc is the same document, so all of this works on
 * that, too. A null document is an error, except where a function says otherwise.
 *
 * Paths are UTF-8. No function locks the document: threads that share one take its lock around what they do, see below.
 */
#ifndef QOX_SDFDOC_H
#define QOX_SDFDOC_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* What a save is asked for; add up what applies. */
enum {
  QOX_SDFDocSaveIncremental = 0x0001,        /* append the changes to the old file: signatures stay valid only so */
  QOX_SDFDocSaveRemoveUnused = 0x0002,       /* leave out objects that nothing refers to */
  QOX_SDFDocSaveHexStrings = 0x0004,         /* write strings in hexadecimal form */
  QOX_SDFDocSaveOmitXRef = 0x0008,           /* no cross-reference table: others then can't open the file */
  QOX_SDFDocSaveLinearized = 0x0010,         /* the first page shows before the rest has arrived */
  QOX_SDFDocSaveCompatible = 0x0020,         /* for old readers: no object streams, a plain cross-reference table */
  QOX_SDFDocSaveIncrementalDataOnly = 0x8000 /* as the first one, where the target already has the old bytes */
};

/* Creating and freeing */

/* A new document without any objects. */
QOX_Exception QOX_SDFDocCreate(QOX_SDFDoc* result);
/* These open a PDF file. An encrypted one opens as well, but needs its password before it is read: see below. */
QOX_Exception QOX_SDFDocCreateFromFileUString(QOX_UString path, QOX_SDFDoc* result);
QOX_Exception QOX_SDFDocCreateFromFileString(const char* path, QOX_SDFDoc* result);
/* The library takes the filter over, also when the call fails. */
QOX_Exception QOX_SDFDocCreateFromFilter(QOX_Filter file, QOX_SDFDoc* result);
/* Copies the data. */
QOX_Exception QOX_SDFDocCreateFromMemoryBuffer(const uint8_t* data, uint64_t size, QOX_SDFDoc* result);
/* Another reference to the same document; null for null. */
QOX_Exception QOX_SDFDocCreateShallowCopy(QOX_SDFDoc doc, QOX_SDFDoc* result);
/* Drops a reference; null is allowed. */
QOX_Exception QOX_SDFDocDestroy(QOX_SDFDoc doc);

/* The document as a whole */

/* True when the document was changed since it was opened or last saved. */
QOX_Exception QOX_SDFDocIsModified(QOX_SDFDoc doc, bool* result);
/* Where the document was opened or last saved: a new string that the caller frees, empty for a document in memory. */
QOX_Exception QOX_SDFDocGetFileName(QOX_SDFDoc doc, QOX_UString* result);
/* Closes the document's file for good, so that it can be removed while others still hold the document. What was not
 * read so far can't be read any more; a save then fails. Null is allowed. */
QOX_Exception QOX_SDFDocReleaseFileHandles(QOX_SDFDoc doc);
/* True when the file was damaged and its cross-reference table had to be made anew. Save such a document in full. */
QOX_Exception QOX_SDFDocHasRepairedXRef(QOX_SDFDoc doc, bool* result);
/* True when the changes can't be appended to the old file, as after a change of the encryption. */
QOX_Exception QOX_SDFDocIsFullSaveRequired(QOX_SDFDoc doc, bool* result);
/* The highest object number plus one. */
QOX_Exception QOX_SDFDocXRefSize(QOX_SDFDoc doc, uint32_t* result);
/* The first line of the file, such as "%PDF-1.7". The text belongs to the document and is valid until the next save. */
QOX_Exception QOX_SDFDocGetHeader(QOX_SDFDoc doc, const char** result);
/* Whether new data wait for the next save on disk or in memory. */
QOX_Exception QOX_SDFDocEnableDiskCaching(QOX_SDFDoc doc, bool enable);

/* A linearized file shows its first page before the rest has arrived. Its dictionary and its hint stream tell where
 * things lie; they are null for any other file, and after a save that appended to it. */
QOX_Exception QOX_SDFDocIsLinearized(QOX_SDFDoc doc, bool* result);
QOX_Exception QOX_SDFDocGetLinearizationDict(QOX_SDFDoc doc, QOX_Obj* result);
QOX_Exception QOX_SDFDocGetHintStream(QOX_SDFDoc doc, QOX_Obj* result);

/* Objects */

QOX_Exception QOX_SDFDocGetTrailer(QOX_SDFDoc doc, QOX_Obj* result);
/* The indirect object with this number. A number that the document doesn't have gives an object whose value is null. */
QOX_Exception QOX_SDFDocGetObj(QOX_SDFDoc doc, uint32_t number, QOX_Obj* result);
QOX_Exception QOX_SDFDocClearMarks(QOX_SDFDoc doc);
/* The two numbers exchange their objects; whatever refers to one then finds the other. */
QOX_Exception QOX_SDFDocSwap(QOX_SDFDoc doc, uint32_t number1, uint32_t number2);

/* Copies an object of another document, or of none, into this one, where the copy is an indirect object. A deep copy
 * has copies of all that the object refers to, another one has nulls in their place. */
QOX_Exception QOX_SDFDocImportObj(QOX_SDFDoc doc, QOX_Obj obj, bool deep, QOX_Obj* result);
/* Deep copies of several objects of one document, in their order; what they share is copied once. The caller has room
 * for all of them at `result`. */
QOX_Exception QOX_SDFDocImportObjs(QOX_SDFDoc doc, const QOX_Obj* objs, int32_t count, QOX_Obj* result);
/* The same, but leaves out the objects of a second list wherever they are referred to. */
QOX_Exception QOX_SDFDocImportObjsWithExcludeList(QOX_SDFDoc doc, const QOX_Obj* objs, int32_t count,
                                                  const QOX_Obj* excluded, int32_t excluded_count, QOX_Obj* result);

/* Asks for objects in JSON, or changes them. The answer belongs to the document and is valid until the next query.
 *
 *   {"get": {"trailer": 1, "xref": 1, "catalog": 1, "pages": 1, "objectsByNum": [3, 5], "pagesByNum": [1]}}
 *   {"set": {"objectsByNum": {"3": {"Rotate": 90}}}}
 *
 * It has the form of the request, which may also be an array of several. */
QOX_Exception QOX_SDFDocCustomQuery(QOX_SDFDoc doc, const char* request, uint32_t size, const char** result,
                                    uint64_t* result_size);

/* These make a new indirect object. It is only saved for good when something refers to it. */
QOX_Exception QOX_SDFDocCreateIndirectName(QOX_SDFDoc doc, const char* name, QOX_Obj* result);
QOX_Exception QOX_SDFDocCreateIndirectArray(QOX_SDFDoc doc, QOX_Obj* result);
QOX_Exception QOX_SDFDocCreateIndirectBool(QOX_SDFDoc doc, bool value, QOX_Obj* result);
QOX_Exception QOX_SDFDocCreateIndirectDict(QOX_SDFDoc doc, QOX_Obj* result);
QOX_Exception QOX_SDFDocCreateIndirectNull(QOX_SDFDoc doc, QOX_Obj* result);
QOX_Exception QOX_SDFDocCreateIndirectNumber(QOX_SDFDoc doc, double value, QOX_Obj* result);
/* Any bytes, as they are. */
QOX_Exception QOX_SDFDocCreateIndirectString(QOX_SDFDoc doc, const uint8_t* data, uint32_t size, QOX_Obj* result);
/* Text, as in QOX_ObjSetUString. */
QOX_Exception QOX_SDFDocCreateIndirectStringFromUString(QOX_SDFDoc doc, QOX_UString text, QOX_Obj* result);
/* A stream with a copy of the data, or with all that the reader still gives. The encoders, which may be null, compress
 * them; the library takes the chain over, also when the call fails. The reader stays the caller's. */
QOX_Exception QOX_SDFDocCreateIndirectStream(QOX_SDFDoc doc, const uint8_t* data, uint64_t size, QOX_Filter encoders,
                                             QOX_Obj* result);
QOX_Exception QOX_SDFDocCreateIndirectStreamFromFilter(QOX_SDFDoc doc, QOX_FilterReader data, QOX_Filter encoders,
                                                       QOX_Obj* result);

/* Saving
 *
 * The flags are those above. The header is the first line of a file that is written in full, such as "%PDF-1.7". The
 * document reads from what was saved from then on. `progress` is not used: pass null. */

/* The old file stays as it is until the new one is complete. It may be the document's own. A pipe or a device gets a
 * copy; the document then goes on with the file that it has. */
QOX_Exception QOX_SDFDocSave(QOX_SDFDoc doc, QOX_UString path, uint32_t flags, void* progress, const char* header);
/* The saved file belongs to the document and is valid until the next save or the document's end. */
QOX_Exception QOX_SDFDocSaveMemory(QOX_SDFDoc doc, const uint8_t** data, uint64_t* size, uint32_t flags, void* progress,
                                   const char* header);
/* Writes the saved file to the filter, which stays the caller's. */
QOX_Exception QOX_SDFDocSaveStream(QOX_SDFDoc doc, QOX_Filter output, uint32_t flags, const char* header);

/* Encryption */

QOX_Exception QOX_SDFDocIsEncrypted(QOX_SDFDoc doc, bool* result);
/* Opens an encrypted document through the handler that is registered for its kind of encryption, which gets the custom
 * data. False when it refuses. */
QOX_Exception QOX_SDFDocInitSecurityHandler(QOX_SDFDoc doc, void* custom_data, bool* result);
/* These open an encrypted document with a password, of the user or of the owner. False when it is the wrong one; true
 * for a document that isn't encrypted. A length of 0 or less means up to the zero byte. */
QOX_Exception QOX_SDFDocInitStdSecurityHandler(QOX_SDFDoc doc, const char* password, int32_t length, bool* result);
QOX_Exception QOX_SDFDocInitStdSecurityHandlerUString(QOX_SDFDoc doc, QOX_UString password, bool* result);
QOX_Exception QOX_SDFDocInitStdSecurityHandlerBuffer(QOX_SDFDoc doc, const uint8_t* password, uint64_t size,
                                                     bool* result);
/* What the next save encrypts the document with. It belongs to the document; null when there is none. */
QOX_Exception QOX_SDFDocGetSecurityHandler(QOX_SDFDoc doc, QOX_SecurityHandler* result);
/* The document takes the handler over; the one that it had is gone then, unless it is the same. */
QOX_Exception QOX_SDFDocSetSecurityHandler(QOX_SDFDoc doc, QOX_SecurityHandler handler);
/* The next save doesn't encrypt the document. Fails while its password is still missing. */
QOX_Exception QOX_SDFDocRemoveSecurity(QOX_SDFDoc doc);

/* The document's lock
 *
 * One thread may change the document, or several read it. A thread may take a lock again that it holds, and must give
 * each back itself. It may read while it holds the lock for changes; asking for that one while it only reads is an
 * error. Times are in milliseconds; 0 or less tries once.
 *
 * Drawing pages and looking up text, fonts, bookmarks and destinations only reads. Every save changes the document,
 * which reads from the new file then; so does QOX_SDFDocCustomQuery, as its answer takes the place of the last one. */

QOX_Exception QOX_SDFDocLock(QOX_SDFDoc doc);
QOX_Exception QOX_SDFDocUnlock(QOX_SDFDoc doc);
QOX_Exception QOX_SDFDocTryLock(QOX_SDFDoc doc, bool* result);
QOX_Exception QOX_SDFDocTimedLock(QOX_SDFDoc doc, int32_t milliseconds, bool* result);
QOX_Exception QOX_SDFDocLockRead(QOX_SDFDoc doc);
QOX_Exception QOX_SDFDocUnlockRead(QOX_SDFDoc doc);
QOX_Exception QOX_SDFDocTryLockRead(QOX_SDFDoc doc, bool* result);
QOX_Exception QOX_SDFDocTimedLockRead(QOX_SDFDoc doc, int32_t milliseconds, bool* result);

#ifdef __cplusplus
}
#endif

#endif
