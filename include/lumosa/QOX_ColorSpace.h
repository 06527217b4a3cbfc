/* Colour spaces: what the numbers of a colour mean.
 *
 * The caller frees each handle with QOX_ColorSpaceDestroy, also an empty one. The colour space behind it is shared and
 * belongs to its document; those of devices belong to none. An empty handle comes from a null object, and where a space
 * has no other one to give; almost every function fails for it.
 */
#ifndef QOX_COLORSPACE_H
#define QOX_COLORSPACE_H

#include "lumosa/QOX_ColorPt.h"
#include "lumosa/QOX_Types.h"

#ifdef __cplusplus
extern "C" {
#endif

enum QOX_ColorSpaceType {
  QOX_ColorSpaceDeviceGray,
  QOX_ColorSpaceDeviceRGB,
  QOX_ColorSpaceDeviceCMYK,
  QOX_ColorSpaceCalGray,
  QOX_ColorSpaceCalRGB,
  QOX_ColorSpaceLab,
  QOX_ColorSpaceICC,
  QOX_ColorSpaceIndexed,
  QOX_ColorSpacePattern,
  QOX_ColorSpaceSeparation,
  QOX_ColorSpaceDeviceN,
  QOX_ColorSpaceNull /* no colour space */
};

QOX_Exception QOX_ColorSpaceCreateDeviceGray(QOX_ColorSpace* result);
QOX_Exception QOX_ColorSpaceCreateDeviceRGB(QOX_ColorSpace* result);
QOX_Exception QOX_ColorSpaceCreateDeviceCMYK(QOX_ColorSpace* result);
QOX_Exception QOX_ColorSpaceCreatePattern(QOX_ColorSpace* result);
/* Puts an ICC profile into the document. The library takes the filter, also when the function fails; a buffer is
 * copied. */
QOX_Exception QOX_ColorSpaceCreateICCFromFile(QOX_SDFDoc doc, QOX_UString path, QOX_ColorSpace* result);
QOX_Exception QOX_ColorSpaceCreateICCFromFilter(QOX_SDFDoc doc, QOX_Filter profile, QOX_ColorSpace* result);
QOX_Exception QOX_ColorSpaceCreateICCFromBuffer(QOX_SDFDoc doc, const uint8_t* profile, uint32_t size,
                                                QOX_ColorSpace* result);
/* Of an object in a document: a name, an array or the stream of a profile. Null gives an empty handle. */
QOX_Exception QOX_ColorSpaceCreate(QOX_Obj object, QOX_ColorSpace* result);
QOX_Exception QOX_ColorSpaceAssign(QOX_ColorSpace left, QOX_ColorSpace right);
QOX_Exception QOX_ColorSpaceDestroy(QOX_ColorSpace space); /* null is allowed */

/* Of an object, without making a colour space. The type is a QOX_ColorSpaceType. */
QOX_Exception QOX_ColorSpaceGetTypeFromObj(QOX_Obj object, uint32_t* result);
QOX_Exception QOX_ColorSpaceGetComponentNumFromObj(uint32_t type, QOX_Obj object, uint32_t* result);

QOX_Exception QOX_ColorSpaceGetType(QOX_ColorSpace space, uint32_t* result);
/* Null for an empty handle. */
QOX_Exception QOX_ColorSpaceGetSDFObj(QOX_ColorSpace space, QOX_Obj* result);
QOX_Exception QOX_ColorSpaceGetComponentNum(QOX_ColorSpace space, uint32_t* result);
/* The colour that painting begins with. */
QOX_Exception QOX_ColorSpaceInitColor(QOX_ColorSpace space, QOX_ColorPt* color);
/* The least value of each component, and the greatest one less that. Both arrays have room for `count` numbers, which
 * must be that of the components. */
QOX_Exception QOX_ColorSpaceInitComponentRanges(QOX_ColorSpace space, double* low, double* range, int32_t count);

/* Device colours have 1, 3 or 4 components from 0 to 1. Both points may be the same. */
QOX_Exception QOX_ColorSpaceConvert2Gray(QOX_ColorSpace space, const QOX_ColorPt* color, QOX_ColorPt* result);
QOX_Exception QOX_ColorSpaceConvert2RGB(QOX_ColorSpace space, const QOX_ColorPt* color, QOX_ColorPt* result);
QOX_Exception QOX_ColorSpaceConvert2CMYK(QOX_ColorSpace space, const QOX_ColorPt* color, QOX_ColorPt* result);

/* The space that shows the colours where this one can't be used; the one that an Indexed or Pattern space stands on. */
QOX_Exception QOX_ColorSpaceGetAlternateColorSpace(QOX_ColorSpace space, QOX_ColorSpace* result);
QOX_Exception QOX_ColorSpaceGetBaseColorSpace(QOX_ColorSpace space, QOX_ColorSpace* result);

/* Of Indexed spaces. The table belongs to the space and holds, for each index from 0 to the highest, one byte a
 * component of the base space. An index beyond leaves the colour as it is. */
QOX_Exception QOX_ColorSpaceGetHighVal(QOX_ColorSpace space, int32_t* result);
QOX_Exception QOX_ColorSpaceGetLookupTable(QOX_ColorSpace space, const uint8_t** result);
QOX_Exception QOX_ColorSpaceGetBaseColor(QOX_ColorSpace space, uint8_t index, QOX_ColorPt* result);

/* Of Separation spaces; the last one also of DeviceN. Free the function with QOX_FunctionDestroy. */
QOX_Exception QOX_ColorSpaceGetTintFunction(QOX_ColorSpace space, QOX_Function* result);
QOX_Exception QOX_ColorSpaceIsAll(QOX_ColorSpace space, bool* result);
QOX_Exception QOX_ColorSpaceIsNone(QOX_ColorSpace space, bool* result);

#ifdef __cplusplus
}
#endif

#endif
