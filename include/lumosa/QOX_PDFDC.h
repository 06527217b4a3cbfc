/* What programs draw with the functions of Windows, as pages. There are none here: all functions fail, but those that
 * destroy, so that programs for several systems can be linked. See QOX_ElementBuilder.h to draw. */
#ifndef QOX_PDFDC_H
#define QOX_PDFDC_H

#include "lumosa/QOX_Element.h"
#include "lumosa/QOX_Image.h"
#include "lumosa/QOX_PDFDoc.h"
#include "lumosa/QOX_PDFDraw.h"
#include "lumosa/QOX_PDFRasterizer.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct QOX_PDFDCBody* QOX_PDFDC;
typedef struct QOX_PDFDCEXBody* QOX_PDFDCEX;

/* Into an area of a page */
QOX_Exception QOX_PDFDcCreate(QOX_PDFDC* result);
QOX_Exception QOX_PDFDcBegin(QOX_PDFDC dc, QOX_Page page, const QOX_Rect* rect, bool converts, void** device_context);
QOX_Exception QOX_PDFDcEnd(QOX_PDFDC dc);
QOX_Exception QOX_PDFDcSetDPI(QOX_PDFDC dc, uint32_t dpi);
QOX_Exception QOX_PDFDcDestroy(QOX_PDFDC dc);

/* Into new pages. The paper has a width and a height in inches. */
QOX_Exception QOX_PDFDCEXCreate(QOX_PDFDCEX* result);
QOX_Exception QOX_PDFDCEXBegin(QOX_PDFDCEX dc, QOX_PDFDoc doc, const double* paper, void** device_context);
QOX_Exception QOX_PDFDCEXEnd(QOX_PDFDCEX dc);
QOX_Exception QOX_PDFDCEXGetDPI(QOX_PDFDCEX dc, uint32_t* result);
QOX_Exception QOX_PDFDCEXDestroy(QOX_PDFDCEX dc);

/* Pages and pictures for Windows, and from there */
QOX_Exception QOX_PDFDrawDrawInRect(QOX_PDFDraw draw, QOX_Page page, void* device_context, const QOX_Rect* rect);
QOX_Exception QOX_PDFRasterizerRasterizeToDevice(QOX_PDFRasterizer rasterizer, QOX_Page page, void* device_context,
                                                 const QOX_Matrix2D* device, const QOX_Rect* clip, int32_t dpi,
                                                 const bool* cancel);
QOX_Exception QOX_ElementGetBitmap(QOX_Element element, void** bitmap);
QOX_Exception QOX_ImageGetBitmap(QOX_Image image, void** bitmap);
QOX_Exception QOX_ImageCreateFromBitmap(QOX_SDFDoc doc, void* bitmap, QOX_Obj hints, QOX_Image* result);

#ifdef __cplusplus
}
#endif

#endif
