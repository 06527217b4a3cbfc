/* Shows a document in a window of the program: scrolled, zoomed, turned, pages side by side.
 *
 *   QOX_PDFView view;
 *   QOX_PDFViewCreate(&view);
 *   QOX_PDFViewOnSize(view, 1000, 1200);
 *   QOX_PDFViewSetDoc(view, doc);
 *   ... when QOX_PDFViewIsFinishedRendering(view, true, &is_finished) says so, or at any time before:
 *   QOX_PDFViewGetBuffer(view, &pixels);
 *
 * Pages are drawn in the background, and the picture of the window has what is there. The viewer shares the document
 * with the program: whoever changes it locks it with QOX_PDFViewDocLock, and tells the viewer afterwards what to draw
 * again.
 *
 * Page numbers begin with 1. Points on the screen are pixels of the window, from its upper left corner. The callbacks
 * run on threads of the viewer, unless they say otherwise, and may call it.
 */
#ifndef QOX_PDFVIEW_H
#define QOX_PDFVIEW_H

#include "lumosa/QOX_ColorPt.h"
#include "lumosa/QOX_ExternalAnnotManager.h"
#include "lumosa/QOX_Highlights.h"
#include "lumosa/QOX_OCG.h"
#include "lumosa/QOX_PDFDraw.h"
#include "lumosa/QOX_Rect.h"
#include "lumosa/QOX_Vector.h"
#include "lumosa/QOX_ViewChangeCollection.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_PDFViewBody* QOX_PDFView;

QOX_Exception QOX_PDFViewCreate(QOX_PDFView* result);
QOX_Exception QOX_PDFViewDestroy(QOX_PDFView view); /* null is allowed */

/* The document */

/* The viewer keeps it open until it shows another one. */
QOX_Exception QOX_PDFViewSetDoc(QOX_PDFView view, QOX_PDFDoc doc);
QOX_Exception QOX_PDFViewCloseDoc(QOX_PDFView view);
QOX_Exception QOX_PDFViewGetDoc(QOX_PDFView view, QOX_PDFDoc* result); /* lent; null without one */
/* Its lock: many threads may read it, or one may change it. A thread may lock it several times, and unlocks it as
 * often. With `cancel_threads`, drawing stops at once and goes on after the unlocking. */
QOX_Exception QOX_PDFViewDocLock(QOX_PDFView view, bool cancel_threads);
QOX_Exception QOX_PDFViewDocUnlock(QOX_PDFView view);
QOX_Exception QOX_PDFViewDocTryLock(QOX_PDFView view, int32_t milliseconds, bool* result);
QOX_Exception QOX_PDFViewDocLockRead(QOX_PDFView view);
QOX_Exception QOX_PDFViewDocUnlockRead(QOX_PDFView view);
QOX_Exception QOX_PDFViewDocTryLockRead(QOX_PDFView view, int32_t milliseconds, bool* result);

/* Arrangement of the pages */

enum {
  QOX_PDFViewSinglePage = 1,
  QOX_PDFViewSingleContinuous, /* all pages, in one column */
  QOX_PDFViewFacing,           /* pages 1 and 2 side by side, or 3 and 4, ... */
  QOX_PDFViewFacingContinuous,
  QOX_PDFViewFacingCover, /* page 1 alone, or 2 and 3, ... */
  QOX_PDFViewFacingContinuousCover
};
QOX_Exception QOX_PDFViewSetPagePresentationMode(QOX_PDFView view, int32_t mode);
QOX_Exception QOX_PDFViewGetPagePresentationMode(QOX_PDFView view, int32_t* result);

enum { QOX_PDFViewFitPage, QOX_PDFViewFitWidth, QOX_PDFViewFitHeight, QOX_PDFViewZoom };
/* How the zoom follows the window. Who sets a zoom ends that. */
QOX_Exception QOX_PDFViewSetPageViewMode(QOX_PDFView view, int32_t mode);
QOX_Exception QOX_PDFViewGetPageViewMode(QOX_PDFView view, int32_t* result);
/* The same for pages that come up one by one; above 3: as the others. */
QOX_Exception QOX_PDFViewSetPageRefViewMode(QOX_PDFView view, int32_t mode);
QOX_Exception QOX_PDFViewGetPageRefViewMode(QOX_PDFView view, int32_t* result);
/* Below 0: left or top; 0: in the middle; above: right or bottom */
QOX_Exception QOX_PDFViewSetHorizontalAlign(QOX_PDFView view, int32_t align);
QOX_Exception QOX_PDFViewSetVerticalAlign(QOX_PDFView view, int32_t align);
/* In pixels: between columns and rows, and around all pages */
QOX_Exception QOX_PDFViewSetPageSpacing(QOX_PDFView view, int32_t horizontal_col_space, int32_t vertical_col_space,
                                        int32_t horizontal_pad, int32_t vertical_pad);
