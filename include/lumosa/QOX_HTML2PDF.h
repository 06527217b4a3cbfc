/* Makes pages of web pages and of text in HTML, with their links and with bookmarks for their headings.
 *
 *   QOX_HTML2PDF converter;
 *   QOX_HTML2PDFCreate(&converter);
 *   QOX_HTML2PDFInsertFromUrl(converter, address);
 *   QOX_HTML2PDFConvert(converter, doc, &done);
 *
 * A browser draws them: the package chromium-headless-shell or chromium must be installed, else all but the Create and
 * Destroy functions fail. It draws each page with the settings that it was inserted with. Programs that run as root,
 * and those in containers that allow no user namespaces, have to call QOX_HTML2PDFSetSandbox(converter, false).
 *
 * Pictures, styles and fonts may come from files of this machine. Frames, objects and scripts may only after
 * QOX_HTML2PDF_WebPageSettingsSetBlockLocalFileAccess(settings, false): whoever wrote the page could otherwise read any
 * file. Servers that don't answer for some seconds are left out, but for that of the page; so are scripts that don't
 * end.
 *
 * Functions marked "old" are for an older program that takes its place (QOX_HTML2PDFSetModulePath). With a browser they
 * fail. */
#ifndef QOX_HTML2PDF_H
#define QOX_HTML2PDF_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Handles of the caller's, which he frees with their Destroy functions. Those of settings can be freed or changed once
 * a page is inserted. */
typedef struct QOX_HTML2PDFBody* QOX_HTML2PDF;
typedef struct QOX_HTML2PDF_WebPageSettingsBody* QOX_HTML2PDF_WebPageSettings;
typedef struct QOX_HTML2PDF_ProxyBody* QOX_HTML2PDF_Proxy;
typedef struct QOX_HTML2PDF_TOCSettingsBody* QOX_HTML2PDF_TOCSettings;

QOX_Exception QOX_HTML2PDFCreate(QOX_HTML2PDF* result);
QOX_Exception QOX_HTML2PDFDestroy(QOX_HTML2PDF converter);

/* Appends a web page in one call. */
QOX_Exception QOX_HTML2PDFStaticConvert(QOX_PDFDoc doc, QOX_UString address, bool* result);
QOX_Exception QOX_HTML2PDFStaticConvert2(QOX_PDFDoc doc, QOX_UString address, QOX_HTML2PDF_WebPageSettings settings,
                                         bool* result);

/* An address may also be the path of a file. Pages stay after a conversion: the next one has them again. */
QOX_Exception QOX_HTML2PDFInsertFromUrl(QOX_HTML2PDF converter, QOX_UString address);
QOX_Exception QOX_HTML2PDFInsertFromUrl2(QOX_HTML2PDF converter, QOX_UString address,
                                         QOX_HTML2PDF_WebPageSettings settings);
QOX_Exception QOX_HTML2PDFInsertFromHtmlString(QOX_HTML2PDF converter, QOX_UString html);
QOX_Exception QOX_HTML2PDFInsertFromHtmlString2(QOX_HTML2PDF converter, QOX_UString html,
                                                QOX_HTML2PDF_WebPageSettings settings);
QOX_Exception QOX_HTML2PDFInsertTOC(QOX_HTML2PDF converter);                                     /* old */
QOX_Exception QOX_HTML2PDFInsertTOC2(QOX_HTML2PDF converter, QOX_HTML2PDF_TOCSettings settings); /* old */

/* Appends all pages. An empty document also gets the title of the first one. After an error it is as before. */
QOX_Exception QOX_HTML2PDFConvert(QOX_HTML2PDF converter, QOX_PDFDoc doc, bool* result);
QOX_Exception QOX_HTML2PDFGetHttpErrorCode(QOX_HTML2PDF converter, int32_t* result); /* 0: nothing tells it */
/* What the browser said during the last conversion: a new string, which the caller frees. */
QOX_Exception QOX_HTML2PDFGetLog(QOX_HTML2PDF converter, QOX_UString* result);
QOX_Exception QOX_HTML2PDFSetLogFilePath(QOX_HTML2PDF converter, QOX_UString path);
QOX_Exception QOX_HTML2PDFSetQuiet(QOX_HTML2PDF converter, bool quiet); /* else errors are printed, too */

