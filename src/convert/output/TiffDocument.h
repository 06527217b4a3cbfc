// Writes the pages of a document as one TIFF file.
#pragma once

#include <optional>

#include "io/streams/Filter.h"
#include "pdf/doc/PDFDoc.h"
#include "render/draw/PDFRasterizer.h"

namespace qox::PDF {

struct TiffOptions {
  enum Colors { rgb, cmyk, gray, black_and_white, palette };
  Colors colors = rgb;
  bool is_dithered = false;  // with few colours
  std::string pages = "-";   // see ChosenPages.h
  PageBox box = PageBox::crop;
  PageRotate rotation = PageRotate::none;
  std::optional<Rect> clip;   // in the page's space
  double resolution = 92;     // unless a size is given
  int width = 0, height = 0;  // in pixels; 0 follows from the other one
  double gamma = 0;           // 0: none
  bool draws_annots = true, smooths_images = true, is_for_print = false, is_transparent = false;
  uint32_t overprint = PDFRasterizer::e_op_pdfx_on;
};
TiffOptions ReadTiffOptions(SDF::Obj* options);  // null: the usual ones

// The document stays as it is. After a failure, an old file does, too.
void WriteTiff(const PDFDoc& doc, Filters::Filter& out, const TiffOptions& options);
void WriteTiff(const PDFDoc& doc, const UString& path, const TiffOptions& options);

// The document in a PDF file, which has no password, for the same.
PDFDoc OpenForTiff(const UString& path);

}  // namespace qox::PDF