QOX_Exception QOX_PDFViewSetRightToLeftLanguage(QOX_PDFView view, bool right_to_left);
QOX_Exception QOX_PDFViewGetRightToLeftLanguage(QOX_PDFView view, bool* result);
/* What shows of a page: 0 its media box, 1 the crop box, 2 bleed, 3 trim, 4 art, 5 the one that a user has cropped to
 */
QOX_Exception QOX_PDFViewSetPageBox(QOX_PDFView view, int32_t box);
QOX_Exception QOX_PDFViewGetPageBox(QOX_PDFView view, int32_t* result);

/* Pages, zoom and rotation. The results are false when nothing could be done. */

QOX_Exception QOX_PDFViewGetCurrentPage(QOX_PDFView view, int32_t* result); /* 0 without a document */
QOX_Exception QOX_PDFViewGetPageCount(QOX_PDFView view, int32_t* result);   /* at least 1 */
QOX_Exception QOX_PDFViewGetVisiblePageCount(QOX_PDFView view, int32_t* result);
QOX_Exception QOX_PDFViewGetVisiblePage(QOX_PDFView view, int32_t index,
                                        int32_t* result); /* as they were counted last */
QOX_Exception QOX_PDFViewGotoFirstPage(QOX_PDFView view, bool* result);
QOX_Exception QOX_PDFViewGotoLastPage(QOX_PDFView view, bool* result);
QOX_Exception QOX_PDFViewGotoNextPage(QOX_PDFView view, bool* result);
QOX_Exception QOX_PDFViewGotoPreviousPage(QOX_PDFView view, bool* result);
QOX_Exception QOX_PDFViewSetCurrentPage(QOX_PDFView view, int32_t page, bool* result);
/* A part of the page fills the window; it is in the page's own space. */
QOX_Exception QOX_PDFViewShowRect(QOX_PDFView view, int32_t page, const QOX_Rect* rect, bool* result);
QOX_Exception QOX_PDFViewGetZoom(QOX_PDFView view, double* result); /* 1: a pixel for each point */
QOX_Exception QOX_PDFViewSetZoom(QOX_PDFView view, double zoom, bool* result);
/* What the window shows at the point stays there. */
QOX_Exception QOX_PDFViewSetZoomOnPoint(QOX_PDFView view, int32_t x, int32_t y, double zoom, bool* result);
QOX_Exception QOX_PDFViewRotateClockwise(QOX_PDFView view);
QOX_Exception QOX_PDFViewRotateCounterClockwise(QOX_PDFView view);
QOX_Exception QOX_PDFViewGetRotation(QOX_PDFView view, int32_t* result); /* quarter turns, clockwise */

/* Places. The canvas has all that can be scrolled, in points from its upper left corner; a page has its own space. A
 * page number that no page has stands for the current page. */

QOX_Exception QOX_PDFViewGetPageNumberFromScreenPt(QOX_PDFView view, double x, double y, int32_t* result); /* or -1 */
QOX_Exception QOX_PDFViewConvScreenPtToCanvasPt(QOX_PDFView view, double* x, double* y);
QOX_Exception QOX_PDFViewConvCanvasPtToScreenPt(QOX_PDFView view, double* x, double* y);
QOX_Exception QOX_PDFViewConvCanvasPtToPagePt(QOX_PDFView view, double* x, double* y, int32_t page);
QOX_Exception QOX_PDFViewConvPagePtToCanvasPt(QOX_PDFView view, double* x, double* y, int32_t page);
QOX_Exception QOX_PDFViewConvScreenPtToPagePt(QOX_PDFView view, double* x, double* y, int32_t page);
QOX_Exception QOX_PDFViewConvPagePtToScreenPt(QOX_PDFView view, double* x, double* y, int32_t page);
QOX_Exception QOX_PDFViewGetDeviceTransform(QOX_PDFView view, int32_t page, QOX_Matrix2D* result); /* to the screen */
/* 1 is a display of 160 dots per inch. Negative values are the usual ones. */
QOX_Exception QOX_SetDevicePixelDensity(QOX_PDFView view, double density, double scale);

