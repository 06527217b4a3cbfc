/* Draws pages into image files and bitmaps.
 *
 *   QOX_PDFDraw draw;
 *   QOX_PDFDrawCreate(150, &draw);                       // pixels per inch
 *   QOX_PDFDrawExport(draw, page, path, "PNG", NULL);
 *   QOX_PDFDrawDestroy(draw);
 *
 * A drawer keeps its settings from page to page, of whatever document. Calls for one drawer must not overlap, but
 * several drawers may draw one document at the same time, each on a thread of its own.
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

/* One ink of a page. A byte of `data` says how much of it a pixel has, from 0 to 255, row after row without gaps, not
 * weighted by its opacity. The first five are "Cyan", "Magenta", "Yellow", "Black" and "Alpha", which is the opacity of
 * the page. */
typedef struct {
  uint8_t* data;
  uint32_t data_size;
  QOX_UString separation_name;
  uint8_t c, m, y, k; /* what the full ink looks like */
} QOX_Separation;

QOX_Exception QOX_PDFDrawCreate(double dpi, QOX_PDFDraw* result);
QOX_Exception QOX_PDFDrawDestroy(QOX_PDFDraw draw); /* null is allowed */

QOX_Exception QOX_PDFDrawSetRasterizerType(QOX_PDFDraw draw, uint32_t type); /* 0, the only type here */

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
/* Tints the form fields that can be filled in, and frames those that must be. Off at first. */
QOX_Exception QOX_PDFDrawSetHighlightFields(QOX_PDFDraw draw, bool highlight);
/* Puts a triangle on highlighted lists that open. Off at first. */
QOX_Exception QOX_PDFDrawSetDrawUIElements(QOX_PDFDraw draw, bool draw_ui_elements);
/* Shows the annotations and layers that are meant for print, not those for screens. */
QOX_Exception QOX_PDFDrawSetPrintMode(QOX_PDFDraw draw, bool is_printing);
/* Which layers show. The caller keeps the context while it is in use; null shows all layers. Until this is called, it
 * is what each document begins with. */
QOX_Exception QOX_PDFDrawSetOCGContext(QOX_PDFDraw draw, QOX_OCGContext context);
/* Whether inks are mixed where they are printed over each other: 0 never, 1 always, 2 in PDF/X documents, as at first.
 * Other values change nothing. */
QOX_Exception QOX_PDFDrawSetOverprint(QOX_PDFDraw draw, uint32_t mode);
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

/* The format is "PNG", "JPEG", "TIFF", "BMP" or "RAW"; "PNG8" and "TIFF8" have a palette of 256 colours. All can be in
 * small letters. `hints` is null or a dictionary, which QOX_ObjSet.h makes without a document. A colour space is a name
 * there, which JSON doesn't have: put it in with QOX_ObjPutName.
 *
 *   /ColorSpace  /Gray; /CMYK for TIFF; /Separation for one plane an ink: all in one TIFF file, or in a file each, such
 *                as page_Cyan.png for page.png
 *   /BPC         1: PNG and TIFF in black and white
 *   /Dither      true: dots stand for the colours that black and white or the palette of "TIFF8" lack
 *   /Quality     of JPEG, from 10 to 100
 *   /TileSize    writes the picture in parts no larger than this: page_0_0.png and so on, by row and column */
QOX_Exception QOX_PDFDrawExport(QOX_PDFDraw draw, QOX_Page page, QOX_UString path, const char* format, QOX_Obj hints);
QOX_Exception QOX_PDFDrawExportStream(QOX_PDFDraw draw, QOX_Page page, QOX_Filter stream, const char* format,
                                      QOX_Obj hints);
/* The pixels are the drawer's, valid until it draws again. Rows are `stride` bytes apart. With `demultiply`, colours
 * are not weighted by their opacity. */
QOX_Exception QOX_PDFDrawGetBitmap(QOX_PDFDraw draw, QOX_Page page, uint32_t* width, uint32_t* height, uint32_t* stride,
                                   double* dpi, uint32_t pixel_format, bool demultiply, const uint8_t** result);
/* A vector of QOX_Separation, with the inks of the page behind the first five. QOX_VectorDestroy frees all of it. */
QOX_Exception QOX_PDFDrawGetSeparationBitmaps(QOX_PDFDraw draw, QOX_Page page, QOX_Vector* result);

QOX_Exception QOX_Collect23(void); /* does nothing */

#ifdef __cplusplus
}
#endif

#endif
