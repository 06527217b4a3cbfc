// Writes images of documents as files. JPEG data go out as they came in; samples of other images are kept where the
// file format has them, and are converted to RGB otherwise.
#pragma once

#include "base/text/UString.h"
#include "io/streams/FilterRW.h"
#include "pdf/image/Image.h"

namespace qox::PDF {

enum class ImageFileType : int32_t { not_in_place = -1, png, tiff, jpeg };

// In the format that suits the image best: JPEG stays JPEG, CMYK and bilevel images become TIFF, others PNG. Without a
// writer, only says which. Resolutions are in dots per inch and may be unknown: 0 or less.
ImageFileType ExportImage(const Image& image, Filters::FilterWriter* writer, double resolution = -1,
                          bool progressive = false);
// To the path with the extension of the format. When the finished file can't be put there, it is dropped.
ImageFileType ExportImage(const Image& image, const UString& path);

void ExportImageAsTiff(const Image& image, Filters::FilterWriter& writer, double resolution = -1);

struct PNGOptions {
  double resolution = -1;
  const uint8_t* stencil_color = nullptr;  // RGB, what a stencil paints with; null is black
  bool as_mask = false;                    // the samples are opacities; of a bilevel image, 1 paints
  bool luminosity_alpha = false;           // black, as opaque as the image is light
};
void ExportImageAsPng(const Image& image, Filters::FilterWriter& writer, const PNGOptions& options = {});

// The same for other documents that contain the file: grey has a palette, 16 bits become 8, and masks are merged only
// with `include_mask`, then also those of another size.
void WritePNG(const Image& image, Filters::FilterWriter& writer, const PNGOptions& options, bool include_mask);

}  // namespace qox::PDF
