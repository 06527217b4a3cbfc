/*
 * Keeps the drawing calls that need Windows GDI in the interface while refusing them. The calls
 * that would create, draw or convert ignore their arguments and return the exception made by
 * Refuse, each with a wording for its kind of use. Only the two destroy calls succeed.
 */
#include "lumosa/QOX_PDFDC.h"

#include "api/frame/Frame.h"
#include "base/core/Exception.h"

using namespace qox::api;

namespace {

// The condition is the constant false, so this raises on each call and Guard turns it into the
// returned exception. With kDevice the message reads "Windows GDI usage has been disabled, cannot
// rasterize to GDI context".
QOX_Exception Refuse(const char* what) {
  return Guard(
      [&] { QOX_REQUIRE_AS("Lumosa::IsGDIAllowed()", false, "Windows GDI usage has been disabled, %s", what); });
}
// These texts continue a sentence after its comma, hence the small first letters.
constexpr char kContext[] = "and the GDI Draw context cannot be used";
constexpr char kDevice[] = "cannot rasterize to GDI context";
constexpr char kBitmap[] = "and this version of GetBitmap() cannot be used";

}  // namespace

QOX_Exception QOX_PDFDcCreate(QOX_PDFDC*) { return Refuse(kContext); }
QOX_Exception QOX_PDFDcBegin(QOX_PDFDC, QOX_Page, const QOX_Rect*, bool, void**) { return Refuse(kContext); }
QOX_Exception QOX_PDFDcEnd(QOX_PDFDC) { return Refuse(kContext); }
QOX_Exception QOX_PDFDcSetDPI(QOX_PDFDC, uint32_t) { return Refuse(kContext); }
// Null means no exception. Creation is refused, so there is nothing to release, and cleanup code
// can call this without handling an error.
QOX_Exception QOX_PDFDcDestroy(QOX_PDFDC) { return nullptr; }

QOX_Exception QOX_PDFDCEXCreate(QOX_PDFDCEX*) { return Refuse(kContext); }
QOX_Exception QOX_PDFDCEXBegin(QOX_PDFDCEX, QOX_PDFDoc, const double*, void**) { return Refuse(kContext); }
QOX_Exception QOX_PDFDCEXEnd(QOX_PDFDCEX) { return Refuse(kContext); }
QOX_Exception QOX_PDFDCEXGetDPI(QOX_PDFDCEX, uint32_t*) { return Refuse(kContext); }
QOX_Exception QOX_PDFDCEXDestroy(QOX_PDFDCEX) { return nullptr; }

QOX_Exception QOX_PDFDrawDrawInRect(QOX_PDFDraw, QOX_Page, void*, const QOX_Rect*) { return Refuse(kDevice); }
QOX_Exception QOX_PDFRasterizerRasterizeToDevice(QOX_PDFRasterizer, QOX_Page, void*, const QOX_Matrix2D*,
                                                 const QOX_Rect*, int32_t, const bool*) {
  return Refuse(kDevice);
}
QOX_Exception QOX_ElementGetBitmap(QOX_Element, void**) { return Refuse(kBitmap); }
QOX_Exception QOX_ImageGetBitmap(QOX_Image, void**) { return Refuse(kBitmap); }
QOX_Exception QOX_ImageCreateFromBitmap(QOX_SDFDoc, void*, QOX_Obj, QOX_Image*) {
  return Refuse("and this image creation function cannot be used");
}