/* Paper and margins. Lengths are a number and one of in, cm, m, mm, px, pt and pc. The code is one of printer drivers:
 * 1 is Letter, 9 is A4. */
QOX_Exception QOX_HTML2PDFSetPaperSize(QOX_HTML2PDF converter, int32_t code);
QOX_Exception QOX_HTML2PDFSetPaperSize2(QOX_HTML2PDF converter, QOX_UString width, QOX_UString height);
QOX_Exception QOX_HTML2PDFSetLandscape(QOX_HTML2PDF converter, bool landscape);
QOX_Exception QOX_HTML2PDFSetMargins(QOX_HTML2PDF converter, QOX_UString top, QOX_UString bottom, QOX_UString left,
                                     QOX_UString right);
/* How many pixels an inch has in the lengths that follow: 72 unless this is called. */
QOX_Exception QOX_HTML2PDFSetDPI(QOX_HTML2PDF converter, int32_t dots_per_inch);
/* HTML with a font size of its own. Elements of the classes date, title, url, pageNumber and totalPages are filled in.
 */
QOX_Exception QOX_HTML2PDFSetHeader(QOX_HTML2PDF converter, QOX_UString html);
QOX_Exception QOX_HTML2PDFSetFooter(QOX_HTML2PDF converter, QOX_UString html);

/* What the servers of the pages are told */
QOX_Exception QOX_HTML2PDFAddCookie(QOX_HTML2PDF converter, QOX_UString name, QOX_UString value);
QOX_Exception QOX_HTML2PDFSetCustomHeader(QOX_HTML2PDF converter, QOX_UString name, QOX_UString value);

QOX_Exception QOX_HTML2PDFSetSandbox(QOX_HTML2PDF converter, bool on);
QOX_Exception QOX_HTML2PDFSetCompatibilityMode(QOX_HTML2PDF converter, bool on); /* for machines that lack much */
/* For all converters: another program, or the folder where it lies. It counts until the first one has been found. */
QOX_Exception QOX_HTML2PDFSetModulePath(QOX_UString path);
QOX_Exception QOX_HTML2PDFIsModuleAvailable(bool* result);

/* old */
QOX_Exception QOX_HTML2PDFSetOutline(QOX_HTML2PDF converter, bool enable, int32_t depth);
QOX_Exception QOX_HTML2PDFDumpOutline(QOX_HTML2PDF converter, QOX_UString xml_path);
QOX_Exception QOX_HTML2PDFSetPDFCompression(QOX_HTML2PDF converter, bool compress);
QOX_Exception QOX_HTML2PDFSetImageDPI(QOX_HTML2PDF converter, int32_t dots_per_inch);
QOX_Exception QOX_HTML2PDFSetImageQuality(QOX_HTML2PDF converter, int32_t quality);
QOX_Exception QOX_HTML2PDFSetCookieJar(QOX_HTML2PDF converter, QOX_UString path);

/* Settings of a page */
QOX_Exception QOX_HTML2PDF_WebPageSettingsCreate(QOX_HTML2PDF_WebPageSettings* result);
QOX_Exception QOX_HTML2PDF_WebPageSettingsDestroy(QOX_HTML2PDF_WebPageSettings settings);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetPrintBackground(QOX_HTML2PDF_WebPageSettings settings, bool on);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetAllowJavaScript(QOX_HTML2PDF_WebPageSettings settings, bool on);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetBlockLocalFileAccess(QOX_HTML2PDF_WebPageSettings settings, bool block);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetZoom(QOX_HTML2PDF_WebPageSettings settings, double zoom);
/* For the page's own server; both are needed. */
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetUsername(QOX_HTML2PDF_WebPageSettings settings, QOX_UString name);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetPassword(QOX_HTML2PDF_WebPageSettings settings, QOX_UString password);
/* Milliseconds: how long loading may take (120,000 unless this is called; negative: for ever), and how long the page
 * rests afterwards, for its scripts and before it is printed. */
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetTimeout(QOX_HTML2PDF_WebPageSettings settings, int32_t time);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetJavaScriptDelay(QOX_HTML2PDF_WebPageSettings settings, int32_t time);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetConvertDelay(QOX_HTML2PDF_WebPageSettings settings, int32_t time);

