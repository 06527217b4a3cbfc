/* Draws pages into bitmaps of the caller, at once or step by step.
 *
 * A rasterizer keeps its settings from page to page. What can't be drawn is left out and reported, see
 * QOX_PDFRasterizerSetErrorReportProc. Calls for one rasterizer must not overlap.
 */
#ifndef QOX_PDFRASTERIZER_H
#define QOX_PDFRASTERIZER_H

#include "lumosa/QOX_OwnedBitmap.h"
#include "lumosa/QOX_PDFDraw.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_PDFRasterizerBody* QOX_PDFRasterizer;
typedef struct QOX_ChunkRendererBody* QOX_ChunkRenderer;

QOX_Exception QOX_PDFRasterizerCreate(int32_t type, QOX_PDFRasterizer* result); /* 0, the only type here */
QOX_Exception QOX_PDFRasterizerDestroy(QOX_PDFRasterizer rasterizer);           /* null is allowed */
QOX_Exception QOX_PDFRasterizerSetRasterizerType(QOX_PDFRasterizer rasterizer, int32_t type);
QOX_Exception QOX_PDFRasterizerGetRasterizerType(QOX_PDFRasterizer rasterizer, int32_t* result);

/* Settings, as those of QOX_PDFDraw */

QOX_Exception QOX_PDFRasterizerSetDrawAnnotations(QOX_PDFRasterizer rasterizer, bool enable);
QOX_Exception QOX_PDFRasterizerSetHighlightFields(QOX_PDFRasterizer rasterizer, bool highlight);
QOX_Exception QOX_PDFRasterizerSetDrawUIElements(QOX_PDFRasterizer rasterizer, bool draw_ui_elements);
/* 0 shows the annotation as usual, any other value hides it. Another thread may call it. */
QOX_Exception QOX_PDFRasterizerSetAnnotationState(QOX_PDFRasterizer rasterizer, QOX_Annot annot, int32_t state);
QOX_Exception QOX_PDFRasterizerSetPrintMode(QOX_PDFRasterizer rasterizer, bool is_printing);
QOX_Exception QOX_PDFRasterizerSetOCGContext(QOX_PDFRasterizer rasterizer, QOX_OCGContext context);
QOX_Exception QOX_PDFRasterizerSetOverprint(QOX_PDFRasterizer rasterizer, int32_t mode);
QOX_Exception QOX_PDFRasterizerSetAntiAliasing(QOX_PDFRasterizer rasterizer, bool enable);
QOX_Exception QOX_PDFRasterizerSetPathHinting(QOX_PDFRasterizer rasterizer, bool enable);
QOX_Exception QOX_PDFRasterizerSetThinLineAdjustment(QOX_PDFRasterizer rasterizer, bool pixel_grid_fit,
                                                     bool stroke_adjust);
QOX_Exception QOX_PDFRasterizerSetThinLineScaling(QOX_PDFRasterizer rasterizer, double scaling);
QOX_Exception QOX_PDFRasterizerSetGamma(QOX_PDFRasterizer rasterizer, double exponent);
QOX_Exception QOX_PDFRasterizerSetImageSmoothing(QOX_PDFRasterizer rasterizer, bool smoothing, bool high_quality);
QOX_Exception QOX_PDFRasterizerSetCaching(QOX_PDFRasterizer rasterizer, bool enable);
/* Keeps the content of pages in a form that is quicker to read again, as at first; see QOX_LumosaSetViewerCache. */
QOX_Exception QOX_PDFRasterizerEnableDisplayListCaching(QOX_PDFRasterizer rasterizer, bool enable);
QOX_Exception QOX_PDFRasterizerSetColorPostProcessMode(QOX_PDFRasterizer rasterizer, int32_t mode);
QOX_Exception QOX_PDFRasterizerGetColorPostProcessMode(QOX_PDFRasterizer rasterizer, int32_t* result);
/* How much contrast, how much of the colours stays, how far light and dark change places: each from 0 to 1. */
QOX_Exception QOX_PDFRasterizerSetNightModeTuning(QOX_PDFRasterizer rasterizer, double contrast, double saturation,
                                                  double flipness);
