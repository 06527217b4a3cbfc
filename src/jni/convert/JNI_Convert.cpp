/*
 * Converts files to PDF and PDF documents or pages to other formats for Java. The void functions
 * do their work within the call, while those that return a jlong hand back an object for Java to
 * go on with, such as a conversion to be run step by step. Sources given as a filter are first
 * wrapped by NewInput, inside Enter. The Append functions add a further source to an existing
 * conversion, and share a helper that makes the second conversion write into the first one's
 * document and joins the two.
 */
#include "com_kavello_pdf_Convert.h"
#include "convert/flow/CombinedConversion.h"
#include "jni/frame/Call.h"
#include "jni/streams/Input.h"
#include "sdf/doc/Document.h"

using namespace qox;
using namespace qox::java;

namespace {

// `create` makes a conversion into the document that it is given.
template <class Create>
jlong Append(JNIEnv* env, jlong conversion, Create create) {
  // Everything runs inside one Enter, including the create callback, so the callbacks can use
  // NewInput without a frame of their own.
  return Enter(env, [&] {
    RefPtr first(reinterpret_cast<PDF::DocumentConversion*>(conversion));
    // Holds a reference to the document while create runs, so that the raw handle taken from it on
    // the next line stays valid.
    const RefPtr<SDF::Document> doc = first->GetDoc().GetHandle();
    const auto handle = reinterpret_cast<jlong>(doc.get());
    // The C functions behind create take the address of a document handle, hence the address of
    // the local variable. Adopt takes over the reference that the returned handle already carries;
    // adding another would leak the conversion.
    auto second = RefPtr<PDF::DocumentConversion>::Adopt(
        reinterpret_cast<PDF::DocumentConversion*>(create(reinterpret_cast<jlong>(&handle))));
    // Without a second conversion nothing is joined, and Java gets 0 along with the exception.
    if (!second) return jlong{0};  // an exception waits
    // Both references move into the combined conversion, first source first, and release() passes
    // the result's own reference to Java as a new handle.
    return reinterpret_cast<jlong>(PDF::CombineConversions(std::move(first), std::move(second)).release());
  });
}

}  // namespace

