/* Draws pages into image files and bitmaps.
 *
 *   QOX_PDFDraw draw;
 *   QOX_PDFDrawCreate(150, &draw);                       // pixels per inch
 *   QOX_PDFDrawExport(draw, page, path, "PNG", NULL);
 *   QOX_PDFDrawDestroy(draw);
 *
 * A drawer keeps its settings from page to page, of whatever document. Calls for one drawer must not overlap.
 */
#ifndef QOX_PDFDRAW_H
#define QOX_PDFDRAW_H

#include "lumosa/QOX_OCG.h"
#include "lumosa/QOX_Page.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_PDFDrawBody* QOX_PDFDraw;

/* Called with each problem that leaves something out of a page. */
typedef void (*QOX_ErrorReportProc)(const char* message, void* data);

/* The bytes of a pixel, in their order. */
enum {
  QOX_PDFDrawRGBA,
  QOX_PDFDrawBGRA,
  QOX_PDFDrawRGB,
  QOX_PDFDrawBGR,
  QOX_PDFDrawGray,
  QOX_PDFDrawGrayAlpha,
  QOX_PDFDrawCMYK
};

QOX_Exception QOX_PDFDrawCreate(double dpi, QOX_PDFDraw* result);
QOX_Exception QOX_PDFDrawDestroy(QOX_PDFDraw draw); /* null is allowed */

/* Size and place */

QOX_Exception QOX_PDFDrawSetDPI(QOX_PDFDraw draw, double dpi);
/* In pixels, in place of a resolution. A width or height of 0 follows from the other. A page that keeps its aspect
 * ratio is centred in the picture, else it is stretched to it. */
QOX_Exception QOX_PDFDrawSetImageSize(QOX_PDFDraw draw, int32_t width, int32_t height, bool keep_aspect_ratio);
/* QOX_PageCropBox at first. */
QOX_Exception QOX_PDFDrawSetPageBox(QOX_PDFDraw draw, uint32_t box);
/* Draws only this part, in the coordinates of the page. */
QOX_Exception QOX_PDFDrawSetClipRect(QOX_PDFDraw draw, const QOX_Rect* rect);
QOX_Exception QOX_PDFDrawSetFlipYAxis(QOX_PDFDraw draw, bool flip); /* off: upside down */
/* QOX_PageRotate90 and so on, beyond the rotation of the page itself. */
QOX_Exception QOX_PDFDrawSetRotate(QOX_PDFDraw draw, uint32_t rotation);

/* What is drawn, and how */

/* The paper: transparent in formats that can be, else of this colour, white at first. */
QOX_Exception QOX_PDFDrawSetPageTransparent(QOX_PDFDraw draw, bool transparent);
QOX_Exception QOX_PDFDrawSetDefaultPageColor(QOX_PDFDraw draw, uint8_t r, uint8_t g, uint8_t b);
QOX_Exception QOX_PDFDrawSetDrawAnnotations(QOX_PDFDraw draw, bool enable);
/* Shows the annotations that are meant for print. */
QOX_Exception QOX_PDFDrawSetPrintMode(QOX_PDFDraw draw, bool is_printing);
/* Which layers show. The caller keeps the context while it is in use; null shows all layers. Until this is called, it
 * is what each document says. */
QOX_Exception QOX_PDFDrawSetOCGContext(QOX_PDFDraw draw, QOX_OCGContext context);
QOX_Exception QOX_PDFDrawSetAntiAliasing(QOX_PDFDraw draw, bool enable);
QOX_Exception QOX_PDFDrawSetPathHinting(QOX_PDFDraw draw, bool enable);
/* Thin lines: as whole pixels; never thinner than a pixel, as at first. */
QOX_Exception QOX_PDFDrawSetThinLineAdjustment(QOX_PDFDraw draw, bool pixel_grid_fit, bool stroke_adjust);
QOX_Exception QOX_PDFDrawSetThinLineScaling(QOX_PDFDraw draw, double scaling);
QOX_Exception QOX_PDFDrawSetGamma(QOX_PDFDraw draw, double exponent);
QOX_Exception QOX_PDFDrawSetImageSmoothing(QOX_PDFDraw draw, bool smoothing, bool high_quality);
/* Keeps glyphs from page to page, as at first. */
QOX_Exception QOX_PDFDrawSetCaching(QOX_PDFDraw draw, bool enable);
/* 0 none, 1 inverted, 2 shades of grey, 3 night. */
QOX_Exception QOX_PDFDrawSetColorPostProcessMode(QOX_PDFDraw draw, uint32_t mode);
QOX_Exception QOX_PDFDrawSetErrorReportProc(QOX_PDFDraw draw, QOX_ErrorReportProc report, void* data);

/* Pictures */

/* The format is "PNG", "JPEG", "TIFF", "BMP" or "RAW", in capitals or small letters. `hints` is null or a dictionary:
 * /ColorSpace with /Gray or /CMYK, /Quality from 10 to 100 for JPEG, /TileSize for pictures that are written in parts.
 */
QOX_Exception QOX_PDFDrawExport(QOX_PDFDraw draw, QOX_Page page, QOX_UString path, const char* format, QOX_Obj hints);
QOX_Exception QOX_PDFDrawExportStream(QOX_PDFDraw draw, QOX_Page page, QOX_Filter stream, const char* format,
                                      QOX_Obj hints);
/* The pixels are the drawer's, valid until it draws again. Rows are `stride` bytes apart. With `demultiply`, colours
 * are not weighted by their opacity. */
QOX_Exception QOX_PDFDrawGetBitmap(QOX_PDFDraw draw, QOX_Page page, uint32_t* width, uint32_t* height, uint32_t* stride,
                                   double* dpi, uint32_t pixel_format, bool demultiply, const uint8_t** result);

#ifdef __cplusplus
}
#endif

#endif
