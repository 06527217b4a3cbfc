// Two pages on top of each other, each in a colour of its own, so that the eye finds what differs.
#pragma once

#include "base/values/Options.h"
#include "pdf/content/GState.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

struct VisualDiffOptions {
  VisualDiffOptions() = default;
  explicit VisualDiffOptions(OptionsBase& options);  // a value of a wrong kind is an error

  uint32_t color_a = 0xCC0000, color_b = 0x00CCCC;  // 0xRRGGBB
  BlendMode blend_mode = BlendMode::darken;
  double luminosity_compression = 10;  // the higher, the darker is what has a light colour on its page
  bool group_annots = false;           // squares around what only one of the pages has
};

// Appends the new page, as large as both together. Their upper left corners meet. One of them may be invalid.
void AppendVisualDiff(PDFDoc& target, Page a, Page b, const VisualDiffOptions& options);

}  // namespace qox::PDF