NATIVE(void, pdf_Convert_FileToPdf, jlong doc, jstring path) { Call<QOX_ConvertToPdf>(env, doc, path); }
NATIVE(void, pdf_Convert_FromText, jlong doc, jstring path, jlong options) {
  Call<QOX_ConvertFromText>(env, doc, path, options);
}
NATIVE(void, pdf_Convert_FromEmf, jlong doc, jstring path) { Call<QOX_ConvertFromEmf>(env, doc, path); }
NATIVE(jboolean, pdf_Convert_RequiresPrinter, jstring path) { return Call<QOX_ConvertRequiresPrinter>(env, path); }
NATIVE(void, pdf_Convert_FromSVG, jlong doc, jstring path, jlong options) {
  Call<QOX_ConvertFromSVG>(env, doc, path, options);
}
NATIVE(void, pdf_Convert_FromXps, jlong doc, jstring path) { Call<QOX_ConvertFromXps>(env, doc, path); }
// Takes the contents of the file as a Java byte array, where FromXps takes a path.
NATIVE(void, pdf_Convert_FromXpsBuf, jlong doc, jbyteArray file) { Call<QOX_ConvertFromXpsMem>(env, doc, file); }
NATIVE(void, pdf_Convert_FromTiff, jlong doc, jlong filter) {
  // Arguments are evaluated before Call starts, so NewInput would run outside its frame. The outer
  // Enter covers that step, and the same pattern returns wherever a filter is read from.
  Enter(env, [&] { Call<QOX_ConvertFromTiff>(env, doc, NewInput(filter)); });
}
NATIVE(void, pdf_Convert_DocToXps, jlong doc, jstring path, jlong options) {
  Call<QOX_ConvertToXps>(env, doc, path, options);
}
NATIVE(void, pdf_Convert_DocToTiff, jlong doc, jstring path, jlong options) {
  Call<QOX_ConvertToTiff>(env, doc, path, options);
}
// The filter is the destination here, so it is passed on as it is. NewInput is only for filters
// that serve as a source.
NATIVE(void, pdf_Convert_DocToTiffWithFilter, jlong doc, jlong filter, jlong options) {
  Call<QOX_ConvertToTiffWithFilter>(env, doc, filter, options);
}
NATIVE(void, pdf_Convert_FileToTiff, jstring from, jstring to, jlong options) {
  Call<QOX_ConvertFileToTiff>(env, from, to, options);
}
NATIVE(void, pdf_Convert_FileToTiffWithFilter, jstring from, jlong filter, jlong options) {
  Call<QOX_ConvertFileToTiffWithFilter>(env, from, filter, options);
}
NATIVE(void, pdf_Convert_DocToEmf, jlong doc, jstring path) { Call<QOX_ConvertDocToEmf>(env, doc, path); }
NATIVE(void, pdf_Convert_PageToEmf, jlong page, jstring path) { Call<QOX_ConvertPageToEmf>(env, page, path); }
NATIVE(void, pdf_Convert_DocToSvgWithOptions, jlong doc, jstring path, jlong options) {
  Call<QOX_ConvertDocToSvgWithOptions>(env, doc, path, options);
}
NATIVE(void, pdf_Convert_PageToSvgWithOptions, jlong page, jstring path, jlong options) {
  Call<QOX_ConvertPageToSvgWithOptions>(env, page, path, options);
}
NATIVE(void, pdf_Convert_DocToHtml, jlong doc, jstring path, jlong options) {
  Call<QOX_ConvertToHtml>(env, doc, path, options);
}
NATIVE(void, pdf_Convert_FileToHtml, jstring from, jstring to, jlong options) {
  Call<QOX_ConvertFileToHtml>(env, from, to, options);
}
// Takes two option handles, first HTML and then EPUB. Both are jlong, so a swap would not be
// caught by the compiler.
NATIVE(void, pdf_Convert_DocToEpub, jlong doc, jstring path, jlong html_options, jlong epub_options) {
  Call<QOX_ConvertToEpub>(env, doc, path, html_options, epub_options);
}
NATIVE(void, pdf_Convert_FileToEpub, jstring from, jstring to, jlong html_options, jlong epub_options) {
  Call<QOX_ConvertFileToEpub>(env, from, to, html_options, epub_options);
}
NATIVE(jlong, pdf_Convert_CreateReflow, jlong page, jstring zones) {
  return Call<QOX_ConvertCreateReflow>(env, page, zones);
}
NATIVE(void, pdf_Convert_FileToXps, jstring from, jstring to, jlong options) {
  Call<QOX_ConvertFileToXps>(env, from, to, options);
}
NATIVE(void, pdf_Convert_OfficeToPdf, jlong doc, jstring path, jlong options) {
  Call<QOX_ConvertOfficeToPdfWithPath>(env, doc, path, options);
}
NATIVE(void, pdf_Convert_OfficeToPdfWithFilter, jlong doc, jlong filter, jlong options) {
  // The source filter is wrapped inside Enter, as in FromTiff, and the options follow it
  // unchanged.
  Enter(env, [&] { Call<QOX_ConvertOfficeToPdfWithFilter>(env, doc, NewInput(filter), options); });
}
NATIVE(void, pdf_Convert_WordToPdf, jlong doc, jstring path, jlong options) {
  Call<QOX_ConvertWordToPdf>(env, doc, path, options);
}
NATIVE(void, pdf_Convert_WordToPdfWithFilter, jlong doc, jlong filter, jlong options) {
  Enter(env, [&] { Call<QOX_ConvertWordToPdfWithFilter>(env, doc, NewInput(filter), options); });
}
// Returns a conversion that Java runs itself, where WordToPdf returns nothing. The C function
// takes the address of the document handle, here that of the local parameter, so anything it
// writes there does not reach Java's copy.
NATIVE(jlong, pdf_Convert_WordToPdfConversion, jlong doc, jstring path, jlong options) {
  return Call<QOX_ConvertWordToPdfConversion>(env, reinterpret_cast<jlong>(&doc), path, options);
}
NATIVE(jlong, pdf_Convert_WordToPdfConversionWithFilter, jlong doc, jlong filter, jlong options) {
  return Enter(env, [&] {
    return Call<QOX_ConvertWordToPdfConversionWithFilter>(env, reinterpret_cast<jlong>(&doc), NewInput(filter),
                                                          options);
  });
}
// Takes no document; Java can ask the conversion for its document afterwards. The WithPdf forms
// convert into a document that the caller already has.
NATIVE(jlong, pdf_Convert_UniversalConversion, jstring path, jlong options) {
  return Call<QOX_ConvertStreamingPdfConversionWithPath>(env, path, options);
}
NATIVE(jlong, pdf_Convert_UniversalConversionWithPdf, jlong doc, jstring path, jlong options) {
  return Call<QOX_ConvertStreamingPdfConversionWithPdfAndPath>(env, reinterpret_cast<jlong>(&doc), path, options);
}
NATIVE(jlong, pdf_Convert_UniversalConversionWithFilter, jlong filter, jlong options) {
  return Enter(env, [&] { return Call<QOX_ConvertStreamingPdfConversionWithFilter>(env, NewInput(filter), options); });
}
NATIVE(jlong, pdf_Convert_UniversalConversionWithPdfAndFilter, jlong doc, jlong filter, jlong options) {
  // Combines both special cases: the document goes in by address and the source filter is wrapped
  // under Enter.
  return Enter(env, [&] {
    return Call<QOX_ConvertStreamingPdfConversionWithPdfAndFilter>(env, reinterpret_cast<jlong>(&doc), NewInput(filter),
                                                                   options);
  });
}
NATIVE(jlong, pdf_Convert_AppendUniversalConversion, jlong conversion, jstring path, jlong options) {
  // The doc that the lambda receives is already the address of a handle, made by Append, so it is
  // passed on without taking its address again.
  return Append(env, conversion, [&](jlong doc) {
    return Call<QOX_ConvertStreamingPdfConversionWithPdfAndPath>(env, doc, path, options);
  });
}
NATIVE(jlong, pdf_Convert_AppendUniversalConversionWithFilter, jlong conversion, jlong filter, jlong options) {
  return Append(env, conversion, [&](jlong doc) {
    // NewInput needs no Enter here because Append calls this lambda from within its own.
    return Call<QOX_ConvertStreamingPdfConversionWithPdfAndFilter>(env, doc, NewInput(filter), options);
  });
}
NATIVE(jlong, pdf_Convert_CreateOfficeTemplateConversion, jstring path, jlong options) {
  return Call<QOX_ConvertCreateOfficeTemplateWithPath>(env, path, options);
}
NATIVE(jlong, pdf_Convert_CreateOfficeTemplateConversionWithFilter, jlong filter, jlong options) {
  // The template conversion also starts from a source filter, so it needs the outer Enter as well.
  return Enter(env, [&] { return Call<QOX_ConvertCreateOfficeTemplateWithFilter>(env, NewInput(filter), options); });
}
