// What the pages of a document use of its fonts and images, the appearances of annotations included.
#pragma once

#include <map>

#include "pdf/doc/PDFDoc.h"
#include "pdf/font/FontEmbedding.h"

namespace qox::PDF {

struct Usage {
  std::map<SDF::Indirect*, Fnt::UsedCodes> codes;  // that text shows, by font
  std::map<SDF::Indirect*, double> sizes;          // of the largest place of an image or a mask, in points
};

Usage FindUsage(const PDFDoc& doc);

}  // namespace qox::PDF
