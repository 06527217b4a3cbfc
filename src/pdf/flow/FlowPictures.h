// Pictures on the pages of a layout. A file is stored once, however often it is drawn.
#pragma once

#include <unordered_map>

#include "base/sys/RunInfo.h"
#include "layout/drawing/ContentHandler.h"
#include "pdf/content/ElementWriter.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

BlendMode GetBlendMode(Layout::Blend blend);

class FlowPictures {
public:
  FlowPictures(const PDFDoc& doc, RunInfo& info) : m_doc(doc), m_info(info) {}

  // `area` is where the picture is seen, in points from the lower left corner; the matrix is that of the transforms
  // around it. A picture that can't be read leaves its place empty, with a warning.
  void Draw(const Layout::Picture& picture, const Rect& area, const Matrix2D& transform, ElementWriter& writer);

  SDF::Document& GetDoc() const { return m_doc.GetDocument(); }

private:
  void DrawTiles(const Layout::Picture& picture, const Rect& first, const Matrix2D& transform, SDF::Obj& image,
                 ElementWriter& writer);
  SDF::Obj* Import(const Layout::ImageSource& source);  // drawings become forms that fill the unit square
  SDF::Obj* Find(const Layout::ImageSource& source);

  PDFDoc m_doc;
  RunInfo& m_info;
  std::unordered_map<std::string, uint32_t> m_images;  // objects by the keys of their sources; 0: unreadable
};

}  // namespace qox::PDF
