/*
 * Controls the download of web fonts. There are no handles: the calls take no object, so a setting
 * made here holds for the library as a whole and not for one document. PreCacheAsync only starts
 * its work, as its name says.
 */
#include "com_kavello_pdf_WebFontDownloader.h"
#include "jni/frame/Call.h"

using namespace qox::java;

NATIVE(jboolean, pdf_WebFontDownloader_IsAvailable) { return Call<QOX_WebFontDownloaderIsAvailable>(env); }
NATIVE(void, pdf_WebFontDownloader_EnableDownloads) { Call<QOX_WebFontDownloaderEnableDownloads>(env); }
NATIVE(void, pdf_WebFontDownloader_DisableDownloads) { Call<QOX_WebFontDownloaderDisableDownloads>(env); }
NATIVE(void, pdf_WebFontDownloader_PreCacheAsync) { Call<QOX_WebFontDownloaderPreCacheAsync>(env); }
NATIVE(void, pdf_WebFontDownloader_ClearCache) { Call<QOX_WebFontDownloaderClearCache>(env); }
NATIVE(void, pdf_WebFontDownloader_SetCustomWebFontURL, jstring location) {
  Call<QOX_WebFontDownloaderSetCustomWebFontURL>(env, location);
}
