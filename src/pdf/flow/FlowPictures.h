// Pictures on the pages of a layout. A file is stored once, however often it is drawn.
#pragma once

#include <unordered_map>

#include "base/sys/RunInfo.h"
#include "graphics/font/FreeTypeLibrary.h"
#include "layout/drawing/ContentHandler.h"
#include "pdf/content/ElementWriter.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/flow/FlowFontCache.h"
#include "sdf/doc/KeptObj.h"

namespace qox::PDF {

BlendMode GetBlendMode(Layout::Blend blend);

class FlowPictures {
public:
  // Text in drawings has its fonts from the cache, which must outlive the pictures.
  FlowPictures(const PDFDoc& doc, RunInfo& info, FlowFontCache& fonts) : m_doc(doc), m_info(info), m_fonts(fonts) {}

  // What opens fonts from now on, in place of the library that all share. Null: that one again.
  void SetFontLibrary(FT::FreeTypeLibrary* library) noexcept { m_library = library; }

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
  FlowFontCache& m_fonts;
  FT::FreeTypeLibrary* m_library = nullptr;
  std::unordered_map<std::string, std::optional<SDF::KeptObj>>
      m_images;  // by the keys of their sources; none: unreadable
};

}  // namespace qox::PDF
