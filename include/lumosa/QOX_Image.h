/* Images of documents: made, asked and exported.
 *
 * An image is the object of its stream, so the handle belongs to the document, and converts to a QOX_Obj and back.
 * Objects that the functions return are borrowed as well; null stands for an entry that is missing.
 */
#ifndef QOX_IMAGE_H
#define QOX_IMAGE_H

#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

/* Creation from a picture file: JPEG, JPEG 2000, JPEG XR, PNG, TIFF, GIF, BMP, CALS
 *
 * JPEG and JPEG 2000 files stay as they are. For others, `hints` choose the compression, as below, or are a dictionary
 * with the /PageNumber of a TIFF file, counted from 0. What is transparent becomes a soft mask. */

QOX_Exception QOX_ImageCreateFromFile(QOX_SDFDoc doc, QOX_UString path, QOX_Obj hints, QOX_Image* result);
QOX_Exception QOX_ImageCreateFromMemory2(QOX_SDFDoc doc, const uint8_t* file, size_t size, QOX_Obj hints,
                                         QOX_Image* result);
/* The library takes the filter, also when the function fails. */
QOX_Exception QOX_ImageCreateFromStream2(QOX_SDFDoc doc, QOX_Filter file, QOX_Obj hints, QOX_Image* result);

/* Creation from samples
 *
 * Samples lie in rows that begin with a new byte; the colour space, which stays the caller's, tells how many there are
 * of a pixel. Buffers are only read during the call.
 *
 * `hints` choose the compression, in an array. For JBIG2 and RAW the name alone will do:
 *   [/Flate /Level 0-9]  [/JPEG /Quality 0-100]  [/JP2]  [/JPEG2000]  [/CCITT]
 *   [/JBIG2 /Threshold 0.4-0.9 /SharePages n]  /RAW
 * QOX_ObjSet.h makes them without a document. Hints that don't suit the image are ignored. Null: JPEG for 8-bit images
 * that it can hold, else Flate. */

QOX_Exception QOX_ImageCreateFromMemory(QOX_SDFDoc doc, const uint8_t* samples, size_t size, int32_t width,
                                        int32_t height, int32_t bits_per_component, QOX_ColorSpace space, QOX_Obj hints,
                                        QOX_Image* result);
QOX_Exception QOX_ImageCreateFromStream(QOX_SDFDoc doc, QOX_FilterReader samples, int32_t width, int32_t height,
                                        int32_t bits_per_component, QOX_ColorSpace space, QOX_Obj hints,
                                        QOX_Image* result);

/* A stencil, one bit a pixel: 0 paints. */
QOX_Exception QOX_ImageCreateImageMask(QOX_SDFDoc doc, const uint8_t* samples, size_t size, int32_t width,
                                       int32_t height, QOX_Obj hints, QOX_Image* result);
QOX_Exception QOX_ImageCreateImageMaskFromStream(QOX_SDFDoc doc, QOX_FilterReader samples, int32_t width,
                                                 int32_t height, QOX_Obj hints, QOX_Image* result);
/* Opacities, for QOX_ImageSetSoftMask. */
QOX_Exception QOX_ImageCreateSoftMask(QOX_SDFDoc doc, const uint8_t* samples, size_t size, int32_t width,
                                      int32_t height, int32_t bits_per_component, QOX_Obj hints, QOX_Image* result);
QOX_Exception QOX_ImageCreateSoftMaskFromStream(QOX_SDFDoc doc, QOX_FilterReader samples, int32_t width, int32_t height,
                                                int32_t bits_per_component, QOX_Obj hints, QOX_Image* result);

/* Data that are encoded already and stay as they are. Nothing is checked. */
enum QOX_ImageInputFormat {
  QOX_ImageInputNone,
  QOX_ImageInputJPEG,
  QOX_ImageInputJPEG2000,
  QOX_ImageInputFlate,
  QOX_ImageInputFaxGroup3, /* one-dimensional */
  QOX_ImageInputFaxGroup4,
  QOX_ImageInputASCIIHex
};
QOX_Exception QOX_ImageCreateDirectFromMemory(QOX_SDFDoc doc, const uint8_t* data, size_t size, int32_t width,
                                              int32_t height, int32_t bits_per_component, QOX_ColorSpace space,
                                              int32_t format, QOX_Image* result);