QOX_Exception QOX_PDFRasterizerSetErrorReportProc(QOX_PDFRasterizer rasterizer, QOX_ErrorReportProc report, void* data);

/* Pages */

/* Draws over what the bitmap holds. A pixel has 4 bytes, blue, green, red and alpha; or 5, the four inks and alpha.
 * Rows are `stride` bytes apart, rounded up to a multiple of 4; 0: they follow each other; below 0: the last one comes
 * first. `device` leads from the page, of which `clip` may choose a part, to the pixels. Another thread may set
 * `*cancel` to end it early. `clip` and `cancel` can be null; `reserved` is not used. */
QOX_Exception QOX_PDFRasterizerRasterizeToMemory(QOX_PDFRasterizer rasterizer, QOX_Page page, void* in_out_image,
                                                 int32_t width, int32_t height, int32_t stride, int32_t components,
                                                 bool demultiply, const QOX_Matrix2D* device, const QOX_Rect* clip,
                                                 const void* reserved, const bool* cancel);

/* One annotation alone, in a new bitmap of blue, green, red and alpha that has the size of its rectangle. `device`
 * leads from there, with the upper left corner at 0, 0 and y downwards, to the pixels. Null when nothing of it shows on
 * the page. */
QOX_Exception QOX_PDFRasterizerRasterizeAnnot(QOX_PDFRasterizer rasterizer, QOX_Annot annot, QOX_Page page,
                                              const QOX_Matrix2D* device, bool demultiply, const void* reserved,
                                              QOX_OwnedBitmap* result);

/* A vector of QOX_Separation, see QOX_PDFDrawGetSeparationBitmaps. */
QOX_Exception QOX_PDFRasterizerRasterizeSeparations(QOX_PDFRasterizer rasterizer, QOX_Page page, int32_t width,
                                                    int32_t height, const QOX_Matrix2D* device, const QOX_Rect* clip,
                                                    const void* reserved, QOX_Vector* result);
/* Frees the data, but not the name, of a separation that outlived its vector, see QOX_VectorDestroyKeepContents. */
QOX_Exception QOX_SeparationDestroy(QOX_Separation* separation);

/* The same as QOX_PDFRasterizerRasterizeToMemory in steps. The rasterizer draws nothing else until the chunk renderer
 * is destroyed, and all that was given to it stays in place. The picture is complete when no work remains. */
QOX_Exception QOX_PDFRasterizerGetChunkRenderer(QOX_PDFRasterizer rasterizer, QOX_Page page, void* in_out_image,
                                                int32_t width, int32_t height, int32_t stride, int32_t components,
                                                bool demultiply, const QOX_Matrix2D* device, const QOX_Rect* clip,
                                                const void* reserved, const bool* cancel, QOX_ChunkRenderer* result);
/* Into a file of rows without gaps, the top one first, whose pixels are red, green, blue and alpha. Annotations are not
 * drawn. */
QOX_Exception QOX_PDFRasterizerGetChunkRendererPath(QOX_PDFRasterizer rasterizer, QOX_Page page, QOX_UString file_path,
                                                    int32_t width, int32_t height, bool demultiply,
                                                    const QOX_Matrix2D* device, const QOX_Rect* clip,
                                                    const void* reserved, const bool* cancel,
                                                    QOX_ChunkRenderer* result);
/* Puts what has been drawn so far into the bitmap or file of the page that is being drawn. Another thread may call it.
 */
QOX_Exception QOX_PDFRasterizerUpdateBuffer(QOX_PDFRasterizer rasterizer);
/* Draws the next part of the page. */
QOX_Exception QOX_ChunkRendererRenderNext(QOX_ChunkRenderer renderer, bool* more);
/* As many parts as there is time for, at least one. Without time it does nothing, and `more` stays as it is. */
QOX_Exception QOX_ChunkRendererRenderForTimePeriod(QOX_ChunkRenderer renderer, int32_t milliseconds, bool* more);
QOX_Exception QOX_ChunkRendererDestroy(QOX_ChunkRenderer renderer); /* null is allowed */

#ifdef __cplusplus
}
#endif

#endif
