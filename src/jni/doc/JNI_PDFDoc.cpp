/*
 * Binds a PDF document to Java, which holds it as a jlong. The PDFDocCreate variants and
 * MemStreamCreateDoc return that handle, the methods on the document take it back, and Close ends
 * it. Simple methods pass their arguments to one C function through Call. Those that need a local
 * buffer, a second step or the C++ object behind the handle run a lambda inside Enter, with Check
 * around the C function. Pages, fields and other parts are jlong handles too, so the compiler
 * can't tell one kind from another.
 */
#include "com_kavello_pdf_PDFDoc.h"
#include "jni/frame/Call.h"
#include "jni/signing/JavaSignatureHandler.h"
#include "jni/streams/Input.h"
#include "jni/streams/MemoryStream.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"
#include "sdf/write/SaveState.h"

using namespace qox;
using namespace qox::java;

namespace {

// Gets from the Java handle to the C++ document, for the few methods that have no C function to
// call. It returns a reference to the object itself, not a copy, so the document must still be
// open.
SDF::Document& Of(jlong doc) { return api::Unwrap<SDF::Document>(reinterpret_cast<QOX_PDFDoc>(doc)); }

// Saves to memory for both the byte array and the stream variant. The span returned only points at
// the buffer that the C function handed out: it isn't copied or freed here, so callers should use
// it at once.
std::span<const uint8_t> Save(jlong doc, jlong flags) {
  const uint8_t* data = nullptr;
  uint64_t size = 0;
  Check([&] {
    // The cast keeps the lower 32 bits of Java's long: flags of 4294967297 would arrive as 1.
    return QOX_PDFDocSaveMemoryBuffer(reinterpret_cast<QOX_PDFDoc>(doc), static_cast<uint32_t>(flags), &data, &size);
  });
  return {data, size};
}

}  // namespace