/* The window */

QOX_Exception QOX_PDFViewOnSize(QOX_PDFView view, int32_t width, int32_t height); /* at least 16 pixels each */
QOX_Exception QOX_PDFViewOnScroll(QOX_PDFView view, int32_t delta_x, int32_t delta_y);
/* In pixels, for scroll bars */
QOX_Exception QOX_PDFViewGetCanvasWidth(QOX_PDFView view, double* result);
QOX_Exception QOX_PDFViewGetCanvasHeight(QOX_PDFView view, double* result);
QOX_Exception QOX_PDFViewGetHScrollPos(QOX_PDFView view, double* result);
QOX_Exception QOX_PDFViewGetVScrollPos(QOX_PDFView view, double* result);
QOX_Exception QOX_PDFViewSetHScrollPos(QOX_PDFView view, double position);
QOX_Exception QOX_PDFViewSetVScrollPos(QOX_PDFView view, double position);

/* The picture of the window, rows from above; a pixel has the bytes blue, green, red and alpha. It lasts until the next
 * call, another size or the end of the viewer. Null before the window has a size. */
QOX_Exception QOX_PDFViewGetBuffer(QOX_PDFView view, const uint8_t** result);
QOX_Exception QOX_PDFViewGetBufferWidth(QOX_PDFView view, int32_t* result);
QOX_Exception QOX_PDFViewGetBufferHeight(QOX_PDFView view, int32_t* result);
QOX_Exception QOX_PDFViewGetBufferStride(QOX_PDFView view, int32_t* result); /* bytes from one row to the next */
/* The next picture has what is drawn so far of a page that isn't complete. */
QOX_Exception QOX_PDFViewUpdateBuffer(QOX_PDFView view);
/* Whether all that shows is there and up to date; or whether nothing is drawn any more, also for later */
QOX_Exception QOX_PDFViewIsFinishedRendering(QOX_PDFView view, bool visible_region_only, bool* result);
QOX_Exception QOX_PDFViewCancelRendering(QOX_PDFView view);
/* Draws again what has changed: with `all` everything, else what isn't there */
QOX_Exception QOX_PDFViewUpdate(QOX_PDFView view, bool all);
QOX_Exception QOX_PDFViewUpdate2(QOX_PDFView view, const QOX_Rect* update); /* a part of the window, in pixels */
QOX_Exception QOX_PDFViewUpdatePageLayout(QOX_PDFView view);                /* pages were added, removed or changed */

/* Reports. A null callback ends them; `data` comes back as it is. */

typedef void (*QOX_PDFViewRenderBeginProc)(void* data);                 /* before something is drawn */
typedef void (*QOX_PDFViewRenderFinishProc)(void* data, bool canceled); /* now the window has a new picture */
/* On the thread of the call that has changed the page or the zoom */
typedef void (*QOX_PDFViewCurrentPageProc)(int32_t current_page, int32_t num_pages, void* data);
typedef void (*QOX_PDFViewCurrentZoomProc)(double current_zoom, void* data);
typedef void (*QOX_PDFViewJavaScriptEventProc)(const char* first, const char* second, void* data);
QOX_Exception QOX_PDFViewSetRenderBeginProc(QOX_PDFView view, QOX_PDFViewRenderBeginProc proc, void* data);
QOX_Exception QOX_PDFViewSetRenderFinishProc(QOX_PDFView view, QOX_PDFViewRenderFinishProc proc, void* data);
/* It is never called: viewers draw on threads of their own. */
typedef void (*QOX_PDFViewRequestRenderInWorkerThreadProc)(void* data);
QOX_Exception QOX_PDFViewSetRequestRenderinWorkerThreadProc(QOX_PDFView view,
                                                            QOX_PDFViewRequestRenderInWorkerThreadProc proc,
                                                            void* data);