QOX_Exception QOX_ImageCreateDirectFromStream(QOX_SDFDoc doc, QOX_FilterReader data, int32_t width, int32_t height,
                                              int32_t bits_per_component, QOX_ColorSpace space, int32_t format,
                                              QOX_Image* result);

/* The same object as an image, and a second handle of an image. */
QOX_Exception QOX_ImageCreateFromObj(QOX_Obj object, QOX_Image* result);
QOX_Exception QOX_ImageCopy(QOX_Image image, QOX_Image* result);

/* What an image is */

QOX_Exception QOX_ImageGetSDFObj(QOX_Image image, QOX_Obj* result);
QOX_Exception QOX_ImageIsValid(QOX_Image image, bool* result); /* false for null, and for what is no image */
/* The decoded samples, and their size in bytes. Free the filter with QOX_FilterDestroy. */
QOX_Exception QOX_ImageGetImageData(QOX_Image image, QOX_Filter* result);
QOX_Exception QOX_ImageGetImageDataSize(QOX_Image image, int32_t* result);
/* Free it with QOX_ColorSpaceDestroy. */
QOX_Exception QOX_ImageGetImageColorSpace(QOX_Image image, QOX_ColorSpace* result);
QOX_Exception QOX_ImageGetImageWidth(QOX_Image image, int32_t* result);
QOX_Exception QOX_ImageGetImageHeight(QOX_Image image, int32_t* result);
QOX_Exception QOX_ImageGetDecodeArray(QOX_Image image, QOX_Obj* result);
QOX_Exception QOX_ImageGetBitsPerComponent(QOX_Image image, int32_t* result);
QOX_Exception QOX_ImageGetComponentNum(QOX_Image image, int32_t* result);
QOX_Exception QOX_ImageIsImageMask(QOX_Image image, bool* result);
QOX_Exception QOX_ImageIsImageInterpolate(QOX_Image image, bool* result);
/* 0 absolute colorimetric, 1 relative colorimetric, 2 saturation, 3 perceptual, 4 another one */
QOX_Exception QOX_ImageGetImageRenderingIntent(QOX_Image image, int32_t* result);

/* Masks: a stencil whose 1 hides, or the array of a colour key; and opacities. Stencils can't have one. */

QOX_Exception QOX_ImageGetMask(QOX_Image image, QOX_Obj* result);
QOX_Exception QOX_ImageSetMask(QOX_Image image, QOX_Image stencil);
QOX_Exception QOX_ImageSetMaskWithObj(QOX_Image image, QOX_Obj color_key);
QOX_Exception QOX_ImageGetSoftMask(QOX_Image image, QOX_Obj* result);
QOX_Exception QOX_ImageSetSoftMask(QOX_Image image, QOX_Image soft_mask);

/* Export */

enum QOX_ImageExportFormat { QOX_ImageExportPNG, QOX_ImageExportTIFF, QOX_ImageExportJPEG };

/* In the format that suits the image best; JPEG data stay as they are. The path gets its extension: ".png", ".tif" or
 * ".jpg". The result is -1 when the file can't be put there. */
QOX_Exception QOX_ImageExport(QOX_Image image, QOX_UString path, int32_t* result);
QOX_Exception QOX_ImageExportFromStream(QOX_Image image, QOX_FilterWriter writer, int32_t* result);
/* To just this path. */
QOX_Exception QOX_ImageExportAsTiff(QOX_Image image, QOX_UString path);
QOX_Exception QOX_ImageExportAsTiffFromStream(QOX_Image image, QOX_FilterWriter writer);
QOX_Exception QOX_ImageExportAsPng(QOX_Image image, QOX_UString path);
QOX_Exception QOX_ImageExportAsPngFromStream(QOX_Image image, QOX_FilterWriter writer);

#ifdef __cplusplus
}
#endif

#endif
