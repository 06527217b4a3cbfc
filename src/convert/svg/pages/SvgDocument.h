// Writes pages as SVG, with the files that they need, into one folder. `BASE` is the name of the given path, without
// its ending; pages of a document that has several are numbered:
//
//   BASE-1.svg, BASE-2.svg ...   the pages, or .svgz
//   BASE-1_thumb.jpg ...         small pictures of them
//   BASE_img1.png ...            pictures
//   BASE_fnt0.otf, BASE.css      fonts, and the style sheet that names them
//   BASE.xml                     the pages and the bookmarks
#pragma once

#include "convert/svg/SvgOptions.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::SVG {

// The document stays as it is. What can't be read of it is left out; a file that can't be written is an error.
void WriteSvg(const PDF::PDFDoc& doc, const UString& path, const SvgOptions& options);
void WriteSvg(const PDF::Page& page, const UString& path, const SvgOptions& options);

}  // namespace qox::SVG