QOX_Exception QOX_PDFViewSetErrorReportProc(QOX_PDFView view, QOX_ErrorReportProc proc, void* data);
QOX_Exception QOX_PDFViewSetCurrentPageProc(QOX_PDFView view, QOX_PDFViewCurrentPageProc proc, void* data);
QOX_Exception QOX_PDFViewSetCurrentZoomProc(QOX_PDFView view, QOX_PDFViewCurrentZoomProc proc, void* data);
/* What scripts of the document tell the program that shows it */
QOX_Exception QOX_PDFViewSetJavaScriptEventCallBack(QOX_PDFView view, QOX_PDFViewJavaScriptEventProc proc, void* data);

/* How pages are drawn, see also QOX_PDFDraw */

QOX_Exception QOX_PDFViewSetRasterizerType(QOX_PDFView view, int32_t type); /* 0, the only type here */
QOX_Exception QOX_PDFViewSetGamma(QOX_PDFView view, double gamma);
QOX_Exception QOX_PDFViewSetOverprint(QOX_PDFView view, int32_t mode);
QOX_Exception QOX_PDFViewSetAntiAliasing(QOX_PDFView view, bool enable);
QOX_Exception QOX_PDFViewSetPathHinting(QOX_PDFView view, bool enable);
QOX_Exception QOX_PDFViewSetThinLineAdjustment(QOX_PDFView view, bool pixel_grid_fit, bool stroke_adjust);
QOX_Exception QOX_PDFViewSetImageSmoothing(QOX_PDFView view, bool smoothing_enabled); /* of what is drawn from now on */
QOX_Exception QOX_PDFViewSetCaching(QOX_PDFView view, bool enabled);
/* How much of the content of a document is kept, in bytes: see QOX_LumosaSetViewerCache */
QOX_Exception QOX_PDFViewSetViewerCache(QOX_SDFDoc doc, uint64_t max_cache_size, bool on_disk);
QOX_Exception QOX_PDFViewSetDrawAnnotations(QOX_PDFView view, bool render_annots);
QOX_Exception QOX_PDFViewSetHighlightFields(QOX_PDFView view, bool highlight_fields);
/* They show from the next drawing on. */
QOX_Exception QOX_PDFViewHideAnnotation(QOX_PDFView view, QOX_Annot annot);
QOX_Exception QOX_PDFViewShowAnnotation(QOX_PDFView view, QOX_Annot annot);
QOX_Exception QOX_PDFViewSetPageBorderVisibility(QOX_PDFView view, bool visible);
QOX_Exception QOX_PDFViewSetPageTransparencyGrid(QOX_PDFView view, bool enable);
QOX_Exception QOX_PDFViewSetDefaultPageColor(QOX_PDFView view, uint8_t red, uint8_t green, uint8_t blue);
QOX_Exception QOX_PDFViewSetBackgroundColor(QOX_PDFView view, uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha);

/* Layers. The viewer has a context of its own as soon as the document has layers. */
QOX_Exception QOX_PDFViewSetOCGContext(QOX_PDFView view, QOX_OCGContext context); /* takes a copy; null: all show */
QOX_Exception QOX_PDFViewGetOCGContext(QOX_PDFView view, QOX_OCGContext* result); /* lent; null when there are none */
QOX_Exception QOX_PDFViewUpdateOCGContext(QOX_PDFView view); /* after the layers of the document were changed */

/* Colours for special displays: 0 as they are, 1 inverted, 2 by brightness along a map, 3 for the night */
QOX_Exception QOX_PDFViewSetColorPostProcessMode(QOX_PDFView view, int32_t mode);
QOX_Exception QOX_PDFViewGetColorPostProcessMode(QOX_PDFView view, int32_t* result);
/* A map between two colours, 0xAARRGGBB */
QOX_Exception QOX_PDFViewSetColorPostProcessColors(QOX_PDFView view, uint32_t white_color, uint32_t black_color);
/* A map that a picture has along its upper edge, from dark to light. The filter belongs to the viewer from now on. */
QOX_Exception QOX_PDFViewSetColorPostProcessMapFile(QOX_PDFView view, QOX_Filter image);
QOX_Exception QOX_PDFViewGetPostProcessedColor(QOX_PDFView view, const QOX_ColorPt* color, QOX_ColorPt* result);

/* Small pictures of pages, made in the background. Their pixels are like those of the window. */

/* Where they come from: those that the document brings along, or drawn ones; whether they are kept on the disk for the
 * next time. The longer side in pixels, and what the disk has room for in bytes and as a part of it, stay as they are
 * for 0: 250, 200 MB and 0.4 at first. */
