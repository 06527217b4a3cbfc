// Small pictures of pages, kept in the pages' /Thumb.
#pragma once

#include "pdf/doc/PDFDoc.h"
#include "render/draw/PDFRasterizer.h"

namespace qox::PDF {

// A thumbnail of at most 256 colours for each page; `size` is its longer side in pixels.
void GenerateThumbnails(const PDFDoc& doc, uint32_t size);

// How a document is prepared for viewers that open it over a network.
struct ViewerOptimizedOptions {
  // The names of the entries are those of the C interface. Null gives the defaults.
  explicit ViewerOptimizedOptions(const SDF::Obj* dictionary = nullptr);

  uint32_t thumb_size = 1024;
  uint32_t complexity_threshold = 50;  // to 100
  uint32_t overprint = PDFRasterizer::e_op_pdfx_on;
  uint32_t minimum_initial_thumbnails = 1;

  double GetSecondsFromThreshold() const;
};

// Gives thumbnails to the first pages and to those that take long to draw, and leaves the others without. Encryption
// that asks no reader for a password goes; a document with such a password is an error. Linearize the save that
// follows: it puts the thumbnails in front.
void ApplyViewerOptimizations(const PDFDoc& doc, const ViewerOptimizedOptions& options);

}  // namespace qox::PDF