/* old, but these three are no errors with a browser: they do nothing */
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetUserStyleSheet(QOX_HTML2PDF_WebPageSettings settings, QOX_UString path);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetPrintMediaType(QOX_HTML2PDF_WebPageSettings settings, bool on);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetProxy(QOX_HTML2PDF_WebPageSettings settings, QOX_HTML2PDF_Proxy proxy);
/* old */
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetLoadImages(QOX_HTML2PDF_WebPageSettings settings, bool on);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetSmartShrinking(QOX_HTML2PDF_WebPageSettings settings, bool on);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetMinimumFontSize(QOX_HTML2PDF_WebPageSettings settings, int32_t size);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetDefaultEncoding(QOX_HTML2PDF_WebPageSettings settings, QOX_UString name);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetAllowPlugins(QOX_HTML2PDF_WebPageSettings settings, bool on);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetIncludeInOutline(QOX_HTML2PDF_WebPageSettings settings, bool on);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetStopSlowScripts(QOX_HTML2PDF_WebPageSettings settings, bool on);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetDebugJavaScriptOutput(QOX_HTML2PDF_WebPageSettings settings, bool on);
/* 0: the conversion fails, 1: the page is skipped, 2: the error is ignored. Other values change nothing. */
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetLoadErrorHandling(QOX_HTML2PDF_WebPageSettings settings, uint32_t mode);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetExternalLinks(QOX_HTML2PDF_WebPageSettings settings, bool on);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetInternalLinks(QOX_HTML2PDF_WebPageSettings settings, bool on);
QOX_Exception QOX_HTML2PDF_WebPageSettingsSetProduceForms(QOX_HTML2PDF_WebPageSettings settings, bool on);

/* old: types are 0 (not set), 1 (no proxy), 2 (HTTP) and 3 (SOCKS5). All others make a type of 0 HTTP. */
QOX_Exception QOX_HTML2PDF_ProxyCreate(QOX_HTML2PDF_Proxy* result);
QOX_Exception QOX_HTML2PDF_ProxyDestroy(QOX_HTML2PDF_Proxy proxy);
QOX_Exception QOX_HTML2PDF_ProxySetType(QOX_HTML2PDF_Proxy proxy, uint32_t type);
QOX_Exception QOX_HTML2PDF_ProxySetPort(QOX_HTML2PDF_Proxy proxy, int32_t port);
QOX_Exception QOX_HTML2PDF_ProxySetHost(QOX_HTML2PDF_Proxy proxy, QOX_UString host);
QOX_Exception QOX_HTML2PDF_ProxySetUsername(QOX_HTML2PDF_Proxy proxy, QOX_UString name);
QOX_Exception QOX_HTML2PDF_ProxySetPassword(QOX_HTML2PDF_Proxy proxy, QOX_UString password);

/* old: the table of contents */
QOX_Exception QOX_HTML2PDF_TOCSettingsCreate(QOX_HTML2PDF_TOCSettings* result);
QOX_Exception QOX_HTML2PDF_TOCSettingsDestroy(QOX_HTML2PDF_TOCSettings settings);
QOX_Exception QOX_HTML2PDF_TOCSettingsSetDottedLines(QOX_HTML2PDF_TOCSettings settings, bool on);
QOX_Exception QOX_HTML2PDF_TOCSettingsSetLinks(QOX_HTML2PDF_TOCSettings settings, bool on);
QOX_Exception QOX_HTML2PDF_TOCSettingsSetCaptionText(QOX_HTML2PDF_TOCSettings settings, QOX_UString caption);
QOX_Exception QOX_HTML2PDF_TOCSettingsSetLevelIndentation(QOX_HTML2PDF_TOCSettings settings, int32_t indentation);
QOX_Exception QOX_HTML2PDF_TOCSettingsSetTextSizeShrink(QOX_HTML2PDF_TOCSettings settings, double factor);
QOX_Exception QOX_HTML2PDF_TOCSettingsSetXsl(QOX_HTML2PDF_TOCSettings settings, QOX_UString path);

#ifdef __cplusplus
}
#endif
#endif