QOX_Exception QOX_PDFViewSetupThumbnails(QOX_PDFView view, bool use_embedded, bool generate_at_runtime,
                                         bool use_disk_cache, int32_t thumb_max_side_length,
                                         uint64_t max_abs_cache_size, double max_perc_cache_size);
/* The pixels last as long as the call; null when there is no picture of the page. */
typedef void (*QOX_PDFViewThumbAsyncHandler)(int32_t page_num, bool was_thumb_found, const char* thumb_buf,
                                             int32_t thumb_width, int32_t thumb_height, void* data);
/* The callback hears once of each request, also of one that is cancelled. Null: nothing happens. */
QOX_Exception QOX_PDFViewGetThumbAsync(QOX_PDFView view, int32_t page_num, QOX_PDFViewThumbAsyncHandler proc,
                                       void* data);
/* One that was made before: its bytes, 0 when there is none, and then the picture itself into that much room */
QOX_Exception QOX_PDFViewGetThumbInCacheSize(QOX_PDFView view, int32_t page_num, uint64_t* result);
QOX_Exception QOX_PDFViewGetThumbInCache(QOX_PDFView view, int32_t page_num, void* buf, uint32_t* width,
                                         uint32_t* height, bool* result);
QOX_Exception QOX_PDFViewCancelAllThumbRequests(QOX_PDFView view);
QOX_Exception QOX_PDFViewClearThumbCache(QOX_PDFView view);

/* Text. The results tell whether something is selected. */

/* What is selected on a page, as it was when the caller asked */
typedef struct QOX_PDFViewSelectionBody* QOX_PDFViewSelection;
QOX_Exception QOX_PDFViewSelectionCreate(QOX_PDFViewSelection* result);    /* nothing, on page -1 */
QOX_Exception QOX_PDFViewSelectionDestroy(QOX_PDFViewSelection selection); /* null is allowed */
QOX_Exception QOX_PDFViewSelectionAssign(QOX_PDFViewSelection left, QOX_PDFViewSelection right);
QOX_Exception QOX_PDFViewSelectionGetPageNum(QOX_PDFViewSelection selection, int32_t* result);
/* The corners of its pieces on the page: x1, y1 to x4, y4 of each. They last as long as the selection, as does the HTML
 * text. */
QOX_Exception QOX_PDFViewSelectionGetQuads(QOX_PDFViewSelection selection, const double** quads, int32_t* count);
QOX_Exception QOX_PDFViewSelectionGetAsUnicode(QOX_PDFViewSelection selection, QOX_UString result); /* fills a string */
QOX_Exception QOX_PDFViewSelectionGetAsHtml(QOX_PDFViewSelection selection, const char** result);

enum {
  QOX_PDFViewSelectStructural,  /* along the text */
  QOX_PDFViewSelectRectangular, /* what lies in a rectangle */
  QOX_PDFViewSelectFromAnywhere /* along the text, also when the drag begins beside it */
};
QOX_Exception QOX_PDFViewSetTextSelectionMode(QOX_PDFView view, int32_t mode);
QOX_Exception QOX_PDFViewGetTextSelectionMode(QOX_PDFView view, int32_t* result);
/* A number that the viewer keeps for the program */
QOX_Exception QOX_PDFViewSetToolMode(QOX_PDFView view, int32_t mode);
QOX_Exception QOX_PDFViewGetToolMode(QOX_PDFView view, int32_t* result);
/* Between two points of the screen */
QOX_Exception QOX_PDFViewSelect(QOX_PDFView view, double x1, double y1, double x2, double y2, bool* result);
/* Along the text, with whole words at its ends; the smart way snaps to them until the mouse goes back. */
QOX_Exception QOX_PDFViewSelectWithSnapping(QOX_PDFView view, double x1, double y1, double x2, double y2,
                                            bool snap_start, bool snap_end, bool* result);
QOX_Exception QOX_PDFViewSelectWithSmartSnapping(QOX_PDFView view, double x1, double y1, double x2, double y2,
                                                 bool* result);
/* The same between points of pages */
QOX_Exception QOX_PDFViewSelectByStruct(QOX_PDFView view, double x1, double y1, int32_t page1, double x2, double y2,
                                        int32_t page2, bool* result);