// Four Java overloads named FDFExtract lead to four different C functions. The coded types decide:
// JI is a document and a content number, JJI adds a page set, J_3J takes an array of annotations
// and J_3J_3J_3J takes three arrays.
NATIVE(jlong, pdf_PDFDoc_FDFExtract__JI, jlong doc, jint content) {
  return Call<QOX_PDFDocFDFExtract>(env, doc, content);
}
NATIVE(jlong, pdf_PDFDoc_FDFExtract__JJI, jlong doc, jlong pages, jint content) {
  return Call<QOX_PDFDocFDFExtractPageSet>(env, doc, pages, content);
}
NATIVE(jlong, pdf_PDFDoc_FDFExtract__J_3J, jlong doc, jlongArray annots) {
  return Call<QOX_PDFDocFDFExtractAnnots>(env, doc, annots);
}
// The three arrays have the same type, so their order, added, modified, deleted, is all that
// separates them.
NATIVE(jlong, pdf_PDFDoc_FDFExtract__J_3J_3J_3J, jlong doc, jlongArray added, jlongArray modified, jlongArray deleted) {
  return Call<QOX_PDFDocFDFExtractCommand>(env, doc, added, modified, deleted);
}
NATIVE(void, pdf_PDFDoc_FDFMerge, jlong doc, jlong fdf) { Call<QOX_PDFDocFDFMerge>(env, doc, fdf); }
NATIVE(void, pdf_PDFDoc_FDFUpdate, jlong doc, jlong fdf) { Call<QOX_PDFDocFDFUpdate>(env, doc, fdf); }
NATIVE(void, pdf_PDFDoc_MergeXFDF, jlong doc, jlong xfdf, jlong options) {
  // NewInput runs before Call begins, because arguments are evaluated first. The outer Enter is
  // there so that a failure while making the input is handled as well.
  Enter(env, [&] { Call<QOX_PDFDocMergeXFDF>(env, doc, NewInput(xfdf), options); });
}
// One string serves for two things, the XFDF text itself or the name of a file; the C function has
// to tell them apart.
NATIVE(void, pdf_PDFDoc_MergeXFDFString, jlong doc, jstring text_or_file, jlong options) {
  Call<QOX_PDFDocMergeXFDFString>(env, doc, text_or_file, options);
}
NATIVE(jlong, pdf_PDFDoc_PDFDocCreate__) { return Call<QOX_PDFDocCreate>(env); }
NATIVE(jlong, pdf_PDFDoc_PDFDocCreate__Ljava_lang_String_2, jstring path) {
  return Call<QOX_PDFDocCreateFromUFilePath>(env, path);
}
// Has a Java name of its own, since a filter handle is a plain long.
NATIVE(jlong, pdf_PDFDoc_PDFDocCreateFilter, jlong file) { return Call<QOX_PDFDocCreateFromFilter>(env, file); }
NATIVE(jlong, pdf_PDFDoc_PDFDocCreate___3B, jbyteArray data) { return Call<QOX_PDFDocCreateFromBuffer>(env, data); }
// Passes the document to the C function that destroys it. Handles to its pages, fields or objects
// shouldn't be used after this.
NATIVE(void, pdf_PDFDoc_Close, jlong doc) { Call<QOX_PDFDocDestroy>(env, doc); }
// Uses a function of the SDF layer with the same handle, as GetFileName does; the handle needs no
// conversion for that.
NATIVE(jlong, pdf_PDFDoc_GetTrailer, jlong doc) { return Call<QOX_SDFDocGetTrailer>(env, doc); }
NATIVE(jlong, pdf_PDFDoc_GetRoot, jlong doc) { return Call<QOX_PDFDocGetRoot>(env, doc); }
NATIVE(jlong, pdf_PDFDoc_GetPages, jlong doc) { return Call<QOX_PDFDocGetPages>(env, doc); }
NATIVE(jlong, pdf_PDFDoc_GetDocInfo, jlong doc) { return Call<QOX_PDFDocGetDocInfo>(env, doc); }
NATIVE(jboolean, pdf_PDFDoc_HasRepairedXRef, jlong doc) { return Call<QOX_PDFDocHasRepairedXRef>(env, doc); }
NATIVE(jboolean, pdf_PDFDoc_IsModified, jlong doc) { return Call<QOX_PDFDocIsModified>(env, doc); }
NATIVE(jboolean, pdf_PDFDoc_IsLinearized, jlong doc) { return Call<QOX_PDFDocIsLinearized>(env, doc); }
NATIVE(jboolean, pdf_PDFDoc_IsTagged, jlong doc) { return Call<QOX_PDFDocIsTagged>(env, doc); }
NATIVE(jboolean, pdf_PDFDoc_HasSignatures, jlong doc) { return Call<QOX_PDFDocHasSignatures>(env, doc); }
NATIVE(jboolean, pdf_PDFDoc_IsEncrypted, jlong doc) { return Call<QOX_PDFDocIsEncrypted>(env, doc); }
// Java passes only the document; the zero fills the further parameter of the C function.
NATIVE(jboolean, pdf_PDFDoc_InitSecurityHandler, jlong doc) {
  return Call<QOX_PDFDocInitSecurityHandler>(env, doc, jlong{0});
}
NATIVE(jboolean, pdf_PDFDoc_InitStdSecurityHandler, jlong doc, jstring password) {
  return Call<QOX_PDFDocInitStdSecurityHandlerUString>(env, doc, password);
}
// Takes the password as raw bytes, so no conversion of text is applied to it on the way, as there
// is for the string variant above.
NATIVE(jboolean, pdf_PDFDoc_InitStdSecurityHandlerBuffer, jlong doc, jbyteArray password) {
  return Call<QOX_PDFDocInitStdSecurityHandlerBuffer>(env, doc, password);
}
NATIVE(jlong, pdf_PDFDoc_GetSecurityHandler, jlong doc) { return Call<QOX_PDFDocGetSecurityHandler>(env, doc); }
NATIVE(void, pdf_PDFDoc_SetSecurityHandler, jlong doc, jlong handler) {
  Call<QOX_PDFDocSetSecurityHandler>(env, doc, handler);
}
NATIVE(void, pdf_PDFDoc_RemoveSecurity, jlong doc) { Call<QOX_PDFDocRemoveSecurity>(env, doc); }
// The unnamed jobject is the ProgressMonitor of the Java signature. It has to stay in the list to
// keep the parameters in step with Java, but it isn't used, so no progress is reported.
NATIVE(void, pdf_PDFDoc_Save__JLjava_lang_String_2JLcom_kavello_pdf_ProgressMonitor_2, jlong doc, jstring path,
       jlong flags, jobject) {
  Call<QOX_PDFDocSave>(env, doc, path, flags);
}
NATIVE(jbyteArray, pdf_PDFDoc_Save__JJLcom_kavello_pdf_ProgressMonitor_2, jlong doc, jlong flags, jobject) {
  // Save and NewArray run in one Enter, so the bytes are in the Java array before the native
  // buffer can be replaced by another call.
  return Enter(env, [&] { return NewArray(env, Save(doc, flags)); });
}
NATIVE(jlongArray, pdf_PDFDoc_SaveStream, jlong doc, jlong flags) {
  // Shares Save with the method above but hands the span to NewRange, which makes an array of
  // longs; the data isn't put into a Java byte array here.
  return Enter(env, [&] { return NewRange(env, doc, Save(doc, flags)); });
}
NATIVE(void, pdf_PDFDoc_SaveViewerOptimized, jlong doc, jstring path, jlong options) {
  Call<QOX_PDFDocSaveViewerOptimized>(env, doc, path, options);
}
NATIVE(jbyteArray, pdf_PDFDoc_SaveViewerOptimizedBuffer, jlong doc, jlong options) {
  // Written out by hand and not with Call because pointer and size are two outputs that become one
  // Java array. The options are a QOX_Obj handle, and 0 becomes a null pointer.
  return Enter(env, [&] {
    const uint8_t* data = nullptr;
    uint64_t size = 0;
    Check([&] {
      return QOX_PDFDocSaveViewerOptimizedBuffer(reinterpret_cast<QOX_PDFDoc>(doc), &data, &size,
                                                 reinterpret_cast<QOX_Obj>(options));
    });
    return NewArray(env, std::span(data, size));
  });
}
NATIVE(void, pdf_PDFDoc_GenerateThumbnails, jlong doc, jlong size) {
  Call<QOX_PDFDocGenerateThumbnails>(env, doc, size);
}
// The handler is a Java object, which no C function could take, so the helper gets it with the C++
// document. The jlong returned is the number by which RemoveSignatureHandler and
// GetSignatureHandler find it again.
NATIVE(jlong, pdf_PDFDoc_AddSignatureHandler, jlong doc, jobject handler) {
  return Enter(env, [&] { return AddSignatureHandler(env, Of(doc), handler); });
}
NATIVE(jlong, pdf_PDFDoc_AddStdSignatureHandlerFromFile, jlong doc, jstring key_file, jstring password) {
  return Call<QOX_PDFDocAddStdSignatureHandlerFromFile>(env, doc, key_file, password);
}
NATIVE(jlong, pdf_PDFDoc_AddStdSignatureHandlerFromBuffer, jlong doc, jbyteArray key_file, jstring password) {
  return Call<QOX_PDFDocAddStdSignatureHandlerFromBuffer>(env, doc, key_file, password);
}
// Takes the number of the handler and gives back a Java object, as GetSignatureHandler does. Both
// go through helpers that need env to deal with Java objects.
NATIVE(jobject, pdf_PDFDoc_RemoveSignatureHandler, jlong doc, jlong handler) {
  return Enter(env, [&] { return RemoveSignatureHandler(env, Of(doc), handler); });
}
NATIVE(jobject, pdf_PDFDoc_GetSignatureHandler, jlong doc, jlong handler) {
  return Enter(env, [&] { return GetSignatureHandler(env, Of(doc), handler); });
}
NATIVE(jlong, pdf_PDFDoc_CreateDigitalSignatureField__JLjava_lang_String_2, jlong doc, jstring name) {
  return Call<QOX_PDFDocCreateDigitalSignatureField>(env, doc, name);
}
// The overload without a name. The C function expects a string object in either case, and there is
// no jstring to convert, so one is made here.
NATIVE(jlong, pdf_PDFDoc_CreateDigitalSignatureField__J, jlong doc) {
  return Enter(env, [&] {
    Output<QOX_DigitalSignatureField*> field;
    // Passed by address, as a QOX_UString is read as a pointer to a std::u16string. It must be a
    // named variable that lives until Check has finished.
    std::u16string no_name;
    Check([&] {
      return QOX_PDFDocCreateDigitalSignatureField(reinterpret_cast<QOX_PDFDoc>(doc),
                                                   reinterpret_cast<QOX_UString>(&no_name), field.Get());
    });
    // Only after Check has passed does the output hold a field that can be turned into a handle
    // for Java.
    return ToJava(env, field);
  });
}
NATIVE(jlong, pdf_PDFDoc_GetDigitalSignatureFieldIteratorBegin, jlong doc) {
  return Call<QOX_PDFDocGetDigitalSignatureFieldIteratorBegin>(env, doc);
}
NATIVE(jint, pdf_PDFDoc_VerifySignedDigitalSignatures, jlong doc, jlong options) {
  return Call<QOX_PDFDocVerifySignedDigitalSignatures>(env, doc, options);
}
NATIVE(jint, pdf_PDFDoc_GetDigitalSignaturePermissions, jlong doc) {
  return Call<QOX_PDFDocGetDigitalSignaturePermissions>(env, doc);
}
// The field handle stands between the signature bytes and the target. The next method has the same
// layout with a filter handle as the target, which makes two jlong values in a row.
NATIVE(void, pdf_PDFDoc_SaveCustomSignaturePath, jlong doc, jbyteArray signature, jlong field, jstring path) {
  Call<QOX_PDFDocSaveCustomSignature>(env, doc, signature, field, path);
}
NATIVE(void, pdf_PDFDoc_SaveCustomSignatureCustomFilter, jlong doc, jbyteArray signature, jlong field, jlong output) {
  Call<QOX_PDFDocSaveCustomSignatureStream>(env, doc, signature, field, output);
}
NATIVE(jint, pdf_PDFDoc_GetPagesCount, jlong doc) { return Call<QOX_PDFDocGetPageCount>(env, doc); }
// The number counts pages from 1, as the fixed 1 in GetPageIteratorBegin shows; the last valid
// number is thus the result of GetPagesCount.
NATIVE(jlong, pdf_PDFDoc_GetPage, jlong doc, jint page_number) {
  return Call<QOX_PDFDocGetPage>(env, doc, page_number);
}
// Not a C function of its own: the start is the iterator at page 1, the same as GetPageIterator
// with page_number 1.
NATIVE(jlong, pdf_PDFDoc_GetPageIteratorBegin, jlong doc) { return Call<QOX_PDFDocGetPageIterator>(env, doc, jint{1}); }
NATIVE(jlong, pdf_PDFDoc_GetPageIterator, jlong doc, jint page_number) {
  return Call<QOX_PDFDocGetPageIterator>(env, doc, page_number);
}
NATIVE(jlong, pdf_PDFDoc_PageCreate, jlong doc, jlong media_box) {
  return Call<QOX_PDFDocPageCreate>(env, doc, media_box);
}
// The place is an iterator handle and comes before the page; PageRemove also takes an iterator and
// not a page.
NATIVE(void, pdf_PDFDoc_PageInsert, jlong doc, jlong where, jlong page) {
  Call<QOX_PDFDocPageInsert>(env, doc, where, page);
}
NATIVE(void, pdf_PDFDoc_PagePushFront, jlong doc, jlong page) { Call<QOX_PDFDocPagePushFront>(env, doc, page); }
NATIVE(void, pdf_PDFDoc_PagePushBack, jlong doc, jlong page) { Call<QOX_PDFDocPagePushBack>(env, doc, page); }
NATIVE(void, pdf_PDFDoc_PageRemove, jlong doc, jlong where) { Call<QOX_PDFDocPageRemove>(env, doc, where); }
// The target document comes first and the source third, with the page number between them.
// MovePageSet keeps to the same order.
NATIVE(void, pdf_PDFDoc_InsertPageSet, jlong doc, jint insert_before, jlong source, jlong pages, jint flags) {
  Call<QOX_PDFDocInsertPageSet>(env, doc, insert_before, source, pages, flags);
}
NATIVE(void, pdf_PDFDoc_MovePageSet, jlong doc, jint move_before, jlong source, jlong pages, jint flags) {
  Call<QOX_PDFDocMovePageSet>(env, doc, move_before, source, pages, flags);
}
// Imports pages and returns the caller's own array, with its contents replaced. A Java caller that
// still needs the old page handles has to copy them first.
NATIVE(jlongArray, pdf_PDFDoc_ImportPages, jlong doc, jlongArray pages, jboolean bookmarks) {
  return Enter(env, [&] {
    const Elements<jlongArray> given(env, pages);
    // One slot for each page given, as the C function is told a single count for both arrays. With
    // 3 pages it reads 3 handles and has room to write 3.
    std::vector<QOX_Page> copies(given.size);
    Check([&] {
      return QOX_PDFDocImportPages(reinterpret_cast<QOX_PDFDoc>(doc),
                                   reinterpret_cast<const QOX_Page*>(given.data.get()), given.size, bookmarks,
                                   copies.data());
    });
    // Copies the new handles into the Java array before the vector goes out of scope. For 3 pages,
    // the elements 0 to 2 are overwritten.
    env->SetLongArrayRegion(pages, 0, given.size, reinterpret_cast<const jlong*>(copies.data()));
    return pages;  // the copies take the places of the pages in the caller's array
  });
}
NATIVE(void, pdf_PDFDoc_RefreshAnnotAppearances, jlong doc, jlong options) {
  Call<QOX_PDFDocRefreshAnnotAppearances>(env, doc, options);
}
NATIVE(void, pdf_PDFDoc_FlattenAnnotationsAdvanced, jlong doc, jlong flags) {
  Call<QOX_PDFDocFlattenAnnotationsAdvanced>(env, doc, flags);
}
NATIVE(void, pdf_PDFDoc_FlattenAnnotations, jlong doc, jboolean forms_only) {
  Call<QOX_PDFDocFlattenAnnotations>(env, doc, forms_only);
}
NATIVE(jlong, pdf_PDFDoc_GetAcroForm, jlong doc) { return Call<QOX_PDFDocGetAcroForm>(env, doc); }
NATIVE(jlong, pdf_PDFDoc_GetFieldIteratorBegin, jlong doc) { return Call<QOX_PDFDocGetFieldIteratorBegin>(env, doc); }
NATIVE(jlong, pdf_PDFDoc_GetFieldIterator, jlong doc, jstring name) {
  return Call<QOX_PDFDocGetFieldIterator>(env, doc, name);
}
// Looks up a field by its name. Call isn't enough, because the result has to be examined before it
// becomes a Java handle.
NATIVE(jlong, pdf_PDFDoc_GetField, jlong doc, jstring name) {
  return Enter(env, [&] {
    // A local variable and not a temporary, since the C function gets its address; it must not be
    // const for that cast.
    std::u16string text = ReadString(env, name);
    Output<QOX_Field*> field;
    Check([&] {
      return QOX_PDFDocGetField(reinterpret_cast<QOX_PDFDoc>(doc), reinterpret_cast<QOX_UString>(&text), field.Get());
    });
    // A missing field isn't an error: the call succeeds but mp_leaf_node is null, and Java gets 0.
    // Callers must test for 0 before they use the handle.
    return field.value->mp_leaf_node ? ToJava(env, field) : 0;  // C callers get an invalid one
  });
}
// In this overload value and default value are object handles; the one below takes them as strings
// and uses another C function.
NATIVE(jlong, pdf_PDFDoc_FieldCreate__JLjava_lang_String_2IJJ, jlong doc, jstring name, jint type, jlong value,
       jlong default_value) {
  return Call<QOX_PDFDocFieldCreate>(env, doc, name, type, value, default_value);
}
NATIVE(jlong, pdf_PDFDoc_FieldCreate__JLjava_lang_String_2ILjava_lang_String_2Ljava_lang_String_2, jlong doc,
       jstring name, jint type, jstring value, jstring default_value) {
  return Call<QOX_PDFDocFieldCreateFromStrings>(env, doc, name, type, value, default_value);
}
NATIVE(void, pdf_PDFDoc_RefreshFieldAppearances, jlong doc) { Call<QOX_PDFDocRefreshFieldAppearances>(env, doc); }
NATIVE(void, pdf_PDFDoc_AddHighlights, jlong doc, jstring file_or_text) {
  Call<QOX_PDFDocAddHighlights>(env, doc, file_or_text);
}
NATIVE(jint, pdf_PDFDoc_AppendTextDiffPage, jlong doc, jlong a, jlong b) {
  return Call<QOX_PDFDocAppendTextDiffPage>(env, doc, a, b);
}
NATIVE(jint, pdf_PDFDoc_AppendTextDiffDoc, jlong doc, jlong a, jlong b, jlong options) {
  return Call<QOX_PDFDocAppendTextDiffDoc>(env, doc, a, b, options);
}
// Takes no separate target document, unlike the Append functions around it.
NATIVE(jint, pdf_PDFDoc_HighlightTextDiff, jlong a, jlong b, jlong options) {
  return Call<QOX_PDFDocHighlightTextDiff>(env, a, b, options);
}
NATIVE(void, pdf_PDFDoc_AppendVisualDiff, jlong doc, jlong a, jlong b, jlong options) {
  Call<QOX_PDFDocAppendVisualDiff>(env, doc, a, b, options);
}
NATIVE(jlong, pdf_PDFDoc_GetFirstBookmark, jlong doc) { return Call<QOX_PDFDocGetFirstBookmark>(env, doc); }
NATIVE(void, pdf_PDFDoc_AddRootBookmark, jlong doc, jlong bookmark) {
  Call<QOX_PDFDocAddRootBookmark>(env, doc, bookmark);
}
NATIVE(jlong, pdf_PDFDoc_GetOpenAction, jlong doc) { return Call<QOX_PDFDocGetOpenAction>(env, doc); }
NATIVE(void, pdf_PDFDoc_SetOpenAction, jlong doc, jlong action) { Call<QOX_PDFDocSetOpenAction>(env, doc, action); }
NATIVE(jlong, pdf_PDFDoc_GetTriggerAction, jlong doc, jint trigger) {
  return Call<QOX_PDFDocGetTriggerAction>(env, doc, trigger);
}
NATIVE(void, pdf_PDFDoc_JSContextInitialize, jlong doc) { Call<QOX_PDFDocJSContextInitialize>(env, doc); }
NATIVE(void, pdf_PDFDoc_AddFileAttachment, jlong doc, jstring key, jlong file) {
  Call<QOX_PDFDocAddFileAttachment>(env, doc, key, file);
}
// The label comes back as a handle. SetPageLabel takes such a handle after the page number, and
// RemovePageLabel needs only the number.
NATIVE(jlong, pdf_PDFDoc_GetPageLabel, jlong doc, jint page_number) {
  return Call<QOX_PDFDocGetPageLabel>(env, doc, page_number);
}
NATIVE(void, pdf_PDFDoc_SetPageLabel, jlong doc, jint page_number, jlong label) {
  Call<QOX_PDFDocSetPageLabel>(env, doc, page_number, label);
}
NATIVE(void, pdf_PDFDoc_RemovePageLabel, jlong doc, jint page_number) {
  Call<QOX_PDFDocRemovePageLabel>(env, doc, page_number);
}
NATIVE(jlong, pdf_PDFDoc_GetStructTree, jlong doc) { return Call<QOX_PDFDocGetStructTree>(env, doc); }
NATIVE(jboolean, pdf_PDFDoc_HasOC, jlong doc) { return Call<QOX_PDFDocHasOC>(env, doc); }
NATIVE(jlong, pdf_PDFDoc_GetOCGs, jlong doc) { return Call<QOX_PDFDocGetOCGs>(env, doc); }
NATIVE(jlong, pdf_PDFDoc_GetOCGConfig, jlong doc) { return Call<QOX_PDFDocGetOCGConfig>(env, doc); }
NATIVE(jlong, pdf_PDFDoc_CreateIndirectName, jlong doc, jstring name) {
  return Call<QOX_PDFDocCreateIndirectName>(env, doc, name);
}
NATIVE(jlong, pdf_PDFDoc_CreateIndirectArray, jlong doc) { return Call<QOX_PDFDocCreateIndirectArray>(env, doc); }
NATIVE(jlong, pdf_PDFDoc_CreateIndirectBool, jlong doc, jboolean value) {
  return Call<QOX_PDFDocCreateIndirectBool>(env, doc, value);
}
NATIVE(jlong, pdf_PDFDoc_CreateIndirectDict, jlong doc) { return Call<QOX_PDFDocCreateIndirectDict>(env, doc); }
NATIVE(jlong, pdf_PDFDoc_CreateIndirectNull, jlong doc) { return Call<QOX_PDFDocCreateIndirectNull>(env, doc); }
NATIVE(jlong, pdf_PDFDoc_CreateIndirectNumber, jlong doc, jdouble value) {
  return Call<QOX_PDFDocCreateIndirectNumber>(env, doc, value);
}
// Stores the bytes as given, while the overload below starts from Java text and uses a C function
// for Unicode strings. For binary data this is the one to use.
NATIVE(jlong, pdf_PDFDoc_CreateIndirectString__J_3B, jlong doc, jbyteArray data) {
  return Call<QOX_PDFDocCreateIndirectString>(env, doc, data);
}
NATIVE(jlong, pdf_PDFDoc_CreateIndirectString__JLjava_lang_String_2, jlong doc, jstring text) {
  return Call<QOX_PDFDocCreateIndirectStringFromUString>(env, doc, text);
}
NATIVE(jlong, pdf_PDFDoc_CreateIndirectStream__J_3BJ, jlong doc, jbyteArray data, jlong encoders) {
  return Call<QOX_PDFDocCreateIndirectStream>(env, doc, data, encoders);
}
// Reads the data from a filter handle. Since data and encoders are both jlong, they can be swapped
// without an error from the compiler, which can't happen with the byte array above.
NATIVE(jlong, pdf_PDFDoc_CreateIndirectStream__JJJ, jlong doc, jlong data, jlong encoders) {
  return Call<QOX_PDFDocCreateIndirectStreamFromFilter>(env, doc, data, encoders);
}
// Locking and unlocking are separate calls from Java, and nothing here releases a lock on its own.
// The Java side has to pair them, also when its code fails in between, and use Unlock for this
// lock and UnlockRead for the read lock.
NATIVE(void, pdf_PDFDoc_Lock, jlong doc) { Call<QOX_PDFDocLock>(env, doc); }
NATIVE(void, pdf_PDFDoc_Unlock, jlong doc) { Call<QOX_PDFDocUnlock>(env, doc); }
// Waits for a limited time given in milliseconds and reports the outcome as a jboolean, so the
// caller must look at it before touching the document.
NATIVE(jboolean, pdf_PDFDoc_TryLock, jlong doc, jint milliseconds) {
  return Call<QOX_PDFDocTimedLock>(env, doc, milliseconds);
}
NATIVE(void, pdf_PDFDoc_LockRead, jlong doc) { Call<QOX_PDFDocLockRead>(env, doc); }
NATIVE(void, pdf_PDFDoc_UnlockRead, jlong doc) { Call<QOX_PDFDocUnlockRead>(env, doc); }
NATIVE(jboolean, pdf_PDFDoc_TryLockRead, jlong doc, jint milliseconds) {
  return Call<QOX_PDFDocTimedLockRead>(env, doc, milliseconds);
}
NATIVE(jlong, pdf_PDFDoc_GetViewPrefs, jlong doc) { return Call<QOX_PDFDocGetViewPrefs>(env, doc); }
NATIVE(jlong, pdf_PDFDoc_GetUndoManager, jlong doc) { return Call<QOX_PDFDocGetUndoManager>(env, doc); }
// First of three steps that build a document from data arriving in pieces: create the filter here,
// fill it with MemStreamWriteData, then open it with MemStreamCreateDoc. The same filter handle
// runs through all three.
NATIVE(jlong, pdf_PDFDoc_MemStreamCreateMemFilt, jlong buffer_size) {
  return Call<QOX_FilterCreateMemoryFilter>(env, buffer_size, jboolean{false});
}
// The size is passed apart from the array, so a buffer that is only partly filled can be written.
NATIVE(void, pdf_PDFDoc_MemStreamWriteData, jlong filter, jbyteArray data, jint size) {
  WriteMemory(env, filter, data, size);
}
// Uses the same C function as PDFDocCreateFilter, but through OpenMemory, the counterpart of
// WriteMemory above.
NATIVE(jlong, pdf_PDFDoc_MemStreamCreateDoc, jlong filter) {
  return OpenMemory<QOX_PDFDocCreateFromFilter>(env, filter);
}
NATIVE(jboolean, pdf_PDFDoc_HasChangesSinceSnapshot, jlong doc) {
  // Two tests on the C++ document, of which one is enough: if a full save is required the answer
  // is true and the cross-reference table isn't asked. The cast turns the bool into the jboolean
  // that Enter should return.
  return Enter(env,
               [&] { return static_cast<jboolean>(SDF::IsFullSaveRequired(Of(doc)) || Of(doc).xref.HasChanges()); });
}
// Copies size bytes from a native address into the start of a Java array. The address is used as
// it comes, so the memory behind it must still be alive and at least size bytes long. If size is
// larger than the array, JNI raises an ArrayIndexOutOfBoundsException; with a null array nothing
// happens.
NATIVE(void, pdf_PDFDoc_ReadData, jbyteArray buffer, jint size, jlong address) {
  if (buffer) env->SetByteArrayRegion(buffer, 0, size, reinterpret_cast<const jbyte*>(address));
}
// Here the flags are a jint, while the other Save methods take them as a jlong.
NATIVE(void, pdf_PDFDoc_SaveCustomFilter, jlong doc, jlong filter, jint flags) {
  Call<QOX_PDFDocSaveStream>(env, doc, filter, flags);
}
NATIVE(void, pdf_PDFDoc_SaveCustomFilter2) {
  // Does no work: a call fails with this message. It stands inside Enter so that Java gets the
  // failure as an error.
  Enter(env, [&] { QOX_FAIL("SaveCustomFilter2 is not defined for this platform."); });
}
NATIVE(jboolean, pdf_PDFDoc_SaveIncrementalData, jlong doc, jstring path) {
  return Enter(env, [&] {
    // The string that ReadString returns is a temporary. It lives until the end of the full
    // expression, so the UStringRef that looks at it stays valid while the UString is made and the
    // save runs.
    return static_cast<jboolean>(SDF::SaveIncrementalData(Of(doc), UString(UStringRef(ReadString(env, path)))));
  });
}
NATIVE(jstring, pdf_PDFDoc_GetFileName, jlong doc) { return Call<QOX_SDFDocGetFileName>(env, doc); }
NATIVE(jboolean, pdf_PDFDoc_HasDownloader, jlong doc) { return Call<QOX_PDFDocHasDownloader>(env, doc); }
// Byte counts are jlong and not jint, so files above 2147483647 bytes can be reported. This is the
// part already there; the next method gives the total.
NATIVE(jlong, pdf_PDFDoc_GetDownloadedByteCount, jlong doc) { return Call<QOX_PDFDocGetDownloadedByteCount>(env, doc); }
NATIVE(jlong, pdf_PDFDoc_GetTotalRemoteByteCount, jlong doc) {
  return Call<QOX_PDFDocGetTotalRemoteByteCount>(env, doc);
}
