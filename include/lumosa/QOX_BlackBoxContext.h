/* A document that a server works on by instructions in JSON: it makes what web viewers show.
 *
 *   {"op": "image", "args": {"p": 0, "size": 1000, "dest": "/srv/book/1.jpg"}}
 *
 * Most answers are "null", as what operations make lies in the file "dest". What is there already isn't made again,
 * and each file is whole or missing. Pages count from 0. Any number of threads may ask at once. The first operation may
 * say the "password".
 *
 *   image      the page "p" as JPEG, whose longer side has "size" pixels
 *   tiles      the part "r": [left, top, right, bottom] of a page, in pixels at the zoom "z" / "m", as squares of
 *              "size" pixels. JPEG of the quality "q", or with "png": true PNG. They lie beside "dest", and the
 *              answer lists them, as they lie below the folder "root": {"tiles": ["data/1.4_256_256_0_0_1.jpeg", ...]}
 *   tilesetup  the zooms that tiles are made for: {"m": 2, "zooms": [1, 2, 4]} for half, full and double size
 *   pages      the sizes of all pages, and the bookmarks, as JSON
 *   text       the text of a page with the place of each letter, as JSON
 *   linearize  the document's file, so that it shows its first page before the rest has arrived
 *   docmod     the document's file with what the files "merge": [path, ...] hold. Their endings tell what that is:
 *              .xfdf comments; .png a picture over each page; .redact XFDF with areas whose content goes for good;
 *              .sewama a picture that is hardly seen; .pdfa a text such as "2b", which makes a PDF/A file
 *   print      the same, and the file is printed when somebody opens it
 *   wvp        a package for web viewers, see QOX_Convert.h: {"uri": "data/1.wvp", "flat": 0}. Documents that are
 *              hard to show get none but with "force": true
 *   annots     all annotations as XFDF, and in "appearance_dest" a package that shows those a viewer can't draw
 *   cAnnots    the same in files for a few pages each, in the folder "dest"; the answer lists them
 *   ApString2Wvp  appearances in the way of XFDF, "ap_merge_paths": {name: path}, as such a package; with
 *              "parts_paths": {name: "width;height"}
 *   config     for all contexts, "globalOptions": {"Locale": "de-DE", "ExcelMaxAllowedCellCount": 100000}
 *   debug      keeps a processor busy, fills memory, or looks for faults of undoing: {"type": "eat_cpu", "time": 2}
 *
 * Pictures and tiles take "rastOptions": the booleans "antiAliasing", "renderAnnots" (false), "highlightFields",
 * "pathHinting", "imageSmoothing", "hqImageResampling", "thinLineStrokeAdjust" and "thinLinePixelGridFit", and the
 * numbers "expGamma", "overprintMode" and "colorPostProcessMode". */
#ifndef QOX_BLACKBOXCONTEXT_H
#define QOX_BLACKBOXCONTEXT_H

#include "lumosa/QOX_PDFDoc.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_BlackBoxContextBody* QOX_BlackBoxContext;

/* An empty path: a new document. */
QOX_Exception QOX_ConvertCreateBlackBoxContext(QOX_UString path, QOX_BlackBoxContext* result);
QOX_Exception QOX_BlackBoxContextDestroy(QOX_BlackBoxContext* context); /* Null is allowed. */
/* The caller frees the answer with QOX_UStringDestroy, and the document with QOX_PDFDocDestroy. */
QOX_Exception QOX_BlackBoxContextDoOperation(QOX_BlackBoxContext context, QOX_UString instructions,
                                             QOX_UString* result);
QOX_Exception QOX_BlackBoxContextGetDoc(QOX_BlackBoxContext context, QOX_PDFDoc* result);

#ifdef __cplusplus
}
#endif
#endif