QOX_Exception QOX_PDFViewSelectByStructWithSnapping(QOX_PDFView view, double x1, double y1, int32_t page1, double x2,
                                                    double y2, int32_t page2, bool snap_start, bool snap_end,
                                                    bool* result);
QOX_Exception QOX_PDFViewSelectByStructWithSmartSnapping(QOX_PDFView view, double x1, double y1, int32_t page1,
                                                         double x2, double y2, int32_t page2, bool* result);
/* These show what they select. */
QOX_Exception QOX_PDFViewSelectByHighlights(QOX_PDFView view, QOX_Highlights highlights, bool* result);
QOX_Exception QOX_PDFViewSelectBySelection(QOX_PDFView view, QOX_PDFViewSelection selection, bool* result);
QOX_Exception QOX_PDFViewSelectAll(QOX_PDFView view);
QOX_Exception QOX_PDFViewClearSelection(QOX_PDFView view);
QOX_Exception QOX_PDFViewHasSelection(QOX_PDFView view, bool* result);
QOX_Exception QOX_PDFViewHasSelectionOnPage(QOX_PDFView view, int32_t page, bool* result);
QOX_Exception QOX_PDFViewGetSelectionBeginPage(QOX_PDFView view, int32_t* result); /* -1: nothing is selected */
QOX_Exception QOX_PDFViewGetSelectionEndPage(QOX_PDFView view, int32_t* result);
/* Free it with QOX_PDFViewSelectionDestroy. Below 1: the first page that has something selected */
QOX_Exception QOX_PDFViewGetSelection(QOX_PDFView view, int32_t page, QOX_PDFViewSelection* result);

/* Searches from the current page on, or behind the last hit, and around the end of the document. The callback hears of
 * each search once, on a thread of its own; it frees the selection, which is empty when nothing was found. */
typedef void (*QOX_PDFViewFindTextHandler)(bool success, QOX_PDFViewSelection selection, void* data);
QOX_Exception QOX_PDFViewSetFindTextHandler(QOX_PDFView view, QOX_PDFViewFindTextHandler proc, void* data);
QOX_Exception QOX_PDFViewFindTextAsync(QOX_PDFView view, QOX_UString search_str, bool match_case, bool match_whole_word,
                                       bool search_up, bool reg_exp);
QOX_Exception QOX_PDFViewCancelFindText(QOX_PDFView view);

/* What lies under the pointer */

QOX_Exception QOX_PDFViewGetAnnotationAt(QOX_PDFView view, int32_t x, int32_t y, double distance_threshold,
                                         double minimum_line_weight, QOX_Annot* result); /* pixels; null: none */
/* Those that a straight way on the screen touches, such as that of a rubber; not links and fields. Free the lists with
 * QOX_VectorDestroy; the annotations belong to the document. */
QOX_Exception QOX_PDFViewGetAnnotationListAt(QOX_PDFView view, int32_t x1, int32_t y1, int32_t x2, int32_t y2,
                                             QOX_Vector* result);
QOX_Exception QOX_PDFViewGetAnnotationsOnPage(QOX_PDFView view, int32_t page, QOX_Vector* result);
/* Page 0: its own. For a wrong page, it is the rectangle as the page has it. */
QOX_Exception QOX_PDFViewGetScreenRectForAnnot(QOX_PDFView view, QOX_Annot annot, int32_t page, QOX_Rect* result);
QOX_Exception QOX_PDFViewUpdate3(QOX_PDFView view, QOX_Annot annot, int32_t page); /* draws it again */

/* For each move of the mouse: a page is read in the background, and then the questions are quick. */
QOX_Exception QOX_PDFViewPrepareAnnotsForMouse(QOX_PDFView view, int32_t page, double distance, double line_width);
QOX_Exception QOX_PDFViewWereAnnotsForMousePrepared(QOX_PDFView view, int32_t page, bool* result);
QOX_Exception QOX_PDFViewGetAnnotTypeUnder(QOX_PDFView view, double x, double y, int32_t* result); /* 28: none */
QOX_Exception QOX_PDFViewPrepareWords(QOX_PDFView view, int32_t page);
QOX_Exception QOX_PDFViewWereWordsPrepared(QOX_PDFView view, int32_t page, bool* result);
QOX_Exception QOX_PDFViewIsThereTextInRect(QOX_PDFView view, double x1, double y1, double x2, double y2, bool* result);
/* Moves the point to the nearest corner or line end of the drawing. What counts is as in QOX_GeometryCollection. */
QOX_Exception QOX_PDFViewSnapToNearestInDoc(QOX_PDFView view, double* x, double* y);
QOX_Exception QOX_PDFViewSetSnappingMode(QOX_PDFView view, uint32_t mode);

