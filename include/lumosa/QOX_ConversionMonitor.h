/* Documents as packages for web viewers (WVP): XPS files with texts to search, annotations and small pictures of the
 * pages, which a viewer reads while they are made.
 *
 * The document stays as it is; streams and monitors keep it open. The options may be null, or a dictionary with some of
 * these:
 * - the number "DPI" (140): the resolution of what becomes pixels, and of pictures that have more;
 * - the strings "FLATTEN_CONTENT" and "FLATTEN_THRESHOLD": pages that are hard to show get a picture below their text,
 * as for SVG (QOX_Convert.h); "HIGH_QUALITY", the usual one, has fewer of these than "FAST";
 * - the number "MAX_IMAGE_PIXELS" (10,000,000) of such a picture, the boolean "PREFER_JPEG" (true), and the number
 *   "JPEG_QUALITY" (per cent);
 * - the string "ANNOTATION_OUTPUT": "INTERNAL" (as a rule: they are part of the package, for the viewer to draw),
 *   "FLATTEN" (they are part of the pages), or "EXTERNAL" (an XFDF file beside the package);
 * - the numbers "THUMB_SIZE" (400) and, for large pages, "LARGE_THUMB_SIZE" (1,500): the longer side of small pictures,
 * in pixels; the booleans "NOTHUMBS", and "STREAM_THUMBS_EARLY": those of the first pages come first;
 * - the booleans "RENDER", "THICKENLINES" and "URL_LINKS" and the string "OVERPRINT_MODE", as for XPS;
 * - the boolean "PRINTMODE": the pages have the annotations that show in print;
 * - the boolean "REMOVE_ROTATED_TEXT": text that doesn't stand upright becomes outlines;
 * - the boolean "ISZUVEZORA": pages and pictures are taken as they are, which is faster;
 * - the boolean "EXTERNAL_PARTS": the path names a folder, where each part becomes a file;
 * - the string "ENCRYPT_PASSWORD";
 * - the boolean "COMPATIBLE_WVP": for viewers that know the first version only; there "ELEMENTLIMIT" is the number of
 *   elements from which on a page becomes a picture. */
#ifndef QOX_CONVERSIONMONITOR_H
#define QOX_CONVERSIONMONITOR_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_ConversionMonitorBody* QOX_ConversionMonitor;

QOX_Exception QOX_ConvertToWvp(QOX_PDFDoc doc, QOX_UString path, QOX_Obj options);
/* The same of a file that QOX_ConvertToPdf takes. */
QOX_Exception QOX_ConvertFileToWvp(QOX_UString from, QOX_UString to, QOX_Obj options);

/* An input filter, which makes the package while it is read. */
QOX_Exception QOX_ConvertToWvpStream(QOX_PDFDoc doc, QOX_Obj options, QOX_Filter* result);
QOX_Exception QOX_ConvertFileToWvpStream(QOX_UString path, QOX_Obj options, QOX_Filter* result);

/* The same in short steps, for programs that must not wait long. Call ...Next until it gives false, then take the
 * filter, once, and read it: each page is made when its turn comes. The progress is that of the whole package, from 0
 * to 100. */
QOX_Exception QOX_ConvertToWvpWithMonitor(QOX_PDFDoc doc, QOX_Obj options, QOX_ConversionMonitor* result);
QOX_Exception QOX_ConversionMonitorNext(QOX_ConversionMonitor monitor, bool* result);
QOX_Exception QOX_ConversionMonitorReady(QOX_ConversionMonitor monitor, bool* result);
QOX_Exception QOX_ConversionMonitorProgress(QOX_ConversionMonitor monitor, uint32_t* result);
QOX_Exception QOX_ConversionMonitorFilter(QOX_ConversionMonitor monitor, QOX_Filter* result);
QOX_Exception QOX_ConversionMonitorDestroy(QOX_ConversionMonitor monitor);

#ifdef __cplusplus
}
#endif

#endif
