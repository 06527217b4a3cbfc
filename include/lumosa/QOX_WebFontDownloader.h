/* Fonts that documents need but don't bring along, from a web server or a folder that is laid out like one: with a
 * catalogue "fonts.json", style sheets and font files.
 *
 * All of this holds for the whole process. The settings may be made before the library is started, and outlast its
 * stop. Strings that are passed in stay the caller's; a null string is an error.
 */
#ifndef QOX_WEBFONTDOWNLOADER_H
#define QOX_WEBFONTDOWNLOADER_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Always true: this library can download fonts. */
QOX_Exception QOX_WebFontDownloaderIsAvailable(bool* result);

/* Nothing is downloaded unless it is enabled. What was downloaded before is used in either case, and so are fonts in a
 * folder of this machine. */
QOX_Exception QOX_WebFontDownloaderEnableDownloads(void);
QOX_Exception QOX_WebFontDownloaderDisableDownloads(void);

/* Makes the cache ready. Does nothing unless the library is started. */
QOX_Exception QOX_WebFontDownloaderPreCacheAsync(void);

/* Deletes the cache on the disk. Does nothing unless the library is started. */
QOX_Exception QOX_WebFontDownloaderClearCache(void);

/* Where the fonts come from: a URL, or the path of a folder. There is no location until this one is set, and an empty
 * string takes it away. */
QOX_Exception QOX_WebFontDownloaderSetCustomWebFontURL(QOX_UString location);

/* The URL of the font file that serves a request, JSON such as {"family": "Arial Bold"}, and has all characters of the
 * text. It is empty when there is none or the library is not started. The caller frees the result with
 * QOX_UStringDestroy. */
QOX_Exception QOX_WebFontDownloaderSelectWebFont(QOX_UString request, QOX_UString text, QOX_UString* result);

#ifdef __cplusplus
}
#endif

#endif