/* Addresses that are written in the text of pages. They are found in the background, for pages that show. */
QOX_Exception QOX_PDFViewSetUrlExtraction(QOX_PDFView view, bool enabled); /* off at first */
/* Fills a string that is there; an empty one and zeros: there is no link. */
QOX_Exception QOX_PDFViewGetLinkAt(QOX_PDFView view, int32_t x, int32_t y, QOX_Rect* rect, QOX_UString* url);
/* The paragraph at the point fills the window. False when there is none */
QOX_Exception QOX_PDFViewSmartZoomOnPoint(QOX_PDFView view, int32_t x, int32_t y, bool* result);

/* Changes, undo and redo */

/* After fields and annotations were changed: draws again what the changes concern. Text fields and choices get new
 * appearances before. */
QOX_Exception QOX_PDFViewRefreshAndUpdate(QOX_PDFView view, QOX_ViewChangeCollection changes);
QOX_Exception QOX_PDFViewUpdateField(QOX_PDFView view, const QOX_Field* field); /* with the appearances that it has */

/* From now on, the steps of each document that is shown can be undone. The viewer needs the document for itself. */
QOX_Exception QOX_PDFViewEnableUndoRedo(QOX_PDFView view);
/* Records what has changed since the last snapshot as a step, with a label of the program's choice. */
QOX_Exception QOX_PDFViewTakeSnapshot(QOX_PDFView view, QOX_UString info);
/* What was not recorded yet becomes a step of its own and is undone. The result is the label of the step, empty when
 * there was none. */
QOX_Exception QOX_PDFViewUndo(QOX_PDFView view, QOX_UString* result);
QOX_Exception QOX_PDFViewRedo(QOX_PDFView view, QOX_UString* result);
QOX_Exception QOX_PDFViewCanUndo(QOX_PDFView view, bool* result);
QOX_Exception QOX_PDFViewCanRedo(QOX_PDFView view, bool* result);
/* The labels of the next steps; {"label":"initial"} and "state not found" tell that there are none. */
QOX_Exception QOX_PDFViewGetNextUndoInfo(QOX_PDFView view, QOX_UString* result);
QOX_Exception QOX_PDFViewGetNextRedoInfo(QOX_PDFView view, QOX_UString* result);
QOX_Exception QOX_PDFViewHasChangesSinceSnapshot(QOX_PDFView view, bool* result);
QOX_Exception QOX_PDFViewRevertChangesSinceSnapshot(QOX_PDFView view);
QOX_Exception QOX_PDFViewRevertAllChanges(QOX_PDFView view); /* to what the document was like when this was enabled */

/* Follows a link, or does what a button or bookmark says, and then what follows it. */
QOX_Exception QOX_PDFViewDoAction(QOX_PDFView view, QOX_Action action);

/* Colours of fields, as red, green and blue: of highlighted ones, of those for signatures, and of the line around those
 * that must be filled in */
QOX_Exception QOX_PDFViewSetFieldHighlightColor(QOX_PDFView view, const QOX_ColorPt* color);
QOX_Exception QOX_PDFViewSetSignatureHighlightColor(QOX_PDFView view, const QOX_ColorPt* color);
QOX_Exception QOX_PDFViewSetRequiredFieldBorderColor(QOX_PDFView view, const QOX_ColorPt* color);

/* Documents that still arrive. Pages show as they come; a document over a slow line needs nothing but
 * QOX_PDFViewSetDoc, see QOX_Downloader.h. */

/* Makes the pages of the conversion in the background, and shows its document meanwhile. */
QOX_Exception QOX_OpenUniversalDoc(QOX_PDFView view, QOX_DocumentConversion conversion);

/* Comments of several people: see QOX_ExternalAnnotManager.h. The mode stays the same for a viewer. */
QOX_Exception QOX_PDFViewGetExternalAnnotManager(QOX_PDFView view, QOX_UString author, QOX_ExternalAnnotManager* result,
                                                 int32_t mode);

#ifdef __cplusplus
}
#endif

#endif
