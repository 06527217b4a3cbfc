/*
 * Lets Java turn web pages and HTML text into PDF by passing each call on to a C function through
 * Call. A converter handle is created, given its options and its content, used to convert into a
 * document and then destroyed. Web page settings, proxies and tables of contents have handles of
 * their own, each kind with its own create and destroy functions. All these handles are plain
 * jlong values, so the compiler cannot notice when one kind is passed for another; the C function
 * named in each body shows which kind is meant.
 */
#include "com_kavello_pdf_HTML2PDF.h"
#include "jni/frame/Call.h"

using namespace qox::java;

// Java holds the returned handle as a number, so nothing frees the converter by itself; it has to
// be given to Destroy.
NATIVE(jlong, pdf_HTML2PDF_HTML2PDFCreate) { return Call<QOX_HTML2PDFCreate>(env); }
NATIVE(void, pdf_HTML2PDF_Destroy, jlong converter) { Call<QOX_HTML2PDFDestroy>(env, converter); }
// The part after the double underscore is the JNI encoding of the argument types, needed because
// the Java method is overloaded. J is a long, and Ljava_lang_String_2 is java.lang.String with _2
// for the semicolon. The JVM finds the function by this name, so a changed Java signature needs a
// changed suffix.
NATIVE(void, pdf_HTML2PDF_InsertFromURL__JLjava_lang_String_2, jlong converter, jstring address) {
  Call<QOX_HTML2PDFInsertFromUrl>(env, converter, address);
}
// The final J in the name is the additional settings handle, which leads to the C function ending
// in 2.
NATIVE(void, pdf_HTML2PDF_InsertFromURL__JLjava_lang_String_2J, jlong converter, jstring address, jlong settings) {
  Call<QOX_HTML2PDFInsertFromUrl2>(env, converter, address, settings);
}
NATIVE(void, pdf_HTML2PDF_InsertFromHtmlString__JLjava_lang_String_2, jlong converter, jstring html) {
  Call<QOX_HTML2PDFInsertFromHtmlString>(env, converter, html);
}
// The same pairing as for InsertFromURL: the overload with settings goes to the C function ending
// in 2.
NATIVE(void, pdf_HTML2PDF_InsertFromHtmlString__JLjava_lang_String_2J, jlong converter, jstring html, jlong settings) {
  Call<QOX_HTML2PDFInsertFromHtmlString2>(env, converter, html, settings);
}
NATIVE(void, pdf_HTML2PDF_InsertTOC__J, jlong converter) { Call<QOX_HTML2PDFInsertTOC>(env, converter); }
// The settings are a bare jlong, just like those of a web page, so the types do not show that a
// table of contents has its own kind, made by TOCCreate.
NATIVE(void, pdf_HTML2PDF_InsertTOC__JJ, jlong converter, jlong settings) {
  Call<QOX_HTML2PDFInsertTOC2>(env, converter, settings);
}
// The first handle is the converter and the second the document. In the two overloads below there
// is no converter and the document comes first, so the same position means something else.
NATIVE(jboolean, pdf_HTML2PDF_Convert__JJ, jlong converter, jlong doc) {
  return Call<QOX_HTML2PDFConvert>(env, converter, doc);
}
// Needs no converter: the address goes straight to the static conversion of the C library.
NATIVE(jboolean, pdf_HTML2PDF_Convert__JLjava_lang_String_2, jlong doc, jstring address) {
  return Call<QOX_HTML2PDFStaticConvert>(env, doc, address);
}
NATIVE(jboolean, pdf_HTML2PDF_Convert__JLjava_lang_String_2J, jlong doc, jstring address, jlong settings) {
  return Call<QOX_HTML2PDFStaticConvert2>(env, doc, address, settings);
}
// The Java name has HTTP and the C name Http. The first must match the Java class and the second
// the C header, so neither can be adapted to the other.
NATIVE(jint, pdf_HTML2PDF_GetHTTPErrorCode, jlong converter) {
  return Call<QOX_HTML2PDFGetHttpErrorCode>(env, converter);
}
NATIVE(jstring, pdf_HTML2PDF_GetLog, jlong converter) { return Call<QOX_HTML2PDFGetLog>(env, converter); }
// Takes no converter, unlike SetLogFilePath, so the path is not tied to a single conversion.
NATIVE(void, pdf_HTML2PDF_SetModulePath, jstring path) { Call<QOX_HTML2PDFSetModulePath>(env, path); }
NATIVE(jboolean, pdf_HTML2PDF_IsModuleAvailable) { return Call<QOX_HTML2PDFIsModuleAvailable>(env); }
NATIVE(void, pdf_HTML2PDF_SetLogFilePath, jlong converter, jstring path) {
  Call<QOX_HTML2PDFSetLogFilePath>(env, converter, path);
}
NATIVE(void, pdf_HTML2PDF_SetQuiet, jlong converter, jboolean quiet) {
  Call<QOX_HTML2PDFSetQuiet>(env, converter, quiet);
}
// This overload takes the paper size as a numeric code; the one below takes width and height as
// text. The suffixes JI and J with two strings keep them apart.
NATIVE(void, pdf_HTML2PDF_SetPaperSize__JI, jlong converter, jint code) {
  Call<QOX_HTML2PDFSetPaperSize>(env, converter, code);
}
NATIVE(void, pdf_HTML2PDF_SetPaperSize__JLjava_lang_String_2Ljava_lang_String_2, jlong converter, jstring width,
       jstring height) {
  Call<QOX_HTML2PDFSetPaperSize2>(env, converter, width, height);
}
NATIVE(void, pdf_HTML2PDF_SetLandscape, jlong converter, jboolean landscape) {
  Call<QOX_HTML2PDFSetLandscape>(env, converter, landscape);
}
// All four margins are strings in the order top, bottom, left, right. Swapped arguments would
// still compile.
NATIVE(void, pdf_HTML2PDF_SetMargins, jlong converter, jstring top, jstring bottom, jstring left, jstring right) {
  Call<QOX_HTML2PDFSetMargins>(env, converter, top, bottom, left, right);
}
// Separate from SetImageDPI, which calls another C function with the same argument types.
NATIVE(void, pdf_HTML2PDF_SetDPI, jlong converter, jint dots_per_inch) {
  Call<QOX_HTML2PDFSetDPI>(env, converter, dots_per_inch);
}
NATIVE(void, pdf_HTML2PDF_SetHeader, jlong converter, jstring html) {
  Call<QOX_HTML2PDFSetHeader>(env, converter, html);
}
NATIVE(void, pdf_HTML2PDF_SetFooter, jlong converter, jstring html) {
  Call<QOX_HTML2PDFSetFooter>(env, converter, html);
}
// SetCustomHeader has the same argument types, so only the C function named in the body keeps
// cookies and headers apart.
NATIVE(void, pdf_HTML2PDF_AddCookie, jlong converter, jstring name, jstring value) {
  Call<QOX_HTML2PDFAddCookie>(env, converter, name, value);
}
NATIVE(void, pdf_HTML2PDF_SetCustomHeader, jlong converter, jstring name, jstring value) {
  Call<QOX_HTML2PDFSetCustomHeader>(env, converter, name, value);
}
NATIVE(void, pdf_HTML2PDF_SetSandbox, jlong converter, jboolean on) {
  Call<QOX_HTML2PDFSetSandbox>(env, converter, on);
}
NATIVE(void, pdf_HTML2PDF_SetCompatibilityMode, jlong converter, jboolean on) {
  Call<QOX_HTML2PDFSetCompatibilityMode>(env, converter, on);
}
// The depth is passed on even when enable is false; nothing here ties the two together.
NATIVE(void, pdf_HTML2PDF_SetOutline, jlong converter, jboolean enable, jint depth) {
  Call<QOX_HTML2PDFSetOutline>(env, converter, enable, depth);
}
NATIVE(void, pdf_HTML2PDF_DumpOutline, jlong converter, jstring xml_path) {
  Call<QOX_HTML2PDFDumpOutline>(env, converter, xml_path);
}
NATIVE(void, pdf_HTML2PDF_SetPDFCompression, jlong converter, jboolean compress) {
  Call<QOX_HTML2PDFSetPDFCompression>(env, converter, compress);
}
NATIVE(void, pdf_HTML2PDF_SetImageDPI, jlong converter, jint dots_per_inch) {
  Call<QOX_HTML2PDFSetImageDPI>(env, converter, dots_per_inch);
}
NATIVE(void, pdf_HTML2PDF_SetImageQuality, jlong converter, jint quality) {
  Call<QOX_HTML2PDFSetImageQuality>(env, converter, quality);
}
NATIVE(void, pdf_HTML2PDF_SetCookieJar, jlong converter, jstring path) {
  Call<QOX_HTML2PDFSetCookieJar>(env, converter, path);
}
// The functions from here to SetProxy, destroy included, take this handle and not the converter.
// Their Java names do not say so: SetZoom works on settings, while SetDPI works on a converter.
// The settings take effect through the calls that accept them, such as the longer overloads of
// InsertFromURL and Convert.
NATIVE(jlong, pdf_HTML2PDF_WebPageSettingsCreate) { return Call<QOX_HTML2PDF_WebPageSettingsCreate>(env); }
NATIVE(void, pdf_HTML2PDF_WebPageSettingsDestroy, jlong settings) {
  Call<QOX_HTML2PDF_WebPageSettingsDestroy>(env, settings);
}
NATIVE(void, pdf_HTML2PDF_SetPrintBackground, jlong settings, jboolean on) {
  Call<QOX_HTML2PDF_WebPageSettingsSetPrintBackground>(env, settings, on);
}
NATIVE(void, pdf_HTML2PDF_SetAllowJavaScript, jlong settings, jboolean on) {
  Call<QOX_HTML2PDF_WebPageSettingsSetAllowJavaScript>(env, settings, on);
}
NATIVE(void, pdf_HTML2PDF_SetBlockLocalFileAccess, jlong settings, jboolean block) {
  Call<QOX_HTML2PDF_WebPageSettingsSetBlockLocalFileAccess>(env, settings, block);
}
NATIVE(void, pdf_HTML2PDF_SetZoom, jlong settings, jdouble zoom) {
  Call<QOX_HTML2PDF_WebPageSettingsSetZoom>(env, settings, zoom);
}
NATIVE(void, pdf_HTML2PDF_SetUsername, jlong settings, jstring name) {
  Call<QOX_HTML2PDF_WebPageSettingsSetUsername>(env, settings, name);
}
NATIVE(void, pdf_HTML2PDF_SetPassword, jlong settings, jstring password) {
  Call<QOX_HTML2PDF_WebPageSettingsSetPassword>(env, settings, password);
}
// The number is passed on unchanged, as in the two delay functions below, so its unit is that of
// the C function.
NATIVE(void, pdf_HTML2PDF_SetTimeout, jlong settings, jint time) {
  Call<QOX_HTML2PDF_WebPageSettingsSetTimeout>(env, settings, time);
}
NATIVE(void, pdf_HTML2PDF_SetJavaScriptDelay, jlong settings, jint time) {
  Call<QOX_HTML2PDF_WebPageSettingsSetJavaScriptDelay>(env, settings, time);
}
NATIVE(void, pdf_HTML2PDF_SetConvertDelay, jlong settings, jint time) {
  Call<QOX_HTML2PDF_WebPageSettingsSetConvertDelay>(env, settings, time);
}
NATIVE(void, pdf_HTML2PDF_SetUserStyleSheet, jlong settings, jstring path) {
  Call<QOX_HTML2PDF_WebPageSettingsSetUserStyleSheet>(env, settings, path);
}
NATIVE(void, pdf_HTML2PDF_SetPrintMediaType, jlong settings, jboolean on) {
  Call<QOX_HTML2PDF_WebPageSettingsSetPrintMediaType>(env, settings, on);
}
NATIVE(void, pdf_HTML2PDF_SetLoadImages, jlong settings, jboolean on) {
  Call<QOX_HTML2PDF_WebPageSettingsSetLoadImages>(env, settings, on);
}
NATIVE(void, pdf_HTML2PDF_SetSmartShrinking, jlong settings, jboolean on) {
  Call<QOX_HTML2PDF_WebPageSettingsSetSmartShrinking>(env, settings, on);
}
NATIVE(void, pdf_HTML2PDF_SetMinimumFontSize, jlong settings, jint size) {
  Call<QOX_HTML2PDF_WebPageSettingsSetMinimumFontSize>(env, settings, size);
}
NATIVE(void, pdf_HTML2PDF_SetDefaultEncoding, jlong settings, jstring name) {
  Call<QOX_HTML2PDF_WebPageSettingsSetDefaultEncoding>(env, settings, name);
}
NATIVE(void, pdf_HTML2PDF_SetAllowPlugins, jlong settings, jboolean on) {
  Call<QOX_HTML2PDF_WebPageSettingsSetAllowPlugins>(env, settings, on);
}
NATIVE(void, pdf_HTML2PDF_SetIncludeInOutline, jlong settings, jboolean on) {
  Call<QOX_HTML2PDF_WebPageSettingsSetIncludeInOutline>(env, settings, on);
}
NATIVE(void, pdf_HTML2PDF_SetStopSlowScripts, jlong settings, jboolean on) {
  Call<QOX_HTML2PDF_WebPageSettingsSetStopSlowScripts>(env, settings, on);
}
NATIVE(void, pdf_HTML2PDF_SetDebugJavaScriptOutput, jlong settings, jboolean on) {
  Call<QOX_HTML2PDF_WebPageSettingsSetDebugJavaScriptOutput>(env, settings, on);
}
// The mode is a plain number with no range check here.
NATIVE(void, pdf_HTML2PDF_SetLoadErrorHandling, jlong settings, jint mode) {
  Call<QOX_HTML2PDF_WebPageSettingsSetLoadErrorHandling>(env, settings, mode);
}
NATIVE(void, pdf_HTML2PDF_SetExternalLinks, jlong settings, jboolean on) {
  Call<QOX_HTML2PDF_WebPageSettingsSetExternalLinks>(env, settings, on);
}
NATIVE(void, pdf_HTML2PDF_SetInternalLinks, jlong settings, jboolean on) {
  Call<QOX_HTML2PDF_WebPageSettingsSetInternalLinks>(env, settings, on);
}
NATIVE(void, pdf_HTML2PDF_SetProduceForms, jlong settings, jboolean on) {
  Call<QOX_HTML2PDF_WebPageSettingsSetProduceForms>(env, settings, on);
}
// Joins two kinds of handle: the web page settings come first, then the proxy made by ProxyCreate.
NATIVE(void, pdf_HTML2PDF_SetProxy, jlong settings, jlong proxy) {
  Call<QOX_HTML2PDF_WebPageSettingsSetProxy>(env, settings, proxy);
}
// A proxy is set up through the ProxySet functions and reaches a page only through SetProxy on
// that page's settings.
NATIVE(jlong, pdf_HTML2PDF_ProxyCreate) { return Call<QOX_HTML2PDF_ProxyCreate>(env); }
NATIVE(void, pdf_HTML2PDF_ProxyDestroy, jlong proxy) { Call<QOX_HTML2PDF_ProxyDestroy>(env, proxy); }
// In the five ProxySet functions the parameter called settings is the proxy handle from
// ProxyCreate, not web page settings.
NATIVE(void, pdf_HTML2PDF_ProxySetType, jlong settings, jint type) {
  Call<QOX_HTML2PDF_ProxySetType>(env, settings, type);
}
NATIVE(void, pdf_HTML2PDF_ProxySetPort, jlong settings, jint port) {
  Call<QOX_HTML2PDF_ProxySetPort>(env, settings, port);
}
NATIVE(void, pdf_HTML2PDF_ProxySetHost, jlong settings, jstring host) {
  Call<QOX_HTML2PDF_ProxySetHost>(env, settings, host);
}
NATIVE(void, pdf_HTML2PDF_ProxySetUsername, jlong settings, jstring name) {
  Call<QOX_HTML2PDF_ProxySetUsername>(env, settings, name);
}
NATIVE(void, pdf_HTML2PDF_ProxySetPassword, jlong settings, jstring password) {
  Call<QOX_HTML2PDF_ProxySetPassword>(env, settings, password);
}
// Java says TOC where the C functions say TOCSettings. The handle made here is the one that the
// remaining functions take.
NATIVE(jlong, pdf_HTML2PDF_TOCCreate) { return Call<QOX_HTML2PDF_TOCSettingsCreate>(env); }
NATIVE(void, pdf_HTML2PDF_TOCDestroy, jlong settings) { Call<QOX_HTML2PDF_TOCSettingsDestroy>(env, settings); }
NATIVE(void, pdf_HTML2PDF_SetDottedLines, jlong settings, jboolean on) {
  Call<QOX_HTML2PDF_TOCSettingsSetDottedLines>(env, settings, on);
}
// Belongs to the table of contents, unlike SetExternalLinks and SetInternalLinks, which change web
// page settings.
NATIVE(void, pdf_HTML2PDF_SetLinks, jlong settings, jboolean on) {
  Call<QOX_HTML2PDF_TOCSettingsSetLinks>(env, settings, on);
}
NATIVE(void, pdf_HTML2PDF_SetCaptionText, jlong settings, jstring caption) {
  Call<QOX_HTML2PDF_TOCSettingsSetCaptionText>(env, settings, caption);
}
NATIVE(void, pdf_HTML2PDF_SetLevelIndentation, jlong settings, jint indentation) {
  Call<QOX_HTML2PDF_TOCSettingsSetLevelIndentation>(env, settings, indentation);
}
// The factor is a jdouble, whereas the indentation above is a whole number; both must match the
// Java declaration.
NATIVE(void, pdf_HTML2PDF_SetTextSizeShrink, jlong settings, jdouble factor) {
  Call<QOX_HTML2PDF_TOCSettingsSetTextSizeShrink>(env, settings, factor);
}
NATIVE(void, pdf_HTML2PDF_SetXsl, jlong settings, jstring path) {
  Call<QOX_HTML2PDF_TOCSettingsSetXsl>(env, settings, path);
}
