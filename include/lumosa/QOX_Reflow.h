/* The text of a page as HTML that flows, for small screens. Its highlights and underlines can be read and changed.
 * QOX_ConvertCreateReflow makes such an object of a page, and keeps the document open.
 *
 * The page is read once, by the first function that asks for something: settings count until then. */
#ifndef QOX_REFLOW_H
#define QOX_REFLOW_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_ReflowBody* QOX_Reflow;

/* One XHTML document with its fonts in it. A page without text has a message instead. Links to other pages lead to
 * "12-0.html", after the number and the generation of the page's object. Texts are new strings, which the caller frees
 * with QOX_UStringDestroy. */
QOX_Exception QOX_ReflowGetHtml(QOX_Reflow reflow, QOX_UString* result);

/* Marks on the text, as a JSON array of such objects:
 *
 *   {"id": "1", "uniqueID": "...", "type": 8, "color": "FFFF00", "opacity": 0.5, "ranges": [10, 14]}
 *
 * The types are 8 (highlight), 9 (underline), 10 (squiggly line) and 11 (strike-out). The ranges are the first and the
 * last letter of each stretch, counted from 0 through all text of the HTML's paragraphs. An empty string asks for all
 * marks, the id of one for that one alone; the result is empty when there is none. */
QOX_Exception QOX_ReflowGetAnnot(QOX_Reflow reflow, QOX_UString id, QOX_UString* result);
/* Changes the page: one such object with an id changes that mark as far as its members say, or removes it when it has
 * only the id; without an id, it is a new mark. An opacity has a fraction: 1.0. The result is the mark's id, or empty
 * when it can't be done. The HTML stays as it is. */
QOX_Exception QOX_ReflowSetAnnot(QOX_Reflow reflow, QOX_UString json, QOX_UString* result);

/* Images, as pictures between the paragraphs (off), but no small ones, and unless told otherwise none below invisible
 * text, as scans have it. */
QOX_Exception QOX_ReflowSetIncludeImages(QOX_Reflow reflow, bool include);
QOX_Exception QOX_ReflowSetHideBackgroundImages(QOX_Reflow reflow, bool hide); /* those that fill the page (off) */
QOX_Exception QOX_ReflowSetHideImagesUnderText(QOX_Reflow reflow, bool hide);  /* off */
QOX_Exception QOX_ReflowSetHideImagesUnderInvisibleText(QOX_Reflow reflow, bool hide);       /* on */
QOX_Exception QOX_ReflowSetDoNotReflowTextOverImages(QOX_Reflow reflow, bool do_not_reflow); /* it is in them (off) */

QOX_Exception QOX_ReflowSetHTMLOutputTextMarkup(QOX_Reflow reflow, bool include);          /* shows the marks (off) */
QOX_Exception QOX_ReflowSetIncludeBBoxForRecognizedZones(QOX_Reflow reflow, bool include); /* as "data-bbox" (off) */
/* In place of the page's own fonts */
QOX_Exception QOX_ReflowSetFontOverrideName(QOX_Reflow reflow, QOX_UString font_family);
QOX_Exception QOX_ReflowSetCustomStyles(QOX_Reflow reflow, QOX_UString styles); /* CSS */
/* These may hold markup. */
QOX_Exception QOX_ReflowSetMessageWhenNoReflowContent(QOX_Reflow reflow, QOX_UString content);
QOX_Exception QOX_ReflowSetMessageWhenReflowFailed(QOX_Reflow reflow, QOX_UString content);

QOX_Exception QOX_ReflowDestroy(QOX_Reflow reflow);

/* A service for many pages that programs for other systems call. It doesn't exist here: each function fails with "This
 * Lumosa does not support the ReflowProcessor API.". */
QOX_Exception QOX_ReflowProcessorInitialize(void);
QOX_Exception QOX_ReflowProcessorIsInitialized(bool* result);
QOX_Exception QOX_ReflowProcessorGetReflow(QOX_Page page, QOX_Reflow* result);
QOX_Exception QOX_ReflowProcessorCancelAllRequests(void);
QOX_Exception QOX_ReflowProcessorCancelRequest(QOX_Page page);
QOX_Exception QOX_ReflowProcessorClearCache(void);
QOX_Exception QOX_SetNoReflowContent(QOX_UString content);
QOX_Exception QOX_SetReflowFailedContent(QOX_UString content);

#ifdef __cplusplus
}
#endif

#endif
