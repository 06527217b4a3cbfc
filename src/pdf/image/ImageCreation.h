// Puts images into a document, from samples or from data that is encoded already.
//
// Encoder hints choose the compression: a name, or an array of a name and perhaps one parameter and its number.
//
//   [/Flate /Level 0-9]                             any image; with this name alone, the default level
//   [/JPEG /Quality 0-100]                          8 bits; grey, RGB, CMYK and one ink
//   [/JP2], [/JPEG2000]                             8 bits; grey, RGB and CMYK; a file, or what PDF readers call JPX
//   [/CCITT]                                        1 bit, one component
//   /JBIG2 or [/JBIG2 /Threshold x /SharePages n]   the same; encoded when the document is saved
//   [/TMPPNG]                                       8 bits, RGB; quick to write and small, but only this library reads
//   it /RAW or [/RAW]                                  any image
//
// What does not fit the image counts as no hint. Without hints, images that JPEG can hold become JPEG, others Flate.
#pragma once

#include "io/streams/FilterRW.h"
#include "pdf/colour/ColorSpace.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

struct ImageFormat {
  int width;
  int height;
  int bits;  // per component
  ColorSpace space;
};

// How data is encoded that becomes an image as it is.
enum class ImageEncoding : int32_t { none, jpeg, jpx, flate, fax_group3, fax_group4, ascii_hex };

// All return the new stream. Rows of samples begin with a new byte; `hints` may be null.
SDF::Obj* CreateImage(SDF::Document& doc, Filters::FilterReader& samples, const ImageFormat& format,
                      const SDF::Obj* hints = nullptr);
SDF::Obj* CreateImageMask(SDF::Document& doc, Filters::FilterReader& samples, int width, int height,
                          const SDF::Obj* hints = nullptr);  // 0 paints
SDF::Obj* CreateSoftMask(SDF::Document& doc, Filters::FilterReader& samples, int width, int height, int bits,
                         const SDF::Obj* hints = nullptr);
SDF::Obj* CreateEncodedImage(SDF::Document& doc, Filters::FilterReader& data, const ImageFormat& format,
                             ImageEncoding encoding);

}  // namespace qox::PDF
