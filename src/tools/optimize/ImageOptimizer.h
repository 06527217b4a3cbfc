// Images with more samples than their places on the pages need are scaled down and compressed anew. The new image takes
// the old one's place, unless it needs more room.
#pragma once

#include "pdf/image/Image.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

enum class ImageCompression : int32_t { retain, flate, jpeg, jpeg2000, none };
enum class MonoImageCompression : int32_t { jbig2, flate, none, ccitt };

// Their layouts are those of the C interface.
struct ImageSettings {
  uint64_t max_pixels = 0xFFFFFFFF;  // larger images are cut into bands
  ImageCompression compression = ImageCompression::retain;
  int32_t downsampling = 1;  // any other number: none
  int32_t quality = 5;       // of JPEG, from 0 to 10
  double max_dpi = 225;      // only above it an image is scaled down
  double resample_dpi = 150;
  bool force_recompress = false;  // images that aren't scaled, too
  bool force_replace = false;     // also by larger ones
};
struct MonoImageSettings {  // of images with one bit a pixel
  uint64_t max_pixels = 0xFFFFFFFF;
  MonoImageCompression compression = MonoImageCompression::ccitt;
  int32_t downsampling = 1;
  double max_dpi = 450;
  double resample_dpi = 300;
  double jbig2_threshold = 0.85;  // how much letters must be alike that one is drawn for
  bool force_recompress = false;
  bool force_replace = false;
};

struct ImageRules {
  ImageSettings color{}, gray{};
  MonoImageSettings mono{};
};

// `size` is that of its largest place, in points. A mask can't be cut into bands.
void OptimizeImage(SDF::Document& doc, SDF::Indirect& object, double size, bool is_mask, const ImageRules& rules);

}  // namespace qox::PDF
